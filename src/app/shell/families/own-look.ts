/*
 * Writes out as a shape's own style what it would otherwise take from the theme. The effective
 * style supplies the values, and the two protections each switch on their part of the result, laid
 * over the shape's own settings. With neither of them, just those settings come back.
 */
import { effectiveStyle } from '../../core/style/effective.ts';
import { resolveColor } from '../../core/theme/color.ts';

import type {
  ColorRef,
  Doc,
  Effects,
  FillStyle,
  LineStyle,
  ResolvedTheme,
  Shape,
  Style,
} from '../../core/types/index.ts';

/**
 * The style with which a shape keeps the look that it has now under every theme: the colours where it is protected from theme
 * colours, and weights, fonts and effects where it is protected from theme effects.
 */
export function ownLook(doc: Doc, shape: Shape, theme: ResolvedTheme): Style {
  const { themeColors, themeEffects } = shape.prot ?? {};
  // Without themeColors a colour passes through as it is, so that the helpers below can also run
  // for themeEffects alone and leave the colours of shadow and glow tied to the theme.
  const fixedColor = (color: ColorRef) => (themeColors ? resolveColor(color, theme) : color);
  const fixed = <T extends { color?: ColorRef }>(part: T): T =>
    part.color ? { ...part, color: fixedColor(part.color) } : part;
  const fixedStops = <T extends { stops: { color: ColorRef }[] }>(gradient: T): T => ({
    ...gradient,
    stops: gradient.stops.map(fixed),
  });
  const fixedFill = (fill: FillStyle): FillStyle => ({
    ...fixed(fill),
    ...(fill.color2 && { color2: fixedColor(fill.color2) }),
    ...(fill.gradient && { gradient: fixedStops(fill.gradient) }),
  });
  const fixedLine = (line: LineStyle): LineStyle => ({
    ...fixed(line),
    ...(line.gradient && { gradient: fixedStops(line.gradient) }),
  });
  const fixedEffects = (effects: Effects): Effects => ({
    ...effects,
    ...(effects.shadow && { shadow: fixed(effects.shadow) }),
    ...(effects.glow && { glow: fixed(effects.glow) }),
  });

  const { fill, line, effects, char } = effectiveStyle(doc, shape, theme);
  const own = shape.style ?? {};
  const { color, gradient } = fixedLine(line);
  // Splits the line in two: colour and gradient belong to themeColors, all the rest to
  // themeEffects, so that one protection does not write the other's part.
  const { color: _, gradient: __, ...strokes } = line;
  // Later spreads win. Under themeEffects, no rounding, no shadow and no sketch are written first,
  // so that a value missing from the effective style is stored as an explicit none and not left
  // open to another theme. A line gets neither fill nor rounding of this kind.
  return {
    ...own,
    ...(themeColors && shape.kind !== 'line' && { fill: fixedFill(fill) }),
    line: {
      ...own.line,
      ...(themeEffects && { ...(shape.kind !== 'line' && { rounding: 0 }), ...strokes }),
      ...(themeColors && { color, ...(gradient && { gradient }) }),
    },
    ...(themeEffects && { effects: { shadow: { type: 'none' }, sketch: null, ...fixedEffects(effects) } }),
    char: {
      ...own.char,
      ...(themeEffects && { font: char.font, ...(char.bold && { bold: true }) }),
      ...(themeColors && { color: resolveColor(char.color, theme) }),
    },
  };
}
