/*
 * Turns SVG path text into a list of segments and back, and measures or flattens such lists. A
 * segment's first number tells its kind: 0 moves, 1 draws a line, 2 is a cubic curve and 3 closes
 * the figure. Relative commands, arcs and quadratic curves are resolved while parsing, so the
 * other functions meet only absolute points. A segment doesn't hold its own starting point; walks
 * that need it track the pen and take it back to the figure's start on a close.
 */
import type { Matrix, Point, Polyline, Rect, Segment, Segments } from '../types/index.ts';
import { arcToCubics, cubicAt, cubicExtrema } from './curves.ts';
import { IDENTITY } from './matrix.ts';

/**
 * A sign or a second decimal point begins a new number: 10-5 gives 10 and -5, 1.5.5 gives 1.5 and
 * .5. Any letter becomes a token, known command or not, while spaces and commas match nothing and
 * fall away.
 */
const TOKEN = /[a-z]|[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?/gi;
const PARAMETERS: Record<string, number> = { M: 2, L: 2, H: 1, V: 1, C: 6, S: 4, Q: 4, T: 2, A: 7, Z: 0 };

/** Reads the data of an SVG path; what is no path command gives nothing. */
export function parsePath(text: string): Segments {
  const tokens: string[] = text.match(TOKEN) ?? [];
  const segs: Segments = [];
  let at = 0;
  let command = '';
  let x = 0;
  let y = 0;
  let startX = 0;
  let startY = 0;
  /** The control point that S and T mirror, and which of them may. */
  let mirror = { of: '', x: 0, y: 0 };

  const isNumber = () => at < tokens.length && !/^[a-z]$/i.test(tokens[at]!);
  // NaN stands for a missing number and consumes nothing, so a command letter that comes too early
  // is still there for the next round.
  const read = () => (isNumber() ? Number(tokens[at++]) : Number.NaN);
  /** The flags of an arc may run together with what follows them. */
  const readFlag = () => {
    if (!isNumber()) return false;
    const token = tokens[at]!;
    if (token.length > 1 && (token[0] === '0' || token[0] === '1')) {
      // The rest goes back in place for the next read: 105 yields the flags 1 and 0, then the
      // number 5.
      tokens[at] = token.slice(1);
      return token[0] === '1';
    }
    at++;
    return Number(token) !== 0;
  };

  while (at < tokens.length) {
    if (!isNumber()) {
      command = tokens[at++]!;
      if (command.toUpperCase() === 'Z') {
        segs.push([3]);
        x = startX;
        y = startY;
        mirror = { of: '', x, y };
        // Numbers right after a close belong to no command; with the empty one they are skipped
        // below.
        command = '';
        continue;
      }
    }
    const kind = command.toUpperCase();
    const count = PARAMETERS[kind];
    if (!count) {
      // Each round of the loop must consume at least one token, or it would never end.
      while (isNumber()) at++;
      continue;
    }
    if (!isNumber()) continue;
    // A capital letter means absolute coordinates, so the base is 0; otherwise it is the pen
    // position before this command.
    const baseX = command === kind ? 0 : x;
    const baseY = command === kind ? 0 : y;
    if (kind === 'A') {
      const [rx, ry, rotation] = [read(), read(), read()];
      const large = readFlag();
      const sweep = readFlag();
      const end = { x: baseX + read(), y: baseY + read() };
      // An arc cut short leaves the pen where it was and adds nothing.
      if (![rx, ry, rotation, end.x, end.y].every(Number.isFinite)) continue;
      segs.push(...arcToCubics({ x, y }, rx, ry, rotation, large, sweep, end));
      x = end.x;
      y = end.y;
      mirror = { of: '', x, y };
      continue;
    }
    const n: number[] = [];
    while (n.length < count && isNumber()) n.push(read());
    if (n.length < count) continue;
    // The last control point mirrored in the pen position: (1, 2) seen from (2, 2) gives (3, 2).
    // It counts only if the previous curve was of the matching kind; otherwise the pen position
    // serves as control point.
    const [mx, my] = [2 * x - mirror.x, 2 * y - mirror.y];
    const px = (i: number) => baseX + n[i]!;
    const py = (i: number) => baseY + n[i]!;
    // The same curve as a cubic: each control point lies two thirds of the way from an end to the
    // quadratic one. From 0 to 10 with control 5, that gives 3.3333 and 6.6667. The pen moves
    // last, since the segment is computed from its old position.
    const quadratic = (qx: number, qy: number, ex: number, ey: number) => {
      segs.push([
        2,
        x + (2 / 3) * (qx - x),
        y + (2 / 3) * (qy - y),
        ex + (2 / 3) * (qx - ex),
        ey + (2 / 3) * (qy - ey),
        ex,
        ey,
      ]);
      mirror = { of: 'Q', x: qx, y: qy };
      x = ex;
      y = ey;
    };
    if (kind === 'Q') quadratic(px(0), py(1), px(2), py(3));
    else if (kind === 'T') quadratic(...(mirror.of === 'Q' ? ([mx, my] as const) : ([x, y] as const)), px(0), py(1));
    else if (kind === 'C' || kind === 'S') {
      const first = kind === 'C' ? [px(0), py(1)] : mirror.of === 'C' ? [mx, my] : [x, y];
      // S leaves out the first control point, so its numbers begin with the second.
      const o = kind === 'C' ? 2 : 0;
      segs.push([2, first[0]!, first[1]!, px(o), py(o + 1), px(o + 2), py(o + 3)]);
      mirror = { of: 'C', x: px(o), y: py(o + 1) };
      [x, y] = [px(o + 2), py(o + 3)];
    } else {
      [x, y] = [kind === 'V' ? x : px(0), kind === 'H' ? y : kind === 'V' ? py(0) : py(1)];
      segs.push([kind === 'M' ? 0 : 1, x, y]);
      mirror = { of: '', x, y };
      if (kind === 'M') {
        [startX, startY] = [x, y];
        // Further pairs after a move are lines, relative if the move was: m1 1 2 0 leads to (1,
        // 1), then draws to (3, 1).
        command = command === 'M' ? 'L' : 'l';
      }
    }
  }
  return segs;
}

/** Inches. Browsers take seconds to draw some curves that lead farther away, and never finish others. */
const FARTHEST = 1e5;

/** A number of path data: 4 decimals at most, in its shortest form. */
export function pathNum(n: number): string {
  // NaN passes through both limits and becomes 0 in the next line; infinities end at the limits.
  const near = Math.max(-FARTHEST, Math.min(FARTHEST, n));
  return String(Math.round(near * 1e4) / 1e4 || 0);
}

/** The data of an SVG path, every point taken through the matrix first. */
export function segsToPath(segs: Segments, M?: Matrix): string {
  let text = '';
  for (const seg of M ? transformSegs(segs, M) : segs) {
    if (seg[0] === 3) text += 'Z';
    else if (seg[0] === 2) {
      text += `C${pathNum(seg[1])} ${pathNum(seg[2])} ${pathNum(seg[3])} ${pathNum(seg[4])} ${pathNum(seg[5])} ${pathNum(seg[6])}`;
    } else text += `${seg[0] === 0 ? 'M' : 'L'}${pathNum(seg[1])} ${pathNum(seg[2])}`;
  }
  return text;
}

/** The same for straight lines through points, every coordinate multiplied by the scale first. */
export function pointsToPath(points: readonly Point[], closed = false, scale = 1): string {
  let text = '';
  for (const { x, y } of points) text += `${text ? 'L' : 'M'}${pathNum(x * scale)} ${pathNum(y * scale)}`;
  return closed ? `${text}Z` : text;
}

export function transformSegs(segs: Segments, M: Matrix): Segments {
  const [a, b, c, d, e, f] = M;
  // Control points go through the matrix just as end points do, which gives exactly the
  // transformed cubic.
  return segs.map((seg): Segment => {
    if (seg[0] === 3) return [3];
    if (seg[0] !== 2) return [seg[0], a * seg[1] + c * seg[2] + e, b * seg[1] + d * seg[2] + f];
    return [
      2,
      a * seg[1] + c * seg[2] + e,
      b * seg[1] + d * seg[2] + f,
      a * seg[3] + c * seg[4] + e,
      b * seg[3] + d * seg[4] + f,
      a * seg[5] + c * seg[6] + e,
      b * seg[5] + d * seg[6] + f,
    ];
  });
}

/** The bounds with the bulges of curves, or null for a path without points. */
export function pathBounds(segs: Segments, M: Matrix = IDENTITY): Rect | null {
  // Most shapes are only moved: the bounds can be, too.
  const isMoved = M[0] === 1 && M[1] === 0 && M[2] === 0 && M[3] === 1;
  // Inside out at first, so that the first point sets all four sides. If they are still so at the
  // end, there was no point.
  let left = Infinity;
  let top = Infinity;
  let right = -Infinity;
  let bottom = -Infinity;
  let x = 0;
  let y = 0;
  let startX = 0;
  let startY = 0;
  for (const seg of isMoved ? segs : transformSegs(segs, M)) {
    if (seg[0] === 3) {
      x = startX;
      y = startY;
      continue;
    }
    if (seg[0] === 2) {
      const [, x1, y1, x2, y2, ex, ey] = seg;
      // Control points may lie far outside the curve, so only its own turning points count, for
      // each axis separately.
      for (const t of cubicExtrema(x, x1, x2, ex)) {
        const bulge = cubicAt(x, x1, x2, ex, t);
        [left, right] = [Math.min(left, bulge), Math.max(right, bulge)];
      }
      for (const t of cubicExtrema(y, y1, y2, ey)) {
        const bulge = cubicAt(y, y1, y2, ey, t);
        [top, bottom] = [Math.min(top, bulge), Math.max(bottom, bulge)];
      }
      x = ex;
      y = ey;
    } else {
      x = seg[1];
      y = seg[2];
    }
    if (seg[0] === 0) {
      startX = x;
      startY = y;
    }
    // Moves count too, even one that nothing is drawn from, unlike in flattenPath.
    if (x < left) left = x;
    if (x > right) right = x;
    if (y < top) top = y;
    if (y > bottom) bottom = y;
  }
  if (left > right) return null;
  return { x: left + (isMoved ? M[4] : 0), y: top + (isMoved ? M[5] : 0), w: right - left, h: bottom - top };
}

/** Curves become chords, 2 to 64 each. */
export function flattenPath(segs: Segments, tolerance = 0.01): Polyline[] {
  const lines: Polyline[] = [];
  let open: Polyline | null = null;
  let at: Point = { x: 0, y: 0 };
  let start = at;
  // Points are shared, not copied: a figure that follows a close begins with the same object as
  // the one before it.
  const begin = (): Polyline => {
    const line = { pts: [at], closed: false };
    lines.push(line);
    start = at;
    return line;
  };
  for (const seg of segs) {
    if (seg[0] === 3) {
      // The first point is not repeated at the end; the flag alone tells of the closing side.
      if (open) open.closed = true;
      open = null;
      at = start;
    } else if (seg[0] === 0) {
      at = { x: seg[1], y: seg[2] };
      open = begin();
    } else {
      // After a close without a move, drawing goes on from the start of the closed figure.
      open ??= begin();
      if (seg[0] === 1) at = { x: seg[1], y: seg[2] };
      else {
        const [, x1, y1, x2, y2, ex, ey] = seg;
        const { x, y } = at;
        const length = Math.hypot(x1 - x, y1 - y) + Math.hypot(x2 - x1, y2 - y1) + Math.hypot(ex - x2, ey - y2);
        // The length is that of the control polygon. A length of 1 at the default tolerance gives
        // 10 chords, and from about 41 on the cap holds. A length that is NaN falls back to 2.
        const chords = Math.min(64, Math.max(2, Math.ceil(Math.sqrt(length / tolerance)) || 2));
        for (let k = 1; k < chords; k++) {
          open.pts.push({ x: cubicAt(x, x1, x2, ex, k / chords), y: cubicAt(y, y1, y2, ey, k / chords) });
        }
        at = { x: ex, y: ey };
      }
      open.pts.push(at);
    }
  }
  return lines.filter(line => line.pts.length > 1);
}
