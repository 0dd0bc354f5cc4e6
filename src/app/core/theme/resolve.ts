import { isColor } from '../../lib/color.ts';
import type { Doc, Page, ResolvedTheme, Theme, ThemeRef } from '../types/index.ts';
import { themeById } from './themes.ts';

const CUSTOM = 'custom:';
const customThemes = new Map<string, Theme | null>();

/** The theme record of a colour set of one's own, "custom:" and JSON, or null when the text is none. */
function customColorTheme(text: string): Theme | null {
  let theme = customThemes.get(text);
  if (theme === undefined) {
    theme = readCustomTheme(text);
    customThemes.set(text, theme);
  }
  return theme;
}

function readCustomTheme(text: string): Theme | null {
  try {
    const { name, dk2, lt2, accents, hlink } = JSON.parse(text.slice(CUSTOM.length));
    if (!Array.isArray(accents) || accents.length < 6) return null;
    const isUsable = (color: unknown) => !color || (typeof color === 'string' && isColor(color));
    if (![dk2, lt2, hlink].every(isUsable) || !accents.every(color => color && isUsable(color))) return null;
    const base = themeById(undefined);
    return {
      ...base,
      id: text,
      name: name || 'Custom',
      colors: {
        dk1: '#000000',
        lt1: '#ffffff',
        dk2: dk2 || base.colors.dk2,
        lt2: lt2 || base.colors.lt2,
        accents: accents.slice(0, 6),
        hlink: hlink || base.colors.hlink,
      },
      variants: accents.slice(0, 4).map((color, i) => ({ name: `Accent ${i + 1}`, color })),
    };
  } catch {
    return null;
  }
}

/** The theme record that gives the reference's colours and variants. */
export function colorThemeOf(ref: ThemeRef): Theme {
  const custom = ref.colors?.startsWith(CUSTOM) ? customColorTheme(ref.colors) : undefined;
  return custom ?? themeById(custom === undefined && ref.colors ? ref.colors : ref.id);
}

const resolved = new Map<string, ResolvedTheme>();

/** The theme of a reference; equal references give the same object, by which styles know that nothing changed. */
export function resolveTheme(ref: ThemeRef): ResolvedTheme {
  const { id, variant, colors, effects, connectors, embellishment } = ref;
  const key = [id, variant, effects, connectors, embellishment, colors].join('\n');
  let theme = resolved.get(key);
  if (!theme) {
    theme = resolve(ref);
    resolved.set(key, theme);
  }
  return theme;
}

function resolve(ref: ThemeRef): ResolvedTheme {
  const def = themeById(ref.id);
  const { colors, variants } = colorThemeOf(ref);
  const effects = ref.effects ? themeById(ref.effects) : def;
  const { connector } = ref.connectors ? themeById(ref.connectors) : def;
  const embellishment = ref.embellishment ?? 1;
  const heavier = embellishment === 0 ? 0.8 : embellishment === 2 ? 1.5 : 1;
  const rounding = embellishment === 0 ? 0 : def.rounding || (embellishment === 2 ? 0.04 : 0);
  return {
    def,
    colors,
    variant: (variants[Math.min(ref.variant ?? 0, variants.length - 1)] ?? variants[0]!).color,
    font: def.font,
    effects: effects.effects,
    connector,
    embellishment,
    lineWeight: (effects.lineWeight ?? 0.75) * heavier,
    rounding,
  };
}

/** The theme reference in force on a page, else the document's. */
function themeRefOf(doc: Doc, page?: Page): ThemeRef {
  return page?.theme ?? doc.theme;
}

/** The resolved theme in force on a page. */
export const themeOf = (doc: Doc, page?: Page): ResolvedTheme => resolveTheme(themeRefOf(doc, page));
