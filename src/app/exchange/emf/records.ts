import { apply, applyToVector, enlargement } from '../../core/geometry/matrix.ts';
import { transformSegs } from '../../core/geometry/path.ts';
import { pointsBounds } from '../../core/geometry/rect.ts';
import type { Matrix, Point, Segments } from '../../core/types/index.ts';
import { parseHexColor } from '../../lib/color.ts';
import type { CssColor } from '../../lib/css-color.ts';
import type { SvgOutline, SvgStroke } from '../svg/read-svg.ts';
import type { SvgRun, SvgText } from '../svg/read-svg-text.ts';
import { blend } from './blend.ts';
import type { EmfWriter } from './emf-writer.ts';

/** Places in the table of objects. */
const [PEN, BRUSH, FONT] = [1, 2, 3];
const [NO_BRUSH, NO_PEN, SYSTEM_FONT] = [0x80000005, 0x80000008, 0x8000000d].map(handle => handle | 0) as [
  number,
  number,
  number,
];

const CAPS: Record<string, number> = { round: 0, square: 0x100 };
const JOINS: Record<string, number> = { round: 0, bevel: 0x1000 };
const [FLAT, MITER, GEOMETRIC, DASHED] = [0x200, 0x2000, 0x10000, 7];

/** A colour as metafiles have it: they know no transparency, so white shines through. */
function colorRef({ hex, alpha }: CssColor): number {
  const [red, green, blue] = parseHexColor(hex).map(channel => Math.round(channel * alpha + 255 * (1 - alpha)));
  return red! | (green! << 8) | (blue! << 16);
}

/** Colours that can hardly be seen are left out. */
const seen = (color: CssColor | undefined): CssColor | undefined => (color && color.alpha > 0.02 ? color : undefined);

/** How lines are laid over what is there: covering it, or as inks on paper mix, so that words under a highlighter show. */
const [SET_MIX, COVERED, AS_INKS] = [20, 13, 9];

/** Whether what lies behind a fill is seen through it. */
const isClear = (color: CssColor): boolean => color.alpha < 0.98;

/** Lines of little colour, such as those of a highlighter; others cover what they cross. */
const isThin = (color: CssColor): boolean => color.alpha <= 0.5;

const select = (emf: EmfWriter, handle: number): void => emf.add(37, [handle]);

/** The left, top, right and bottom of points. */
function bounds(points: readonly Point[]): number[] {
  const { x, y, w, h } = pointsBounds(points);
  return [x, y, x + w, y + h];
}

export function drawOutline(emf: EmfWriter, outline: SvgOutline, matrix: Matrix): void {
  const { segs, fill, stroke, evenOdd } = outline;
  const inside = seen(fill);
  const line = stroke && seen(stroke.color) ? stroke : undefined;
  if (!inside && !line) return;
  if (inside && isClear(inside)) {
    fillClear(emf, outline, inside, matrix);
    drawOutline(emf, { ...outline, fill: undefined }, matrix);
    return;
  }
  const thin = line && isThin(line.color);
  if (thin && inside) {
    drawOutline(emf, { ...outline, stroke: undefined }, matrix);
    drawOutline(emf, { ...outline, fill: undefined }, matrix);
    return;
  }
  if (line) createPen(emf, line, enlargement(matrix));
  select(emf, line ? PEN : NO_PEN);
  if (inside) emf.add(39, [BRUSH, 0, colorRef(inside), 0]);
  select(emf, inside ? BRUSH : NO_BRUSH);
  emf.add(19, [evenOdd ? 1 : 2]);
  emf.add(59);
  const points = drawPath(emf, transformSegs(segs, matrix));
  emf.add(60);
  if (thin) emf.add(SET_MIX, [AS_INKS]);
  if (points.length > 0) emf.add(inside && line ? 63 : inside ? 62 : 64, bounds(points));
  if (thin) emf.add(SET_MIX, [COVERED]);
  select(emf, NO_PEN);
  select(emf, NO_BRUSH);
  if (line) emf.add(40, [PEN]);
  if (inside) emf.add(40, [BRUSH]);
}

/** Fills have no transparency in metafiles, but bitmaps do: one pixel fills the outline. */
function fillClear(emf: EmfWriter, { segs, evenOdd }: SvgOutline, { hex, alpha }: CssColor, matrix: Matrix): void {
  emf.add(33);
  emf.add(19, [evenOdd ? 1 : 2]);
  emf.add(59);
  const points = drawPath(emf, transformSegs(segs, matrix));
  emf.add(60);
  emf.add(67, [5]);
  const [left, top, right, bottom] = bounds(points).map(Math.round) as [number, number, number, number];
  const place = { x: left, y: top, w: right - left + 1, h: bottom - top + 1 };
  const rgba = new Uint8ClampedArray([...parseHexColor(hex), 255 * alpha]);
  if (points.length > 0) blend(emf, place, { w: 1, h: 1, rgba });
  emf.add(34, [-1]);
}

