import { isColor, parseHexColor, rgbHex } from './color.ts';

export interface CssColor {
  /** Without its transparency, as "#rrggbb". */
  hex: string;
  /** From 0, which shows nothing, to 1. */
  alpha: number;
}

const HEX = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i;
const RGB = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)(?:\s*[,/]\s*([\d.]+))?\s*\)$/i;

let surface: CanvasRenderingContext2D | null | undefined;

/** Reads a colour in any way that style sheets write one; undefined when it is none, such as "none" or "url(#a)". */
export function readCssColor(text: string): CssColor | undefined {
  const color = text.trim();
  const digits = HEX.exec(color)?.[1];
  if (digits) {
    const short = digits.length < 5;
    const alpha = short ? digits.slice(3).repeat(2) : digits.slice(6);
    const [red, green, blue] = parseHexColor(`#${digits.slice(0, short ? 3 : 6)}`);
    return { hex: rgbHex(red, green, blue), alpha: alpha ? Number.parseInt(alpha, 16) / 255 : 1 };
  }
  const [, red, green, blue, alpha = '1'] = RGB.exec(color) ?? [];
  if (red) return { hex: rgbHex(Number(red), Number(green), Number(blue)), alpha: Math.min(1, Number(alpha)) };
  if (!isColor(color) || /^(none|inherit|initial|unset|currentcolor)$/i.test(color)) return undefined;
  // The web engine writes those that are left, such as names, in one of the ways above. A wrong one changes nothing.
  surface ??= globalThis.document?.createElement('canvas').getContext('2d');
  if (!surface) return undefined;
  const [first, second] = ['#000000', '#ffffff'].map(before => {
    surface!.fillStyle = before;
    surface!.fillStyle = color;
    return surface!.fillStyle as string;
  });
  return first === second ? readCssColor(first!) : undefined;
}
