import { dropRedundantPoints } from '../../core/geometry/polyline.ts';
import type { Point } from '../../core/types/index.ts';
import { textWidth } from '../../generators/text-width.ts';
import { type BarLabels, BESIDE } from './bar-form.ts';
import type { GanttDef, GanttLink, LinkType } from './definition.ts';
import type { Bar, GanttLayout } from './layout.ts';
import { APART, fromDrawn, isStraight, type Ports, waysOf } from './link-ways.ts';
import { linkTypeOf, placesOf } from './links.ts';

/** What a row of the timescale shows. */
export interface ShownBar {
  place: Bar;
  labels: BarLabels;
}

type Rows = readonly (ShownBar | undefined)[];

type Side = 'l' | 'r';

/** Where a label stands beside a bar. */
function reachOf({ x, w }: Bar, labels: BarLabels, side: Side): [from: number, to: number] {
  const near = BESIDE + (labels.out ?? 0);
  const far = near + textWidth(labels[side] ?? '', LABEL_SIZE);
  return side === 'r' ? [x + w + near - 0.02, x + w + far] : [x - far, x - near + 0.02];
}

/** Other places for the label of a bar: a little further away, or on its other side. */
function otherPlaces({ l, r }: BarLabels): [labels: BarLabels, side: Side][] {
  const text = l || r;
  const [side, other]: [Side, Side] = r ? ['r', 'l'] : ['l', 'r'];
  return [0, 0.08, 0.16, 0.24, 0.32, 0.4, 0.48].flatMap((out): [BarLabels, Side][] => [
    [{ [side]: text, out: out + 0.08 }, side],
    [{ [other]: text, ...(out && { out }) }, other],
  ]);
}

interface Line {
  link: GanttLink;
  type: LinkType;
  /** Rows. */
  from: number;
  to: number;
  ports: Ports;
  legs: Leg[];
  route?: Point[];
  cost: number;
}

/** A straight part of a line: at `at`, from one place to another. */
interface Leg {
  line: Line;
  isUpright: boolean;
  at: number;
  first: number;
  last: number;
}

/** What is bad about a line, from what can be misread to what is merely less neat. */
const COST = {
  /** It runs on the line of another link. */
  same: 16,
  /** It runs so near another one that a click may take that. */
  near: 8,
  /** It ends where others do, and has its last part with them. */
  joins: 3,
  text: 5,
  behindBar: 7,
  outside: 5,
  crossing: 1,
  leg: 0.3,
  /** Each place after the usual one. */
  further: 0.02,
};

/** Parts of lines that are shorter may be near others. */
const SHORT = 0.045;
const SAME = 0.004;
/** Room for the letters of a label above and below the middle of its row. */
const LETTERS = 0.05;
/** Points. */
const LABEL_SIZE = 7;

/** Legs by the strip of the chart that they lie in. */
class Strips {
  private readonly strips = new Map<number, Set<Leg>>();
  private static readonly WIDTH = 0.25;

  *within(first: number, last: number): Generator<Leg> {
    for (let i = Math.floor(first / Strips.WIDTH); i <= Math.floor(last / Strips.WIDTH); i++)
      yield* this.strips.get(i) ?? [];
  }

  add(leg: Leg): void {
    const key = Math.floor(leg.at / Strips.WIDTH);
    const strip = this.strips.get(key);
    if (strip) strip.add(leg);
    else this.strips.set(key, new Set([leg]));
  }

  remove(leg: Leg): void {
    this.strips.get(Math.floor(leg.at / Strips.WIDTH))?.delete(leg);
  }
}

const legsOf = (line: Line, route: readonly Point[]): Leg[] =>
  route.slice(1).map((end, i) => {
    const start = route[i]!;
    const isUpright = Math.abs(start.x - end.x) < 1e-6;
    const [a, b] = isUpright ? [start.y, end.y] : [start.x, end.x];
    return { line, isUpright, at: isUpright ? start.x : start.y, first: Math.min(a, b), last: Math.max(a, b) };
  });

/** Finds ways for the lines of all links at which each can be told from the others. */
class LinkLines {
  private readonly upright = new Strips();
  private readonly level = new Strips();

  constructor(
    private readonly def: GanttDef,
    private readonly layout: GanttLayout,
    private readonly rows: (ShownBar | undefined)[],
  ) {}

