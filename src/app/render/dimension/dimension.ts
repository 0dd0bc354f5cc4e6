import { clamp, lerpPoint } from '../../core/geometry/rect.ts';
import { parentMatrix, routePoints } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Page, Point, RichText, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import type { DimensionData } from '../../library/stencils/dimensioning.ts';
import { round4 } from '../round.ts';
import { dimText, fmtDimAngle } from './length-text.ts';

export interface DimLabel {
  text: string;
  /** The text's anchor on its baseline. */
  at: Point;
  /** Radians, clockwise on the screen. */
  angle: number;
  align: 'start' | 'middle' | 'end';
}

/** What a dimension draws, in the coordinates of the line's parent. */
export interface DimGeometry {
  /** "dim" for dimension lines and arcs, "ext" for extension lines, "ray" for the rays of an angle. */
  lines: { pts: Point[]; role: 'dim' | 'ext' | 'ray' }[];
  /** Ends that get a tick or an arrow; `dir` is the direction (radians) in which the line arrives. */
  ends: { at: Point; dir: number }[];
  /** The last one shows what is typed. */
  labels: DimLabel[];
  /** Points that get a centre cross. */
  marks: Point[];
  /** 0 moves the dimension line or the sweep, k the k-th point of a baseline. */
  handles: { i: number; pos: Point }[];
}

export type DimensionLine = Shape & { sol: { dim: DimensionData } };

export const isDimension = (shape: Shape | undefined): shape is DimensionLine =>
  shape?.kind === 'line' && Boolean(shape.sol?.dim);

/** The inches from the measured points to the dimension line when the dimension names none. */
export const DIM_OFFSET = 0.375;
/** Of the places of marks, which are fractions: on a large plan a few would change what is measured. */
export const MARK_DECIMALS = 12;
const ARC_SIGN = '\u2312';

/** The axis of the page along which a dimension measures; nothing for one from point to point, or that leans. */
export function measuredAxis(page: Page, line: DimensionLine): 'x' | 'y' | undefined {
  const { kind, axis = 'x' } = line.sol.dim;
  const isAlongAxis = kind === 'baseline' || kind === 'ordinate';
  const own = kind === 'horizontal' ? 'x' : kind === 'vertical' ? 'y' : isAlongAxis ? axis : undefined;
  if (!own) return undefined;
  const [a, b] = parentMatrix(page, line);
  if (Math.abs(b) < 1e-9) return own;
  if (Math.abs(a) > 1e-9) return undefined;
  return own === 'x' ? 'y' : 'x';
}

const measuredPoints = (line: Shape): [Point, Point] => {
  const points = routePoints(line);
  return [points[0]!, points.at(-1)!];
};

/** Stands for what is measured in a text that somebody has typed. */
export const MEASURED = '<>';

/** The number in a measured text, without what says of what it is and in which unit. */
export const numberIn = (measured: string): string =>
  /\d.*\d|\d/.exec(measured.endsWith('"') || measured.endsWith("'") ? '' : measured)?.[0] ?? measured;

/** A typed text with what is measured in its place. */
const filledIn = (typed: string, { sol }: DimensionLine, measured: string): string =>
  typed.replaceAll(MEASURED, () => (sol.dim.isNumber ? numberIn(measured) : measured));

/** The text shown: the measured one, the typed one, or the typed one with the measured in it. */
function dimTextOverride(line: DimensionLine, measured: string): string {
  const typed = plainTextOf(line).replaceAll('\n', ' ').trim();
  return typed ? filledIn(typed, line, measured) : measured;
}

/** What a dimension shows while nothing is typed on it. */
export const measuredText = (page: Page, line: DimensionLine): string =>
  dimGeometry(page, { ...line, text: undefined }, 0.1).labels.at(-1)!.text;

/** The text that is typed on a dimension as it is read, with what is measured in it. */
export function readText(page: Page, line: DimensionLine): RichText {
  const measured = measuredText(page, line);
  const paras = line.text?.paras ?? [];
  return {
    paras: paras.map(para => ({
      ...para,
      runs: para.runs.map(run => ({ ...run, t: filledIn(run.t, line, measured) })),
    })),
  };
}

