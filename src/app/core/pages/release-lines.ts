import { builtinMaster } from '../catalogue/catalogue.ts';
import { isEqual } from '../equal.ts';
import { distanceToPolyline } from '../geometry/polyline.ts';
import { forgetBends } from '../model/bends.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { isRelation } from '../model/glued-lines.ts';
import { firstState } from '../model/keep-master.ts';
import { hasText } from '../model/rich-text.ts';
import { SEQUENCE_FLOWS } from '../process/pools.ts';
import { isProcessStep } from '../process/steps.ts';
import { asideRules, joinedRules } from '../registries/rules.ts';
import type { ConnEnd, Page, Point, Shape } from '../types/index.ts';
import { deepCopy } from '../update.ts';

/*
 * What becomes of the connectors at shapes that are deleted: where one led on through a part, a single one is left, and
 * all others go with the part.
 */

type Side = 'begin' | 'end';
const OTHER = { begin: 'end', end: 'begin' } as const;

/** An end of a line at a part that is deleted. */
interface LineEnd {
  line: Shape;
  side: Side;
}

/** Inches by which the two ends of a line that runs straight through a part may be off. */
const IN_LINE = 0.02;

const madeFrom = ({ master }: Shape) => (master === undefined ? undefined : builtinMaster(firstState(master)));

const isOnePin = (a: ConnEnd | undefined, b: ConnEnd): boolean => a?.shape === b.shape && a.point === b.point;

/** Whether two ends may be the same place: at one shape, and not at two pins of it. */
const mayBeOne = (a: ConnEnd | undefined, b: ConnEnd | undefined): boolean =>
  a !== undefined && a.shape === b?.shape && (a.point === undefined || b.point === undefined || a.point === b.point);

/** What a line is to who follows it: flows of a process are one kind, whatever their conditions. */
const kindOf = ({ master = '' }: Shape): string =>
  SEQUENCE_FLOWS.has(master) || master.startsWith('bpmn.') ? 'flow' : master;

/** Whether nothing tells in which direction a line leads. */
const isUndirected = (line: Shape): boolean =>
  (line.style?.line?.endArrow ?? madeFrom(line)?.style?.line?.endArrow) === 0 &&
  !(line.style?.line?.beginArrow ?? madeFrom(line)?.style?.line?.beginArrow);

/** Releases the connectors of doomed shapes: what isn't healed is doomed, too. `now` is the page before the edit. */
export function releaseConnectors(page: Page, now: Page, doomed: Set<string>, heal: boolean): void {
  new Release(page, now, doomed).run(heal);
}

class Release {
  private readonly gluedTo = new Map<string, Set<string>>();
  /** The lines that still lead somewhere, or from one doomed shape to another. */
  private readonly alive = new Set<string>();
  /** Where ends are that were taken over from other lines. */
  private readonly tips = new Map<string, Point | undefined>();

  constructor(
    private readonly page: Page,
    private readonly now: Page,
    private readonly doomed: Set<string>,
  ) {
    for (const id of doomed) this.gluedTo.set(id, new Set());
    for (const { id, kind, conn } of Object.values(now.shapes)) {
      if (kind !== 'line' || !conn?.dynamic) continue;
      const ends = [conn.begin, conn.end].flatMap(glue => (glue && this.gluedTo.get(glue.shape)) ?? []);
      for (const lines of ends) lines.add(id);
      if (!doomed.has(id) || ends.length === 2) this.alive.add(id);
    }
  }

  run(heal: boolean): void {
    for (const [id, lines] of this.gluedTo) {
      const part = this.now.shapes[id];
      if (lines.size === 0 || !part || part.kind === 'line') continue;
      const goOn = heal ? this.goingOn(part, lines) : [];
      const kept = new Set<string>();
      for (const [into, out] of goOn) {
        if (!kept.has(into.line.id) && !kept.has(out.line.id) && this.join(into, out)) kept.add(into.line.id);
      }
      for (const line of lines) {
        if (kept.has(line)) continue;
        this.doomed.add(line);
        this.alive.delete(line);
      }
    }
  }

