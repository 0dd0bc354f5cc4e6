import type { Point } from '../types/index.ts';
import { type Diagram, gapFor, usualLength } from './diagram.ts';

/**
 * Rows of equal cells, about as many as there are columns, filled in the order in which the shapes stand now. A column or a
 * row is larger only where a shape is far larger than most, and a gap is wider where the text of a connector needs it.
 */
export function gridPlace(diagram: Diagram): Point[] {
  const { flowOrder } = diagram;
  const columns = Math.ceil(Math.sqrt(flowOrder.length));
  const column = (i: number) => i % columns;
  const row = (i: number) => Math.floor(i / columns);
  const xs = middles(diagram, 'w', column, i => (column(i) + 1 < columns ? flowOrder[i + 1] : undefined));
  const ys = middles(diagram, 'h', row, i => flowOrder[i + columns]);
  const places: Point[] = [];
  flowOrder.forEach((node, i) => {
    places[node] = { x: xs[column(i)]!, y: ys[row(i)]! };
  });
  return places;
}

/** The middles of the columns, or of the rows; `next` gives the shape after one. */
function middles(
  diagram: Diagram,
  side: 'w' | 'h',
  lineOf: (i: number) => number,
  next: (i: number) => number | undefined,
): number[] {
  const { sizes, flowOrder, spacing } = diagram;
  const usual = usualLength(sizes.map(size => size[side]));
  const lines: { size: number; gap: number }[] = [];
  flowOrder.forEach((node, i) => {
    const { size, gap } = lines[lineOf(i)] ?? { size: usual, gap: spacing };
    const after = next(i);
    lines[lineOf(i)] = {
      size: Math.max(size, sizes[node]![side]),
      gap: gapFor(diagram, gap, after === undefined ? [] : [[node, after]], side),
    };
  });
  let start = 0;
  return lines.map(({ size, gap }) => {
    const middle = start + size / 2;
    start += size + gap;
    return middle;
  });
}
