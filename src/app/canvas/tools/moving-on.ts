import { rectsIntersect } from '../../core/geometry/rect.ts';
import { goingAlong } from '../../core/layout/graph.ts';
import { lengthenLane } from '../../core/layout/lengthen-lane.ts';
import { liesOnOther, lyingOn } from '../../core/layout/lying-on.ts';
import { isChartPart } from '../../core/model/chart-part.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import { containerMargin } from '../../core/model/tree.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { poolsOf } from '../../core/process/pools.ts';
import { slots } from '../../core/slots.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { railsAcross } from './rails.ts';
import { type Axis, READABLE } from './room-on-line.ts';
import type { Wholes } from './wholes.ts';

/** Lists put their members in order themselves. */
export const isInList = (page: Page, { memberOf }: Shape): boolean =>
  page.shapes[memberOf ?? '']?.cont?.kind === 'list';

export function laneOf(page: Page, { memberOf }: Shape): Shape | undefined {
  const lane = page.shapes[memberOf ?? ''];
  return lane?.sol?.cff ? lane : undefined;
}

/** Whether the place of a shape is protected along an axis, or its layer locked. */
export const isFixed = (page: Page, shape: Shape, at: 'x' | 'y'): boolean =>
  Boolean(shape.prot?.[at]) || isOnLockedLayer(page, shape);

/** Whether a shape is in a lane that runs across an axis. */
export function isAcrossLane(page: Page, shape: Shape, at: 'x' | 'y'): boolean {
  const lane = laneOf(page, shape);
  return lane !== undefined && (lane.sol!.dir === 'v') !== (at === 'y');
}

/** Whether a shape is a container, and gets larger with what it holds. */
const isGrowing = (shape: Shape | undefined): boolean => shape?.cont?.autoResize === 'expand' && !shape.sol?.cff;

export function isHeldIn(page: Page, shape: Shape, container: string): boolean {
  for (let { memberOf } = shape; memberOf !== undefined; memberOf = page.shapes[memberOf]?.memberOf) {
    if (memberOf === container) return true;
  }
  return false;
}

/** A shape at an end of a line, as the whole that moves, and the place that the line leads to. */
export interface LineEnd {
  whole: Shape;
  box: Rect;
}

/** Inches that remain at least between what moves on and what it moves towards. */
const AIR = READABLE;

/** What makes room for a step. */
export interface Moving {
  /** It comes behind the step in the line's direction, not before it. */
  isBehind: boolean;
  /** In which direction of the axis it goes. */
  way: number;
  /** The shape at the other end of the line, unless it goes along. */
  stays: string;
  next: string;
  /** The shape next to the step, and all that goes along with it. */
  joined: readonly string[];
}

/** What stands about a new step in a line, and moves on along an axis of the page to make room for it. */
export class MovingOn {
  private readonly now: Page;
  /** The page without the step, which may cover parts of others. */
  private readonly others: Page;
  private readonly at: Axis[0];
  private readonly size: Axis[1];
  private readonly rails: ReturnType<typeof railsAcross>;
  /** The container of both ends, when it gets longer with what it holds: what comes behind it moves on after it. */
  private readonly growing: string | undefined;
  private readonly pools: ReadonlySet<Shape | undefined>;

  constructor(
    doc: Doc,
    private readonly page: Page,
    /** The draft page as it was. */
    private readonly wholes: Wholes,
    axis: Axis,
    private readonly step: string,
    private readonly ends: readonly [before: LineEnd, after: LineEnd],
  ) {
    this.now = wholes.page;
    const { now } = this;
    this.others = { ...now, root: now.root.filter(id => id !== step) };
    [this.at, this.size] = axis;
    this.rails = railsAcross(doc, now, this.at);
    const both = ends.map(({ whole }) => whole);
    // Each pool is a process of its own.
    this.pools = new Set([undefined, ...both.map(poolsOf(now).poolOf)]);
    const [around, other] = both.map(({ memberOf = '' }) => memberOf);
    this.growing = around === other && isGrowing(now.shapes[around!]) ? around : undefined;
  }

  /** What moves when that is what comes behind the step, or else what comes before it; `sign` is the line's direction. */
  when(isBehind: boolean, sign: number): Moving {
    const way = isBehind ? sign : -sign;
    const [before, after] = this.ends;
    const [other, next] = isBehind ? [before, after] : [after, before];
    const { at, size } = this;
    const edgeOf = (box: Rect) => (way > 0 ? box[at] : -box[at] - box[size]);
    const limit = edgeOf(next.box) - 1e-6;
    const isFurther = (shape: Shape) =>
      this.goesOn(shape) && this.wholes.boxesOf(shape).some(box => edgeOf(box) > limit);
    const { id } = next.whole;
    // A line that leads back comes from what lies further on.
    const stays = edgeOf(other.box) > limit ? '' : other.whole.id;
    const how = { isForth: isBehind, isFurther, mayMoveOn: this.goesOn };
    const joined = this.rails.has(id) ? [] : this.joinedTo(id, [this.step, stays], how);
    return { isBehind, way, stays, next: id, joined };
  }