  /** The pairs of lines that are one without the part between them. */
  private goingOn(part: Shape, lines: ReadonlySet<string>): [into: LineEnd, out: LineEnd][] {
    const ends = [...lines].flatMap((id): LineEnd[] => {
      const line = this.page.shapes[id]!;
      const { begin, end } = line.conn!;
      if (!this.alive.has(id) || begin?.shape === end?.shape || isRelation(line)) return [];
      if (asideRules.some(rule => rule(this.now, line, part))) return [];
      return [{ line, side: end?.shape === part.id ? 'end' : 'begin' }];
    });
    const isStep = isProcessStep(part);
    const kinds = [...new Set(ends.map(({ line }) => kindOf(line)))];
    const passes = madeFrom(part)?.passes;
    if (passes === false || (!passes && !isStep && kinds.length > 1)) return [];
    return kinds.flatMap((kind): [LineEnd, LineEnd][] => {
      const alike = ends.filter(({ line }) => kindOf(line) === kind);
      const [first, second] = alike;
      const isOpen = alike.every(({ line }) => isUndirected(line));
      if (passes && isOpen && alike.length === 2 && this.isBeside(first!, second!)) return [];
      const into = alike.filter(({ side }) => side === 'end');
      const out = alike.filter(({ side }) => side === 'begin');
      // Whatever led to a step goes on to the next one.
      if (out.length === 1 && (into.length === 1 || isStep)) return into.map(end => [end, out[0]!]);
      if (!passes) return [];
      return alike.length === 2 ? [[first!, second!]] : this.straightThrough(part, alike);
    });
  }

  private tipOf({ line, side }: LineEnd): Point | undefined {
    const key = `${line.id} ${side}`;
    if (this.tips.has(key)) return this.tips.get(key);
    return pageRoutePoints(this.now, this.now.shapes[line.id]!).at(side === 'begin' ? 0 : -1);
  }

  /** The lines that meet a part on two sides at one height, such as the wires of each pole of a contactor. */
  private straightThrough(part: Shape, ends: readonly LineEnd[]): [LineEnd, LineEnd][] {
    const places = ends.map(end => ({ end, at: this.tipOf(end) }));
    return places.flatMap(({ end, at }, i) =>
      places.slice(i + 1).flatMap(({ end: other, at: to }): [LineEnd, LineEnd][] => {
        if (!at || !to) return [];
        const off = [Math.abs(at.x - to.x), Math.abs(at.y - to.y)].sort((a, b) => a - b);
        if (off[0]! > IN_LINE || off[1]! < Math.min(part.w, part.h) / 2) return [];
        return [end.side === 'end' ? [end, other] : [other, end]];
      }),
    );
  }

  /** Whether two wires lead from a part to where others lead past it, such as those of a contact beside a button. */
  private isBeside(one: LineEnd, two: LineEnd): boolean {
    const [from, to] = [one, two].map(({ line, side }) => line.conn![OTHER[side]]);
    const others = Object.values(this.now.shapes).filter(
      ({ id, kind, route }) =>
        kind === 'line' && route && !this.doomed.has(id) && id !== one.line.id && id !== two.line.id,
    );
    if (!from && !to) {
      return [one, two].every(({ line, side }) => {
        const tip = this.tipOf({ line, side: OTHER[side] });
        return tip && others.some(other => distanceToPolyline(tip, pageRoutePoints(this.now, other)) < IN_LINE);
      });
    }
    if (from?.point === undefined || to?.point === undefined) return false;
    const partsAt = (pin: ConnEnd) =>
      others.flatMap(({ conn: { begin, end } = {} }) => {
        const far = isOnePin(begin, pin) ? end : isOnePin(end, pin) ? begin : undefined;
        return far ? far.shape : [];
      });
    const past = new Set(partsAt(from));
    return partsAt(to).some(id => past.has(id));
  }

  /** Leads one line to where the other one leads; not when that says nothing. */
  private join(into: LineEnd, out: LineEnd): boolean {
    const { line, side } = into;
    const far = out.line.conn![OTHER[out.side]];
    if (this.isPointless(line, side, far)) return false;
    if (far) {
      line.conn![side] = deepCopy(far);
      this.gluedTo.get(far.shape)?.add(line.id);
    } else {
      delete line.conn![side];
      const end = out.line[OTHER[out.side]];
      if (end) line[side] = deepCopy(end);
    }
    this.tips.set(`${line.id} ${side}`, this.tipOf({ line: out.line, side: OTHER[out.side] }));
    for (const rule of joinedRules) rule(line, out.line);
    forgetBends(line);
    // It may have been chosen with the two parts that it joined.
    this.doomed.delete(line.id);
    return true;
  }

  /**
   * Whether a line shouldn't lead on to a shape: it would lead back to where it comes from, or say what another connector says
   * already, in the same words or without any.
   */
  private isPointless(line: Shape, side: Side, to: ConnEnd | undefined): boolean {
    const from = line.conn![OTHER[side]];
    if (!from || !to) return false;
    if (from.shape === to.shape) return true;
    const saysAsMuch = (other: Shape) => (hasText(line) ? isEqual(other.text, line.text) : !hasText(other));
    return Object.keys(this.now.shapes).some(id => {
      const other = this.now.shapes[id]!.kind === 'line' && !this.doomed.has(id) && this.page.shapes[id];
      if (!other || id === line.id || isRelation(other) || !saysAsMuch(other)) return false;
      const { begin, end } = other.conn ?? {};
      return mayBeOne(begin, side === 'end' ? from : to) && mayBeOne(end, side === 'end' ? to : from);
    });
  }
}
