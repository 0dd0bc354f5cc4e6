/*
 * Draws the small card that stands for a theme or one of its variants. The theme is resolved from
 * its id, variant and optional colour set, and the colour references of the drawing are then
 * looked up in the result. The case of no theme has fixed colours and resolves nothing.
 */
import { resolveColor } from '../../../core/theme/color.ts';
import { resolveTheme } from '../../../core/theme/resolve.ts';
import { NO_THEME } from '../../../core/theme/themes.ts';

export interface ThemeThumbnailProps {
  theme: string;
  variant?: number;
  /** The theme, or the own colour set, that gives the colours. */
  colors?: string;
}

/**
 * Accent 2 already fills the second box, so the row starts at 3. Its four bars stand 11 apart, at
 * x 6.5, 17.5, 28.5 and 39.5.
 */
const ACCENTS = [3, 4, 5, 6];

/** A card with two connected boxes and a row of colours in a theme. */
export function ThemeThumbnail({ theme: id, variant = 0, colors }: ThemeThumbnailProps) {
  // A colour set on top of no theme still has colours to show, so that case takes the coloured
  // card.
  const isNone = id === NO_THEME.id && !colors;
  return (
    <svg width="56" height="42" viewBox="0 0 56 42" aria-hidden="true">
      <rect x="0.5" y="0.5" width="55" height="41" rx="2" fill="#fff" stroke="#d0d4dc" />
      {isNone ? <Plain /> : <Colored theme={id} variant={variant} colors={colors} />}
    </svg>
  );
}

function Plain() {
  return (
    <>
      <rect x="16.5" y="6.5" width="23" height="14" fill="#fff" stroke="#000" />
      <text x="28" y="33" font-size="8.5" text-anchor="middle" fill="#333">
        No Theme
      </text>
    </>
  );
}

function Colored({ theme: id, variant, colors }: ThemeThumbnailProps) {
  const theme = resolveTheme({ id, variant, colors });
  const color = (ref: string) => resolveColor(ref, theme);
  return (
    <>
      <path d="M23 12.5h5.5v11H34" fill="none" stroke={color(theme.connector.color ?? '@dk1+25')} />
      <rect x="6.5" y="7.5" width="16.5" height="10" rx="1.5" fill={theme.variant} stroke={color('@line')} />
      <rect x="33.5" y="18.5" width="16.5" height="10" rx="1.5" fill={color('@accent2')} />
      {ACCENTS.map((accent, i) => (
        <rect key={accent} x={6.5 + 11 * i} y="33.5" width="10" height="3.5" fill={color(`@accent${accent}`)} />
      ))}
    </>
  );
}
