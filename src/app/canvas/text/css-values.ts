import { isHexColor } from '../../lib/color.ts';
import { isClear, rgbToHex } from './shown-style.ts';

const NAMED: Readonly<Record<string, string>> = {
  black: '#000000',
  white: '#ffffff',
  red: '#ff0000',
  green: '#008000',
  blue: '#0000ff',
  yellow: '#ffff00',
  gray: '#808080',
  grey: '#808080',
  orange: '#ffa500',
  purple: '#800080',
  navy: '#000080',
  maroon: '#800000',
  teal: '#008080',
  silver: '#c0c0c0',
  lime: '#00ff00',
  aqua: '#00ffff',
  fuchsia: '#ff00ff',
  olive: '#808000',
};

/** A colour of a pasted text as "#rrggbb"; nothing for one that means no colour of its own. */
export function cssColorToHex(text: string): string | undefined {
  const color = text.trim().toLowerCase();
  if (isClear(color)) return undefined;
  if (Object.hasOwn(NAMED, color)) return NAMED[color];
  const hex = /^#[\da-f]{3}$/.test(color) ? color.replace(/[\da-f]/g, '$&$&') : rgbToHex(color);
  return isHexColor(hex) ? hex : undefined;
}

/** What "em" and "%" count from, in points. */
const BASE = 11;

const POINTS: Readonly<Record<string, number>> = { '': 1, pt: 1, px: 0.75, em: BASE, rem: BASE, '%': BASE / 100 };

/** A font size of a pasted text in points. */
export function cssFontPt(text: string): number | undefined {
  const [, number, unit = ''] = /^\s*(\d+(?:\.\d*)?|\.\d+)\s*([a-z%]*)\s*$/i.exec(text) ?? [];
  const points = POINTS[unit.toLowerCase()];
  return number === undefined || points === undefined ? undefined : Number(number) * points;
}
