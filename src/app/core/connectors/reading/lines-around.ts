import { inflateRect, pointsBounds, rectsIntersect } from '../../geometry/rect.ts';
import { pageRoutePoints } from '../../model/bounds.ts';
import { shapeBounds } from '../../model/frame.ts';
import { takesPart } from '../../model/layers.ts';
import { headingInsets } from '../../model/tree.ts';
import type { WorkPage } from '../../model/work-page.ts';
import type { Page, Rect, Shape } from '../../types/index.ts';
import { CLOSE, TRACK } from '../route/grid.ts';
import { connectorObstacles, isSeenLane, isSeenPhase } from '../route/obstacles.ts';
import { textsInWay } from '../route/texts-in-way.ts';
import { isAkin } from './akin.ts';
import { boxOf, cellsIn, cellsOf, type Leg, legAt, legsOf, ON_LINE, sharedBy, type Way } from './legs.ts';
import { MARK, type Mark, marksOf, mayShare } from './marks.ts';
import { Surroundings } from './surroundings.ts';

/** Inches between two lines where there is no room for a whole track. */
export const LEAST_TRACK = 0.05;
/** Lines closer than this run on each other to the eye. */
export const BESIDE = TRACK * CLOSE;
/** Lines that run together no longer than this only touch. */
export const TOUCH = 0.01;
/** Where an unrelated line begins this close behind the end of a leg, one seems to go on as the other. */
const GAP = 0.2;
/** Inches around a place from which lines are looked at there: ways lead beyond it. */
const FURTHER = 2;
/** Lines that move aside keep this far from shapes. */
export const CLEARANCE = 0.05;

/** What lies around a line. */
interface Around {
  id: string;
  /** The legs of others. */
  legs: Surroundings<Leg>;
  /** The boxes of shapes, with the distance that lines keep from them. */
  shapes: Surroundings<Rect>;
  /** The arrowheads and texts of others that it may not run over. */
  marks: Surroundings<Mark>;
  /** What the legs of its ways meet. */
  met: WeakMap<Way, Leg[][]>;
}

/**
 * Where the connectors of a page run while they are routed one after the other, and what lies around each. All ways are the
 * page's.
 */
export class LinesAround {
  /** The lines that are still to be routed. */
  readonly waiting: Set<string>;
  /** The legs of the lines routed so far, by the cells of the page. */
  private readonly routed = new Map<number, Leg[]>();
  private readonly done = new Map<string, Way>();
  /** The legs of lines that nobody routes. */
  private readonly still = new Map<string, Leg[]>();
  /** There are no such lines. */
  private readonly isAboutAll: boolean;
  private edges: readonly Leg[] | undefined;
  /** What is known until another line is routed. */
  private surroundings: Around | undefined;
  /** The page before the lines change, for which the obstacles are known. */
  protected readonly page: Page;

  constructor(
    protected readonly work: WorkPage,
    lines: Iterable<string>,
  ) {
    this.waiting = new Set(lines);
    this.isAboutAll = this.waiting.size === work.index.order.size;
    this.page = work.page;
  }

  /** The legs near a place that a line would be taken for, and those of some strangers. */
  unrelated(line: Shape, area: Rect, strangers?: ReadonlySet<string>): Leg[] {
    const reach = inflateRect(area, FURTHER);
    const near = this.around(line)
      .legs.near(reach)
      .filter(leg => rectsIntersect(boxOf(leg), reach));
    return [...near, ...this.frames()].filter(
      leg => strangers?.has(leg.line.id) || !isAkin(this.work.doc, line, leg.line),
    );
  }

  /** Others give way to the line from now on. */
  take(line: Shape, way: Way): void {
    this.forget(line);
    this.waiting.delete(line.id);
    this.done.set(line.id, way);
    if (!takesPart(this.page, line)) return;
    for (const leg of legsOf(line, way)) {
      for (const key of cellsOf(leg)) {
        const legs = this.routed.get(key);
        if (legs) legs.push(leg);
        else this.routed.set(key, [leg]);
      }
    }
  }

  /** Where the line runs is in nobody's way until it is taken again. */
  release(line: Shape): void {
    this.forget(line);
    this.waiting.add(line.id);
    this.done.delete(line.id);
  }

  private forget(line: Shape): void {
    if (this.surroundings?.id !== line.id) this.surroundings = undefined;
    for (const key of legsOf(line, this.done.get(line.id) ?? []).flatMap(cellsOf)) {
      const others = this.routed.get(key)?.filter(other => other.line.id !== line.id);
      if (others) this.routed.set(key, others);
    }
  }

  /** The legs of other lines that run where one does, or begin right behind its end. */
  protected legsAt(line: Shape, way: Way, i: number): readonly Leg[] {
    if (i < 0 || i > way.length - 2) return [];
    const { met } = this.around(line);
    let known = met.get(way);
    if (!known) {
      known = [];
      met.set(way, known);
    }
    known[i] ??= this.meeting(line, way, i);
    return known[i];
  }

