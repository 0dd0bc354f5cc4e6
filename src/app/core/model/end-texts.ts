import { pointDistance, unitVector } from '../geometry/rect.ts';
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

/** The places along a way. Multiplicities stand above a line or to its right, roles on the other side. */
export function endTexts(points: readonly Point[], ends: LineEnds, fontSize = 10): EndText[] {
  if (points.length < 2) return [];
  const size = Math.max(6, 0.85 * fontSize) / 72;
  const textAt = (key: string, text: string | undefined, end: Point, inner: Point, side: 1 | -1): EndText | [] => {
    if (!text) return [];
    const u = unitVector({ x: inner.x - end.x, y: inner.y - end.y });
    const flip = Math.abs(u.x) < UPRIGHT ? u.y > 0 : u.x > 0;
    const n = flip ? { x: u.y, y: -u.x } : { x: -u.y, y: u.x };
    const lean = n.x * side;
    const anchor = lean > 0.35 ? 'start' : lean < -0.35 ? 'end' : 'middle';
    // On a short line the texts of both ends stay apart.
    const half = points.length === 2 ? pointDistance(end, inner) / 2 : Infinity;
    const along = Math.min(0.16 + 1.2 * size, Math.max(0, half - 0.6 * size));
    const aside = side * size * (anchor === 'middle' ? 0.95 : 0.45);
    const at = { x: end.x + u.x * along + n.x * aside, y: end.y + u.y * along + n.y * aside };
    return { key, text, at, anchor, size };
  };
  const [first, second] = points as [Point, Point];
  const last = points.at(-1)!;
  const beforeLast = points.at(-2)!;
  return [
    textAt('bt', ends.b, first, second, 1),
    textAt('bb', ends.bRole, first, second, -1),
    textAt('et', ends.e, last, beforeLast, 1),
    textAt('eb', ends.eRole, last, beforeLast, -1),
  ].flat();
}

/** About the room that such a text takes. */
export function endTextBox({ text, at, anchor, size }: EndText): Rect {
  const w = 0.5 * size * text.length;
  const x = at.x - { start: 0, middle: w / 2, end: w }[anchor];
  return { x, y: at.y - size / 2, w, h: size };
}
