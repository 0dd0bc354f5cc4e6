import { store } from '../core/store/store.ts';
import { numberText } from '../lib/region.ts';
import { rounded } from '../lib/round.ts';
import { withPoints } from '../lib/typed-number.ts';

/** Offered in lists, and the steps of a larger and a smaller font; in points. */
export const FONT_SIZES: readonly number[] = [6, 8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36, 48, 60, 72, 96];

const POINTS: Record<string, number> = { pt: 1, 'pt.': 1, mm: 72 / 25.4, in: 72, '"': 72 };

/** A font size in points as the user reads it. */
export const fontSizeLabel = (points: number): string =>
  store.settings.unitText === 'mm' ? `${numberText((points * 25.4) / 72, 1)} mm` : `${numberText(points, 2)} pt`;

/** Points of a typed font size, or null when it is none. */
export function parseFontSize(text: string): number | null {
  const parts = /^\s*(\d+\.?\d*|\.\d+)\s*(pt\.?|mm|in|")?\s*$/i.exec(withPoints(text));
  if (!parts) return null;
  const unit = parts[2]?.toLowerCase() ?? store.settings.unitText;
  const points = Number(parts[1]) * POINTS[unit]!;
  return points > 0 && points < 2000 ? rounded(points, 1) : null;
}
