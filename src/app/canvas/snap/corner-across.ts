import { inflateRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isSheetBorder } from '../../core/pages/sheet.ts';
import { store } from '../../core/store/store.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { shapeSegments } from './edges.ts';
import { snapTargets } from './targets.ts';

/** The nearest corner, along an axis, of what a dimension line is on; the corner may be far from the pointer on the other one. */
export function cornerAcross(
  page: Page,
  line: Shape,
  axis: 'x' | 'y',
  place: number,
  reach: number,
): number | undefined {
  const area = inflateRect(shapeBounds(page, line), reach);
  const distance = (at: number) => Math.abs(at - place);
  return snapTargets(page, area, new Set([line.id]))
    .filter(({ shape }) => !shape.sol?.dim && !isSheetBorder(geomOf(store.doc, shape)))
    .flatMap(({ shape }) => shapeSegments(store.doc, page, shape).flatMap(({ a, b }) => [a[axis], b[axis]]))
    .filter(at => distance(at) < reach)
    .sort((a, b) => distance(a) - distance(b))[0];
}
