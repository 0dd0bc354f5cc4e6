import { store } from '../../core/store/store.ts';
import { connPoints, type PagePoint } from '../../core/style/geometry.ts';
import type { Page, Point, Rect } from '../../core/types/index.ts';
import { type AxisSearch, FACING } from './axis-search.ts';
import type { Target } from './targets.ts';

/** A bonus that no other has: the pins of parts lie in line before their boxes, which nobody sees. */
const PINS_FIRST = 2;

/** Whether points are the pins of a part: shapes that are connected anywhere have some on all four sides. */
const isPart = (points: readonly PagePoint[]): boolean => {
  const sides = points.flatMap(({ dir }) =>
    dir ? [Math.abs(dir.x) > Math.abs(dir.y) ? 2 * Math.sign(dir.x) : Math.sign(dir.y)] : [],
  );
  return sides.length > 0 && new Set(sides).size < 4;
};

/** Where wires come to a part: of two with that on the grid, one can be wired straight to the other. */
export function pinOf(points: readonly PagePoint[]): Point | undefined {
  if (!isPart(points)) return undefined;
  const across = (axis: 'x' | 'y') => points.find(({ dir }) => dir && Math.abs(dir[axis]) < 0.1) ?? points[0]!;
  return { x: across('x').p.x, y: across('y').p.y };
}

const isMiddle = (at: number, start: number, size: number) => Math.abs(at - start - size / 2) < 1e-6;

/** The points that look one way. */
const facing = (points: readonly PagePoint[], along: 'x' | 'y', way: number): PagePoint[] =>
  points.filter(({ dir }) => dir && dir[along] * way >= 0.9);

/** The same, but for those beside a middle one, as circles have: nobody lines a shape up by them. */
function leading(points: readonly PagePoint[], { x, y, w, h }: Rect, along: 'x' | 'y', way: number): PagePoint[] {
  const found = facing(points, along, way);
  const middle = found.filter(({ p }) => (along === 'y' ? isMiddle(p.x, x, w) : isMiddle(p.y, y, h)));
  return middle.length > 0 ? middle : found;
}

/** Lets the connection points of the box lie in line with those of another shape, so that a line between them is straight. */
export function alignPoints(
  page: Page,
  target: Target,
  box: Rect,
  points: readonly PagePoint[],
  search: Record<'x' | 'y', AxisSearch>,
): void {
  const { bounds } = target;
  const others = connPoints(store.doc, page, target.shape);
  const arePins = isPart(points) && isPart(others);
  for (const [axis, size, along] of [
    ['x', 'w', 'y'],
    ['y', 'h', 'x'],
  ] as const) {
    for (const way of [1, -1] as const) {
      const [from, to] = arePins
        ? [facing(points, along, way), facing(others, along, -way)]
        : [leading(points, box, along, way), leading(others, bounds, along, -way)];
      for (const own of from) {
        const isOwnMiddle = isMiddle(own.p[axis], box[axis], box[size]);
        for (const { p } of to) {
          // A wire runs between pins that look at each other.
          if (arePins && (p[along] - own.p[along]) * way < 0) continue;
          // The middles of boxes are aligned anyway.
          if (!arePins && isOwnMiddle && isMiddle(p[axis], bounds[axis], bounds[size])) continue;
          search[axis].add(p[axis], arePins ? PINS_FIRST : FACING, target, [own.p[axis]]);
          if (!arePins) search[axis].line(p[axis], FACING, target, own.p[axis]);
        }
      }
    }
  }
}
