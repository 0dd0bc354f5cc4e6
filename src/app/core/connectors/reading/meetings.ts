import { centerOf, pointDistance } from '../../geometry/rect.ts';
import { pageRoutePoints } from '../../model/bounds.ts';
import type { WorkPage } from '../../model/work-page.ts';
import { pipes } from '../../registries/pair-lines.ts';
import type { Point, Rect, Shape } from '../../types/index.ts';
import { MAX_STEP } from '../route/in-line.ts';
import { isSamePlace, type Others } from '../route/route.ts';
import { isFree } from './akin.ts';
import { otherAnswers } from './answers.ts';

/** So many shapes are asked on the search for a way back. */
const MAX_SEARCHED = 60;
/** Inches between two ends that one can tell apart. */
const BESIDE = 0.09;
/** Pipes that end closer than that are at one end of a valve, in inches. */
const VALVE = 0.35;
/** At a shape with more connectors none makes way for one that leads straight on. */
const MAX_BRANCHES = 8;

/**
 * Where connectors arrive at a shape and others leave it. Two that share a place would look like one that branches, so
 * the one that leaves takes another side. One that leads back to an earlier step gives way at both its ends, and one from
 * a shape to itself to all others.
 */
export class Meetings {
  private readonly back = new Map<string, boolean>();

  /** `waiting` holds the lines that are still to be routed: where they run now says nothing. */
  constructor(
    private readonly work: WorkPage,
    private readonly waiting: ReadonlySet<string>,
  ) {}

  /**
   * The same lines: first those held at both ends, which can't give way, then those that may run straight, then the others,
   * each time those that lead to a shape before those that leave it; last those that lead back, and loops.
   */
  inOrder(lines: ReadonlySet<string>): string[] {
    const forward = [...lines].filter(id => !this.leadsBack(id) && !this.isLoop(id));
    const first = [...lines].filter(id => this.isHeld(id));
    const ordered = new Set([
      ...first,
      ...this.downstream(forward.filter(id => this.isInLine(id))),
      ...this.downstream(forward),
    ]);
    const last = [...lines].filter(id => !ordered.has(id));
    return [...ordered, ...last.filter(id => !this.isLoop(id)), ...last.filter(id => this.isLoop(id))];
  }

  /** Some lines, those that lead to a shape before those that leave it. */
  private downstream(lines: readonly string[]): Set<string> {
    const wanted = new Set(lines);
    const ordered = new Set<string>();
    const seen = new Set<string>();
    for (const line of lines) {
      const path = [line];
      while (path.length > 0) {
        const id = path.at(-1)!;
        const earlier = seen.has(id) ? [] : this.arrivingAt(this.glueOf(id, 'begin'));
        seen.add(id);
        const next = earlier.filter(other => wanted.has(other) && !seen.has(other));
        if (next.length > 0) path.push(...next);
        else ordered.add(path.pop()!);
      }
    }
    return ordered;
  }

  /** Where others begin and end, as far as a connector has to make way for them. */
  othersOf(line: Shape): Others {
    const { id, conn } = line;
    if (this.isLoop(id)) {
      const places = this.placesAround(id);
      return { begin: places, end: places, onward: [], shared: [], trunks: [], arrive: false };
    }
    const leadsBack = this.leadsBack(id);
    const arriving = isFree(conn?.begin) ? this.arrivingAt(conn!.begin!.shape) : [];
    const leaving = leadsBack && isFree(conn?.end) ? this.leaving(conn!.end!.shape) : [];
    const beside = leadsBack && isFree(conn?.begin) ? this.leaving(conn!.begin!.shape) : [];
    const onward = !leadsBack && isFree(conn?.end) ? this.branchesAt(conn!.end!.shape, true) : [];
    const straight = isFree(conn?.begin) ? this.branchesAt(conn!.begin!.shape, true) : [];
    const givesWay = (other: string) => this.leadsBack(other) && isFree(this.work.get(other)!.conn!.end);
    return {
      begin: [
        ...arriving.flatMap(other => (leadsBack || !givesWay(other) ? this.placeOf(other, -1) : [])),
        ...(isFree(conn?.begin) ? otherAnswers(this.work, line).flatMap(other => this.placeOf(other, 0)) : []),
      ],
      end: leaving.flatMap(other => this.placeOf(other, 0)),
      onward: onward.flatMap(other => this.placeOf(other, 0)),
      shared: beside.flatMap(other => (this.leadsBack(other) ? [] : this.placeOf(other, 0))),
      trunks: straight.flatMap(other => (other === id ? [] : this.placeOf(other, 0))),
      arrive: this.arrivingAt(conn?.end?.shape).length > 1,
      spread: this.spreadOf(id),
      twins: this.olderTwins(line),
    };
  }

