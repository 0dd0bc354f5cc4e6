import type { Point, Rect } from '../types/index.ts';
import { standingOrder } from './standing-order.ts';

/** Rows that are filled by themselves are about so many times as wide as they are high together. */
const ASPECT = 1.5;

/**
 * Middles for shapes without connectors, from the top-left corner of their rows. They stay in the order in which they stand;
 * the rows are at least as long as the drawing above them is wide.
 */
export function looseRows(boxes: readonly Rect[], spacing: number, width: number): Point[] {
  const area = boxes.reduce((sum, { w, h }) => sum + (w + spacing) * (h + spacing), 0);
  const length = Math.max(width, Math.sqrt(ASPECT * area));
  const { flowOrder } = standingOrder(boxes, { out: [], into: [] }, { isHorizontal: false, isReversed: false });
  const rows: number[][] = [];
  let right = Infinity;
  for (const node of flowOrder) {
    const { w } = boxes[node]!;
    if (right + w > length) {
      rows.push([]);
      right = 0;
    }
    rows.at(-1)!.push(node);
    right += w + spacing;
  }
  const places: Point[] = [];
  let top = 0;
  for (const row of rows) {
    const height = Math.max(...row.map(node => boxes[node]!.h));
    let left = 0;
    for (const node of row) {
      const { w } = boxes[node]!;
      places[node] = { x: left + w / 2, y: top + height / 2 };
      left += w + spacing;
    }
    top += height + spacing;
  }
  return places;
}
