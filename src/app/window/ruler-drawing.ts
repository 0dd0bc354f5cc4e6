import type { Page } from '../core/types/index.ts';
import { CLOSEST_NUMBERS, gridStep, rulerZero, toUnits } from '../core/view/units.ts';
import { numberText } from '../lib/region.ts';

/** Thickness of both rulers and of the square between them, in pixels. */
export const RULER = 20;

const TICK = 4;
const HALF_TICK = 8;
/** Ticks are quieter than numbers. */
const TICK_ALPHA = 0.45;

export interface RulerLook {
  back: string;
  page: string;
  mark: string;
  selection: string;
  /** Font families. */
  font: string;
}

export interface RulerView {
  page: Page;
  /** The page inch at the beginning of the ruler, and pixels per inch. */
  from: number;
  ppi: number;
  /** Pixels. */
  length: number;
  /** Begin and end of the selection in page inches. */
  selection: readonly [number, number] | null;
  look: RulerLook;
}

const SUBDIVISION: Readonly<Record<string, number>> = { fine: 0.5, coarse: 2 };

/** Calls back for every multiple of a step in sight, with its pixel and its distance from the zero point. */
function eachTick(view: RulerView, zero: number, step: number, draw: (pixel: number, distance: number) => void): void {
  const { from, ppi, length } = view;
  const first = Math.ceil((from - zero) / step - 1e-6);
  const last = Math.floor((from + length / ppi - zero) / step + 1e-6);
  // More ticks than pixels say nothing, and take for ever.
  if (!(last - first <= length)) return;
  for (let i = 0; i <= last - first; i++) {
    const distance = (first + i) * step;
    draw((zero + distance - from) * ppi, distance);
  }
}

/** Draws a ruler from its beginning at the origin; a vertical one counts upwards. */
export function drawRuler(context: CanvasRenderingContext2D, vertical: boolean, view: RulerView): void {
  const { page, from, ppi, length, selection, look } = view;
  const strip = (color: string, begin: number, end: number) => {
    context.fillStyle = color;
    const [at, size] = [(begin - from) * ppi, (end - begin) * ppi];
    if (vertical) context.fillRect(0, at, RULER, size);
    else context.fillRect(at, 0, size, RULER);
  };
  strip(look.back, from, from + length / ppi);
  strip(look.page, 0, vertical ? page.h : page.w);
  if (selection) strip(look.selection, ...selection);

  // The rulers have steps of their own, whatever the grid is set to.
  const { rg, ...plain } = page;
  const axis = vertical ? 'v' : 'h';
  const zero = rulerZero(page)[vertical ? 'y' : 'x'];
  const minor = gridStep(plain, 6, axis) * (SUBDIVISION[(vertical ? rg?.subV : rg?.subH) ?? ''] ?? 1);
  const major = gridStep(plain, CLOSEST_NUMBERS, axis);

  context.fillStyle = look.mark;
  context.font = `9px ${look.font}`;
  context.textBaseline = 'top';
  const tick = (pixel: number, size: number) => {
    const at = Math.round(pixel);
    context.globalAlpha = TICK_ALPHA;
    if (vertical) context.fillRect(RULER - size, at, size, 1);
    else context.fillRect(at, RULER - size, 1, size);
    context.globalAlpha = 1;
  };
  eachTick(view, zero, minor, pixel => tick(pixel, TICK));
  eachTick(view, zero, major / 2, pixel => tick(pixel, HALF_TICK));
  eachTick(view, zero, major, (pixel, distance) => {
    tick(pixel, RULER);
    const label = numberText(toUnits(page, vertical ? -distance : distance), 3);
    const at = Math.round(pixel);
    if (!vertical) return context.fillText(label, at + 3, 2);
    context.save();
    context.translate(2, at - 3);
    context.rotate(-Math.PI / 2);
    context.fillText(label, 0, 0);
    context.restore();
  });
}