function createPen(emf: EmfWriter, { color, width, dashes, cap, join }: SvgStroke, scale: number): void {
  const length = (value: number) => Math.max(1, Math.round(value * scale));
  const style = GEOMETRIC | (CAPS[cap] ?? FLAT) | (JOINS[join] ?? MITER) | (dashes.length ? DASHED : 0);
  const pen = [style, length(width), 0, colorRef(color), 0, dashes.length, ...dashes.map(length)];
  emf.add(95, [PEN, 0, 0, 0, 0, ...pen]);
}

/** Adds the segments of a path, which begins with a move; gives all its points. */
export function drawPath(emf: EmfWriter, segs: Segments): Point[] {
  const points: Point[] = [];
  for (const seg of segs) {
    if (seg[0] !== 0 && points.length === 0) continue;
    if (seg[0] === 3) emf.add(61);
    else if (seg[0] === 2) {
      const [, x1, y1, x2, y2, x, y] = seg;
      const curve = [
        { x: x1, y: y1 },
        { x: x2, y: y2 },
        { x, y },
      ];
      emf.add(5, [...bounds(curve), 3, x1, y1, x2, y2, x, y]);
      points.push(...curve);
    } else {
      emf.add(seg[0] === 0 ? 27 : 54, [seg[1], seg[2]]);
      points.push({ x: seg[1], y: seg[2] });
    }
  }
  return points;
}

export function drawText(emf: EmfWriter, { runs }: SvgText, matrix: Matrix): void {
  const shown = runs.filter(run => run.text.trim() && seen(run.color));
  for (const run of shown) drawHalo(emf, run, matrix);
  for (const run of shown) drawRun(emf, run, matrix);
}

/** Metafiles have no lines around letters: these are written all around their place, in the colour of the line. */
function drawHalo(emf: EmfWriter, { halo, ...run }: SvgRun, matrix: Matrix): void {
  if (!halo || !seen(halo.color)) return;
  for (let degrees = 0; degrees < 360; degrees += 30) {
    const angle = (degrees * Math.PI) / 180;
    const [x, y] = [run.x + halo.width * Math.cos(angle), run.y + halo.width * Math.sin(angle)];
    drawRun(emf, { ...run, x, y, color: halo.color }, matrix);
  }
}

function drawRun(emf: EmfWriter, run: SvgRun, matrix: Matrix): void {
  const scale = enlargement(matrix);
  const radians = (run.turn * Math.PI) / 180;
  const ahead = applyToVector(matrix, { x: Math.cos(radians), y: Math.sin(radians) });
  const angle = Math.atan2(ahead.y, ahead.x);
  createFont(emf, run, Math.max(1, run.size * scale), (-angle * 1800) / Math.PI);
  select(emf, FONT);
  emf.add(24, [colorRef(run.color!)]);

  const start = apply(matrix, run);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const at = (along: number, down: number): Point => ({
    x: start.x + (along * cos - down * sin) * scale,
    y: start.y + (along * sin + down * cos) * scale,
  });
  const [up, down] = [-run.size, 0.3 * run.size];
  const box = bounds([at(0, up), at(run.end, up), at(0, down), at(run.end, down)]);
  const stops = [...run.steps, run.end].map(stop => Math.round(stop * scale));
  const advances = run.steps.map((_, i) => Math.max(0, stops[i + 1]! - stops[i]!));
  const count = run.text.length;
  const characters = new Uint8Array(Math.ceil(count / 2) * 4 + 4 * count);
  const view = new DataView(characters.buffer);
  for (let i = 0; i < count; i++) {
    view.setUint16(2 * i, run.text.charCodeAt(i), true);
    view.setUint32(characters.length - 4 * (count - i), advances[i] ?? 0, true);
  }
  const [one, textAt] = [0x3f800000, 76];
  const advancesAt = textAt + characters.length - 4 * count;
  emf.add(84, [...box, 1, one, one, start.x, start.y, count, textAt, 0, 0, 0, 0, 0, advancesAt], characters);
  select(emf, SYSTEM_FONT);
  emf.add(40, [FONT]);
}

/** Bytes that programs expect of a font, though most are not used. */
const FONT_SIZE = 320;

/** The height counts in units, the angle in tenths of a degree against the clock. */
function createFont(emf: EmfWriter, run: SvgRun, height: number, angle: number): void {
  const face = (run.font || 'Calibri').slice(0, 31);
  const look = new Uint8Array(FONT_SIZE - 20);
  look.set([Number(run.italic), Number(run.underline), Number(run.strike), 1, 0, 0, 4, 0]);
  const view = new DataView(look.buffer);
  for (let i = 0; i < face.length; i++) view.setUint16(8 + 2 * i, face.charCodeAt(i), true);
  emf.add(82, [FONT, -height, 0, angle, angle, run.weight], look);
}
