import { centerOf } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { geomOf, outlinePolylines } from '../../style/geometry.ts';
import type { Doc, Page, Point, Rect, RouteStyle, Shape } from '../../types/index.ts';
import { comesBack, orthoRoute, routeCost, routeHitsObstacle } from './ortho.ts';
import type { RoutePort } from './port.ts';

/** The direction in which a diagram flows. */
const ROUTE_DIRS: Record<string, Point> = {
  tb: { x: 0, y: 1 },
  bt: { x: 0, y: -1 },
  lr: { x: 1, y: 0 },
  rl: { x: -1, y: 0 },
};

/** The cross run of an organization chart lies this far from the upper shape at most. */
const ORG_BUS = 0.25;

/** An end of a connector: the shape that it is glued to, its own point, and where it may attach. */
export interface FlowEnd {
  shape: Shape | undefined;
  own: Point | undefined;
  ports: readonly RoutePort[];
}

/**
 * The route of the styles that follow from the shapes' places alone; all in page coordinates. Null when the style is none
 * of these, when an end that it needs is free, or when the shapes lie against the flow, so that it would run through them.
 */
export function flowRoute(
  doc: Doc,
  page: Page,
  style: RouteStyle,
  routeDir: string,
  begin: FlowEnd,
  end: FlowEnd,
): Point[] | null {
  const beginBox = begin.shape && shapeBounds(page, begin.shape);
  const endBox = end.shape && shapeBounds(page, end.shape);
  if (style === 'centerToCenter') {
    const from = beginBox ? centerOf(beginBox) : begin.own;
    const to = endBox ? centerOf(endBox) : end.own;
    if (!from || !to) return null;
    return [
      begin.shape ? outlineExit(doc, page, begin.shape, from, to) : from,
      end.shape ? outlineExit(doc, page, end.shape, to, from) : to,
    ];
  }
  if (!beginBox || !endBox) return null;
  const flow = ROUTE_DIRS[routeDir] ?? ROUTE_DIRS.tb!;
  const against = { x: -flow.x, y: -flow.y };
  const out = sideMiddle(beginBox, flow);
  const into = sideMiddle(endBox, against);
  const boxes = [beginBox, endBox];
  if (style === 'flowchart') {
    const route = cheapest(facing(begin.ports, flow, out), facing(end.ports, against, into));
    return comesBack(route, boxes) ? null : route;
  }
  const route =
    style === 'simple'
      ? simpleRoute(beginBox, endBox, flow.x === 0, out, into)
      : style === 'tree' || style === 'org'
        ? busRoute(style, flow.x === 0, out, into)
        : null;
  if (!route || routeHitsObstacle(route, boxes)) return null;
  const first = ontoOutline(doc, page, begin.shape!, route[0]!, route[1]!);
  const last = ontoOutline(doc, page, end.shape!, route.at(-1)!, route.at(-2)!);
  return [first, ...route.slice(1, -1), last];
}

/** An end on the side of a shape's box goes on straight to the outline where that lies further in. */
function ontoOutline(doc: Doc, page: Page, shape: Shape, end: Point, before: Point): Point {
  if (geomOf(doc, shape).t === 'icon') return end;
  const { x, y } = centerOf(shapeBounds(page, shape));
  const isUpright = Math.abs(end.x - before.x) < Math.abs(end.y - before.y);
  return outlineExit(doc, page, shape, end, isUpright ? { x: end.x, y } : { x, y: end.y });
}

/** Out of one shape, across in line with the routes beside it, and into the other. */
function busRoute(style: 'tree' | 'org', isVertical: boolean, out: Point, into: Point): Point[] {
  const along = isVertical ? into.y - out.y : into.x - out.x;
  const bus = style === 'tree' ? along / 2 : Math.min(Math.abs(along) / 2, ORG_BUS) * (along < 0 ? -1 : 1);
  return isVertical
    ? [out, { x: out.x, y: out.y + bus }, { x: into.x, y: out.y + bus }, into]
    : [out, { x: out.x + bus, y: out.y }, { x: out.x + bus, y: into.y }, into];
}

const sideMiddle = ({ x, y, w, h }: Rect, dir: Point): Point => ({
  x: x + (w * (1 + dir.x)) / 2,
  y: y + (h * (1 + dir.y)) / 2,
});

/** The ports that look in a direction, else the middle of the side that does. */
function facing(ports: readonly RoutePort[], dir: Point, middle: Point): RoutePort[] {
  const found = ports.filter(port => port.dir && port.dir.x * dir.x + port.dir.y * dir.y > 0.7);
  return found.length ? found : [{ p: middle, dir }];
}

function cheapest(from: readonly RoutePort[], to: readonly RoutePort[]): Point[] {
  const routes = from.flatMap(a => to.map(b => orthoRoute(a, b, [])));
  return routes.reduce((best, route) => (routeCost(route) < routeCost(best) ? route : best));
}

/** Straight where the shapes overlap across the flow, else with one bend into the end's side. */
function simpleRoute(begin: Rect, end: Rect, isVertical: boolean, out: Point, into: Point): Point[] {
  const a = centerOf(begin);
  const b = centerOf(end);
  if (isVertical) {
    const left = Math.max(begin.x, end.x);
    const right = Math.min(begin.x + begin.w, end.x + end.w);
    const x = (left + right) / 2;
    if (right - left > 0.05)
      return [
        { x, y: out.y },
        { x, y: into.y },
      ];
    return [out, { x: out.x, y: b.y }, { x: b.x > a.x ? end.x : end.x + end.w, y: b.y }];
  }
  const top = Math.max(begin.y, end.y);
  const bottom = Math.min(begin.y + begin.h, end.y + end.h);
  const y = (top + bottom) / 2;
  if (bottom - top > 0.05)
    return [
      { x: out.x, y },
      { x: into.x, y },
    ];
  return [out, { x: b.x, y: out.y }, { x: b.x, y: b.y > a.y ? end.y : end.y + end.h }];
}

/** Where a line from one point to another first meets the outline of a shape; the first point when it does not. */
export function outlineExit(doc: Doc, page: Page, shape: Shape, from: Point, to: Point): Point {
  const dx = to.x - from.x;
  const dy = to.y - from.y;
  let first = Infinity;
  for (const outline of outlinePolylines(doc, page, shape)) {
    outline.forEach((a, i) => {
      const b = outline[(i + 1) % outline.length]!;
      const ex = b.x - a.x;
      const ey = b.y - a.y;
      const cross = dx * ey - dy * ex;
      if (Math.abs(cross) < 1e-12) return;
      const t = ((a.x - from.x) * ey - (a.y - from.y) * ex) / cross;
      const u = ((a.x - from.x) * dy - (a.y - from.y) * dx) / cross;
      if (t >= 0 && t <= 1 && u >= -1e-9 && u <= 1 + 1e-9 && t < first) first = t;
    });
  }
  return first === Infinity ? from : { x: from.x + dx * first, y: from.y + dy * first };
}
