/*
 * Checks how ink, label gaps and rounding depend on what lies under a shape or on its form. The
 * first test takes effective styles from one small page, passes them through
 * `styleOverBackground`, and hands the result on to `labelGap`. The second calls `isRounded`
 * directly with outlines written by hand.
 */
import { expect, test } from 'vitest';
import { textOf } from '../core/model/rich-text.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { isRounded } from '../core/style/rounded-frame.ts';
import { box, drawing, line } from '../core/testing/drawing.ts';
import { themeOf } from '../core/theme/resolve.ts';
import type { Shape } from '../core/types/index.ts';
import { labelGap } from './label-gap.ts';
import { styleOverBackground } from './over-background.ts';

const dark: Partial<Shape> = { style: { fill: { type: 'solid', color: '#203040' } } };
/**
 * The fill comes after the spread, so a style passed in can't bring one back; from `more`, nothing
 * but its style is used.
 */
const bare = (text: string, more: Partial<Shape> = {}): Partial<Shape> => ({
  text: textOf(text),
  style: { ...more.style, fill: { type: 'none' } },
});

test('letters without a fill of their own can be read on a dark shape, and a label there has a ground', () => {
  const doc = drawing({
    panel: box(3, 3, 3, 2, dark),
    on: box(3, 2.5, 1, 0.4, bare('on')),
    chosen: box(3, 3, 1, 0.4, bare('chosen', { style: { char: { color: '#111111' } } })),
    beside: box(8, 3, 1, 0.4, bare('beside')),
    over: line([2, 3.6], [4, 3.6], bare('over')),
    free: line([7, 5], [9, 5], bare('free')),
  });
  const [page] = doc.pages as [(typeof doc.pages)[0]];
  const context = { doc, page, theme: themeOf(doc, page) };
  const styleOf = (id: string) =>
    styleOverBackground(context, page.shapes[id]!, effectiveStyle(doc, page.shapes[id]!, context.theme));
  expect(['on', 'chosen', 'beside'].map(id => styleOf(id).char.color)).toEqual(['@lt1', '#111111', '@dk1']);
  const hasGap = (id: string) => labelGap(context, page.shapes[id]!, styleOf(id)) !== undefined;
  expect(['over', 'free'].map(hasGap)).toEqual([false, true]);
});

test('a theme rounds frames, not what tells something by its form', () => {
  const frame = { segs: [[0, 0, 0], [1, 1, 0], [1, 1, 1], [1, 0, 1], [3]] } as const;
  const peak = { segs: [[0, 0, 1], [1, 0.5, 0], [1, 1, 1], [3]] } as const;
  const made = (more: Partial<Shape>): Shape => ({ id: 's', kind: 'shape', name: '', x: 0, y: 0, w: 1, h: 1, ...more });
  const part = made({ part: 'p', geom: { t: 'path', paths: [] } });
  const own = made({ ...part, style: { line: { rounding: 0.1 } } });
  const rounds = (shape: Shape) => [frame, peak].map(({ segs }) => isRounded(drawing({}), shape, [...segs] as never));
  // Each pair is the frame, then the peak: a part loses rounding on the peak unless its own line
  // style asks for it.
  expect([part, own, made({})].map(rounds)).toEqual([
    [true, false],
    [true, true],
    [true, true],
  ]);
});