  /** Gives a line the best way beside those that have one. */
  place(line: Line): void {
    const [from, to] = [this.rows[line.from]!.place, this.rows[line.to]!.place];
    for (const leg of line.legs) this.stripsOf(leg).remove(leg);
    line.cost = Number.POSITIVE_INFINITY;
    let further = 0;
    for (const way of waysOf(this.def, from, to, this.layout, line.type, line.ports)) {
      if (further + COST.leg >= line.cost) break;
      const route = dropRedundantPoints(way);
      const legs = legsOf(line, route);
      const cost = further + this.costOf(legs, line.cost - further);
      if (cost < line.cost) Object.assign(line, { route, legs, cost });
      further += COST.further;
    }
    for (const leg of line.legs) this.stripsOf(leg).add(leg);
  }

  /** Puts labels that lines run through elsewhere beside their bars, where fewer do. Says whether there were any. */
  moveLabels(): boolean {
    const { x, scaleW } = this.layout;
    let hasMoved = false;
    for (const [i, row] of this.rows.entries()) {
      if (!row || Boolean(row.labels.l) === Boolean(row.labels.r)) continue;
      const { place, labels } = row;
      let least = this.linesThrough(place, labels, labels.r ? 'r' : 'l');
      if (least === 0) continue;
      for (const [other, side] of otherPlaces(labels)) {
        const [from, to] = reachOf(place, other, side);
        const crossed = from >= x && to <= x + scaleW ? this.linesThrough(place, other, side) : least;
        if (crossed >= least) continue;
        least = crossed;
        this.rows[i] = { place, labels: { ...(labels.i && { i: labels.i }), ...other } };
        hasMoved = true;
      }
    }
    return hasMoved;
  }

  private linesThrough(place: Bar, labels: BarLabels, side: Side): number {
    const [left, right] = reachOf(place, labels, side);
    const [top, bottom] = [place.middle - LETTERS, place.middle + LETTERS];
    let count = 0;
    for (const { at, first, last } of this.upright.within(left, right))
      if (left < at && at < right && first < bottom && top < last) count++;
    for (const { at, first, last } of this.level.within(top, bottom))
      if (top < at && at < bottom && first < right && left < last) count++;
    return count;
  }

  private stripsOf({ isUpright }: Leg): Strips {
    return isUpright ? this.upright : this.level;
  }

  /** What is bad about a line now that others have come. */
  costNow = ({ legs }: Line): number => this.costOf(legs, Number.POSITIVE_INFINITY);

  private costOf(legs: readonly Leg[], most: number): number {
    let cost = COST.leg * legs.length;
    for (const leg of legs) {
      if (cost >= most) break;
      cost += this.besideLines(leg) + this.overRows(leg);
    }
    return cost;
  }

  private besideLines(leg: Leg): number {
    const { at, first, last, line } = leg;
    let cost = 0;
    for (const other of this.stripsOf(leg).within(at - APART, at + APART)) {
      if (other.line === line) continue;
      const apart = Math.abs(other.at - at);
      const shared = Math.min(last, other.last) - Math.max(first, other.first);
      if (apart > APART - 1e-6 || shared < SHORT) continue;
      const isSame = apart < SAME;
      const leavesWith = other.line.from === line.from && other.line.type[0] === line.type[0];
      const arrivesWith = other.line.to === line.to && other.line.type[1] === line.type[1];
      if (leavesWith && isSame) continue;
      cost += arrivesWith ? COST.joins : isSame || apart < APART / 2 ? COST.same : COST.near;
    }
    const across = leg.isUpright ? this.level : this.upright;
    for (const other of across.within(first, last)) {
      const isCrossed = first < other.at - SAME && other.at + SAME < last;
      if (isCrossed && other.first + SAME < at && at < other.last - SAME) cost += COST.crossing;
    }
    return cost;
  }

  /** What a leg meets in the rows that it passes. */
  private overRows({ isUpright, at, first, last }: Leg): number {
    const { headH, rowH, x, scaleW } = this.layout;
    const rowAt = (y: number) => Math.floor((y - headH) / rowH);
    const [left, right, top, bottom] = isUpright ? [at, at, first, last] : [first, last, at, at];
    let cost = left < x || right > x + scaleW ? COST.outside : 0;
    for (let row = Math.max(0, rowAt(top)); row <= rowAt(bottom) && row < this.rows.length; row++) {
      const shown = this.rows[row];
      if (!shown) continue;
      const { place, labels } = shown;
      const meets = (from: number, to: number, half: number) =>
        left < to && from < right && top < place.middle + half && place.middle - half < bottom;
      const end = place.x + place.w;
      if (meets(place.x + 0.005, end - 0.005, place.h / 2 - 0.005)) cost += COST.behindBar;
      for (const side of ['l', 'r'] as const) {
        if (labels[side] && meets(...reachOf(place, labels, side), LETTERS)) cost += COST.text;
      }
    }
    return cost;
  }
}

