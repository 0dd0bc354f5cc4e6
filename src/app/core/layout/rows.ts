import type { Point, Rect } from '../types/index.ts';

/** Rows that are filled by themselves are about so many times as wide as they are high together. */
const ASPECT = 2;

/** What stands in a row, and where it stands now. */
export interface InRow {
  w: number;
  h: number;
  now: Rect;
}

/**
 * Puts boxes into rows, in the order in which one reads them now. Gives their top-left corners from that of the rows, which
 * are at least so long as told; `align` is 0 for a row whose boxes begin at its top, 0.5 for its middle.
 */
export function inRows(boxes: readonly InRow[], gap: Point, length: number, align: 0 | 0.5): Point[] {
  const area = boxes.reduce((sum, { w, h }) => sum + (w + gap.x) * (h + gap.y), 0);
  const end = Math.max(length, Math.sqrt(ASPECT * area)) + 1e-6;
  const places: Point[] = [];
  let row: number[] = [];
  let [left, top] = [0, 0];
  const finish = () => {
    const height = Math.max(0, ...row.map(i => boxes[i]!.h));
    for (const i of row) places[i]!.y = top + align * (height - boxes[i]!.h);
    top += height + gap.y;
    [row, left] = [[], 0];
  };
  for (const i of readingOrder(boxes.map(({ now }) => now))) {
    const { w } = boxes[i]!;
    if (row.length > 0 && left + w > end) finish();
    row.push(i);
    places[i] = { x: left, y: top };
    left += w + gap.x;
  }
  finish();
  return places;
}

/** Row by row, each from left to right. */
function readingOrder(boxes: readonly Rect[]): number[] {
  const rows: number[][] = [];
  let bottom = -Infinity;
  for (const i of [...boxes.keys()].sort((a, b) => boxes[a]!.y - boxes[b]!.y)) {
    const { y, h } = boxes[i]!;
    if (y > bottom - 1e-6) {
      rows.push([]);
      bottom = y + h;
    }
    rows.at(-1)!.push(i);
  }
  return rows.flatMap(row => row.sort((a, b) => boxes[a]!.x - boxes[b]!.x));
}
