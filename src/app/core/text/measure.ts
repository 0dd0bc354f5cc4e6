import type { CharStyle } from '../types/index.ts';
import { cssFontFamily } from './font-family.ts';

export { cssFontFamily };

export const DEFAULT_SIZE = 12;

/** The CSS font for measuring. Points are written as pixels, so that widths come out in points. */
export function fontSpec(style: CharStyle, size = style.size ?? DEFAULT_SIZE): string {
  const italic = style.italic ? 'italic ' : '';
  const bold = style.bold ? 'bold ' : '';
  const caps = style.caps === 'small' ? 'small-caps ' : '';
  return `${italic}${bold}${caps}${size}px ${cssFontFamily(style.font)}`;
}

const CACHE_LIMIT = 20_000;

/** Widths by font and text. */
const widths = new Map<string, Map<string, number>>();
let cached = 0;

/** For when fonts arrive: what was measured with their stand-ins holds no longer. */
export function forgetWidths(): void {
  widths.clear();
  cached = 0;
  seen++;
}

let seen = 0;

/** Another number whenever what was measured may hold no longer. */
export const fontsSeen = (): number => seen;

let surface: CanvasRenderingContext2D | null | undefined;

/** Where texts are measured; nothing outside a window. */
export function measuringSurface(): CanvasRenderingContext2D | null {
  if (surface === undefined) {
    surface = typeof document === 'undefined' ? null : document.createElement('canvas').getContext('2d');
    // Some systems fit letters to whole pixels, which would make texts longer there than elsewhere.
    if (surface) surface.textRendering = 'geometricPrecision';
  }
  return surface;
}

/** A text that ends with a number. Its figures are never joined, only moved towards the one beside them. */
const NUMBERED = /(?:\D\d|^\d\d)\d{1,7}$/;

/** Measures texts of one style; widths in points. */
export function measurer(style: CharStyle, size = style.size ?? DEFAULT_SIZE): (text: string) => number {
  const context = measuringSurface();
  if (!context) return text => text.length * size * 0.5;
  // Small capitals come in whole pixels: only in a large size do they have their true proportion.
  const scale = style.caps === 'small' ? 10 : 1;
  const font = fontSpec(style, size * scale);
  const spacing = style.spacing ?? 0;
  let inFont = widths.get(font);
  if (!inFont) {
    inFont = new Map();
    widths.set(font, inFont);
  }
  const known = inFont;
  const widthOf = (text: string): number => {
    let width = known.get(text);
    if (width === undefined) {
      if (NUMBERED.test(text)) {
        // Labels that differ in a number are many, and the browser is slow to measure each.
        width = widthOf(text.slice(0, -1)) + widthOf(text.slice(-2)) - widthOf(text.slice(-2, -1));
      } else {
        context.font = font;
        width = context.measureText(text).width / scale;
      }
      if (cached > CACHE_LIMIT) forgetWidths();
      known.set(text, width);
      cached++;
    }
    return width;
  };
  return spacing ? text => widthOf(text) + spacing * text.length : widthOf;
}

/** Width in points. */
export function textWidth(text: string | undefined, style: CharStyle, size?: number): number {
  return text ? measurer(style, size)(text) : 0;
}
