import { inflateRect, pointInRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { currentHover, setHover } from '../overlay/hover.ts';

/** Pixels around a shape in which it stays hovered, so that the arrows around it can be reached. */
const REACH = 34;

/** The pointer is at a page point, on the given top-level shape or on none. */
export function hoverOver(id: string | undefined, p: Point): void {
  const { shapes } = store.docPage;
  const last = shapes[currentHover().shape ?? ''];
  // Lines lead away from a shape just where its arrows are.
  const isFree = id === undefined || shapes[id]?.kind === 'line';
  if (isFree && last && last.kind !== 'line' && isAround(last, p)) return;
  setHover({ shape: id });
}

const isAround = (shape: Shape, p: Point): boolean =>
  pointInRect(inflateRect(shapeBounds(store.docPage, shape), REACH / ppi()), p);
