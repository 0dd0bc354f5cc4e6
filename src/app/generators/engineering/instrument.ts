import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedPath, Segments, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { fittingSize } from '../text-width.ts';
import { drawn, INK, polygon, stroke } from './strokes.ts';
import { readTag, tagOf } from './tag.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** What the shape is in a piping and instrumentation diagram; those shapes have tags. */
    pidKind?: 'equipment' | 'valve' | 'instrument' | 'line';
    /** The tag of an instrument without shape data. */
    tag?: string;
  }
}

const { rect, ellipse, P } = PATH_KIT;

/** Letters without a number, perhaps with a word in its place: "PI-" and "FT-XXX". */
const UNNUMBERED = /^(\p{L}+)[-\s]?(\S*)$/u;

/** The lines of a balloon: what the instrument measures and does, then the number of its loop; or the tag as a whole. */
function linesOf(tag: string): string[] {
  const read = readTag(tag);
  if (read) return [`${read.area}${read.letters}`.toUpperCase(), read.number + read.rest];
  const [, letters, word = ''] = UNNUMBERED.exec(tag) ?? [];
  if (letters !== undefined) return [letters.toUpperCase(), word];
  return tag === '' ? [] : [tag];
}

const outline = (segs: Segments): ResolvedPath => P(segs, 'none', false);

/** An instrument with its tag; its outline says what it is part of, the line through it where it stands. */
GENERATORS.isaBubble = (shape, w, h, { kind, loc }) => {
  const r = Math.min(w, h) / 2;
  const [x, y] = [w / 2, h / 2];
  const circle = ellipse(x, y, r, r);
  const bodies: Record<string, () => ResolvedPath[]> = {
    shared: () => [P(rect(0, 0, w, h)), outline(circle)],
    computer: () => [P(polygon([0.25 * w, 0], [0.75 * w, 0], [w, y], [0.75 * w, h], [0.25 * w, h], [0, y]))],
    plc: () => [P(rect(0, 0, w, h)), outline(polygon([x, 0], [w, y], [x, h], [0, y]))],
  };
  const name = String(kind);
  const hasBody = Object.hasOwn(bodies, name);
  const half = hasBody ? w / 2 : r;
  const across = (at: number, reach: number) => stroke([x - reach, at], [x + reach, at]);
  const lines: Record<string, () => ResolvedPath> = {
    panel: () => drawn(across(y, half)),
    rear: () => ({ ...drawn(across(y, half)), dash: 2 }),
    aux: () => drawn(across(y - 0.08 * r, 0.9 * r), across(y + 0.08 * r, 0.9 * r)),
  };
  const place = String(loc);
  const paths = [
    ...(hasBody ? bodies[name]!() : [P(circle)]),
    ...(Object.hasOwn(lines, place) ? [lines[place]!()] : []),
  ];
  const [upper, lower] = linesOf(tagOf(shape));
  if (upper === undefined) return drawing(paths, textRect(0, 0, w, h), sidesOf(name, w, h));
  const item = (text: string, top: number, bold: boolean): TextItem => {
    const room = 1.6 * r;
    return { ...{ x: 0, y: top, w, h: 0.6 * r, text, bold, color: INK }, size: fittingSize(text, 7, room, 0.6 * r) };
  };
  // A tag that stands alone is in the middle, unless a line runs there.
  const top = y - (lower === undefined && !Object.hasOwn(lines, place) ? 0.3 : 0.66) * r;
  const items = [item(upper, top, true), ...(lower === undefined ? [] : [item(lower, y + 0.08 * r, false)])];
  return drawing(paths, textRect(0, h, w, h + 0.2), sidesOf(name, w, h), items);
};

/** Connectors end on the circle, also in a box that isn't square. */
function sidesOf(kind: string, w: number, h: number) {
  if (w === h || ['shared', 'computer', 'plc'].includes(kind) || !w || !h) return undefined;
  const r = Math.min(w, h) / 2;
  const [dx, dy] = [r / w, r / h];
  return [
    { x: 0.5, y: 0.5 - dy, dir: { x: 0, y: -1 } },
    { x: 0.5 + dx, y: 0.5, dir: { x: 1, y: 0 } },
    { x: 0.5, y: 0.5 + dy, dir: { x: 0, y: 1 } },
    { x: 0.5 - dx, y: 0.5, dir: { x: -1, y: 0 } },
  ];
}