/** The direction turned round when its text would stand on its head. */
function readableAngle(angle: number): number {
  let turned = angle;
  while (turned >= Math.PI / 2 - 1e-9) turned -= Math.PI;
  while (turned < -Math.PI / 2 - 1e-9) turned += Math.PI;
  return turned;
}

/** A label along a direction, moved off the point to its upper side. */
function dimLabel(p: Point, direction: number, off: number, text: string): DimLabel {
  const angle = readableAngle(direction);
  return { text, at: { x: p.x + Math.sin(angle) * off, y: p.y - Math.cos(angle) * off }, angle, align: 'middle' };
}

/** How long an arrowhead is, in heights of the letters. */
export const HEAD = 0.9;

/** About how wide a label is, in inches. */
export const labelWidth = (text: string, size: number): number => Math.max(size, 0.55 * size * text.length);

/** The geometry of a dimension line for a text size in inches. */
export function dimGeometry(page: Page, line: DimensionLine, size: number): DimGeometry {
  const { dim } = line.sol;
  const [begin, end] = measuredPoints(line);
  const drawing = new DimensionDrawing(size);
  const length = (inches: number) => dimText(page, inches, dim);
  const shown = (text: string) => dimTextOverride(line, text);
  const typed = (inches: number) => shown(length(inches));
  const v = { x: end.x - begin.x, y: end.y - begin.y };
  const distance = Math.hypot(v.x, v.y);
  const offset = dim.offset ?? DIM_OFFSET;

  switch (dim.kind) {
    case 'horizontal':
      drawing.measure(begin, end, { x: begin.x, y: begin.y - offset }, { x: end.x, y: begin.y - offset }, typed);
      break;
    case 'vertical':
      drawing.measure(begin, end, { x: begin.x + offset, y: begin.y }, { x: begin.x + offset, y: end.y }, typed);
      break;
    case 'aligned': {
      const [nx, ny] = [(v.y / (distance || 1)) * offset, (-v.x / (distance || 1)) * offset];
      drawing.measure(begin, end, { x: begin.x + nx, y: begin.y + ny }, { x: end.x + nx, y: end.y + ny }, typed);
      break;
    }
    case 'baseline':
      drawing.baseline(dim, begin, end, offset, length, typed);
      break;
    case 'ordinate': {
      const reach = Math.max(0.1, dim.offset ?? 0.5);
      const across = dim.axis !== 'y';
      drawing.ordinate(begin, across, reach, '0');
      drawing.ordinate(end, across, reach, shown(length(Math.abs(across ? v.x : v.y))));
      drawing.handles.push({ i: 0, pos: across ? { x: end.x, y: end.y - reach } : { x: end.x + reach, y: end.y } });
      drawing.marks.push(begin);
      break;
    }
    case 'radius':
    case 'diameter': {
      const direction = Math.atan2(v.y, v.x);
      drawing.lines.push({ pts: [begin, end], role: 'dim' });
      drawing.ends.push({ at: end, dir: direction });
      if (dim.kind === 'diameter') drawing.ends.push({ at: begin, dir: direction + Math.PI });
      else drawing.marks.push(begin);
      const text = shown(`${dim.kind === 'radius' ? 'R' : 'Ø'} ${length(distance)}`);
      const width = labelWidth(text, size);
      if (width <= distance - drawing.ends.length * HEAD * size) {
        drawing.labels.push(dimLabel(lerpPoint(begin, end, 0.5), direction, 0.2 * size, text));
        break;
      }
      // In a small hole nobody could read it: it stands outside, on the line that goes on.
      const beyond = (by: number): Point => ({
        x: end.x + by * Math.cos(direction),
        y: end.y + by * Math.sin(direction),
      });
      drawing.lines.push({ pts: [end, beyond(width + size)], role: 'dim' });
      drawing.labels.push(dimLabel(beyond((width + size) / 2), direction, 0.2 * size, text));
      break;
    }
    case 'angle':
    case 'arc': {
      const radius = Math.max(0.05, distance);
      const degrees = dim.sweep ?? 45;
      const sweep = (degrees * Math.PI) / 180;
      const text = dim.kind === 'angle' ? fmtDimAngle(degrees, dim) : `${ARC_SIGN} ${length(radius * Math.abs(sweep))}`;
      drawing.arc(begin, end, radius, Math.atan2(v.y, v.x), sweep, shown(text));
      break;
    }
  }
  return drawing;
}

