import type { Point } from '../types/index.ts';
import { type Diagram, gapFor } from './diagram.ts';

/**
 * Rows of equal cells, about as many as there are columns, filled in the order in which the shapes stand now. Only where
 * the text of a connector needs more room between two neighbours is the gap there wider.
 */
export function gridPlace(diagram: Diagram): Point[] {
  const { sizes, flowOrder, spacing } = diagram;
  const columns = Math.ceil(Math.sqrt(flowOrder.length));
  const width = Math.max(...sizes.map(({ w }) => w));
  const height = Math.max(...sizes.map(({ h }) => h));
  /** The gaps to the right of the columns and below the rows. */
  const [beside, below]: [number[], number[]] = [[], []];
  flowOrder.forEach((node, i) => {
    const [column, row] = [i % columns, Math.floor(i / columns)];
    const widen = (gaps: number[], at: number, next: number | undefined, side: 'w' | 'h') => {
      gaps[at] = gapFor(diagram, gaps[at] ?? spacing, next === undefined ? [] : [[node, next]], side);
    };
    widen(beside, column, column + 1 < columns ? flowOrder[i + 1] : undefined, 'w');
    widen(below, row, flowOrder[i + columns], 'h');
  });
  const sum = (gaps: readonly number[], count: number) => gaps.slice(0, count).reduce((all, gap) => all + gap, 0);
  const places: Point[] = [];
  flowOrder.forEach((node, i) => {
    const [column, row] = [i % columns, Math.floor(i / columns)];
    places[node] = { x: column * width + sum(beside, column), y: row * height + sum(below, row) };
  });
  return places;
}
