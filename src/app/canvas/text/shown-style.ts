import type { CharStyle } from '../../core/types/index.ts';
import { isHexColor, rgbHex } from '../../lib/color.ts';

/** "#rrggbb" for a CSS rgb or rgba colour; any other text as it is. */
export function rgbToHex(color: string): string {
  const channels = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)/i.exec(color);
  return channels ? rgbHex(Number(channels[1]), Number(channels[2]), Number(channels[3])) : color;
}

let palette: CanvasRenderingContext2D | null = null;

/** Any CSS colour as "#rrggbb"; nothing for what is none, such as "inherit". */
export function cssColor(color: string): string | undefined {
  const hex = rgbToHex(color.trim()).toLowerCase();
  if (isHexColor(hex)) return hex;
  palette ??= document.createElement('canvas').getContext('2d')!;
  // A colour that can't be read leaves the one before.
  const read = ['#000000', '#ffffff'].map(before => {
    palette!.fillStyle = before;
    palette!.fillStyle = color;
    return rgbToHex(palette!.fillStyle);
  });
  return read[0] === read[1] ? read[0] : undefined;
}

export const halfPoints = (points: number): number => Math.round(points * 2) / 2;

export const firstFamily = (families: string): string => {
  const first = /^\s*(?:"([^"]*)"|'([^']*)'|([^,]*))/.exec(families);
  return (first?.[1] ?? first?.[2] ?? first?.[3] ?? '').trim();
};

/** The formats that elements stand for by their names. */
export const TAG_FORMATS: Readonly<Record<string, CharStyle>> = {
  B: { bold: true },
  STRONG: { bold: true },
  I: { italic: true },
  EM: { italic: true },
  CITE: { italic: true },
  U: { underline: true },
  INS: { underline: true },
  S: { strike: true },
  STRIKE: { strike: true },
  DEL: { strike: true },
  SUP: { pos: 'super' },
  SUB: { pos: 'sub' },
  MARK: { highlight: '#ffff00' },
};

const CAPS: Readonly<Record<string, CharStyle['caps']>> = {
  none: 'none',
  uppercase: 'all',
  lowercase: 'lower',
  capitalize: 'initial',
};

const isBold = (weight: string) => weight === 'bold' || weight === 'bolder' || Number.parseInt(weight, 10) >= 600;

/** Whether a CSS colour shows nothing. */
export const isClear = (color: string): boolean => color === 'transparent' || /^rgba\(.*,\s*0\)$/.test(color);

/**
 * What a text looks like in the editor without an element of its own. Lines and highlights can't be taken from a part
 * of what has them, so each run has its own.
 */
export const bareStyle = (base: CharStyle): CharStyle => ({
  ...base,
  underline: false,
  strike: false,
  highlight: null,
});

/**
 * The character format inside an element, from that around it and what the element itself says; `px` is the number of
 * pixels to a point.
 */
export function shownStyle(element: HTMLElement, around: CharStyle, px: number): CharStyle {
  const next: CharStyle = { ...around, ...TAG_FORMATS[element.tagName] };
  if (element.tagName === 'FONT') {
    const color = cssColor(element.getAttribute('color') ?? '');
    const face = element.getAttribute('face');
    if (color) next.color = color;
    if (face) next.font = firstFamily(face);
  }
  const css = element.style;
  if (!css.length) return next;
  if (css.fontWeight) next.bold = isBold(css.fontWeight);
  if (css.fontStyle) next.italic = css.fontStyle === 'italic';
  const decoration = css.textDecorationLine || css.textDecoration;
  if (decoration) {
    const drawn = css.textDecorationStyle;
    next.underline = decoration.includes('underline') && (drawn === 'double' || drawn === 'dashed' ? drawn : true);
    next.strike = decoration.includes('line-through');
  }
  const color = css.color && cssColor(css.color);
  if (color) next.color = color;
  const { verticalAlign } = css;
  if (css.fontSize.endsWith('px') && !verticalAlign) next.size = halfPoints(Number.parseFloat(css.fontSize) / px);
  if (css.fontFamily) next.font = firstFamily(css.fontFamily);
  if (Object.hasOwn(CAPS, css.textTransform)) next.caps = CAPS[css.textTransform];
  if (css.fontVariantCaps === 'small-caps') next.caps = 'small';
  else if (css.fontVariantCaps === 'normal' && next.caps === 'small') next.caps = 'none';
  if (verticalAlign === 'super' || verticalAlign === 'sub') next.pos = verticalAlign;
  else if (verticalAlign === 'baseline') next.pos = 'normal';
  if (css.backgroundColor) next.highlight = isClear(css.backgroundColor) ? null : cssColor(css.backgroundColor);
  return next;
}

const FLAGS = new Set(['bold', 'italic', 'strike']);
const COLORS = new Set(['color', 'highlight']);

/** A value to compare: letter case of colours and absent flags make no difference. */
function comparable(style: CharStyle, key: string): unknown {
  const value = (style as Record<string, unknown>)[key];
  if (FLAGS.has(key)) return Boolean(value);
  if (key === 'underline') return value || false;
  if (COLORS.has(key)) return typeof value === 'string' ? value.toLowerCase() : undefined;
  if (key === 'caps') return value === 'none' ? undefined : value;
  if (key === 'pos') return value === 'normal' ? undefined : value;
  return value ?? undefined;
}

export const isSameIn = (key: string, a: CharStyle, b: CharStyle): boolean => comparable(a, key) === comparable(b, key);

/** What a format has and its base has not; nothing when they agree. */
export function styleDiff(style: CharStyle, base: CharStyle): CharStyle | undefined {
  const own = Object.entries(style).filter(([key, value]) => value !== undefined && !isSameIn(key, style, base));
  return own.length > 0 ? Object.fromEntries(own) : undefined;
}
