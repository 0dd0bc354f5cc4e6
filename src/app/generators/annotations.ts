/*
 * Adds three annotation shapes to BASE_GENERATORS. Each generator builds its lines from the width
 * and height, puts an unseen area under them, and returns both with the place of the text and the
 * points where connectors attach.
 */
import { BASE_GENERATORS } from '../core/presets/generator.ts';
import { PATH_KIT } from '../core/presets/path-kit.ts';
import type { ConnPoint } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';

const { rect, line, P } = PATH_KIT;

const LEFT_MIDDLE: ConnPoint[] = [{ x: 0, y: 0.5, dir: { x: -1, y: 0 } }];

/** Nothing to see, but it takes the pointer. */
const area = (w: number, h: number) => P(rect(0, 0, w, h), 'none', true, false);

BASE_GENERATORS.annotation = (_shape, w, h) => {
  // The bracket takes 15% of the width, but at most 0.15: a shape 2 wide still gets 0.15, and its
  // text begins at 0.2.
  const k = Math.min(0.15, 0.15 * w);
  const bracket = line({ x: k + 0.06, y: 0 }, { x: k, y: 0 }, { x: k, y: h }, { x: k + 0.06, y: h });
  const stem = line({ x: 0, y: h / 2 }, { x: k, y: h / 2 });
  const paths = [area(w, h), P(bracket, 'line', false), P(stem, 'line', false)];
  return drawing(paths, textRect(k + 0.05, 0, w, h), LEFT_MIDDLE);
};

BASE_GENERATORS.sideBrace = (_shape, w, h) => {
  const k = Math.min(0.18, 0.18 * w);
  const m = h / 2;
  // The tip points left at half the height, and the lower half mirrors the upper one about m.
  const brace = P(
    [
      [0, k, 0],
      [2, k / 2, 0, k / 2, 0, k / 2, 0.4 * m],
      [1, k / 2, 0.8 * m],
      [2, k / 2, m, 0, m, 0, m],
      [2, k / 2, m, k / 2, 1.2 * m, k / 2, 1.2 * m],
      [1, k / 2, h - 0.4 * m],
      [2, k / 2, h, k, h, k, h],
    ],
    'line',
    false,
  );
  return drawing([area(w, h), brace], textRect(k + 0.05, 0, w, h), LEFT_MIDDLE);
};

BASE_GENERATORS.textCallout = (_shape, w, h) => {
  const ends: ConnPoint[] = [
    { x: 0, y: 1, dir: { x: -1, y: 0 } },
    { x: 1, y: 1, dir: { x: 1, y: 0 } },
  ];
  const underline = P(line({ x: 0, y: h }, { x: w, y: h }), 'line', false);
  return drawing([area(w, h), underline], textRect(0, 0, w, h), ends);
};