  /** Whether the shape next to the step may not move, or something would come to lie on what may not. */
  isBarred({ way, next, joined }: Moving, by: number): boolean {
    const { at, now } = this;
    if (isFixed(now, now.shapes[next]!, at)) return true;
    const fixed = this.wholes.solid().filter(shape => !joined.includes(shape.id) && isFixed(now, shape, at));
    const boxes = joined.map(this.boxOf);
    return fixed.some(({ id }) => {
      const there = this.boxOf(id);
      return boxes.some(
        box => rectsIntersect({ ...box, [at]: box[at] + way * by }, there) && !rectsIntersect(box, there),
      );
    });
  }

  /** Whether something would leave the page at its upper or left edge, where that has no room, or come into a container. */
  lacksRoom({ way, joined }: Moving, by: number): boolean {
    const { at, now } = this;
    const isOutside = (box: Rect) => box[at] >= 0 && box[at] < by;
    const containers = this.wholes.solid(true).filter(({ id, cont }) => cont && !joined.includes(id));
    return joined.some(id => {
      const box = this.boxOf(id);
      const there = { ...box, [at]: box[at] + way * by };
      const isEntered = (container: Shape) => {
        const around = this.boxOf(container.id);
        return (
          !isHeldIn(now, now.shapes[id]!, container.id) && rectsIntersect(around, there) && !rectsIntersect(around, box)
        );
      };
      return (way < 0 && isOutside(box)) || containers.some(isEntered);
    });
  }

  /** Moves all on, and what is in their way; `placed` is the step where it stands now. */
  move({ way, stays, next, joined }: Moving, by: number, placed: Rect): void {
    const { at, now } = this;
    this.shift(joined, way * by);
    this.moveRails(next, joined, way, by);
    const others = this.wholes
      .movable()
      .filter(shape => ![this.step, stays, ...joined].includes(shape.id) && !isChartPart(shape) && this.goesOn(shape));
    // The step comes into the way of others, too.
    const moved = [
      { ...placed, [at]: placed[at] - way * by },
      ...joined.flatMap(id => this.wholes.seenOf(now.shapes[id]!)),
    ];
    this.push(moved, others, way, by);
    this.lengthen(next, joined, way, by);
  }

  private readonly boxOf = (id: string): Rect => shapeBounds(this.now, this.now.shapes[id]!);

  private shift(ids: readonly string[], by: number): void {
    moveShapes(this.page, [...ids], this.at === 'x' ? by : 0, this.at === 'y' ? by : 0);
  }

  private readonly mayMoveOn = (shape: Shape): boolean =>
    !(isInList(this.now, shape) || isAcrossLane(this.now, shape, this.at) || this.rails.has(shape.id)) &&
    !isFixed(this.now, shape, this.at) &&
    this.pools.has(poolsOf(this.now).poolOf(shape));

  private readonly goesOn = (shape: Shape): boolean =>
    this.mayMoveOn(shape) && (this.growing === undefined || isHeldIn(this.now, shape, this.growing));

  /** A rail stays where it is as long as the wires that lead to it are long enough. */
  private moveRails(next: string, joined: readonly string[], way: number, shift: number): void {
    const { at } = this;
    for (const parts of new Set(this.rails.values())) {
      const left = Object.values(this.now.shapes).flatMap(({ conn, begin, end }) => {
        const ends = [conn?.begin?.shape ?? '', conn?.end?.shape ?? ''];
        if (!begin || !end || !ends.some(id => joined.includes(id)) || !ends.some(id => parts.includes(id))) return [];
        const length = parts.includes(ends[1]!) ? end[at] - begin[at] : begin[at] - end[at];
        return way * length > 0 ? [way * length - READABLE / 2] : [];
      });
      const by = parts.includes(next) ? shift : shift - Math.min(shift, ...left);
      if (by > 0) this.shift(parts, way * by);
    }
  }

