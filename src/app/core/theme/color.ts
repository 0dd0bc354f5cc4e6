import { isColor, shadeColor, tintColor } from '../../lib/color.ts';
import type { ColorRef, ResolvedTheme } from '../types/index.ts';

function slotColor(slot: string, { colors, variant }: ResolvedTheme): string | undefined {
  switch (slot) {
    case 'dk1':
    case 'text':
      return colors.dk1;
    case 'lt1':
    case 'bg':
      return colors.lt1;
    case 'dk2':
    case 'lt2':
    case 'hlink':
      return colors[slot];
    case 'var':
      return variant;
    case 'line':
      return shadeColor(variant, 25);
  }
  const accent = /^accent(\d)$/.exec(slot);
  return accent ? (colors.accents[Number(accent[1]) - 1] ?? colors.accents[0]) : undefined;
}

/** What the references of a theme lead to: a drawing has few, and thousands of shapes that ask for them. */
const known = new WeakMap<ResolvedTheme, Map<ColorRef, string>>();

/** A colour reference as "#rrggbb", a literal colour as it is; the fallback when there is none, or something else. */
export function resolveColor(ref: ColorRef | null | undefined, theme: ResolvedTheme, fallback = '#000000'): string {
  if (!ref) return fallback;
  if (ref[0] !== '@') return isColor(ref) ? ref : fallback;
  let colors = known.get(theme);
  if (!colors) {
    colors = new Map();
    known.set(theme, colors);
  }
  const last = colors.get(ref);
  if (last) return last;
  const [, slot, sign, percent] = /^@([a-z0-9]+)(?:([+-])(\d+))?$/.exec(ref) ?? [];
  if (!slot) return fallback;
  const base = slotColor(slot, theme);
  let color = base ?? fallback;
  if (sign) color = (sign === '+' ? tintColor : shadeColor)(color, Number(percent));
  if (base) colors.set(ref, color);
  return color;
}

const blend = (ref: ColorRef, sign: '+' | '-', percent: number, mix: typeof tintColor): ColorRef =>
  ref[0] === '@' ? ref.replace(/[+-]\d+$/, '') + sign + percent : mix(ref, percent);

/** The colour that many percent closer to white; a theme colour keeps following its theme, without an earlier tint. */
export const tintRef = (ref: ColorRef, percent: number): ColorRef => blend(ref, '+', percent, tintColor);

/** The colour that many percent closer to black; a theme colour keeps following its theme, without an earlier shade. */
export const shadeRef = (ref: ColorRef, percent: number): ColorRef => blend(ref, '-', percent, shadeColor);
