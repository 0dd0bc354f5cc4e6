import { clamp } from '../../core/geometry/rect.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { ADAPTABLE, GENERATORS } from '../../core/registries/generators.ts';
import type {
  ColorRef,
  ConnPoint,
  Page,
  Rect,
  ResolvedPath,
  Segments,
  Shape,
  SolutionData,
} from '../../core/types/index.ts';
import { fillPath, strokePath } from '../colored-paths.ts';
import { drawing, onPaper, textRect } from '../drawing.ts';
import { range } from './equipment.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** A rack that devices are mounted in. */
    rack?: { units?: number; cabinet?: boolean };
    /** The rack units that a device takes. */
    rackU?: number;
  }
}

const { rect, line, sides } = PATH_KIT;

/** Inches on the page: racks are drawn at a tenth of their size. */
export const RACK_UNIT = 0.175;
/** The front of a device, and the opening that it fits into. */
export const RACK_WIDTH = 1.9;
/** The opening takes no more of a rack that was made narrower. */
const OPENING_SHARE = 0.81;
/** Above and below the opening. */
export const FRAME = 0.15;

/** An area of a rack or its devices; an empty line colour leaves it without outline. */
export const rackFill = (segs: Segments, color: ColorRef, line: ColorRef = '#404040', width = 0.5): ResolvedPath =>
  fillPath(segs, color, true, line !== '', { isDetail: true, ...(line && { strokeColor: line, strokeW: width }) });

export const rackStroke = (segs: Segments, color: ColorRef = '#404040', width = 0.5): ResolvedPath =>
  strokePath(segs, color, width);

/** The first connection point of a device, at its corner, holds it in a rack; then come its top, right, bottom and left. */
const [CORNER, TOP, BOTTOM] = [0, 1, 3];

/**
 * Whether a cable can't be plugged into a device at one of its connection points: above and below it in a rack there are
 * others, and at a corner nobody sees which of them the cable belongs to.
 */
export function isCoveredPoint(page: Page, { sol, glue2d }: Shape, point: number): boolean {
  if (!sol?.rackU || !page.shapes[glue2d?.shape ?? '']?.sol?.rack) return false;
  return point === CORNER || point === TOP || point === BOTTOM;
}

/** More than any rack has; each is drawn with its number. */
export const MOST_UNITS = 200;

export const rackUnits = ({ rack }: SolutionData = {}): number =>
  clamp(Math.round(Number(rack?.units) || 42), 1, MOST_UNITS);

/** The frame's fill as long as nobody chose another. */
export const frameColor = (isCabinet: boolean): ColorRef => (isCabinet ? '#3a3a3a' : '#595959');

/** How wide the opening of a rack is, in the middle of it. */
export const openingOf = (w: number): number => Math.min(RACK_WIDTH, OPENING_SHARE * w);

/** The height of the unit numbers in points. */
const numberSize = (pitch: number): number => Math.max(3.5, Math.min(6, pitch * 72 * 0.6));

/** What the number of the unit takes on the page that lies at a height, in a rack that stands upright. */
export function unitNumberAt({ sol, x, y, w, h, angle, flipX, flipY }: Shape, height: number): Rect | undefined {
  if (angle || flipX || flipY) return undefined;
  const units = rackUnits(sol);
  const top = y - h / 2 + FRAME;
  const pitch = Math.max(0, h - 2 * FRAME) / units;
  const unit = Math.floor((height - top) / pitch + 1e-6);
  if (!(unit >= 0 && unit < units)) return undefined;
  const em = numberSize(pitch) / 72;
  const box = { w: (0.55 * String(units - unit).length + 0.3) * em, h: em };
  return { ...box, x: x - openingOf(w) / 2 - box.w, y: top + (unit + 0.5) * pitch - em / 2 };
}

/** Where on the page the unit with a number begins, in a rack that stands upright. */
export function heightOfUnit({ sol, y, h, angle, flipY }: Shape, unit: number): number | undefined {
  const units = rackUnits(sol);
  if (angle || flipY || unit < 1 || unit > units) return undefined;
  return y - h / 2 + FRAME + ((units - unit) * (h - 2 * FRAME)) / units;
}

ADAPTABLE.add('rack');
GENERATORS.rack = ({ sol }, w, h) => {
  const units = rackUnits(sol);
  const isCabinet = Boolean(sol?.rack?.cabinet);
  const color = frameColor(isCabinet);
  const opening = openingOf(w);
  const left = (w - opening) / 2;
  const right = left + opening;
  const inside = Math.max(0, h - 2 * FRAME);
  const pitch = inside / units;
  const rail = Math.max(0, Math.min(0.09, 0.8 * left));
  const boundaries = range(units + 1).map(k => FRAME + k * pitch);
  const ticks = boundaries.flatMap(y => [
    ...line({ x: left, y }, { x: left + rail, y }),
    ...line({ x: right - rail, y }, { x: right, y }),
  ]);
  const paths = [
    { ...rackFill(rect(0, 0, w, h), color, '#262626', 0.75), usual: { fill: color } },
    rackFill(rect(left, FRAME, opening, inside), '#ffffff', '#262626'),
    rackFill(
      [...rect(left, FRAME, rail, inside), ...rect(right - rail, FRAME, rail, inside)],
      '#bfbfbf',
      '#7f7f7f',
      0.25,
    ),
    rackStroke(ticks, '#7f7f7f', 0.25),
  ];
  if (isCabinet) paths.push(rackFill(rect(0.42 * w, -0.06, 0.16 * w, 0.06), '#262626', ''));

  const size = numberSize(pitch);
  const numbers = range(units).map(k => ({
    x: 0,
    y: FRAME + k * pitch,
    w: left - 0.01,
    h: pitch,
    text: String(units - k),
    size,
    align: 'right' as const,
    color: '#f2f2f2',
  }));
  const slots = boundaries.map((y): ConnPoint => ({ x: left / (w || 1), y: y / (h || 1), kind: 'in' }));
  return onPaper(drawing(paths, textRect(0, h, w, h + 0.3), [...slots, ...sides], numbers));
};
