import type { VNode } from 'preact';
import { arcSegments } from '../core/geometry/curves.ts';
import { flattenPath, segsToPath, transformSegs } from '../core/geometry/path.ts';
import { polylineToSegs } from '../core/geometry/polyline.ts';
import { clamp, lerpPoint, pointDistance, unitVector } from '../core/geometry/rect.ts';
import type { LineStyle, Matrix, Point, Segment, Segments } from '../core/types/index.ts';
import { cutCurve } from './cut-curve.ts';
import { round5 } from './round.ts';
import { lineWeight } from './stroke.tsx';

export const ARROW_SIZE_NAMES: readonly string[] = [
  'Very small',
  'Small',
  'Medium',
  'Large',
  'Extra large',
  'Jumbo',
  'Colossal',
];
/** Lengths in inches on a thin line. */
const ARROW_BASE_SIZES: readonly number[] = [0.045, 0.06, 0.08, 0.11, 0.15, 0.21, 0.3];

interface LineEnd {
  name: string;
  /** Drawn with length 1, the tip at the origin: x runs back along the line, y to the side. */
  segs: Segments;
  fill: 'line' | 'white' | 'none';
  /** How far the line is shortened under the end. */
  trim: number;
}

type XY = readonly [back: number, aside: number];

/** Half the width of an end of length 1. */
const F = 0.45;
const TIP: XY = [0, 0];

const points = (all: readonly XY[]): Point[] => all.map(([x, y]) => ({ x, y }));
const open = (...all: XY[]): Segments => polylineToSegs(points(all));
const closed = (...all: XY[]): Segments => polylineToSegs(points(all), true);
const circle = (center: number, radius: number): Segments => [
  [0, center + radius, 0],
  ...arcSegments(center, 0, radius, radius, 0, 2 * Math.PI),
  [3],
];
const triangle = (tip = 0, base = 1): Segments => closed([tip, 0], [base, F], [base, -F]);
const square = (side: number, half: number): Segments => closed([0, half], [side, half], [side, -half], [0, -half]);
const diamond = (length: number, half: number): Segments =>
  closed(TIP, [length / 2, half], [length, 0], [length / 2, -half]);
const bar = (at: number): Segments => open([at, F], [at, -F]);
/** Of two lines, so that a white fill leaves the middle toe to be seen. */
const CROWS_FOOT = [...open([0, 1.2 * F], [1, 0]), ...open([1, 0], [0, -1.2 * F])];
const STEALTH = closed(TIP, [1.15, 0.8 * F], [0.8, 0], [1.15, -0.8 * F]);
const FORK = closed([0, F], [1, 0], [0, -F]);
const CROSS_REACH = 0.7 * F;

const end = (name: string, fill: LineEnd['fill'], trim: number, ...parts: Segments[]): LineEnd => ({
  name,
  fill,
  trim,
  segs: parts.flat(),
});

