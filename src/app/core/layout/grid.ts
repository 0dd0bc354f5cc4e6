import type { Point } from '../types/index.ts';
import { type Diagram, gapFor } from './diagram.ts';

/**
 * Rows of equal cells, about as many as there are columns, filled in the order in which the shapes stand now. Only where
 * the text of a connector needs more room between two neighbours is the gap there wider.
 */
export function gridPlace(diagram: Diagram): Point[] {
  const { sizes, flowOrder, spacing } = diagram;
  const columns = Math.ceil(Math.sqrt(flowOrder.length));
  const rows = Math.ceil(flowOrder.length / columns);
  const width = Math.max(...sizes.map(({ w }) => w));
  const height = Math.max(...sizes.map(({ h }) => h));
  /** The pairs of neighbours a step apart, from the places that lie in a row or column. */
  const pairs = (from: readonly number[], step: number) =>
    from.flatMap(i => (i + step < flowOrder.length ? [[flowOrder[i]!, flowOrder[i + step]!] as const] : []));
  const xs = [0];
  for (let column = 1; column < columns; column++) {
    const before = Array.from({ length: rows }, (_, row) => row * columns + column - 1);
    xs.push(xs.at(-1)! + width + gapFor(diagram, spacing, pairs(before, 1), 'w'));
  }
  const ys = [0];
  for (let row = 1; row < rows; row++) {
    const above = Array.from({ length: columns }, (_, column) => (row - 1) * columns + column);
    ys.push(ys.at(-1)! + height + gapFor(diagram, spacing, pairs(above, columns), 'h'));
  }
  const places: Point[] = [];
  flowOrder.forEach((node, i) => {
    places[node] = { x: xs[i % columns]!, y: ys[Math.floor(i / columns)]! };
  });
  return places;
}
