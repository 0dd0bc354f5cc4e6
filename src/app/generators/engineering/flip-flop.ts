/*
 * Draws a box with input leads at the left and two output leads at the right. A table gives each
 * kind its pin heights as fractions, and the same heights place the leads, the letters and the
 * named connection points, so a change in the table moves all three.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { drawn, INK, leftPoint, rightPoint, stroke } from './strokes.ts';

/** Names of pins from the top, with their heights in fractions of the box; ">" is a clock. */
type Pins = readonly (readonly [name: string, at: number])[];

/**
 * Outputs are listed with Q first. At a height of 1.12 the pins of `jk` lie at 0.2, 0.56 and 0.92.
 */
const KINDS: Record<string, { inputs: Pins; outputs: readonly [q: number, notQ: number] }> = {
  d: {
    inputs: [
      ['D', 1 / 4],
      ['>', 3 / 4],
    ],
    outputs: [1 / 4, 3 / 4],
  },
  jk: {
    inputs: [
      ['J', 10 / 56],
      ['>', 28 / 56],
      ['K', 46 / 56],
    ],
    outputs: [10 / 56, 46 / 56],
  },
  sr: {
    inputs: [
      ['S', 1 / 4],
      ['R', 3 / 4],
    ],
    outputs: [1 / 4, 3 / 4],
  },
  t: {
    inputs: [
      ['T', 1 / 4],
      ['>', 3 / 4],
    ],
    outputs: [1 / 4, 3 / 4],
  },
};

/** A flip-flop or latch: its pins with their names beside them. */
GENERATORS.flipFlop = (_shape, w, h, { kind }) => {
  // An unknown kind is drawn as `d`.
  const { inputs, outputs } = Object.hasOwn(KINDS, kind) ? KINDS[kind]! : KINDS.d!;
  const lead = 0.2 * w;
  const wedge = 0.1 * w;
  // Both sides leave 0.03 between letter and box edge: at the right, 0.15 less the letter's width
  // of 0.12.
  const letter = (text: string, at: number, side: 'left' | 'right'): TextItem => ({
    ...{ x: side === 'left' ? lead + 0.03 : w - lead - 0.15, y: at * h - 0.08, w: 0.12, h: 0.16 },
    ...{ text, size: 7, color: INK, isUpright: true },
  });
  // Clocks get a wedge instead of a letter, but keep their lead and connection point.
  const clocks = inputs.filter(([name]) => name === '>');
  const paths = [
    PATH_KIT.P(PATH_KIT.rect(lead, 0, w - 2 * lead, h)),
    drawn(
      ...inputs.map(([, at]) => stroke([0, at * h], [lead, at * h])),
      ...outputs.map(at => stroke([w - lead, at * h], [w, at * h])),
      ...clocks.map(([, at]) => stroke([lead, at * h - wedge], [lead + wedge, at * h], [lead, at * h + wedge])),
    ),
  ];
  const letters = [
    ...inputs.filter(pin => !clocks.includes(pin)).map(([name, at]) => letter(name, at, 'left')),
    letter('Q', outputs[0], 'right'),
    letter('Q̄', outputs[1], 'right'),
  ];
  const ends = [
    ...inputs.map(([name, at]) => ({ ...leftPoint(at), name })),
    ...outputs.map((at, i) => ({ ...rightPoint(at), name: i ? 'Q̄' : 'Q' })),
  ];
  return drawing(paths, textRect(0, h, w, h + 0.2), ends, letters);
};