  /** Where others run the other way at the shapes of a connector: they arrive at its begin, or leave its end. */
  opposite(id: string): Pick<Others, 'begin' | 'end'> {
    const [arriving, leaving] = this.runningBack(id);
    return {
      begin: arriving.flatMap(other => this.placeOf(other, -1)),
      end: leaving.flatMap(other => this.placeOf(other, 0)),
    };
  }

  /** Those of these others that a way of the connector meets. */
  besides(id: string, way: readonly Point[]): string[] {
    const [arriving, leaving] = this.runningBack(id);
    const isPipe = pipes.has(this.work.get(id)!.master ?? '');
    const isNear = (p: Point, q: Point) => (isPipe ? pointDistance(p, q) < VALVE : isSamePlace(p, q));
    const isAt = (p: Point, other: string, end: 0 | -1) => this.placeOf(other, end).some(q => isNear(p, q));
    return [
      ...arriving.filter(other => isAt(way[0]!, other, -1)),
      ...leaving.filter(other => isAt(way.at(-1)!, other, 0)),
    ];
  }

  private runningBack(id: string): [arriving: string[], leaving: string[]] {
    const { begin, end } = this.work.get(id)!.conn!;
    if (this.isLoop(id)) return [[], []];
    return [isFree(begin) ? this.arrivingAt(begin!.shape) : [], isFree(end) ? this.leaving(end!.shape) : []];
  }

  /** How many older lines run straight between the same two shapes as a straight one. */
  private olderTwins({ id, conn }: Shape): number {
    if (conn?.route !== 'straight') return 0;
    const { order } = this.work.index;
    const [from, to] = [conn.begin?.shape, conn.end?.shape];
    const isTwin = (other: string) => {
      const { route, dynamic, begin, end } = this.work.get(other)!.conn!;
      const joins = begin?.shape === from ? end?.shape === to : begin?.shape === to && end?.shape === from;
      return joins && dynamic && route === 'straight' && isFree(begin) && isFree(end);
    };
    return this.gluedTo(from).filter(other => order.get(other)! < order.get(id)! && isTwin(other)).length;
  }

  /**
   * The way in which a connector and another from the same shape lead apart, to two that stand in a row beyond it: the
   * branches of a tree are not entered from between them.
   */
  private spreadOf(id: string): 'x' | 'y' | undefined {
    const from = this.glueOf(id, 'begin');
    const begin = this.boxOf(from);
    const end = this.boxOf(this.glueOf(id, 'end'));
    const others = this.leaving(from);
    if (!begin || !end || others.length > MAX_BRANCHES) return undefined;
    const [a, b] = [centerOf(begin), centerOf(end)];
    for (const other of others) {
      const beside = this.boxOf(this.glueOf(other, 'end'));
      if (other === id || !beside) continue;
      const c = centerOf(beside);
      if ((b.x - a.x) * (c.x - a.x) < 0 && overlap(end, beside, 'y') && !overlap(end, begin, 'y')) return 'x';
      if ((b.y - a.y) * (c.y - a.y) < 0 && overlap(end, beside, 'x') && !overlap(end, begin, 'x')) return 'y';
    }
    return undefined;
  }

  /** Whether a connector enters one branch of a tree from between the branches. */
  private comesBetween(id: string): boolean {
    const { conn, route } = this.work.get(id)!;
    const axis = conn!.dynamic && route && route.length > 2 ? this.spreadOf(id) : undefined;
    const [from, to] = axis ? pageRoutePoints(this.work.page, this.work.get(id)!).slice(-2) : [];
    return axis !== undefined && Math.abs(from![axis] - to![axis]) > 1e-6;
  }

  private boxOf(id: string | undefined): Rect | undefined {
    const shape = id === undefined ? undefined : this.work.get(id);
    return shape && this.work.bounds(shape);
  }

  /** The other connectors that have to make way for the lines as they run now. */
  met(lines: ReadonlySet<string>): Set<string> {
    const met = new Set<string>();
    const meet = (place: Point | undefined, others: readonly string[], ends: readonly (0 | -1)[]) => {
      if (!place) return;
      for (const other of others) {
        if (lines.has(other) || !this.work.get(other)!.conn!.dynamic) continue;
        if (ends.some(end => this.placeOf(other, end).some(at => isSamePlace(at, place)))) met.add(other);
      }
    };
    for (const id of lines) {
      if (this.isLoop(id)) continue;
      const [begin, end] = [this.placeOf(id, 0)[0], this.placeOf(id, -1)[0]];
      const [from, to] = [this.glueOf(id, 'begin'), this.glueOf(id, 'end')];
      meet(begin, this.loopsAt(from), [0, -1]);
      meet(end, this.loopsAt(to), [0, -1]);
      if (this.leadsBack(id)) continue;
      // One that leads straight on stays where this one has been led beside it.
      const isBeside = (other: string) =>
        this.isStraight(other) && this.placeOf(other, 0).some(at => end && pointDistance(at, end) > BESIDE);
      const leaving = this.leaving(to).filter(other => !isBeside(other));
      meet(end, leaving, [0]);
      if (this.isStraight(id)) meet(begin, this.branchesAt(from, false), [0]);
      const isBackwards = (other: string) => this.leadsBack(other);
      // One that should be straight has no other side to leave by.
      const isOnlyWay = this.work.get(id)!.conn!.route === 'straight' && this.isStraight(id);
      const givesWay = (other: string) => isBackwards(other) || (isOnlyWay && !this.isStraight(other));
      meet(begin, this.arrivingAt(from).filter(givesWay), [-1]);
      meet(begin, this.leaving(from).filter(isBackwards), [0]);
      for (const other of this.leaving(from)) if (!lines.has(other) && this.comesBetween(other)) met.add(other);
    }
    return met;
  }

