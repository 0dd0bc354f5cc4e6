import { distanceToSegment } from '../../core/geometry/polyline.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import type { PagePoint } from '../../core/style/geometry.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-6;

/**
 * Where a shape goes that is put into a connector at a place, with its connection points there. A valve lies on the pipe
 * with its ends, although its drive stands above them; shapes with their ends in the middle stay.
 */
export function ontoConnector(page: Page, connector: Shape, at: Point, points: readonly PagePoint[]): Point {
  const route = pageRoutePoints(page, connector);
  const legs = route.slice(1).map((b, i) => ({ a: route[i]!, b }));
  const far = ({ a, b }: (typeof legs)[number]) => distanceToSegment(at, a, b);
  const leg = legs.toSorted((one, other) => far(one) - far(other))[0];
  if (!leg) return at;
  const [along, across] = isSame(leg.a.y, leg.b.y) ? (['x', 'y'] as const) : (['y', 'x'] as const);
  if (!isSame(leg.a[across], leg.b[across])) return at;
  const [first, second] = [-1, 1].map(way => points.find(({ dir }) => dir && isSame(dir[along], way))?.p[across]);
  if (first === undefined || second === undefined || !isSame(first, second) || isSame(first, at[across])) return at;
  return { ...at, [across]: leg.a[across] + at[across] - first };
}
