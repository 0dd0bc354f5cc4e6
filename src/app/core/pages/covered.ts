import { apply, invertMatrix } from '../geometry/matrix.ts';
import { centerOf, pointInRect } from '../geometry/rect.ts';
import { isChartPart } from '../model/chart-part.ts';
import { cornerPoints, shapeBounds, worldMatrix } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { isLed } from '../model/led.ts';
import { isScenery } from '../model/scenery.ts';
import type { Page, Shape } from '../types/index.ts';
import { isOpen, takesIn } from './drop-target.ts';

const TOLERANCE = 1e-6;

/** Whether a shape stands on its page by itself, so that a container could hold it. */
export const standsFree = (page: Page, shape: Shape): boolean =>
  shape.parent === undefined &&
  shape.kind !== 'line' &&
  shape.kind !== 'guide' &&
  takesPart(page, shape) &&
  !isScenery(shape) &&
  !isLed(page, shape);

/** Containers that take in what they come to cover; charts see to their lanes themselves. */
export const isTaker = (page: Page, shape: Shape): boolean =>
  shape.cont !== undefined &&
  shape.cont.kind !== 'cff' &&
  !isChartPart(shape) &&
  shape.parent === undefined &&
  isOpen(page, shape);

/** What a container of a plain page wholly covers and would take in: what no other one holds but that in which it lies itself. */
export function coveredBy(page: Page, container: Shape): string[] {
  if (!isTaker(page, container)) return [];
  const intoBox = invertMatrix(worldMatrix(page, container));
  const box = { x: 0, y: 0, w: container.w, h: container.h };
  return page.root.filter(id => {
    const shape = page.shapes[id]!;
    if (shape.memberOf !== undefined && shape.memberOf !== container.memberOf) return false;
    if (id === container.id || id === container.memberOf || !standsFree(page, shape)) return false;
    // A copy right on its original holds nothing.
    if (shape.w * shape.h > container.w * container.h - TOLERANCE) return false;
    if (!cornerPoints(page, shape).every(corner => pointInRect(box, apply(intoBox, corner), TOLERANCE))) return false;
    return takesIn(page, container, shape, centerOf(shapeBounds(page, shape)));
  });
}