/** Collects the parts of a dimension; the steps that several kinds share are its methods. */
class DimensionDrawing implements DimGeometry {
  lines: DimGeometry['lines'] = [];
  ends: DimGeometry['ends'] = [];
  labels: DimLabel[] = [];
  marks: Point[] = [];
  handles: DimGeometry['handles'] = [];
  private readonly gap: number;
  private readonly overshoot: number;

  constructor(private readonly size: number) {
    this.gap = 0.3 * size;
    this.overshoot = 0.45 * size;
  }

  /** From a measured point to the dimension line and a little beyond. */
  extension(from: Point, to: Point): void {
    const length = Math.hypot(to.x - from.x, to.y - from.y);
    if (length < 1.2 * this.gap) return;
    const u = { x: (to.x - from.x) / length, y: (to.y - from.y) / length };
    const start = { x: from.x + u.x * this.gap, y: from.y + u.y * this.gap };
    const end = { x: to.x + u.x * this.overshoot, y: to.y + u.y * this.overshoot };
    this.lines.push({ pts: [start, end], role: 'ext' });
  }

  dimension(from: Point, to: Point, text: string): void {
    const direction = Math.atan2(to.y - from.y, to.x - from.x);
    this.lines.push({ pts: [from, to], role: 'dim' });
    this.ends.push({ at: from, dir: direction + Math.PI }, { at: to, dir: direction });
    // Text that is longer than the line keeps clear of what stands at its ends.
    const room = Math.hypot(to.x - from.x, to.y - from.y) - 2 * HEAD * this.size;
    const off = labelWidth(text, this.size) > room ? 0.45 : 0.2;
    this.labels.push(dimLabel(lerpPoint(from, to, 0.5), direction, off * this.size, text));
  }

  /** A dimension line beside two measured points. */
  measure(begin: Point, end: Point, from: Point, to: Point, text: (inches: number) => string): void {
    this.extension(begin, from);
    this.extension(end, to);
    this.dimension(from, to, text(Math.hypot(to.x - from.x, to.y - from.y)));
    this.handles.push({ i: 0, pos: lerpPoint(from, to, 0.5) });
  }

  /** One tier above the other, each from the begin point to a measured one; `last` writes the text of the last. */
  baseline(
    dim: DimensionData,
    begin: Point,
    end: Point,
    offset: number,
    text: (inches: number) => string,
    last: (inches: number) => string,
  ): void {
    const across = dim.axis !== 'y';
    const along = (p: Point) => Math.abs(across ? p.x - begin.x : p.y - begin.y);
    const measured = [
      ...(dim.marks ?? []).map((mark, k) => ({ p: lerpPoint(begin, end, clamp(mark, 0, 1)), handle: k + 1 })),
      { p: end, handle: 0 },
    ].sort((a, b) => along(a.p) - along(b.p));
    let start = begin;
    measured.forEach(({ p, handle }, k) => {
      // Away from what is measured, on either side.
      const distance = offset + Math.sign(offset || 1) * k * 2.4 * this.size;
      start = across ? { x: begin.x, y: begin.y - distance } : { x: begin.x + distance, y: begin.y };
      const tierEnd = across ? { x: p.x, y: start.y } : { x: start.x, y: p.y };
      this.extension(p, tierEnd);
      this.dimension(start, tierEnd, (k === measured.length - 1 ? last : text)(along(p)));
      if (k === 0) this.handles.push({ i: 0, pos: lerpPoint(start, tierEnd, 0.5) });
      if (handle) this.handles.push({ i: handle, pos: tierEnd });
    });
    this.extension(begin, start);
  }

