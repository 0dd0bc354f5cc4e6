/*
 * Checks the numbers on a scale bar by running its generator on a shape and passing each text item
 * it places through `itemText`, together with a page that has a drawing scale.
 */
import { expect, test } from 'vitest';
import { textOf } from '../core/model/rich-text.ts';
import { runGenerator } from '../core/presets/generator.ts';
import { box, drawing } from '../core/testing/drawing.ts';
import type { Page, Shape } from '../core/types/index.ts';
import '../generators/scale-bar.ts';
import { itemText } from './item-text.ts';

const numbers = (scale: Page['scale'], w: number, more: Partial<Shape> = {}) => {
  const page = { ...drawing({ bar: box(1, 1, w, 0.35, { text: textOf('Feet'), ...more }) }).pages[0]!, scale };
  const bar = page.shapes.bar!;
  return runGenerator('scaleBar', bar, w, 0.35, {}).extra!.items.map(item => itemText(page, bar, item));
};
const data = (value: string) => [{ key: 'Length', label: 'Length', type: 'number' as const, value }];

test('a scale bar says what it spans, in the unit that is written on it, unless somebody gave it a length', () => {
  const site = { page: 1, drawing: 10, unit: 'ft' };
  // At 10 ft to the inch, a bar of 2 inches spans 20 ft.
  expect(numbers(site, 2)).toEqual(['0', '5', '10', '15', '20']);
  expect(numbers(site, 4, { data: data('40') }).at(-1)).toBe('40');
  expect(numbers(site, 2, { data: data('40') }).at(-1)).toBe('20');
  expect(numbers(site, 2, { data: data('100') }).at(-1)).toBe('100');
  // One centimetre of paper stands for 1 m here, so 4 cm must read 4.
  expect(numbers({ page: 1 / 2.54, drawing: 1, unit: 'm' }, 4 / 2.54, { text: textOf('Meters') }).at(-1)).toBe('4');
});
