import { AXES } from '../../core/geometry/axes.ts';
import { rectInside } from '../../core/geometry/rect.ts';
import type { Rect } from '../../core/types/index.ts';
import type { Target } from './targets.ts';

/** A place where a box follows its row: the gaps beside it are as wide as others, or as each other. */
export interface Spacing {
  /** Where the box begins. */
  at: number;
  /** The gaps that are the same, each from one shape to the next. */
  gaps: readonly (readonly [from: number, to: number])[];
}

/** The row in which a box stands, or with "y" its column. */
export class Row {
  /** What is next to the box on either side. */
  readonly beside: ReadonlySet<Target>;
  /** From left to right, or from top to bottom. */
  private readonly targets: readonly Target[];

  constructor(
    neighbours: readonly Target[],
    private readonly box: Rect,
    private readonly along: 'x' | 'y',
  ) {
    const [at, size, across, breadth] = AXES[along];
    const middle = (rect: Rect, start: 'x' | 'y', length: 'w' | 'h') => rect[start] + rect[length] / 2;
    this.targets = neighbours
      .filter(({ shape, bounds }) => {
        const isAround = shape.cont !== undefined || rectInside(box, bounds);
        const aside = Math.abs(middle(bounds, across, breadth) - middle(box, across, breadth));
        return !shape.parent && !isAround && aside <= Math.max(bounds[breadth], box[breadth]) / 2;
      })
      .sort((a, b) => a.bounds[at] - b.bounds[at]);
    const next = this.targets.findIndex(({ bounds }) => middle(bounds, at, size) > middle(box, at, size));
    const [before, after] = next < 0 ? [this.targets.at(-1)] : [this.targets[next - 1], this.targets[next]];
    this.beside = new Set([before, after].filter(target => target !== undefined));
  }

  /** Where the box would be spaced as others are. */
  spacings(): Spacing[] {
    const [at, size] = AXES[this.along];
    const length = this.box[size];
    const spans = this.targets.map(({ bounds }) => [bounds[at], bounds[at] + bounds[size]] as const);
    return spans.slice(1).flatMap(([second, secondEnd], i) => {
      const [first, firstEnd] = spans[i]!;
      const gap = second - firstEnd;
      if (gap <= 0) return [];
      const between = [firstEnd, second] as const;
      const found: Spacing[] = [];
      const [before, after] = [first - gap - length, secondEnd + gap];
      if (!((spans[i + 2]?.[0] ?? Infinity) < after + length))
        found.push({ at: after, gaps: [between, [secondEnd, after]] });
      if (!((spans[i - 1]?.[1] ?? -Infinity) > before))
        found.push({ at: before, gaps: [[first - gap, first], between] });
      const rest = (gap - length) / 2;
      if (rest > 0) {
        const start = firstEnd + rest;
        found.push({
          at: start,
          gaps: [
            [firstEnd, start],
            [start + length, second],
          ],
        });
      }
      return found;
    });
  }

  /** The middle of the gap in which the box stands, from its place; nothing when it stands in none. */
  fromMiddle(): number | undefined {
    const [at, size] = AXES[this.along];
    const [before, after] = this.beside.size === 2 ? [...this.beside] : [];
    if (!before || !after) return undefined;
    const from = before.bounds[at] + before.bounds[size];
    const room = after.bounds[at] - from - this.box[size];
    return room > 0 ? from + room / 2 - this.box[at] : undefined;
  }
}
