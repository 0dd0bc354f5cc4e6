/*
 * Draws a box with as many leads on its left as on its right and an arc at the top edge. One list
 * of rows, with heights as fractions of the box, places the leads, the numbers and the connection
 * points, so that the three stay in step.
 */
import { clamp } from '../../core/geometry/rect.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { arcOf, drawn, INK, leftPoint, rightPoint, stroke } from './strokes.ts';

/** A chip in a dual in-line package. Its pins are numbered down the left side and up the right one. */
GENERATORS.dip = (_shape, w, h, { pins }) => {
  // Halving, rounding and doubling gives an even count, so that a row has a pin at both ends: 13
  // becomes 2 * round(6.5) = 14. Zero and text that is no number count as 8.
  const count = clamp(2 * Math.round((Number(pins) || 8) / 2), 4, 64);
  const rows = Array.from({ length: count / 2 }, (_, row) => ({ row, at: (2 * row + 1) / count }));
  const lead = Math.min(0.12, 0.15 * w);
  const bodyW = w - 2 * lead;
  const paths = [
    PATH_KIT.P(PATH_KIT.rect(lead, 0, bodyW, h)),
    drawn(arcOf(lead + bodyW / 2, 0, 0.12 * bodyW, 0, 180)),
    drawn(...rows.flatMap(({ at }) => [stroke([0, at * h], [lead, at * h]), stroke([w - lead, at * h], [w, at * h])])),
  ];
  const number = (pin: number, x: number, at: number, align: TextItem['align']): TextItem => ({
    x,
    y: at * h - 0.07,
    w: 0.2,
    h: 0.14,
    text: String(pin),
    size: 6,
    align,
    color: INK,
  });
  const numbers = rows.flatMap(({ row, at }) => [
    number(row + 1, lead + 0.03, at, 'left'),
    number(count - row, w - lead - 0.23, at, 'right'),
  ]);
  const ends = rows.flatMap(({ row, at }) => [
    { ...leftPoint(at), name: String(row + 1) },
    { ...rightPoint(at), name: String(count - row) },
  ]);
  return drawing(paths, textRect(lead + 0.22, 0, w - lead - 0.22, h), ends, numbers);
};
