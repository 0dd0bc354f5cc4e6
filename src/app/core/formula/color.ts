import { parseHexColor } from '../../lib/color.ts';
import type { CellValue, EvalContext } from './types.ts';

/** The colours that numbers 0 to 23 stand for. */
export const COLOR_INDEX = [
  '#000000',
  '#ffffff',
  '#ff0000',
  '#00ff00',
  '#0000ff',
  '#ffff00',
  '#ff00ff',
  '#00ffff',
  '#800000',
  '#008000',
  '#000080',
  '#808000',
  '#800080',
  '#008080',
  '#c0c0c0',
  '#e6e6e6',
  '#cdcdcd',
  '#b3b3b3',
  '#9a9a9a',
  '#808080',
  '#666666',
  '#4d4d4d',
  '#333333',
  '#1a1a1a',
] as const;

/** The names that THEMEVAL knows, and the theme colour of each. */
const THEME_COLOR_NAMES: ReadonlyMap<string, string> = new Map([
  ['fillcolor', 'accent1'],
  ['fillcolor2', 'lt1'],
  ['linecolor', 'accent1'],
  ['textcolor', 'dk1'],
  ['connectorcolor', 'dk1'],
  ['backgroundcolor', 'lt1'],
  ['shadowcolor', 'dk1'],
  ['accentcolor', 'accent1'],
  ...[1, 2, 3, 4, 5, 6].map(n => [`accentcolor${n}`, `accent${n}`] as const),
  ['dark1', 'dk1'],
  ['light1', 'lt1'],
  ['dark2', 'dk2'],
  ['light2', 'lt2'],
  ['dk1', 'dk1'],
  ['lt1', 'lt1'],
  ['dk2', 'dk2'],
  ['lt2', 'lt2'],
]);

/** A theme colour as references name it, which is also how formulas write the colour of a cell. */
const THEME_SLOT = /^(?:accent[1-6]|dk[12]|lt[12]|hlink|var|line|text|bg)(?:[+-]\d+)?$/;

/** The theme colour reference of a THEMEVAL name. */
export function themeColorReference(name: string): string | undefined {
  const key = name.replace(/\s+/g, '').toLowerCase();
  const slot = THEME_COLOR_NAMES.get(key) ?? (THEME_SLOT.test(key) ? key : undefined);
  return slot && `@${slot}`;
}

/** The colour that a value stands for: "#" and six digits, or a theme colour reference. */
export function colorOfValue(value: CellValue): string | undefined {
  if (value.k === 'c') return value.v;
  if (value.k === 's') return /^(?:#[0-9a-fA-F]{6}|@[a-z0-9]+(?:[+-]\d+)?)$/.test(value.v) ? value.v : undefined;
  return value.k === 'n' ? COLOR_INDEX[Math.round(value.v)] : undefined;
}

export type Channels = [red: number, green: number, blue: number];

/** Red, green and blue, 0 to 255; black for what can't be read. */
export function colorChannels(color: string, context?: EvalContext): Channels {
  return parseHexColor(color.startsWith('@') ? (context?.color?.(color) ?? '') : color);
}

/** Channels 0 to 255 as hue, saturation and lightness, 0 to 1. */
export function rgbToHsl(red: number, green: number, blue: number): [h: number, s: number, l: number] {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const max = Math.max(r, g, b);
  const min = Math.min(r, g, b);
  const l = (max + min) / 2;
  const d = max - min;
  if (!d) return [0, 0, l];
  const s = l > 0.5 ? d / (2 - max - min) : d / (max + min);
  if (max === r) return [((g - b) / d + (g < b ? 6 : 0)) / 6, s, l];
  return [(max === g ? (b - r) / d + 2 : (r - g) / d + 4) / 6, s, l];
}

/** Hue, saturation and lightness, 0 to 1, as channels 0 to 255, not rounded. */
export function hslToRgb(h: number, s: number, l: number): Channels {
  const q = l < 0.5 ? l * (1 + s) : l + s - l * s;
  const p = 2 * l - q;
  const channel = (turn: number) => {
    const t = turn - Math.floor(turn);
    if (t < 1 / 6) return 255 * (p + (q - p) * 6 * t);
    if (t < 1 / 2) return 255 * q;
    if (t < 2 / 3) return 255 * (p + (q - p) * (2 / 3 - t) * 6);
    return 255 * p;
  };
  return [channel(h + 1 / 3), channel(h), channel(h - 1 / 3)];
}
