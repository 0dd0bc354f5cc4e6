import { centerOf } from '../../geometry/rect.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../types/index.ts';
import { axisDir, type RoutePort } from './port.ts';
import { maySlide, slideEnd } from './slide-end.ts';

/** Ends that are this far out of line at most are joined straight. */
export const MAX_STEP = 0.16;
/** A side so many times as long as the other shape's is that of a bar, which is reached wherever the other one stands. */
const BAR = 2;
/** Inches that such lines keep from the ends of a bar. */
const BAR_MARGIN = 0.15;

interface End {
  port: RoutePort;
  box: Rect | undefined;
  /** The shape along whose outline the end may move; none for an end that is held in its place. */
  shape: Shape | undefined;
}

/**
 * The straight way of a line between two ends that face each other and are only a little out of line, in place of one with a tiny
 * step: the end, or in a fan-in rather the begin, moves along its shape's outline. That of a bar moves as far as it has to.
 */
export function straightWay(doc: Doc, page: Page, line: Shape, begin: End, end: End, isFanIn: boolean): Point[] | null {
  const [a, b] = [begin.port, end.port];
  if (!a.dir || !b.dir) return null;
  const out = axisDir(a.dir);
  const into = axisDir(b.dir);
  if (out.x !== -into.x || out.y !== -into.y) return null;
  const way = { x: b.p.x - a.p.x, y: b.p.y - a.p.y };
  const isUpright = out.x === 0;
  const step = Math.abs(isUpright ? way.x : way.y);
  if (way.x * out.x + way.y * out.y <= 0 || step < 1e-6) return null;
  const side = ({ box }: End) => (box ? (isUpright ? box.w : box.h) : 0);
  const isBar = (one: End, other: End) => side(other) > 0 && side(one) >= BAR * side(other);
  /** Whether a shape has its places elsewhere than in the middle, before which the other end lies. */
  const isBeforeMiddle = ({ box }: End, { port: { p } }: End) => {
    const middle = box && centerOf(box);
    return middle !== undefined && Math.abs(isUpright ? p.x - middle.x : p.y - middle.y) < 1e-6;
  };
  const moved = (one: End, other: End) => {
    const isNear = step <= MAX_STEP || isBeforeMiddle(one, other);
    const reach = isBar(one, other) ? 0.5 - BAR_MARGIN / side(one) : isNear ? undefined : 0;
    const { shape, port } = one;
    if (!shape || reach === 0 || !maySlide(doc, page, line, shape, port.p, other.port.p, isUpright)) return null;
    return slideEnd(doc, page, shape, port.p, other.port.p, isUpright, reach);
  };
  const byBegin = () => {
    const from = moved(begin, end);
    return from && [from, b.p];
  };
  const byEnd = () => {
    const to = moved(end, begin);
    return to && [a.p, to];
  };
  return isFanIn && !isBar(end, begin) ? (byBegin() ?? byEnd()) : (byEnd() ?? byBegin());
}