  /** The legs of other lines on which one runs. */
  protected sharing(line: Shape, way: Way, i: number): Leg[] {
    const leg = legAt(line, way, i);
    return leg ? this.legsAt(line, way, i).filter(other => sharedBy(leg, other) > TOUCH) : [];
  }

  private meeting(line: Shape, way: Way, i: number): Leg[] {
    const leg = legAt(line, way, i);
    if (!leg) return [];
    const area = inflateRect(pointsBounds([way[i]!, way[i + 1]!]), BESIDE);
    const isMet = (other: Leg) =>
      other.isLevel === leg.isLevel && Math.abs(other.at - leg.at) < BESIDE && sharedBy(leg, other) > -GAP;
    return [...this.around(line).legs.near(area).filter(isMet), ...this.frames().filter(isMet)];
  }

  /** The other connectors that run through an area by now, or touch it. */
  othersIn(line: Shape, area: Rect): Shape[] {
    const found = new Set<string>();
    for (const leg of this.around(line).legs.near(area))
      if (rectsIntersect(boxOf(leg), area, ON_LINE)) found.add(leg.line.id);
    return [...found].map(id => this.work.get(id)!);
  }

  /** What lies around the line that is being routed. */
  protected around(line: Shape): Around {
    if (this.surroundings?.id !== line.id) {
      const legs = new Surroundings(area => [...this.routedNear(line, area), ...this.stillNear(line, area)]);
      const shapes = new Surroundings(area => [
        ...connectorObstacles(this.page, line, area).map(r => inflateRect(r, CLEARANCE)),
        ...textsInWay(this.work.doc, this.page, line, area),
      ]);
      const marks = new Surroundings(area => this.marksIn(line, area));
      this.surroundings = { id: line.id, legs, shapes, marks, met: new WeakMap() };
    }
    return this.surroundings;
  }

  /** The arrowheads and texts of other lines in an area that the line may not run over. */
  private marksIn(line: Shape, area: Rect): Mark[] {
    const reach = inflateRect(area, MARK);
    const others = new Set<Shape>();
    for (const leg of this.routedNear(line, reach)) others.add(leg.line);
    for (const leg of this.stillNear(line, reach)) others.add(leg.line);
    const found: Mark[] = [];
    for (const other of others) {
      for (const mark of marksOf(this.work.doc, this.page, other, this.wayOf(other))) {
        if (rectsIntersect(mark.r, area) && !mayShare(line, mark)) found.push(mark);
      }
    }
    return found;
  }

  /** The legs of the lines near a place that were routed. */
  private routedNear({ id: own }: Shape, area: Rect): Leg[] {
    const found = new Set<Leg>();
    if (this.routed.size === 0) return [];
    for (const cell of cellsIn(area)) {
      for (const leg of this.routed.get(cell) ?? []) if (leg.line.id !== own) found.add(leg);
    }
    return [...found];
  }

  /** The edges of containers and the lines between lanes and phases, on which a connector could not be seen. */
  protected frames(): readonly Leg[] {
    const { index } = this.work;
    this.edges ??= [...index.of('containers'), ...index.of('phases')].flatMap(id => {
      const frame = this.work.get(id);
      if (!frame || frame.hidden || frame.angle) return [];
      const { x, y, w, h } = shapeBounds(this.page, frame);
      // The name of a container is divided from what it holds by one more line.
      const { l, t, r, b } = isSeenLane(frame) ? { l: 0, t: 0, r: 0, b: 0 } : headingInsets(frame.cont);
      const [rows, columns] = [new Set([y, y + t, y + h - b, y + h]), new Set([x, x + l, x + w - r, x + w])];
      const level = [...rows].map(at => ({ line: frame, isLevel: true, at, from: x, to: x + w }));
      const upright = [...columns].map(at => ({ line: frame, isLevel: false, at, from: y, to: y + h }));
      if (isSeenPhase(frame)) return frame.sol?.dir === 'v' ? level : upright;
      if (!isSeenLane(frame)) return [...level, ...upright];
      return frame.sol?.dir === 'v' ? upright : level;
    });
    return this.edges;
  }

  /** The legs of the lines near a place that nobody routes. */
  private stillNear({ id: own }: Shape, area: Rect): Leg[] {
    if (this.isAboutAll) return [];
    const found: Leg[] = [];
    for (const { id } of this.work.index.lines.near(area)) {
      if (id === own || this.waiting.has(id) || this.done.has(id)) continue;
      let legs = this.still.get(id);
      if (!legs) {
        const line = this.work.get(id);
        legs = line && takesPart(this.page, line) ? legsOf(line, this.wayOf(line)) : [];
        this.still.set(id, legs);
      }
      found.push(...legs);
    }
    return found;
  }

  /** How a line runs now. */
  wayOf(line: Shape): Way {
    return this.done.get(line.id) ?? (line.parent ? pageRoutePoints(this.page, line) : (line.route ?? []));
  }
}
