import type { ColorRef, Effects, FillStyle, FullStyle, QuickStyle, ResolvedTheme, Style } from '../types/index.ts';
import { NO_THEME } from './themes.ts';

/** The effect levels in order. */
export const QUICK_STYLE_NAMES = [
  'Subtle Effect',
  'Refined Effect',
  'Balanced Effect',
  'Moderate Effect',
  'Focused Effect',
  'Intense Effect',
];

/** The colour reference of a quick style's colour index. */
function quickColorRef(index: number): ColorRef {
  // Written as a negation so that NaN lands here too, along with 0 and negatives. The result has
  // no percentage, since callers append one and resolveColor accepts only one.
  if (!(index > 0)) return '@var';
  return index >= 7 ? '@dk2' : `@accent${index}`;
}

const solid = (color: ColorRef): FillStyle => ({ type: 'solid', color });

const gradient = (from: ColorRef, to: ColorRef): FillStyle => ({
  type: 'gradient',
  gradient: {
    kind: 'linear',
    angle: 90,
    stops: [
      { pos: 0, color: from },
      { pos: 1, color: to },
    ],
  },
});

const shadow = (blur: number, offset: number): Effects => ({
  shadow: { type: 'outer', color: '#000000', transparency: 0.6, dx: offset, dy: offset, blur },
});

/** What the theme's effect family adds to a shape of an effect level. */
function themeEffects({ effects }: ResolvedTheme, level: number): Effects {
  if (effects === 'shadow' && level >= 3) return shadow(4, 2);
  if (effects === 'bold' && level >= 4) return shadow(0, 3);
  if (effects === 'soft' && level >= 2) return shadow(8, 1.5);
  // The flag is true just for the two tinted levels, "+80" and "+40".
  if (effects === 'sketch') return { sketch: { amount: 1.6, fill: level === 0 || level === 2 } };
  return {};
}

type QuickParts = Required<Pick<Style, 'fill' | 'line' | 'effects' | 'char'>>;

/** The look that the theme gives to a shape or a line with a quick style, in colour references. */
export function quickStyleToStyle(
  quick: QuickStyle | null | undefined,
  theme: ResolvedTheme,
  isLine = false,
): QuickParts {
  const { font, lineWeight: weight } = theme;
  // This comes before the line branch, so under "none" lines get the white fill as well.
  if (theme.def.id === NO_THEME.id) {
    return {
      fill: solid('#ffffff'),
      line: { pattern: 1, color: '#000000', weight: 0.75 },
      effects: {},
      char: { font, color: '#000000' },
    };
  }
  if (isLine) return lineLook(quick, theme);

  // Without a quick style a shape gets the variant colour at level 3, the default case below.
  const { c, s } = quick ?? { c: 0, s: 3 };
  const o = quickColorRef(c);
  const gloss = theme.effects === 'gloss';
  const effects = themeEffects(theme, s);
  const look = (fill: FillStyle, color: ColorRef, text: ColorRef): QuickParts => ({
    fill,
    line: { pattern: 1, color, weight },
    effects,
    char: { font, color: text },
  });
  switch (s) {
    case 0:
      return look(solid(`${o}+80`), o, '@dk1');
    case 1: {
      const refined = look(solid('@lt1'), o, `${o}-50`);
      return { ...refined, line: { ...refined.line, weight: 1.5 * weight } };
    }
    case 2:
      return look(gloss ? gradient(`${o}+60`, `${o}+30`) : solid(`${o}+40`), `${o}-25`, '@dk1');
    // The spread order matters: this shadow replaces the family's, while a sketch effect stays.
    case 4:
      return {
        ...look(gradient(`${o}+10`, `${o}-15`), `${o}-25`, '@lt1'),
        effects: { ...effects, ...shadow(5, 2) },
      };
    // The effects of the family are dropped here, a sketch included.
    case 5:
      return {
        fill: solid(`${o}-25`),
        line: { pattern: 1, color: `${o}-50`, weight: 1.5 * weight },
        effects: shadow(6, 3),
        char: { font, color: '@lt1', bold: true },
      };
    default:
      return look(gloss ? gradient(`${o}+15`, `${o}-10`) : solid(o), `${o}-25`, '@lt1');
  }
}

function lineLook(quick: QuickStyle | null | undefined, { connector, effects, font }: ResolvedTheme): QuickParts {
  // The weight comes from the connector, not from lineWeight, and doubles from level 4: 1.25
  // becomes 2.5.
  const line: FullStyle['line'] = {
    pattern: 1,
    color: quick ? quickColorRef(quick.c) : (connector.color ?? '@dk1+25'),
    weight: connector.weight * (quick && quick.s >= 4 ? 2 : 1),
  };
  if (connector.rounding !== undefined) line.rounding = connector.rounding;
  return {
    fill: { type: 'none' },
    line,
    effects: effects === 'sketch' ? { sketch: { amount: 1.2 } } : {},
    char: { font, color: '@dk1' },
  };
}
