import { pointDistance, pointsBounds, rectsIntersect, unitVector } from '../geometry/rect.ts';
import type { Point, Rect } from '../types/index.ts';

/** Texts at the ends of a line: how many, and in which role. */
export interface LineEnds {
  /** Multiplicity at the begin and at the end. */
  b?: string;
  e?: string;
  bRole?: string;
  eRole?: string;
}

declare module '../types/solution.ts' {
  interface SolutionData {
    ends?: LineEnds;
  }
}

/** Where one of these texts stands: its middle in height, and of its width what `anchor` says. */
export interface EndText {
  key: string;
  text: string;
  at: Point;
  anchor: 'start' | 'middle' | 'end';
  /** The height of its letters, in inches. */
  size: number;
}

/** A line that leans less than this is upright: where ends stand is rounded. */
const UPRIGHT = 1e-3;

/** Inches between a shape and the text at the end of its line. */
const GAP = 0.07;

const widthOf = (text: string, size: number): number => 0.5 * size * text.length;

/** The texts at one end of a way: above the line or to its right, and on the other side. */
interface Pair {
  above?: string | undefined;
  below?: string | undefined;
}

const turned = ({ above, below }: Pair): Pair => ({ above: below, below: above });

/**
 * The places along a way. Multiplicities stand above a line or to its right, roles on the other side; at the end of a level
 * line they change places where a role would be struck out there, or written over another.
 */
export function endTexts(points: readonly Point[], ends: LineEnds, fontSize = 10): EndText[] {
  if (points.length < 2) return [];
  const size = Math.max(6, 0.85 * fontSize) / 72;
  const [first, last] = [points.slice(0, 3), points.slice(-3).reverse()] as unknown as [Way, Way];
  const begin = { above: ends.b, below: ends.bRole };
  const end = { above: ends.e, below: ends.eRole };
  const isOnly = points.length === 2;
  const isTurned = isOnly && doMeet(first, begin, end, size) && !doMeet(first, begin, turned(end), size);
  const atBegin = strikes(first, begin, size) ? turned(begin) : begin;
  const atEnd = isTurned || strikes(last, end, size) ? turned(end) : end;
  const textsOf = (b: Pair, e: Pair, isNear = false, rows: Rows = [0, 0]) => [
    ...textsAt('b', first, b, size, { isOnly, isNear }),
    ...textsAt('e', last, e, size, { isOnly, isNear, rows }),
  ];
  const usual = textsOf(atBegin, atEnd);
  if (!areMixed(usual)) return usual;
  const others = ROWS.flatMap(rows =>
    [false, true].flatMap(isNear => [
      textsOf(atBegin, atEnd, isNear, rows),
      textsOf(atBegin, turned(atEnd), isNear, rows),
      textsOf(turned(atBegin), atEnd, isNear, rows),
    ]),
  );
  return others.find(texts => !areMixed(texts) && !areStruck(texts, points)) ?? usual;
}

/** By how many lines the texts at the end stand further off their line, above and below it. */
type Rows = readonly [above: number, below: number];
const ROWS: readonly Rows[] = [
  [0, 0],
  [0, 1],
  [1, 0],
  [1, 1],
];

/** Inches between the text of one end and that of the other, without which they read as one. */
const APART = 0.09;

/** Whether texts of one end stand on those of the other, or so near that they read as one. */
function areMixed(texts: readonly EndText[]): boolean {
  const [begin, end] = ['b', 'e'].map(side => texts.filter(({ key }) => key.startsWith(side)).map(endTextBox));
  return begin!.some(({ x, y, w, h }) =>
    end!.some(box => rectsIntersect({ x: x - APART, y, w: w + 2 * APART, h }, box, -0.005)),
  );
}

/** Whether the line runs through one of its texts. */
function areStruck(texts: readonly EndText[], points: readonly Point[]): boolean {
  const legs = points.slice(1).map((point, i) => pointsBounds([points[i]!, point]));
  return texts.map(endTextBox).some(box => legs.some(leg => rectsIntersect(box, leg)));
}

/** The end of a line, its next point, and the one after that. */
type Way = readonly [end: Point, inner: Point, next?: Point];

