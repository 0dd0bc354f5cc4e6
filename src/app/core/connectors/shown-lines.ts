import { isEqual } from '../equal.ts';
import { pointDistance } from '../geometry/rect.ts';
import { routeOnPage } from '../model/bounds.ts';
import { isConnector } from '../model/glued-lines.ts';
import type { WorkPage } from '../model/work-page.ts';
import type { Page, Point, Shape } from '../types/index.ts';
import { axisDir } from './route/port.ts';
import { PRICES } from './route/prices.ts';
import type { Others, Sides } from './route/route.ts';

/** From one step of a drag to the next shapes move less than this, in inches. */
const STEP = 1;
/** What it costs a line to change its side while the other way may be better for a moment only, and for how many steps that is. */
const HASTE_COST = 1;
const HASTE = 4;
/** The same for a way back where the line has just come from: what a shape only passes doesn't jump to and fro. */
const RETURN_COST = 10;
const STAY = 6;
/** A line that has looked for a better way in vain looks again after so many steps: the next ones hardly differ. */
const REST = 4;

/** What lines look for beyond their usual ways: other sides, and ways that lie on no other line. */
type Search = 'elsewhere' | 'apart';

interface Shown {
  /** The shapes that it led to, or none where its end hung free. */
  ends: string;
  sides: Sides;
  /** The sides that it left for these, so many steps ago. */
  left?: Sides;
  steps: number;
  /** For so many steps it would have run elsewhere. */
  waited: number;
}

interface Step {
  /** The changed shapes before their connectors followed. */
  changed: ReadonlyMap<string, Shape>;
  /** The ids of those that it deleted. */
  deleted: string;
  lines: ReadonlyMap<string, Shown>;
  /** The connectors that followed, as they ran then. */
  routed: readonly Shape[];
  /** Those among them that went along as they were. */
  carried: WorkPage['carried'];
  /** One of them would rather have run elsewhere. */
  isHeld: boolean;
  /** For how many steps more some lines don't look for a better way, by the search, the line and its ends. */
  resting: ReadonlyMap<string, number>;
}

/** The last step of the drag that began with a page. */
const lastSteps = new WeakMap<Page, Step>();

/**
 * How connectors ran one step of a drag before. They stay at the sides of their shapes unless another way is clearly better,
 * and stay altogether where nothing has moved since: where the drag ends they run as they were shown, but for those that
 * were waiting for a way that is much better. It does nothing in another edit.
 */
export class ShownLines {
  private readonly changed: Step['changed'];
  private readonly deleted: string;
  private readonly last: Step | undefined;
  private readonly lines: Step['lines'];
  private readonly waited = new Map<string, number>();
  private readonly resting = new Map<string, number>();
  private isHeld = false;

  constructor(private readonly work: WorkPage) {
    const { before, changed, others } = work;
    const { shapes } = work.page;
    this.changed = new Map([...changed].flatMap(id => (shapes[id] ? [[id, shapes[id]!]] : [])));
    this.deleted = [...others].filter(id => !shapes[id]).join();
    const last = before && lastSteps.get(before);
    if (before && !work.isGoingOn) lastSteps.delete(before);
    this.last = last && isNext(last.changed, this.changed) ? last : undefined;
    this.lines = this.last?.lines ?? new Map();
  }

  /** The connectors that followed in the last step, if nothing has moved since and none waits to change its side. */
  get still(): readonly Shape[] | undefined {
    if (!this.last || this.last.isHeld) return undefined;
    const { changed, deleted, routed } = this.last;
    if (deleted !== this.deleted) return undefined;
    for (const [id, shape] of this.changed) {
      // The container that something is dropped into changes with that.
      const was = changed.get(id) ?? this.work.before!.shapes[id];
      if (!was || !standsAs(was, shape)) return undefined;
    }
    return [...changed.keys()].every(id => this.changed.has(id)) ? routed : undefined;
  }

  /** The connectors that went along as they were in the last step. */
  get carried(): WorkPage['carried'] {
    return this.last?.carried ?? new Map();
  }

  /** How a line ran; it is free again when its own end has been taken elsewhere. */
  private known(id: string): Shown | undefined {
    const shown = this.lines.get(id);
    return shown?.ends === this.endsOf(id) ? shown : undefined;
  }

  private endsOf(id: string): string {
    const { begin, end } = this.work.get(id)?.conn ?? {};
    return `${begin?.shape} ${end?.shape}`;
  }

  /** The sides of a line, and what it costs to change them. */
  of(id: string): Others['shown'] {
    const shown = this.known(id);
    return shown && { sides: shown.sides, cost: PRICES.otherSides };
  }

  /** Whether a way takes other sides than a moment ago. */
  hasOtherSides(id: string, way: readonly Point[]): boolean {
    const [shown, sides] = [this.known(id), sidesOf(way)];
    return shown !== undefined && sides !== undefined && !isSame(shown.sides, sides);
  }

