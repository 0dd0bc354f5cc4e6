/*
 * Registers two box drawings whose text keeps clear of the part that an inner line cuts off: a
 * band on top or an optional strip at the left.
 */
import { BASE_GENERATORS } from '../core/presets/generator.ts';
import { PATH_KIT } from '../core/presets/path-kit.ts';
import { drawing, textRect } from './drawing.ts';

const { rect, rrect, line, P } = PATH_KIT;

BASE_GENERATORS.ganeProcess = (_shape, w, h) => {
  const rule = line({ x: 0, y: 0.25 * h }, { x: w, y: 0.25 * h });
  const paths = [P(rrect(0, 0, w, h, 0.12 * Math.min(w, h))), P(rule, 'line', false)];
  return drawing(paths, textRect(0, 0.25 * h, w, h));
};

BASE_GENERATORS.dataStore = (_shape, w, h, { gs }) => {
  const open = line({ x: w, y: 0 }, { x: 0, y: 0 }, { x: 0, y: h }, { x: w, y: h });
  const paths = [P(rect(0, 0, w, h), 'norm', true, false), P(open, 'line', false)];
  if (!gs) return drawing(paths, textRect(0.1, 0, w, h));
  // A fifth of the width, capped at 0.3: a width of 1 gives 0.2, a width of 2 gives 0.3.
  const g = Math.min(0.3, 0.2 * w);
  return drawing([...paths, P(line({ x: g, y: 0 }, { x: g, y: h }), 'line', false)], textRect(g, 0, w, h));
};
