import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { TextItem } from '../core/types/index.ts';
import { readNumber } from '../lib/read-number.ts';
import { drawing, textRect } from './drawing.ts';
import { entered } from './entered.ts';

const { rect, P } = PATH_KIT;

/** The shape data with the length that the whole bar stands for. */
export const BAR_LENGTH = 'Length';

const USUAL = 40;

/**
 * Four segments, dark and light in turn, with the lengths at their ends: those of the drawing, unless somebody gave the bar
 * another length. The shape's text is the unit.
 */
GENERATORS.scaleBar = (shape, w, h) => {
  const given = readNumber(entered(shape, BAR_LENGTH));
  // Every bar once began with a length of 40, which nobody gave it.
  const isGiven = given > 0 && given !== USUAL;
  const length = isGiven ? given : USUAL;
  const segment = w / 4;
  const bar = 0.4 * h;
  const bars = [0, 1, 2, 3].map(k => P(rect(k * segment, 0, segment, bar), k % 2 ? 'white' : 'text'));
  const labels = [0, 1, 2, 3, 4].map(
    (k): TextItem => ({
      x: k * segment - 0.25,
      y: bar + 0.02,
      w: 0.5,
      h: h - bar,
      text: String(Number(((length * k) / 4).toPrecision(12))),
      ...(!isGiven && { length: k * segment }),
      size: 7,
      color: '@dk1',
      align: 'center',
    }),
  );
  return drawing(bars, textRect(0, h, w, bar + h + 0.25), [], labels);
};