/** So far from the middle of a bar's side lines may reach it. */
const OUTERMOST = 0.045;

/** Lets lines that meet the same side of a bar do so one below the other; those that leave it together are one there. */
function givePorts(def: GanttDef, rows: Rows, lines: readonly Line[]): void {
  const sides = new Map<string, { x: number; isAbove: boolean; take: (port: number) => void }[]>();
  const trunks = new Map<string, { x: number; isAbove: boolean; lines: Line[] }>();
  const add = (key: string, x: number, isAbove: boolean, take: (port: number) => void) =>
    sides.set(key, [...(sides.get(key) ?? []), { x, isAbove, take }]);
  for (const line of lines) {
    const { from, to, type, ports } = line;
    const [first, second] = [rows[from]!.place, rows[to]!.place];
    const isFromBelow = isStraight(def, first, second, type);
    const x = isFromBelow ? first.x + first.w : type[1] === 'S' ? second.x : second.x + second.w;
    // What is nearer to the bar is further out on its side: no line then crosses another one there.
    add(`${to}${type[1]}`, x, from < to, port => {
      ports.arrives = port;
    });
    if (isFromBelow) continue;
    const key = `${from}${type[0]}`;
    const trunk = trunks.get(key);
    if (trunk) trunk.lines.push(line);
    else trunks.set(key, { x: type[0] === 'S' ? first.x : first.x + first.w, isAbove: to < from, lines: [line] });
  }
  for (const [key, { x, isAbove, lines }] of trunks) {
    add(key, x, isAbove, port => {
      for (const { ports } of lines) ports.leaves = port;
    });
  }
  for (const [key, ends] of sides) {
    if (ends.length < 2) continue;
    const nearFirst = key.endsWith('S') ? 1 : -1;
    const above = ends.filter(({ isAbove }) => isAbove).sort((a, b) => nearFirst * (b.x - a.x));
    const below = ends.filter(({ isAbove }) => !isAbove).sort((a, b) => nearFirst * (a.x - b.x));
    for (const [i, { take }] of [...above, ...below].entries()) take(OUTERMOST * ((2 * i) / (ends.length - 1) - 1));
  }
}

interface Drawn {
  /** The lines of the links, by their corners. Those of tasks that the timescale doesn't show are missing. */
  routes: Map<GanttLink, Point[]>;
  /** The labels of the rows, some in other places than the chart wants, out of the way of lines. */
  labels: (BarLabels | undefined)[];
}

/** Draws the links of a chart. */
export function drawLinks(def: GanttDef, layout: GanttLayout, shown: Rows): Drawn {
  const rows = [...shown];
  const places = placesOf(def.tasks);
  const lines = def.links.flatMap((link): Line[] => {
    const [from, to] = [places.get(link[0])!, places.get(link[1])!];
    if (!rows[from] || !rows[to]) return [];
    return [{ link, type: linkTypeOf(link), from, to, ports: { leaves: 0, arrives: 0 }, legs: [], cost: 0 }];
  });
  givePorts(def, rows, lines);
  const all = new LinkLines(def, layout, rows);
  // Those that go straight down can stand anywhere below their bar: the others come first, and then the longest.
  const rank = ({ type, from, to }: Line) =>
    (isStraight(def, rows[from]!.place, rows[to]!.place, type) ? 1e6 : 0) - Math.abs(from - to);
  const order = [...lines].sort((a, b) => rank(a) - rank(b));
  for (const line of order) all.place(line);
  // Some have become free to go elsewhere meanwhile.
  const improve = (from: number) => {
    for (const line of order) if (all.costNow(line) > from) all.place(line);
  };
  improve(COST.near);
  improve(COST.near);
  if (all.moveLabels()) improve(COST.text);
  return {
    routes: new Map(lines.map(({ link, from, route }) => [link, fromDrawn(rows[from]!.place, route!)])),
    labels: rows.map(row => row?.labels),
  };
}