  /** Whether connectors that are older than this one lead from its end to its begin. */
  private leadsBack(id: string): boolean {
    const known = this.back.get(id);
    if (known !== undefined) return known;
    const { order } = this.work.index;
    const [from, to] = [this.glueOf(id, 'begin'), this.glueOf(id, 'end')];
    const reached = new Set(from === undefined || to === undefined || from === to ? [] : [to]);
    // What is added while the loop runs is visited too.
    for (const shape of reached) {
      if (shape === from || reached.size > MAX_SEARCHED) break;
      for (const line of this.leaving(shape)) {
        const next = this.glueOf(line, 'end');
        if (next !== undefined && order.get(line)! < order.get(id)!) reached.add(next);
      }
    }
    const leadsBack = from !== undefined && reached.has(from);
    this.back.set(id, leadsBack);
    return leadsBack;
  }

  /** Whether a connector could run straight between its shapes. */
  private isInLine(id: string): boolean {
    const [from, to] = (['begin', 'end'] as const).map(end => this.work.get(this.glueOf(id, end) ?? ''));
    if (!from || !to) return false;
    const [a, b] = [from, to].map(shape => centerOf(this.work.bounds(shape))) as [Point, Point];
    return Math.min(Math.abs(a.x - b.x), Math.abs(a.y - b.y)) <= MAX_STEP;
  }

  private isStraight(id: string): boolean {
    return !this.waiting.has(id) && this.work.get(id)!.route?.length === 2;
  }

  private glueOf(id: string, end: 'begin' | 'end'): string | undefined {
    return this.work.get(id)?.conn?.[end]?.shape;
  }

  private isHeld(id: string): boolean {
    const { begin, end } = this.work.get(id)!.conn!;
    return begin !== undefined && end !== undefined && !isFree(begin) && !isFree(end);
  }

  private isLoop(id: string): boolean {
    const shape = this.glueOf(id, 'begin');
    return shape !== undefined && shape === this.glueOf(id, 'end');
  }

  private gluedTo(shape: string | undefined): readonly string[] {
    return (shape === undefined ? undefined : this.work.index.glued.get(shape)) ?? [];
  }

  private arrivingAt(shape: string | undefined): string[] {
    return this.gluedTo(shape).filter(id => this.glueOf(id, 'end') === shape && !this.isLoop(id));
  }

  private leaving(shape: string | undefined): string[] {
    return this.gluedTo(shape).filter(id => this.glueOf(id, 'begin') === shape && !this.isLoop(id));
  }

  /** The connectors that leave a shape and run straight, or don't; none where they are many. */
  private branchesAt(shape: string | undefined, areStraight: boolean): string[] {
    if (this.gluedTo(shape).length > MAX_BRANCHES) return [];
    return this.leaving(shape).filter(id => this.isStraight(id) === areStraight);
  }

  private loopsAt(shape: string | undefined): string[] {
    return this.gluedTo(shape).filter(id => this.isLoop(id));
  }

  /** Where the others begin and end at the shape of a loop, older loops among them. */
  private placesAround(loop: string): Point[] {
    const shape = this.glueOf(loop, 'begin');
    const { order } = this.work.index;
    return this.gluedTo(shape).flatMap(id => {
      if (this.isLoop(id))
        return order.get(id)! < order.get(loop)! ? [...this.placeOf(id, 0), ...this.placeOf(id, -1)] : [];
      return this.placeOf(id, this.glueOf(id, 'begin') === shape ? 0 : -1);
    });
  }

  /** The page point at which a connector begins or ends; none before it has been routed. */
  private placeOf(id: string, end: 0 | -1): Point[] {
    const line = this.work.get(id)!;
    return line.route && !this.waiting.has(id) ? [pageRoutePoints(this.work.page, line).at(end)!] : [];
  }
}

/** Whether two boxes stand beside each other, or above each other. */
const overlap = (a: Rect, b: Rect, axis: 'x' | 'y'): boolean => {
  const size = axis === 'x' ? 'w' : 'h';
  return a[axis] < b[axis] + b[size] && b[axis] < a[axis] + a[size];
};
