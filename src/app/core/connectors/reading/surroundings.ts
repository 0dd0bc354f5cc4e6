import { inflateRect, rectInside } from '../../geometry/rect.ts';
import type { Rect } from '../../types/index.ts';

/** Inches around a place in which things are looked up at once. */
const REACH = 1;

/** Gives what lies near one place after the other while all of them are close together. */
export class Surroundings<T> {
  private readonly known: { area: Rect; found: readonly T[] }[] = [];

  constructor(private readonly find: (area: Rect) => readonly T[]) {}

  /** All that lies in an area, and perhaps more. */
  near(r: Rect): readonly T[] {
    let known = this.known.find(({ area }) => rectInside(r, area));
    if (!known) {
      const area = inflateRect(r, REACH);
      known = { area, found: this.find(area) };
      this.known.push(known);
    }
    return known.found;
  }
}