  /** The same for a line that would run elsewhere, as long as that is too hasty; where the drag ends, too: nothing jumps then. */
  insteadOf(id: string, way: readonly Point[]): Others['shown'] {
    const shown = this.known(id);
    const sides = sidesOf(way);
    if (!shown || !sides || isSame(shown.sides, sides)) return undefined;
    if (!this.work.isGoingOn) return { sides: shown.sides, cost: HASTE_COST };
    const isBack = isReturn(shown, sides);
    if (!isBack) this.waited.set(id, shown.waited + 1);
    if (!isBack && shown.waited >= HASTE) return undefined;
    this.isHeld = true;
    return { sides: shown.sides, cost: isBack ? RETURN_COST : HASTE_COST };
  }

  /** Whether a line has looked for a better way between the same shapes a moment ago, in vain; `search` says how. */
  isResting(id: string, search: Search): boolean {
    const key = this.searchOf(id, search);
    const left = this.work.isGoingOn ? (this.last?.resting.get(key) ?? 0) : 0;
    if (left > 0) this.resting.set(key, left - 1);
    return left > 0;
  }

  /** Lets a line that has found no better way look for none for a moment. */
  rest(id: string, search: Search): void {
    this.resting.set(this.searchOf(id, search), REST - 1);
  }

  private searchOf(id: string, search: Search): string {
    return `${search} ${id} ${this.endsOf(id)}`;
  }

  /** Whether a line has gone to another side since the drag began: it comes back when it is time, at the end at the latest. */
  hasLeft(id: string): boolean {
    const hasLeft = this.work.isGoingOn && this.known(id)?.left !== undefined;
    if (hasLeft) this.isHeld = true;
    return hasLeft;
  }

  /** Lines that made way a moment ago and now could run again as they did before the drag. */
  lingering(others: ReadonlySet<string>): string[] {
    if (!this.work.isGoingOn) return [];
    const found = [...this.lines].flatMap(([id, shown]) => {
      const sides = others.has(id) ? undefined : this.sidesNow(id);
      return sides && isReturn(shown, sides) ? id : [];
    });
    // Where the drag ends now, they don't wait any longer.
    if (found.length > 0) this.isHeld = true;
    return found;
  }

  /** Remembers for the next step how some lines run, and all that were laid anew. */
  keep(ids: Iterable<string>): void {
    const { before, isGoingOn, replaced, carried, page } = this.work;
    if (!before || !isGoingOn) return;
    const lines = new Map<string, Shown>();
    for (const id of [...ids, ...replaced, ...this.lines.keys()]) {
      const sides = this.sidesNow(id);
      if (!sides) continue;
      const { waited, ...was } = this.known(id) ?? {
        ends: this.endsOf(id),
        sides: (!this.lines.has(id) && sidesOn(before, id)) || sides,
        steps: STAY,
        waited: 0,
      };
      const isKept = isSame(was.sides, sides);
      const now = isKept ? { ...was, steps: was.steps + 1 } : { ends: was.ends, sides, left: was.sides, steps: 1 };
      lines.set(id, { ...now, waited: isKept ? (this.waited.get(id) ?? 0) : 0 });
    }
    const routed = [...replaced].map(id => page.shapes[id]!).filter(isConnector);
    lastSteps.set(before, {
      changed: this.changed,
      deleted: this.deleted,
      lines,
      routed,
      carried,
      isHeld: this.isHeld,
      resting: this.resting,
    });
  }

  private sidesNow(id: string): Sides | undefined {
    return sidesOn(this.work.page, id);
  }
}

const sidesOn = (page: Page, id: string): Sides | undefined => {
  const line = page.shapes[id];
  return line?.conn && sidesOf(routeOnPage(page, line));
};

/** Whether a line would go back where it has just come from. */
const isReturn = ({ left, steps }: Shown, sides: Sides): boolean =>
  left !== undefined && steps < STAY && isSame(left, sides);

/** Whether all that was moved in one step of a drag is close by in another. */
function isNext(last: Step['changed'], now: Step['changed']): boolean {
  for (const [id, was] of last) {
    const shape = now.get(id);
    if (!shape || (was.kind !== 'line' && pointDistance(was, shape) >= STEP)) return false;
  }
  return true;
}

/** Whether two records of a shape differ in their container at most, and in the data that a lane gives its steps. */
export function standsAs(a: Shape, b: Shape): boolean {
  if (a === b) return true;
  if (pointDistance(a, b) > 1e-9) return false;
  const [one, other] = [a, b].map(({ x: _, y: __, memberOf: ___, cont: ____, data: _____, ...rest }) => rest);
  return isEqual(one, other);
}

function sidesOf(way: readonly Point[]): Sides | undefined {
  const [from, next, last, to] = [way[0], way[1], way.at(-2), way.at(-1)];
  if (!from || !next || !last || !to) return undefined;
  return [axisDir({ x: next.x - from.x, y: next.y - from.y }), axisDir({ x: last.x - to.x, y: last.y - to.y })];
}

const isSame = (a: Sides, b: Sides): boolean => a.every((dir, i) => dir.x === b[i]!.x && dir.y === b[i]!.y);
