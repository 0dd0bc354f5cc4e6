import { isHexColor, parseHexColor, rgbHex } from '../../lib/color.ts';

/** Hue, saturation and lightness, or red, green and blue, each from 0 to 255. */
export type Channels = readonly [number, number, number];

/** A typed colour as "#rrggbb", or undefined when it is none. */
export function readHex(text: string): string | undefined {
  const hex = `#${text.trim().replace(/^#/, '')}`.toLowerCase();
  return isHexColor(hex) ? hex : undefined;
}

export const toRgb = (hex: string): Channels => parseHexColor(hex);

export const fromRgb = (channels: Channels): string => {
  const [red, green, blue] = channels.map(channel => Math.min(255, Math.max(0, Math.round(channel))));
  return rgbHex(red!, green!, blue!);
};

export function toHsl(hex: string): Channels {
  const [r, g, b] = toRgb(hex).map(channel => channel / 255) as [number, number, number];
  const max = Math.max(r, g, b);
  const min = Math.min(r, g, b);
  const l = (max + min) / 2;
  const d = max - min;
  if (d === 0) return [0, 0, Math.round(l * 255)];
  const s = l > 0.5 ? d / (2 - max - min) : d / (max + min);
  const h = max === r ? (g - b) / d + (g < b ? 6 : 0) : max === g ? (b - r) / d + 2 : (r - g) / d + 4;
  return [Math.round((h / 6) * 255), Math.round(s * 255), Math.round(l * 255)];
}

export function fromHsl(hsl: Channels): string {
  const [h, s, l] = hsl.map(part => Math.min(255, Math.max(0, part)) / 255) as [number, number, number];
  const q = l < 0.5 ? l * (1 + s) : l + s - l * s;
  const p = 2 * l - q;
  const channel = (turn: number) => {
    const t = (turn + 1) % 1;
    if (t < 1 / 6) return p + (q - p) * 6 * t;
    if (t < 1 / 2) return q;
    return t < 2 / 3 ? p + (q - p) * (2 / 3 - t) * 6 : p;
  };
  return fromRgb([255 * channel(h + 1 / 3), 255 * channel(h), 255 * channel(h - 1 / 3)]);
}

const HUES = 14;

/** The colours that are offered: fourteen hues in six lightnesses, and greys. */
export const PALETTE: readonly string[] = [
  ...[220, 190, 160, 128, 96, 64].flatMap(lightness =>
    Array.from({ length: HUES }, (_, i) => fromHsl([(i * 255) / HUES, 220, lightness])),
  ),
  ...Array.from({ length: HUES }, (_, i) => {
    const grey = (i * 255) / (HUES - 1);
    return fromRgb([grey, grey, grey]);
  }),
];

/** How many colours stand in a row of the palette. */
export const PALETTE_ROW = HUES;
