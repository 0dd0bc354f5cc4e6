/*
 * These formula functions build colours, read their parts and change them. Arguments arrive
 * evaluated in a Call; most functions turn a colour into channels from 0 to 255, some go on
 * through hue, saturation and lightness, and the result is a number or a colour value.
 */
import { rgbHex } from '../../lib/color.ts';
import { clamp } from '../geometry/rect.ts';
import type { Call, FormulaFunction, FunctionTable } from './call.ts';
import { type Channels, colorChannels, colorOfValue, hslToRgb, rgbToHsl, themeColorReference } from './color.ts';
import { colorValue, errorValue, numValue } from './value.ts';

/**
 * A missing argument counts as number 0, which is black in the colour index; a number without an
 * entry there, such as 24, throws.
 */
function channels(call: Call, i: number): Channels {
  const color = colorOfValue(call.values[i] ?? numValue(0));
  if (!color) throw new Error('#VALUE!');
  return colorChannels(color, call.context);
}

const channel =
  (i: 0 | 1 | 2): FormulaFunction =>
  call =>
    numValue(channels(call, 0)[i]);

/**
 * Parts from 0 to 1 are scaled to 255 and rounded: pure green has hue 1/3, which gives 85.
 */
const component =
  (i: 0 | 1 | 2): FormulaFunction =>
  call =>
    numValue(Math.round(rgbToHsl(...channels(call, 0))[i] * 255));

/** Changes saturation and lightness by an amount from -1 to 1. */
const shifted =
  (change: (s: number, l: number, amount: number) => [s: number, l: number]): FormulaFunction =>
  call => {
    const [h, s, l] = rgbToHsl(...channels(call, 0));
    // An amount of 51 becomes 0.2, so TINT takes lightness 0.5 to 0.6, and -51 takes it to 0.4.
    const [saturation, lightness] = change(s, l, clamp(call.number(1) / 255, -1, 1));
    return colorValue(rgbHex(...hslToRgb(h, clamp(saturation, 0, 1), clamp(lightness, 0, 1))));
  };

export const COLOR_FUNCTIONS: FunctionTable = {
  RGB: call => colorValue(rgbHex(call.number(0), call.number(1), call.number(2))),
  HSL: call => colorValue(rgbHex(...hslToRgb(call.number(0) / 255, call.number(1) / 255, call.number(2) / 255))),
  RED: channel(0),
  GREEN: channel(1),
  BLUE: channel(2),
  HUE: component(0),
  SAT: component(1),
  LUM: component(2),
  TINT: shifted((s, l, m) => [s, l + (1 - l) * Math.max(0, m) - l * Math.max(0, -m)]),
  SHADE: shifted((s, l, m) => [s, l * (1 - Math.max(0, m))]),
  TONE: shifted((s, l, m) => [s - m, l]),
  SATURATE: shifted((s, l, m) => [s + m, l]),
  BLEND: call => {
    const [a, b] = [channels(call, 0), channels(call, 1)];
    // Unlike the amounts above, this is a fraction from 0 to 1; left out, it gives the first
    // colour.
    const t = clamp(call.number(2), 0, 1);
    return colorValue(rgbHex(a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t, a[2] + (b[2] - a[2]) * t));
  },
  THEMEVAL: call => {
    const color = themeColorReference(call.text(0));
    if (color) return colorValue(color);
    return call.given(1) ? call.values[1]! : errorValue('#N/A');
  },
  THEME: () => colorValue('@accent1'),
};
