import { centerOf } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import type { Doc, Page, Point, Shape } from '../types/index.ts';
import { outlineExit } from './flow-route.ts';
import { axisDir, type RoutePort } from './port.ts';

/** Ends that are this far out of line at most are joined straight. */
const MAX_STEP = 0.16;

interface End {
  port: RoutePort;
  /** The shape along whose outline the end may move; none for an end that is held in its place. */
  shape: Shape | undefined;
}

/**
 * The straight line between two ends that face each other and are only a little out of line, in place of one with a tiny
 * step: the end, or in a fan-in rather the begin, moves along its shape's outline.
 */
export function straightWay(doc: Doc, page: Page, begin: End, end: End, isFanIn: boolean): Point[] | null {
  const [a, b] = [begin.port, end.port];
  if (!a.dir || !b.dir) return null;
  const out = axisDir(a.dir);
  const into = axisDir(b.dir);
  if (out.x !== -into.x || out.y !== -into.y) return null;
  const way = { x: b.p.x - a.p.x, y: b.p.y - a.p.y };
  const step = Math.abs(way.x * out.y) + Math.abs(way.y * out.x);
  if (way.x * out.x + way.y * out.y <= 0 || step < 1e-6 || step > MAX_STEP) return null;
  const byBegin = () => {
    const from = movedInLine(doc, page, begin, b.p, out, step);
    return from && [from, b.p];
  };
  const byEnd = () => {
    const to = movedInLine(doc, page, end, a.p, into, step);
    return to && [a.p, to];
  };
  return isFanIn ? (byBegin() ?? byEnd()) : (byEnd() ?? byBegin());
}

/** Where an end stands when it moves along its shape's outline into line with a point; null when it can't. */
function movedInLine(doc: Doc, page: Page, { port, shape }: End, other: Point, dir: Point, step: number): Point | null {
  if (!shape) return null;
  const bounds = shapeBounds(page, shape);
  if (step > (dir.x === 0 ? bounds.w : bounds.h) / 3) return null;
  const center = centerOf(bounds);
  const inside = dir.x === 0 ? { x: other.x, y: center.y } : { x: center.x, y: other.y };
  const at = outlineExit(doc, page, shape, other, inside);
  // Where the outline runs elsewhere, the end has a place of its own.
  const off = Math.abs((at.x - port.p.x) * dir.x + (at.y - port.p.y) * dir.y);
  return off <= step ? at : null;
}
