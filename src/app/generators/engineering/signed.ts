import { scaleMatrix } from '../../core/geometry/matrix.ts';
import { transformSegs } from '../../core/geometry/path.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { PathSpec, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { INK } from './strokes.ts';

/** Inches of a name beside a symbol before it breaks, and of a line of it. */
const ROOM = 1;
const LINE = 0.2;

/**
 * A symbol that letters tell from others, such as a GFCI outlet: in fractions of its box its `paths` and the place `at` which
 * its `sign` stands, in letters of `size` points. A name that is typed on it stands below, and the sign stays.
 */
GENERATORS.signed = (
  shape,
  w,
  h,
  { paths = [], sign = '', at = [0, 0, 1, 1], size = 6, color = INK, bold = false },
) => {
  const M = scaleMatrix(w, h);
  const figure = (paths as PathSpec[]).map(({ segs, fill, stroke, tone = 'norm' }) => ({
    ...{ segs: transformSegs(segs, M), tone },
    ...{ fill: fill !== false, stroke: stroke !== false },
  }));
  const [l, t, r, b] = at as [number, number, number, number];
  if (plainTextOf(shape).trim() === sign) return drawing(figure, textRect(l * w, t * h, r * w, b * h));
  const letters: TextItem = {
    ...{ x: l * w, y: t * h, w: (r - l) * w, h: (b - t) * h },
    ...{ text: String(sign), size: Number(size), color, bold, vAlign: 'middle', isUpright: true },
  };
  const half = Math.max(w, ROOM) / 2;
  return drawing(figure, textRect(w / 2 - half, h, w / 2 + half, h + LINE), undefined, [letters]);
};