  /** An extension line up (or to the right) from a point, with its text at the end. */
  ordinate(p: Point, across: boolean, reach: number, text: string): void {
    const { gap, size } = this;
    if (across) {
      const at = { x: p.x + 0.35 * size, y: p.y - reach - 0.15 * size };
      this.lines.push({
        pts: [
          { x: p.x, y: p.y - gap },
          { x: p.x, y: p.y - reach },
        ],
        role: 'ext',
      });
      this.labels.push({ text, at, angle: -Math.PI / 2, align: 'start' });
    } else {
      const at = { x: p.x + reach + 0.15 * size, y: p.y + 0.35 * size };
      this.lines.push({
        pts: [
          { x: p.x + gap, y: p.y },
          { x: p.x + reach, y: p.y },
        ],
        role: 'ext',
      });
      this.labels.push({ text, at, angle: 0, align: 'start' });
    }
  }

  /** An arc about the begin point, anticlockwise on the screen from the measured line. */
  arc(center: Point, end: Point, radius: number, from: number, sweep: number, text: string): void {
    const to = from - sweep;
    const at = (angle: number, r = radius): Point => ({
      x: center.x + r * Math.cos(angle),
      y: center.y + r * Math.sin(angle),
    });
    const count = clamp(Math.ceil((Math.abs(sweep) / (2 * Math.PI)) * 96 - 1e-9), 8, 960);
    const pts = Array.from({ length: count + 1 }, (_, j) => at(from + ((to - from) * j) / count));
    this.lines.push({ pts, role: 'dim' });
    for (const angle of [from, to]) this.lines.push({ pts: [center, at(angle, radius + this.overshoot)], role: 'ray' });
    const sign = Math.sign(to - from) || 1;
    const far = at(to);
    this.ends.push(
      { at: end, dir: Math.atan2(-Math.cos(from) * sign, Math.sin(from) * sign) },
      { at: far, dir: Math.atan2(Math.cos(to) * sign, -Math.sin(to) * sign) },
    );
    const middle = (from + to) / 2;
    const anchor = at(middle, radius + 0.9 * this.size);
    const lean = Math.cos(middle);
    this.labels.push({
      text,
      at: { x: anchor.x, y: anchor.y + 0.35 * this.size },
      angle: 0,
      align: lean > 0.3 ? 'start' : lean < -0.3 ? 'end' : 'middle',
    });
    this.marks.push(center);
    this.handles.push({ i: 0, pos: far });
  }
}

/** The dimension's record after one of its handles was dragged to a point in the line's parent coordinates. */
export function dimHandleEdit(line: DimensionLine, handle: number, p: Point): DimensionData {
  const { dim } = line.sol;
  const [begin, end] = measuredPoints(line);
  const v = { x: end.x - begin.x, y: end.y - begin.y };
  const across = dim.axis !== 'y';
  const withOffset = (offset: number): DimensionData => ({ ...dim, offset: round4(offset) });
  switch (dim.kind) {
    case 'horizontal':
      return withOffset(begin.y - p.y);
    case 'vertical':
      return withOffset(p.x - begin.x);
    case 'aligned':
      return withOffset(((p.x - begin.x) * v.y - (p.y - begin.y) * v.x) / (Math.hypot(v.x, v.y) || 1));
    case 'baseline': {
      if (handle === 0) return withOffset(across ? begin.y - p.y : p.x - begin.x);
      const span = across ? v.x : v.y;
      if (Math.abs(span) <= 1e-6) return { ...dim };
      const marks = [...(dim.marks ?? [])];
      marks[handle - 1] = rounded(clamp((across ? p.x - begin.x : p.y - begin.y) / span, 0.02, 0.98), MARK_DECIMALS);
      return { ...dim, marks };
    }
    case 'ordinate':
      return withOffset(Math.max(0.1, across ? end.y - p.y : p.x - end.x));
    case 'angle':
    case 'arc': {
      const turned = Math.atan2(v.y, v.x) - Math.atan2(p.y - begin.y, p.x - begin.x);
      const degrees = ((((turned * 180) / Math.PI) % 360) + 360) % 360;
      // Between two edges the corner is meant, on whichever side of the first one the second lies.
      const isOther = dim.kind === 'angle' && degrees > 180 && Math.abs(dim.sweep ?? 45) <= 180;
      return { ...dim, sweep: round4(isOther ? Math.min(-0.5, degrees - 360) : Math.max(0.5, degrees)) };
    }
    default:
      return { ...dim };
  }
}
