/*
 * Translates cells for position, size and rotation into fields of a shape and back. A write alters
 * nothing itself: it returns the fields to change, or an empty change where the value can't apply.
 * For a line, the pin, width and end cells are worked out from its route points, so writing them
 * shifts or relays the route and drops the glue of the ends that move.
 */
import { lerpPoint, pointDistance, pointsBounds } from '../geometry/rect.ts';
import { routePoints } from '../model/frame.ts';
import type { Conn, Page, Point, Shape } from '../types/index.ts';
import {
  angleValue,
  type Change,
  degreesOf,
  flag,
  flagOf,
  inches,
  numberOf,
  type ShapeCell,
  type ShapeCells,
  type ShapeSheet,
} from './shape-cell.ts';

/** Cells measure y from the bottom edge of the shape's parent, records from its top. */
function parentHeight(page: Page, s: Shape): number {
  // A shape without a parent, or whose parent isn't among the page's shapes, is measured against
  // the page height.
  return (s.parent === undefined ? undefined : page.shapes[s.parent]?.h) ?? page.h;
}

const isLine = (s: Shape): boolean => s.kind === 'line';

function ends(line: Shape): [begin: Point, end: Point] {
  const route = routePoints(line);
  return [route[0]!, route.at(-1)!];
}

const middle = (line: Shape): Point => lerpPoint(...ends(line), 0.5);

/** The connector without the glue of the ends that were moved by hand. */
function unglued(s: Shape, ...moved: ('begin' | 'end')[]): Change<Shape> {
  // Empty when none of the moved ends is glued, so that spreading the result leaves `conn` out of
  // the change.
  if (!s.conn || !moved.some(end => s.conn?.[end])) return {};
  const conn: Conn = { ...s.conn };
  for (const end of moved) delete conn[end];
  return { conn };
}

function moveLine(s: Shape, dx: number, dy: number): Change<Shape> {
  const move = (p: Point): Point => ({ x: p.x + dx, y: p.y + dy });
  const free = unglued(s, 'begin', 'end');
  // The manual points shift with the route. They are put on the unglued copy if there is one,
  // since spreading `s.conn` here would bring the old glue back.
  const conn = free.conn ?? s.conn;
  const route = routePoints(s).map(move);
  return {
    x: s.x + dx,
    y: s.y + dy,
    begin: route[0],
    end: route[route.length - 1],
    route,
    ...(conn?.manual ? { conn: { ...conn, manual: conn.manual.map(move) } } : free),
  };
}

const layRoute = (route: Point[]): Change<Shape> => ({
  begin: route[0],
  end: route[route.length - 1],
  route,
  ...pointsBounds(route),
});

function setLength(s: Shape, length: number): Change<Shape> {
  const [a, b] = ends(s);
  // The begin stays and any bends are dropped. Ends 2 apart and a length of 3 give a factor of
  // 1.5. Ends that coincide have no direction: dividing by Infinity gives 0, which keeps the end
  // on the begin.
  const end = lerpPoint(a, b, length / (pointDistance(a, b) || Infinity));
  return { ...layRoute([a, end]), ...unglued(s, 'end') };
}

function moveEnd(s: Shape, end: 'begin' | 'end', to: Partial<Point>): Change<Shape> {
  const old = routePoints(s);
  const [a, b] = ends(s);
  // A dynamic connector loses its inner points here, other lines keep theirs. An axis missing from
  // `to` keeps its old value.
  const route = [a, ...(s.conn?.dynamic ? [] : old.slice(1, -1)), b];
  route[end === 'begin' ? 0 : route.length - 1] = { ...(end === 'begin' ? a : b), ...to };
  return { ...layRoute(route), ...unglued(s, end) };
}

const endCell = (end: 'begin' | 'end', axis: 'x' | 'y'): ShapeCell => {
  // This is its own inverse, so reading and writing share it: under a parent 11 high, a y of 3
  // reads as 8, and writing 8 gives 3 again.
  const flipped = ({ page, s }: ShapeSheet, v: number) => (axis === 'x' ? v : parentHeight(page, s) - v);
  return {
    only: 'line',
    read: sheet => inches(flipped(sheet, ends(sheet.s)[end === 'begin' ? 0 : 1][axis])),
    write: (sheet, value) => moveEnd(sheet.s, end, { [axis]: flipped(sheet, numberOf(value)) }),
  };
};

/** Where a shape lies, how large it is and how it is turned. */
export const FRAME_CELLS: ShapeCells = {
  PinX: {
    read: ({ s }) => inches(isLine(s) ? middle(s).x : s.x),
    write: ({ s }, value) => (isLine(s) ? moveLine(s, numberOf(value) - middle(s).x, 0) : { x: numberOf(value) }),
  },
  PinY: {
    read: ({ page, s }) => inches(parentHeight(page, s) - (isLine(s) ? middle(s).y : s.y)),
    write: ({ page, s }, value) => {
      // Under a parent 10 high, a value of 4 means y 6; a line with its middle at y 5 then moves
      // by 1.
      const y = parentHeight(page, s) - numberOf(value);
      return isLine(s) ? moveLine(s, 0, y - middle(s).y) : { y };
    },
  },
  Width: {
    read: ({ s }) => inches(isLine(s) ? pointDistance(...ends(s)) : s.w),
    write: ({ s }, value) => {
      const w = numberOf(value);
      // Put this way round, the test turns away NaN as well as zero and negative widths.
      if (!(w > 0)) return {};
      return isLine(s) ? setLength(s, w) : { w };
    },
  },
  Height: {
    read: ({ s }) => inches(isLine(s) ? 0 : s.h),
    write: ({ s }, value) => (numberOf(value) > 0 && !isLine(s) ? { h: numberOf(value) } : {}),
  },
  LocPinX: {
    read: ({ s }) => inches((s.locX ?? 0.5) * s.w),
    write: ({ s }, value) => (s.w ? { locX: numberOf(value) / s.w } : {}),
  },
  LocPinY: {
    read: ({ s }) => inches((1 - (s.locY ?? 0.5)) * s.h),
    // Kept as a fraction from the top: in a height of 2, writing 0.5 stores 0.75, which reads as
    // 0.5 again. Without a height there is nothing to divide by, so nothing changes.
    write: ({ s }, value) => (s.h ? { locY: 1 - numberOf(value) / s.h } : {}),
  },
  Angle: { read: ({ s }) => angleValue(s.angle), write: (_, value) => ({ angle: degreesOf(value, 6) }) },
  FlipX: { read: ({ s }) => flag(s.flipX), write: (_, value) => ({ flipX: flagOf(value) }) },
  FlipY: { read: ({ s }) => flag(s.flipY), write: (_, value) => ({ flipY: flagOf(value) }) },
  BeginX: endCell('begin', 'x'),
  BeginY: endCell('begin', 'y'),
  EndX: endCell('end', 'x'),
  EndY: endCell('end', 'y'),
};
