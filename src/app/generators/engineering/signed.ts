import { scaleMatrix } from '../../core/geometry/matrix.ts';
import { pathBounds, transformSegs } from '../../core/geometry/path.ts';
import { unionRect } from '../../core/geometry/rect.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { PathSpec, Rect, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { INK } from './strokes.ts';

/** Inches of a name beside a symbol before it breaks, and of a line of it. */
const ROOM = 1;
const LINE = 0.2;

/**
 * A symbol that letters tell from others, such as a GFCI outlet or a motor: in fractions of its box its `paths` and the place
 * `at` which its `sign` stands, in letters of `size` points. A name that is typed on it stands `beside` it, and the sign stays.
 */
GENERATORS.signed = (
  shape,
  w,
  h,
  { paths = [], sign = '', at = [0, 0, 1, 1], beside, size = 6, color = INK, bold = false },
) => {
  const M = scaleMatrix(w, h);
  const figure = (paths as PathSpec[]).map(({ segs, fill, stroke, tone = 'norm' }) => ({
    ...{ segs: transformSegs(segs, M), tone },
    ...{ fill: fill !== false, stroke: stroke !== false },
  }));
  const rectOf = ([l, t, r, b]: readonly [number, number, number, number]) => textRect(l * w, t * h, r * w, b * h);
  const place = rectOf(at);
  if (plainTextOf(shape).trim() === sign) return drawing(figure, place);
  const letters: TextItem = {
    ...{ x: place.l, y: place.t, w: place.r - place.l, h: place.b - place.t },
    ...{ text: String(sign), color, bold, vAlign: 'middle', isUpright: true },
    size: Number(size) * letterScale(shape, Number(size)),
  };
  const seen = figure.reduce<Rect | null>((all, { segs }) => unionRect(all, pathBounds(segs)), null);
  const middle = seen && seen.w > 0 ? seen.x + seen.w / 2 : w / 2;
  const half = Math.max(w, ROOM) / 2;
  const below = textRect(middle - half, h, middle + half, h + LINE);
  return drawing(figure, beside ? rectOf(beside) : below, undefined, [letters]);
};
