import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { drawn, INK, leftPoint, polygon, rightPoint, stroke, topPoint } from './strokes.ts';

const { rect, ellipse, P } = PATH_KIT;

/** A letter as large as its frame allows, which stays upright whatever way the valve is turned. */
const letterIn = (text: string, x: number, y: number, w: number, h: number): TextItem => ({
  ...{ x, y, w, h, text, color: INK, vAlign: 'middle', isUpright: true },
  size: Math.min(w, h) * 55,
});

/** The letters of actuators, and the part of the valve's width that their box takes. */
const ACTUATORS: Record<string, readonly [letter: string, width: number]> = {
  motor: ['M', 2 / 3],
  solenoid: ['S', 0.5],
};

/** A motor in a wire, told by its letter, in a box that answers the pointer as a whole. */
GENERATORS.wiredMotor = (_shape, w, h) => {
  const [x, y, r] = [w / 2, h / 2, Math.min(h / 2, w / 5)];
  const paths = [
    P(rect(0, 0, w, h), 'none', true, false),
    drawn(stroke([0, y], [x - r, y]), stroke([x + r, y], [w, y])),
    drawn(ellipse(x, y, r, r)),
  ];
  const letter = letterIn('M', x - 0.7 * r, y - 0.7 * r, 1.4 * r, 1.4 * r);
  return drawing(paths, textRect(0, h, w, h + 0.2), [leftPoint(0.5), rightPoint(0.5)], [letter]);
};

/** A valve with an actuator, or a steam trap, that is told by its letter. */
GENERATORS.letteredValve = (_shape, w, h, { kind }) => {
  const below = textRect(0, h, w, h + 0.2);
  if (!Object.hasOwn(ACTUATORS, String(kind))) {
    const circle = P(ellipse(w / 2, h / 2, w / 2, h / 2));
    return drawing([circle], below, [leftPoint(0.5), rightPoint(0.5)], [letterIn('T', w / 4, h / 4, w / 2, h / 2)]);
  }
  const [letter, width] = ACTUATORS[String(kind)]!;
  const [x, line, top, foot] = [w / 2, (20 / 26) * h, (14 / 26) * h, (10 / 26) * h];
  const box = [x - (width * w) / 2, 0, width * w, foot] as const;
  const paths = [
    P(polygon([0, top], [x, line], [0, h])),
    P(polygon([w, top], [x, line], [w, h])),
    drawn(stroke([x, line], [x, foot])),
    P(rect(...box)),
  ];
  return drawing(paths, below, [leftPoint(20 / 26), rightPoint(20 / 26), topPoint(0.5)], [letterIn(letter, ...box)]);
};
