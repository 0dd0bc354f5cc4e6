/*
 * Draws a circle as large as the shorter side allows, in the middle of its box, with a cross, a
 * wedge or an inverted wedge chosen by `sym`; other values leave it empty.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import { drawing, textRect } from '../drawing.ts';

const { ellipse, line, P } = PATH_KIT;

GENERATORS.epcGate = (_shape, w, h, { sym }) => {
  const R = Math.min(w, h) / 2;
  const d = 0.45 * R;
  // Offsets count from the centre in units of `d`, and y grows downwards.
  const at = (x: number, y: number) => ({ x: w / 2 + x * d, y: h / 2 + y * d });
  const symbol =
    sym === 'xor'
      ? [...line(at(-1, -1), at(1, 1)), ...line(at(1, -1), at(-1, 1))]
      : sym === 'and'
        ? line(at(-1, 0.8), at(0, -1), at(1, 0.8))
        : sym === 'or'
          ? line(at(-1, -0.8), at(0, 1), at(1, -0.8))
          : undefined;
  const paths = [P(ellipse(w / 2, h / 2, R, R)), ...(symbol ? [P(symbol, 'line', false)] : [])];
  return drawing(paths, textRect(0, 0, w, h));
};
