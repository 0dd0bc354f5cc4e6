import type { Rect } from '../types/index.ts';
import { rectsIntersect } from './rect.ts';

/** Side of a cell in inches. */
const CELL = 3;
/** What covers more cells than this is looked at in every search. */
const MAX_CELLS = 64;

interface Placed {
  r: Rect;
}

/** Finds rectangles by their place among thousands. */
export class PlaceIndex<T extends Placed> {
  private readonly cells = new Map<number, T[]>();
  private readonly wide: T[] = [];

  constructor(private readonly items: readonly T[]) {
    for (const item of items) {
      const { x0, y0, x1, y1, count } = cellsOf(item.r);
      if (!(count <= MAX_CELLS)) {
        this.wide.push(item);
        continue;
      }
      for (let y = y0; y <= y1; y++) {
        for (let x = x0; x <= x1; x++) {
          const key = keyOf(x, y);
          const cell = this.cells.get(key);
          if (cell) cell.push(item);
          else this.cells.set(key, [item]);
        }
      }
    }
  }

  /** What meets a rectangle; its edge counts. */
  near(r: Rect): T[] {
    const meets = (item: T) => rectsIntersect(item.r, r, 1e-9);
    const { x0, y0, x1, y1, count } = cellsOf(r);
    if (!(count < this.items.length)) return this.items.filter(meets);
    const found = this.wide.filter(meets);
    for (let y = y0; y <= y1; y++) {
      for (let x = x0; x <= x1; x++) {
        for (const item of this.cells.get(keyOf(x, y)) ?? []) {
          // An item that lies in several cells is taken in the first of them.
          const isFirst = (x === x0 || cellOf(item.r.x) === x) && (y === y0 || cellOf(item.r.y) === y);
          if (isFirst && meets(item)) found.push(item);
        }
      }
    }
    return found;
  }
}

/** Cells that share a key cost time, nothing else. */
const keyOf = (x: number, y: number) => (x * 0x8000 + y) | 0;

const cellOf = (value: number) => Math.floor(value / CELL);

function cellsOf({ x, y, w, h }: Rect) {
  const x0 = cellOf(x);
  const y0 = cellOf(y);
  const x1 = cellOf(x + w);
  const y1 = cellOf(y + h);
  // Out there, adding one to a number leaves it as it is.
  const isFar = ![x0, y0, x1, y1].every(Number.isSafeInteger);
  return { x0, y0, x1, y1, count: isFar ? Infinity : (x1 - x0 + 1) * (y1 - y0 + 1) };
}
