import type { Spacing } from './row.ts';
import type { Target } from './targets.ts';

/** The best way to bring a place of the box onto something along an axis. */
export interface AxisSnap {
  offset: number;
  /** Where the place comes to lie. */
  at: number;
  score: number;
  reference?: Target;
  spacing?: Spacing;
}

/** How much nearer than it is something counts that a box faces, as a fraction of the reach. */
export const FACING = 0.3;

/** More than any other score, in inches. */
const STOPS = 1e3;

/** What a part of a group has less than other shapes: a figure lies in line with the whole of the next one. */
const OF_PART = 0.5;

/** Looks for what a box lies in line with on an axis. */
export class AxisSearch {
  /** The best of all. */
  private first?: AxisSnap;
  /** The best that lets the box follow its row. */
  private inRow?: AxisSnap;

  constructor(
    private readonly places: readonly number[],
    private readonly reach: number,
    private readonly beside: ReadonlySet<Target>,
  ) {}

  /** A row is kept before the edge or the middle of any other shape, but not before guides, walls and pins. */
  get best(): AxisSnap | undefined {
    const { first, inRow } = this;
    const isFirm = first && (!first.reference || first.score < -this.reach);
    return isFirm ? first : (inRow ?? first);
  }

  /** Where the box begins and ends. */
  get edges(): number[] {
    return [this.places[0]!, this.places[2]!];
  }

  private better(found: AxisSnap, than: AxisSnap | undefined): AxisSnap | undefined {
    const isNear = Math.abs(found.offset) < this.reach;
    return isNear && found.score < (than?.score ?? Infinity) ? found : than;
  }

  /** Brings a place back to where it can't go further, however far that is. */
  stop(at: number, place: number): void {
    const score = Math.abs(at - place) - STOPS;
    if (score < (this.first?.score ?? Infinity)) this.first = { offset: at - place, at, score };
  }

  /** The bonus is a fraction of the reach. */
  add(value: number, bonus: number, reference?: Target, places = this.places): void {
    const own = reference?.shape.parent ? bonus - OF_PART : bonus;
    for (const place of places) {
      const offset = value - place;
      const score = Math.abs(offset) - own * this.reach;
      this.first = this.better({ offset, at: value, score, reference }, this.first);
    }
  }

  /** Lets a place of the box, as a rule its middle, lie in line with that of a shape, if that is next to it in its row. */
  line(value: number, bonus: number, reference: Target, place = this.places[1]!): void {
    if (!this.beside.has(reference)) return;
    const offset = value - place;
    const score = Math.abs(offset) - bonus * this.reach;
    this.inRow = this.better({ offset, at: value, score, reference }, this.inRow);
  }

  /** Lets edges or middles of so many of the shapes in the box lie in line with others, of which one is named. */
  match(offset: number, at: number, bonus: number, reference: Target): void {
    const found = { offset, at, score: Math.abs(offset) - bonus * this.reach, reference };
    this.first = this.better(found, this.first);
    this.inRow = this.better(found, this.inRow);
  }

  space(spacing: Spacing): void {
    const offset = spacing.at - this.places[0]!;
    const score = Math.abs(offset) - FACING * this.reach;
    this.inRow = this.better({ offset, at: spacing.at, score, spacing }, this.inRow);
  }
}
