/*
 * Follows a theme from the built-in table through resolveTheme to the colours and quick styles
 * that depend on it. The expected values are literals from the table or worked out from it, so a
 * changed theme can fail tests that seem to be about something else.
 */
import { describe, expect, test } from 'vitest';
import { bgrToHex, luminance, parseHexColor, rgbHex, shadeColor, tintColor } from '../../lib/color.ts';
import type { Theme, ThemeRef } from '../types/index.ts';
import { resolveColor } from './color.ts';
import { quickStyleToStyle } from './quick-style.ts';
import { resolveTheme } from './resolve.ts';
import { THEMES } from './themes.ts';

test('the built-in themes are complete', () => {
  expect(THEMES).toHaveLength(26);
  // Eleven colours, with the six accents flattened, and four variants make the 15 expected below.
  const colors = ({ colors, variants }: Theme) => [
    ...Object.values(colors).flat(),
    ...variants.map(variant => variant.color),
  ];
  for (const theme of THEMES) {
    expect(colors(theme)).toHaveLength(15);
    for (const color of colors(theme)) expect(color).toMatch(/^#[0-9a-f]{6}$/);
  }
  expect(THEMES.find(theme => theme.id === 'slate')!.variants[1]).toEqual({ name: 'Steel blue', color: '#3a86c8' });
});

test('colours are read, mixed and written', () => {
  expect(parseHexColor('#abc')).toEqual([170, 187, 204]);
  expect(parseHexColor('red')).toEqual([0, 0, 0]);
  // Channels are clamped to 0 to 255 and rounded: 300 gives ff, -5 gives 00 and 127.5 gives 80.
  expect(rgbHex(300, -5, 127.5)).toBe('#ff0080');
  expect(bgrToHex(0x332211)).toBe('#112233');
  // Each channel goes 40% of the way to 255: 74 + 0.4 × 181 = 146.4, so 4a becomes 92.
  expect(tintColor('#4a7bd0', 40)).toBe('#92b0e3');
  expect(shadeColor('#4a7bd0', 50)).toBe('#253e68');
  expect(luminance('#ffffff')).toBeCloseTo(1, 9);
  expect(luminance('#0000ff')).toBeCloseTo(0.0722, 9);
});

describe('colour references', () => {
  const theme = resolveTheme({ id: 'orvandel' });
  test.each([
    [undefined, '#123456'],
    ['#AbC', '#AbC'],
    ['rgba(10, 20%, 30, .5)', 'rgba(10, 20%, 30, .5)'],
    ['url("https://example.com/a.svg#b")', '#123456'],
    ['red;background:url(//example.com)', '#123456'],
    ['@line', '#335898'],
    ['@var', '#4475ca'],
    ['@accent2', '#e07b39'],
    ['@accent0', '#4475ca'],
    ['@accent7', '#4475ca'],
    ['@accent10', '#123456'],
    ['@Accent1', '#123456'],
    ['@text+40', '#666666'],
    ['@bg-100', '#000000'],
    ['@foo+100', '#ffffff'],
  ])('%s is %s', (ref, color) => expect(resolveColor(ref, theme, '#123456')).toBe(color));
});

describe('theme references', () => {
  // There is no lt2 here, so it is filled from the default theme, not from the theme named by the
  // id: "#e7e6e6" even under harbor.
  const custom = (accents: string[]) => `custom:${JSON.stringify({ accents, dk2: '#111111' })}`;
  const six = ['#000001', '#000002', '#000003', '#000004', '#000005', '#000006'];
  // A variant beyond the last is clamped to it, a negative one gives the first. Effects bring
  // their own line weight along, 1.5 from retro. Custom colours with five accents, broken JSON or
  // an unusable colour are refused whole, and harbor's own colours return.
  test.each<[ThemeRef, object]>([
    [{ id: 'gone' }, { def: { id: 'orvandel' }, lineWeight: 0.75, rounding: 0, embellishment: 1 }],
    [
      { id: 'harbor', colors: 'ember' },
      { font: 'Segoe UI', effects: 'shadow', variant: '#c0392b', colors: { dk2: '#3b1a14' } },
    ],
    [
      { id: 'harbor', effects: 'retro', connectors: 'none' },
      { effects: 'bold', lineWeight: 1.5, connector: { arrow: 0 } },
    ],
    [{ id: 'orvandel', variant: 7 }, { variant: '#d9a21b' }],
    [{ id: 'orvandel', variant: -1 }, { variant: '#4475ca' }],
    [
      { id: 'orvandel', embellishment: 2 },
      { rounding: 0.04, lineWeight: 1.125 },
    ],
    [
      { id: 'meadow', embellishment: 0 },
      { rounding: 0, lineWeight: 0.8 },
    ],
    [
      { id: 'harbor', variant: 1, colors: custom(six) },
      { variant: '#000002', font: 'Segoe UI', colors: { dk2: '#111111', lt2: '#e7e6e6' } },
    ],
    [{ id: 'harbor', colors: custom(six.slice(1)) }, { variant: '#1f5f8b' }],
    [{ id: 'harbor', colors: 'custom:{' }, { variant: '#1f5f8b' }],
    [{ id: 'harbor', colors: custom(six.with(1, 'url(//example.com)')) }, { variant: '#1f5f8b' }],
  ])('%j', (ref, expected) => expect(resolveTheme(ref)).toMatchObject(expected));
});

describe('quick styles', () => {
  const look = (id: string, c: number, s: number, isLine = false) =>
    quickStyleToStyle({ c, s }, resolveTheme({ id }), isLine);

  test('the level decides fill, line, effects and text', () => {
    // The weight is 1.5 × 0.75, and harbor's shadow starts only at level 3.
    expect(look('harbor', 2, 1)).toEqual({
      fill: { type: 'solid', color: '@lt1' },
      line: { pattern: 1, color: '@accent2', weight: 1.125 },
      effects: {},
      char: { font: 'Segoe UI', color: '@accent2-50' },
    });
    // Colour 9 is past the accents and level 9 past the cases, so dk2 and the default look apply.
    expect(look('harbor', 9, 9)).toMatchObject({ fill: { color: '@dk2' }, effects: { shadow: { blur: 4 } } });
    expect(look('lagoon', 0, 3).fill.gradient?.stops.map(stop => stop.color)).toEqual(['@var+15', '@var-10']);
    expect(look('whisp', 0, 4).effects).toMatchObject({ sketch: { fill: false }, shadow: { blur: 5, dx: 2 } });
    expect(look('whisp', 0, 5)).toMatchObject({ effects: { shadow: { blur: 6 } }, char: { bold: true } });
    expect(look('whisp', 0, 5).effects.sketch).toBeUndefined();
  });

  test('lines take the connector of the theme', () => {
    // The marker connector weighs 2, doubled at level 4.
    expect(look('marker', 3, 4, true)).toMatchObject({
      fill: { type: 'none' },
      line: { color: '@accent3', weight: 4 },
      effects: { sketch: { amount: 1.2 } },
    });
    expect(quickStyleToStyle(undefined, resolveTheme({ id: 'retro' }), true).line).toEqual({
      pattern: 1,
      color: '@dk1+25',
      weight: 1.5,
    });
  });

  test('without a theme everything is black on white', () => {
    const plain = {
      fill: { color: '#ffffff' },
      line: { color: '#000000', weight: 0.75 },
      effects: {},
      char: { color: '#000000' },
    };
    for (const isLine of [false, true]) expect(look('none', 3, 5, isLine)).toMatchObject(plain);
  });
});
