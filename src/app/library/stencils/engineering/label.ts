import type { MasterOptions } from '../../../core/catalogue/master.ts';
import { pathBounds } from '../../../core/geometry/path.ts';
import { unionRect } from '../../../core/geometry/rect.ts';
import type { ConnPoint, PathGeom, Rect, Style } from '../../../core/types/index.ts';
import { textUnder } from '../plans/fit.ts';

/** Inches between a wire and the text beside it, between a symbol and the text below or above it, and of text before it breaks. */
const GAP = 0.05;
/** Half as wide as the head of a thick arrow. */
const HEAD = 0.1;
const CLOSE = 0.04;
const ROOM = 1.2;
const LINE = 0.2;

/** Where the text of a symbol of w by h inches stands: close to it, on a side from which no wire comes. */
export function labelBeside(
  geom: PathGeom,
  conns: readonly ConnPoint[],
  w: number,
  h: number,
  style: Style,
): MasterOptions {
  const figure = geom.paths.reduce<Rect | null>((all, { segs }) => unionRect(all, pathBounds(segs)), null);
  const { x, y, w: width, h: height } = figure ?? { x: 0, y: 0, w: 1, h: 1 };
  // Its middle lies beside the box, so that it stays upright there when the symbol is turned.
  const half = LINE / h / 2;
  const [top, bottom] = [Math.min(y - CLOSE / h, half), Math.max(y + height + CLOSE / h, 1 - half)];
  const comesFrom = (dx: number, dy: number) => conns.some(({ dir }) => dir?.x === dx && dir.y === dy);
  if (!comesFrom(0, 1)) return textUnder(w, h, style, bottom);
  if (!comesFrom(0, -1)) {
    const wide = Math.max(w, 1) / w / 2;
    const block = { ...style.block, vAlign: 'bottom' as const, marginB: 1 };
    return { textRect: [0.5 - wide, top - LINE / h, 0.5 + wide, top], style: { ...style, block } };
  }
  const fromLeft: Style = { ...style, para: { align: 'left' } };
  if (!comesFrom(1, 0)) return { textRect: [x + width + GAP / w, 0, x + width + ROOM / w, 1], style: fromLeft };
  // Wires come from all sides: to the right of the one from below.
  const below = textUnder(w, h, fromLeft, bottom);
  return { ...below, textRect: [0.5 + HEAD / w, bottom, 0.5 + ROOM / w, bottom + LINE / h] };
}

/** Text below a symbol grows downwards and text above it upwards, so that no line of it gets onto the symbol. */
export function growingAway(textRect: readonly number[], style: Style): Style {
  const [, top = 0, , bottom = 1] = textRect;
  const vAlign = top >= 1 ? 'top' : top < 0 && bottom < 0.5 ? 'bottom' : undefined;
  return vAlign ? { ...style, block: { ...style.block, vAlign } } : style;
}
