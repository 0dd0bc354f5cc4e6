import { resolveColor } from '../core/theme/color.ts';
import type { ColorRef, ResolvedTheme } from '../core/types/index.ts';

/** The theme colours that colour pickers offer, with their names. */
export const THEME_COLOR_COLUMNS: readonly (readonly [slot: string, name: string])[] = [
  ['lt1', 'Background 1'],
  ['dk1', 'Text 1'],
  ['lt2', 'Background 2'],
  ['dk2', 'Text 2'],
  ['accent1', 'Accent 1'],
  ['accent2', 'Accent 2'],
  ['accent3', 'Accent 3'],
  ['accent4', 'Accent 4'],
  ['accent5', 'Accent 5'],
  ['accent6', 'Accent 6'],
];

const TINTS: Record<string, readonly number[]> = {
  lt1: [-5, -15, -25, -35, -50],
  dk1: [50, 35, 25, 15, 5],
};

/** A theme colour, and the lighter and darker ones that are offered below it. */
export const tintsOf = (slot: string): ColorRef[] => [
  `@${slot}`,
  ...(TINTS[slot] ?? [80, 60, 40, -25, -50]).map(percent => `@${slot}${percent > 0 ? '+' : ''}${percent}`),
];

const STANDARD_COLOR_NAMES: Readonly<Record<string, string>> = {
  '#c00000': 'Dark Red',
  '#ff0000': 'Red',
  '#ffc000': 'Orange',
  '#ffff00': 'Yellow',
  '#92d050': 'Light Green',
  '#00b050': 'Green',
  '#00b0f0': 'Light Blue',
  '#0070c0': 'Blue',
  '#002060': 'Dark Blue',
  '#7030a0': 'Purple',
};

export const STANDARD_COLORS: readonly string[] = Object.keys(STANDARD_COLOR_NAMES);

/** What a screen reader calls a colour: the name that it has in pickers, else its code. */
export function spokenColor(color: ColorRef, theme: ResolvedTheme): string {
  const [, slot = '', sign, percent] = /^@(\w+?)(?:([+-])(\d+))?$/.exec(color) ?? [];
  const code = resolveColor(slot ? `@${slot}` : color, theme);
  // Some slots, such as that of the theme's variant, have the colour of one that pickers offer.
  const [, name] =
    THEME_COLOR_COLUMNS.find(([other]) => other === slot) ??
    THEME_COLOR_COLUMNS.find(([other]) => slot && resolveColor(`@${other}`, theme) === code) ??
    [];
  if (!name) return STANDARD_COLOR_NAMES[code] ?? resolveColor(color, theme);
  return percent ? `${name}, ${sign === '+' ? 'Lighter' : 'Darker'} ${percent}%` : name;
}

/** Colours picked in this window that no theme knows, newest first. */
export const recentColors: string[] = [];

const RECENT = 10;

/** Remembers a picked colour. A known one keeps its place; theme colours and no colour are not remembered. */
export function noteColor(color: ColorRef | null): void {
  if (!color?.startsWith('#') || recentColors.includes(color)) return;
  recentColors.unshift(color);
  recentColors.length = Math.min(recentColors.length, RECENT);
}
