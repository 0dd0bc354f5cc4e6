import { pointDistance } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { axisDir } from '../routing/port.ts';
import type { Others, Sides } from '../routing/route.ts';
import type { Page, Point } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

/** From one step of a drag to the next shapes move less than this, in inches. */
const STEP = 1;
/** What it costs a line to change its side at an end: it doesn't flicker between ways that are as good. */
const CHANGE_COST = 0.7;
/** The same until the other way has been better for some steps: what a shape only passes doesn't jump to and fro. */
const HASTE_COST = 4;
const HASTE = 5;

interface Shown {
  sides: Sides;
  /** For so many steps the line would have run elsewhere. */
  waited: number;
}

interface Step {
  /** Where the changed shapes stood. */
  places: ReadonlyMap<string, Point>;
  lines: ReadonlyMap<string, Shown>;
}

/** The last step of the drag that began with a page. */
const lastSteps = new WeakMap<Page, Step>();

/**
 * Connectors stay at the sides of their shapes at which they ran one step of a drag before, also where it ends, unless
 * another way is clearly better. It does nothing in another edit.
 */
export class ShownSides {
  private readonly shown: Step['lines'];
  private readonly waited = new Map<string, number>();

  constructor(private readonly work: WorkPage) {
    this.shown = lastStep(work)?.lines ?? new Map();
  }

  /** Whether something is dragged, or was until now. */
  get isDragged(): boolean {
    return this.work.isGoingOn || this.shown.size > 0;
  }

  /** The sides of a line, and what it costs to change them. */
  of(id: string): Others['shown'] {
    const shown = this.shown.get(id);
    return shown && { sides: shown.sides, cost: CHANGE_COST };
  }

  /** The same for a line that would run elsewhere, as long as that is too hasty. */
  insteadOf(id: string, way: readonly Point[]): Others['shown'] {
    const shown = this.shown.get(id);
    const sides = sidesOf(way);
    if (!this.work.isGoingOn || !shown || !sides || isSame(shown.sides, sides)) return undefined;
    this.waited.set(id, shown.waited + 1);
    return shown.waited < HASTE ? { sides: shown.sides, cost: HASTE_COST } : undefined;
  }

  /** Lines that made way a moment ago and now could run again as they did before the drag. */
  lingering(others: ReadonlySet<string>): string[] {
    if (!this.work.isGoingOn) return [];
    const ids: string[] = [];
    for (const [id, { sides, waited }] of this.shown) {
      const now = others.has(id) || waited >= HASTE ? undefined : this.sidesNow(id);
      if (!now || isSame(now, sides)) continue;
      this.waited.set(id, waited + 1);
      ids.push(id);
    }
    return ids;
  }

  /** Remembers for the next step how some lines run, and all that were laid anew. */
  keep(lines: Iterable<string>): void {
    const { before, isGoingOn, replaced } = this.work;
    if (!before || !isGoingOn) return;
    const shown = new Map<string, Shown>();
    for (const id of [...lines, ...replaced]) {
      const sides = this.sidesNow(id);
      if (sides) shown.set(id, { sides, waited: this.waited.get(id) ?? 0 });
    }
    lastSteps.set(before, { places: placesIn(this.work), lines: shown });
  }

  private sidesNow(id: string): Sides | undefined {
    const line = this.work.get(id);
    return line?.conn && sidesOf(pageRoutePoints(this.work.page, line));
  }
}

function placesIn({ page, changed }: WorkPage): Map<string, Point> {
  const places = new Map<string, Point>();
  for (const id of changed) {
    const shape = page.shapes[id];
    if (shape && shape.kind !== 'line') places.set(id, { x: shape.x, y: shape.y });
  }
  return places;
}

function lastStep(work: WorkPage): Step | undefined {
  const last = work.before && lastSteps.get(work.before);
  if (!last) return undefined;
  const places = placesIn(work);
  const isNear = ([id, place]: [string, Point]) => {
    const was = last.places.get(id);
    return was !== undefined && pointDistance(was, place) < STEP;
  };
  return places.size === last.places.size && [...places].every(isNear) ? last : undefined;
}

function sidesOf(way: readonly Point[]): Sides | undefined {
  const [from, next, last, to] = [way[0], way[1], way.at(-2), way.at(-1)];
  if (!from || !next || !last || !to) return undefined;
  return [axisDir({ x: next.x - from.x, y: next.y - from.y }), axisDir({ x: last.x - to.x, y: last.y - to.y })];
}

const isSame = (a: Sides, b: Sides): boolean => a.every((dir, i) => dir.x === b[i]!.x && dir.y === b[i]!.y);