  /** Containers get longer with what they hold, and move on what comes behind them; a lane around them gets longer, too. */
  private lengthen(next: string, joined: readonly string[], way: number, shift: number): void {
    const { at, size, now } = this;
    let [holder, inside, by] = [now.shapes[next]!.memberOf ?? '', joined, shift];
    while (this.growing !== undefined && way > 0 && isGrowing(now.shapes[holder])) {
      const { cont, memberOf = '' } = now.shapes[holder]!;
      const box = this.boxOf(holder);
      const edge = box[at] + box[size];
      const held = inside.filter(id => now.shapes[id]!.memberOf === holder).map(this.boxOf);
      by = Math.max(...held.map(inner => inner[at] + inner[size])) + by + containerMargin(cont!) - edge;
      if (by < 1e-6) return;
      const isBehind = (shape: Shape) => this.mayMoveOn(shape) && this.boxOf(shape.id)[at] > edge - 1e-6;
      const how = { isForth: true, isFurther: isBehind, mayMoveOn: isBehind };
      const onwards = this.joinedTo(holder, [this.step, ...joined], how).filter(id => id !== holder);
      const others = this.wholes.solid().filter(shape => isBehind(shape) && !onwards.includes(shape.id));
      this.shift(onwards, by);
      this.push([box, ...onwards.map(this.boxOf)], others, way, by);
      inside = [holder, ...onwards];
      holder = memberOf;
    }
    const lane = now.shapes[holder];
    if (!lane?.sol?.cff) return;
    const ends = inside.map(this.boxOf).map(box => box[at] + box[size]);
    lengthenLane(this.page, lane.id, Math.max(...ends) + by);
    slots.roomInPhases?.(this.page, now, this.step);
  }

  /**
   * A step and those that connectors lead to from it, or back from it, as far as they lie further on; also all that is in a
   * row with one of them.
   */
  private joinedTo(
    first: string,
    except: readonly string[],
    how: { isForth: boolean; isFurther: (shape: Shape) => boolean; mayMoveOn: (shape: Shape) => boolean },
  ): string[] {
    const { at, now } = this;
    const next = new Map<string, { to: string; goes: (shape: Shape) => boolean }[]>();
    const add = (from: string, to: string, goes: (shape: Shape) => boolean) => {
      const ends = next.get(from);
      if (ends) ends.push({ to, goes });
      else next.set(from, [{ to, goes }]);
    };
    const along = new Set(this.alongWith(first));
    for (const { conn, route } of Object.values(now.shapes)) {
      if (!conn?.begin || !conn.end) continue;
      const ends = [conn.begin.shape, conn.end.shape].map(id => {
        const whole = this.wholes.of(id);
        // A container stands for what it holds, and a socket for the ball in it.
        return along.has(whole) || isHeldIn(now, now.shapes[whole]!, first) ? first : whole;
      }) as [string, string];
      const [from, to] = how.isForth ? ends : [ends[1], ends[0]];
      // What a line that runs straight from the side joins stays in a row, however large it is.
      const isRow = route?.length === 2 && Math.abs(route[0]![at] - route[1]![at]) < 1e-6;
      add(from, to, isRow ? how.mayMoveOn : how.isFurther);
      if (isRow) add(to, from, how.mayMoveOn);
    }
    const found = new Set([first]);
    // What is added while the loop runs is visited too.
    for (const id of found) {
      for (const { to, goes } of next.get(id) ?? []) {
        const shape = now.shapes[to];
        if (!except.includes(to) && shape && goes(shape)) found.add(to);
      }
    }
    return [...found].flatMap(this.withMarks);
  }

  /** What is part of a shape. */
  private readonly alongWith = (id: string): string[] => goingAlong(this.others, this.now.shapes[id]!);

  /** What lies on a shape, or marks it, goes with it. */
  private readonly withMarks = (id: string): string[] => [
    id,
    ...this.alongWith(id),
    ...lyingOn(this.now, id).filter(mark => mark !== this.step),
  ];

  /** Moves others on before some boxes that are shifted, so that none comes to lie on them. */
  private push(moved: readonly Rect[], others: readonly Shape[], way: number, shift: number): void {
    const { at, size } = this;
    const places = others
      .filter(({ id }) => !liesOnOther(this.now, id))
      .map(shape => ({ id: shape.id, boxes: this.wholes.seenOf(shape) }));
    const found = new Map<string, number>();
    const queue: { box: Rect; by: number; of?: string }[] = moved.map(box => ({ box, by: shift }));
    // What is added while the loop runs is visited too.
    for (const { box, by, of } of queue) {
      const there = { ...box, [at]: box[at] + way * by };
      // Nothing leaps over another, nor comes to touch it.
      const passed = { ...box, [at]: Math.min(box[at], there[at] - (way < 0 ? AIR : 0)), [size]: box[size] + by + AIR };
      for (const { id, boxes } of places) {
        if (id === of) continue;
        const inTheWay = boxes.filter(other => rectsIntersect(passed, other) && !rectsIntersect(box, other));
        const covered = inTheWay.map(other =>
          way > 0 ? there[at] + there[size] - other[at] : other[at] + other[size] - there[at],
        );
        const needed = Math.min(shift, Math.max(...covered) + AIR);
        if (needed <= (found.get(id) ?? 0) + 1e-6) continue;
        found.set(id, needed);
        queue.push(...boxes.map(other => ({ box: other, by: needed, of: id })));
      }
    }
    for (const [id, by] of found) this.shift(this.withMarks(id), way * by);
  }
}