const LINE_ENDS: readonly LineEnd[] = [
  end('None', 'none', 0),
  end('Open arrow', 'none', 0, open([1, F], TIP, [1, -F])),
  end('Filled arrow', 'line', 0.7, closed(TIP, [1, F], [0.75, 0], [1, -F])),
  end('Open wide arrow', 'none', 0, open([0.8, 1.5 * F], TIP, [0.8, -1.5 * F])),
  end('Filled triangle', 'line', 0.92, triangle()),
  end('Narrow filled triangle', 'line', 1.1, closed(TIP, [1.2, 0.55 * F], [1.2, -0.55 * F])),
  end('Open triangle', 'white', 1, triangle()),
  end('Stealth', 'line', 0.75, STEALTH),
  end('Open stealth', 'white', 0.8, STEALTH),
  end('Bar', 'none', 0, open([0, 1.1 * F], [0, -1.1 * F])),
  end('Filled circle', 'line', 0.4, circle(0.4, 0.4)),
  end('Filled square', 'line', 0.4, square(0.8, 0.8 * F)),
  end('Filled diamond', 'line', 0.7, diamond(1.4, F)),
  end('Filled triangle (standard)', 'line', 0.92, triangle()),
  end('Open triangle (white)', 'white', 1, triangle()),
  end('Half arrow', 'line', 0.9, closed(TIP, [1, F], [1, 0])),
  end('Double arrow', 'line', 1.2, triangle(0, 0.7), triangle(0.6, 1.3)),
  end('Line arrow', 'none', 0, open([1.2, 0.6 * F], TIP, [1.2, -0.6 * F])),
  end('Indented arrow', 'line', 0.55, closed(TIP, [1, 1.1 * F], [0.6, 0], [1, -1.1 * F])),
  end('Curved arrow', 'none', 0, [
    [0, 1, F],
    [2, 0.4, 0.5 * F, 0.1, 0.1 * F, 0, 0],
    [2, 0.1, -0.1 * F, 0.4, -0.5 * F, 1, -F],
  ]),
  end('Open circle', 'white', 0.8, circle(0.4, 0.4)),
  end('Open diamond', 'white', 1.4, diamond(1.4, F)),
  end('Open square', 'white', 0.8, square(0.8, 0.8 * F)),
  end('Cross', 'none', 0, open([0.9, F], [0.1, -F]), open([0.9, -F], [0.1, F])),
  end('Slash', 'none', 0, open([0.8, F], [0.2, -F])),
  end('Dot', 'line', 0, circle(0, 0.22)),
  end('Open fork', 'none', 0, open([0, F], [1, 0], [0, -F])),
  end('Fork', 'line', 0, FORK),
  end('Fork with bar', 'white', 0, FORK, bar(1)),
  end('One (crow’s foot)', 'none', 0, bar(0.8)),
  end('Many (crow’s foot)', 'none', 0, CROWS_FOOT, open(TIP, [1, 0])),
  end('Zero or one', 'white', 0, bar(0.6), circle(1.2, 0.25)),
  end('Zero or many', 'white', 0, CROWS_FOOT, circle(1.35, 0.25)),
  end('One or many', 'none', 0, CROWS_FOOT, bar(1.2)),
  end('One and only one', 'none', 0, bar(0.6), bar(1)),
  end('Zero', 'white', 0, circle(0.9, 0.28)),
  end('Many with bars', 'none', 0, CROWS_FOOT, bar(1.25), bar(1.45)),
  end('Double open arrow', 'none', 0, open([1, F], TIP, [1, -F]), open([1.6, F], [0.6, 0], [1.6, -F])),
  end('Double filled arrow', 'line', 1.6, triangle(), triangle(0.7, 1.7)),
  end('Half open arrow', 'white', 0.9, closed(TIP, [1, F], [1, 0])),
  end('Half filled arrow (lower)', 'line', 0.9, closed(TIP, [1, -F], [1, 0])),
  end('Small filled square', 'line', 0.6, square(0.6, 0.6 * F)),
  end('Small open diamond', 'white', 1, diamond(1, 0.7 * F)),
  end('Back slash', 'none', 0, open([0.3, -1.1 * F], [-0.3, 1.1 * F])),
  end('X', 'none', 0, open([0.8, F], [0, -F]), open([0.8, -F], [0, F])),
  end(
    'Circled X',
    'white',
    0.9,
    circle(F, F),
    open([F - CROSS_REACH, CROSS_REACH], [F + CROSS_REACH, -CROSS_REACH]),
    open([F - CROSS_REACH, -CROSS_REACH], [F + CROSS_REACH, CROSS_REACH]),
  ),
];

export const LINE_END_NAMES: readonly string[] = LINE_ENDS.map(({ name }) => name);
export const LINE_END_IDS: readonly number[] = LINE_ENDS.map((_, id) => id);

/** An end of a line as it is drawn, and how far the line is shortened under it. */
export interface LineEndShape {
  segs: Segments;
  fill: LineEnd['fill'];
  trim: number;
}

/**
 * The end with the given number at a tip; `direction` is the unit vector in which the line arrives there. `weight` in
 * points. Nothing for a line without an end there.
 */
export function lineEndShape(
  id: number | undefined,
  sizeIndex: number | undefined,
  weight: number,
  tip: Point,
  direction: Point,
): LineEndShape | undefined {
  if (!id) return undefined;
  const { segs, fill, trim } = LINE_ENDS[id] ?? LINE_ENDS[4]!;
  const size = ARROW_BASE_SIZES[clamp(Math.round(sizeIndex ?? 2), 0, 6)] ?? 0.08;
  const r = size * Math.max(1, (Math.max(weight, 0.5) / 0.75) ** 0.55);
  const { x, y } = direction;
  const place: Matrix = [-x * r, -y * r, -y * r, x * r, tip.x, tip.y];
  return { segs: transformSegs(segs, place), fill, trim: trim * r };
}

interface PathEnd {
  tip: Point;
  /** Unit vector out of the path. */
  dir: Point;
}

/** Nearer points than this don't tell in which direction a path ends. */
const TANGENT_REACH = 0.02;

function endOf(pts: readonly Point[]): PathEnd {
  const tip = pts[0]!;
  const from = pts.find(p => pointDistance(p, tip) > TANGENT_REACH) ?? pts[1]!;
  return { tip, dir: unitVector({ x: tip.x - from.x, y: tip.y - from.y }) };
}

/** Where a path starts and ends, and in which directions; nothing for a path without length. */
function pathEndTangents(segs: Segments): { start: PathEnd; end: PathEnd } | undefined {
  const lines = flattenPath(segs, 0.002);
  const first = lines[0];
  const last = lines.at(-1);
  if (!first || !last) return undefined;
  return { start: endOf(first.pts), end: endOf([...last.pts].reverse()) };
}