/** The direction of a line out of its shape, and the one to the side that counts as above it. */
function directions([end, inner]: Way): { u: Point; n: Point } {
  const u = unitVector({ x: inner.x - end.x, y: inner.y - end.y });
  const flip = Math.abs(u.x) < UPRIGHT ? u.y > 0 : u.x > 0;
  return { u, n: flip ? { x: u.y, y: -u.x } : { x: -u.y, y: u.x } };
}

/** Whether a point beside the end of a line is where its multiplicity stands, not its role. */
export function isAbove(p: Point, way: Way): boolean {
  const { n } = directions(way);
  return (p.x - way[0].x) * n.x + (p.y - way[0].y) * n.y >= 0;
}

/** Texts beside a line that leans less than this stand in its middle, else they begin at it. */
const LEVEL = 0.35;

/** Whether a level line turns into a text that stands beside it, and would not into the other one. */
function strikes(way: Way, { above = '', below = '' }: Pair, size: number): boolean {
  const [end, inner, next] = way;
  const { u, n } = directions(way);
  if (!next || Math.abs(n.x) > LEVEL) return false;
  const room = pointDistance(end, inner) - GAP;
  const isLonger = (text: string) => widthOf(text, size) > room;
  const isUp = (next.x - inner.x) * n.x + (next.y - inner.y) * n.y > 0;
  const [met, other] = isUp ? [above, below] : [below, above];
  return u.x !== 0 && isLonger(met) && !isLonger(other);
}

/** Whether texts at both ends of a level line would be written over each other. */
function doMeet(way: Way, begin: Pair, end: Pair, size: number): boolean {
  const room = pointDistance(way[0], way[1]) - 2 * GAP;
  const isMet = (side: keyof Pair) => {
    const [a, b] = [begin[side], end[side]];
    return Boolean(a && b) && widthOf(`${a} ${b}`, size) > room;
  };
  return Math.abs(directions(way).n.x) <= LEVEL && (isMet('above') || isMet('below'));
}

/** How the texts at an end stand on a short line. */
interface Standing {
  isOnly: boolean;
  /** As close to their shape as they can. */
  isNear?: boolean;
  rows?: Rows;
}

function textsAt(
  key: string,
  way: Way,
  { above, below }: Pair,
  size: number,
  { isOnly, isNear = false, rows = [0, 0] }: Standing,
): EndText[] {
  const { u, n } = directions(way);
  const [end, inner] = way;
  const length = pointDistance(end, inner);
  const textAt = (key: string, text: string | undefined, side: 1 | -1): EndText | [] => {
    if (!text) return [];
    const lean = n.x * side;
    const anchor = lean > LEVEL ? 'start' : lean < -LEVEL ? 'end' : 'middle';
    const isUpright = Math.abs(u.x) < UPRIGHT;
    // Beside each other, upright lines leave no room for a role next to the multiplicity of the next one.
    const usual = 0.16 + 1.2 * size * (isUpright && side < 0 && above ? 2 : 1);
    // On a short line the texts of both ends stay apart.
    const along = Math.min(usual, isOnly ? Math.max(0, length / 2 - 0.6 * size) : Infinity);
    const clear = anchor === 'middle' ? GAP + widthOf(text, size) / 2 : 0;
    const aside = side * size * (anchor === 'middle' ? 0.95 + 1.1 * rows[side > 0 ? 0 : 1] : 0.45);
    const least = isOnly ? Math.min(clear, length / 2) : clear;
    const way = isNear && anchor === 'middle' ? least : Math.max(along, least);
    const at = { x: end.x + u.x * way + n.x * aside, y: end.y + u.y * way + n.y * aside };
    return { key, text, at, anchor, size };
  };
  return [textAt(`${key}t`, above, 1), textAt(`${key}b`, below, -1)].flat();
}

/** About the room that such a text takes. */
export function endTextBox({ text, at, anchor, size }: EndText): Rect {
  const w = widthOf(text, size);
  const x = at.x - { start: 0, middle: w / 2, end: w }[anchor];
  return { x, y: at.y - size / 2, w, h: size };
}