/** The path, shortened at both ends but never past the next point. */
export function trimPathEnds(segs: Segments, begin: number, end: number): Segments {
  if (begin <= 0 && end <= 0) return segs;
  const trimmed = [...segs];
  const move = trimmed[0];
  const next = trimmed[1];
  if (begin > 0 && move?.[0] === 0 && next) {
    const from = { x: move[1], y: move[2] };
    const to = next[0] === 1 || next[0] === 2 ? { x: next[1], y: next[2] } : from;
    const p = towards(from, to, begin);
    trimmed[0] = [0, p.x, p.y];
  }
  const last = trimmed.at(-1);
  const before = trimmed.at(-2);
  if (end > 0 && before && last && (last[0] === 1 || last[0] === 2)) {
    const to = last[0] === 2 ? { x: last[3], y: last[4] } : endPoint(before);
    if (to) {
      const [x, y] = last[0] === 2 ? [last[5], last[6]] : [last[1], last[2]];
      const p = towards({ x, y }, to, end);
      trimmed[trimmed.length - 1] = last[0] === 2 ? [2, last[1], last[2], last[3], last[4], p.x, p.y] : [1, p.x, p.y];
    }
  }
  return trimmed;
}

function towards(from: Point, to: Point, by: number): Point {
  const distance = pointDistance(from, to);
  return distance <= by ? to : lerpPoint(from, to, by / distance);
}

const endPoint = (seg: Segment): Point | undefined =>
  seg[0] === 3 ? undefined : seg[0] === 2 ? { x: seg[5], y: seg[6] } : { x: seg[1], y: seg[2] };

/** Where strokes meet in a point sharper than this, the point is cut off. */
const MITER_LIMIT = 4;

/** How far the stroked point of a line end reaches beyond the tip of its outline, for each unit of the stroke's width. */
function pointReach(segs: Segments): number {
  let reach = 0;
  for (const { pts, closed } of flattenPath(segs)) {
    for (const [i, { x, y }] of pts.entries()) {
      const before = pts[closed && i === 0 ? pts.length - 1 : i - 1];
      const after = pts[closed ? (i + 1) % pts.length : i + 1];
      if (x || y || !before || !after) continue;
      const [a, b] = [Math.atan2(before.y, before.x), Math.atan2(after.y, after.x)];
      const miter = 1 / Math.abs(Math.sin((a - b) / 2));
      if (miter <= MITER_LIMIT) reach = Math.max(reach, (miter * Math.cos((a + b) / 2)) / 2);
    }
  }
  return reach;
}

const REACHES = LINE_ENDS.map(({ segs }) => pointReach(segs));

/** The outlines of what stands at the ends of a line, and the path shortened under them. A closed path has no ends. */
export function withLineEnds(
  line: LineStyle,
  segs: Segments,
): { segs: Segments; begin?: LineEndShape; end?: LineEndShape } {
  const hasEnds = line.pattern && (line.beginArrow || line.endArrow) && segs.at(-1)?.[0] !== 3;
  const tangents = hasEnds ? pathEndTangents(segs) : undefined;
  if (!tangents) return { segs };
  const weight = lineWeight(line);
  /** Drawn so far back that its point ends where the line does. */
  const headOf = (id: number | undefined, size: number | undefined, { tip, dir }: PathEnd) => {
    const back = ((REACHES[id ?? 0] ?? REACHES[4]!) * weight) / 72;
    const head = lineEndShape(id, size, weight, { x: tip.x - dir.x * back, y: tip.y - dir.y * back }, dir);
    return head && { ...head, trim: head.trim + back };
  };
  let path = segs;
  /** The end at one side, with the path shortened there. A curve leads straight into what covers its last part. */
  const endAt = (side: 'start' | 'end', id: number | undefined, size: number | undefined) => {
    if (!id) return undefined;
    const { tip, dir } = tangents[side];
    const head = headOf(id, size, { tip, dir });
    const trim = head?.trim ?? 0;
    const curve = trim > 0 ? cutCurve(path, side, trim) : undefined;
    path = curve?.segs ?? trimPathEnds(path, side === 'start' ? trim : 0, side === 'end' ? trim : 0);
    if (!curve) return head;
    return headOf(id, size, { tip, dir: unitVector({ x: tip.x - curve.cut.x, y: tip.y - curve.cut.y }) });
  };
  const begin = endAt('start', line.beginArrow, line.beginArrowSize);
  const end = endAt('end', line.endArrow, line.endArrowSize);
  return { segs: path, begin, end };
}

const FILLS = { white: '#ffffff', none: 'none' };

/** The ends of a line as elements, and the path shortened under them. */
export function addArrowheads(line: LineStyle, segs: Segments, color: string): { segs: Segments; heads: VNode[] } {
  const { segs: path, begin, end } = withLineEnds(line, segs);
  const heads = [
    { head: begin, key: 'ab' },
    { head: end, key: 'ae' },
  ].flatMap(({ head, key }) =>
    head ? (
      <path
        key={key}
        d={segsToPath(head.segs)}
        fill={head.fill === 'line' ? color : FILLS[head.fill]}
        stroke={color}
        stroke-width={round5(lineWeight(line) / 72)}
        stroke-linejoin="miter"
        stroke-linecap="butt"
      />
    ) : (
      []
    ),
  );
  return { segs: path, heads };
}
