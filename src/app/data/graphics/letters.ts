import { cssFontFamily, measurer } from '../../core/text/measure.ts';
import { IN_PER_PT } from './styles.ts';

const FONT = 'Segoe UI';

/** The size of the letters on shapes in inches: 8 points. */
export const LETTERS = 8 * IN_PER_PT;

export const FAMILY = cssFontFamily(FONT);

/** Measured in points of this size, for widths that hold for any other. */
const MEASURED = 20;

/** Width in inches of a text in letters of a height in inches. */
export const widthOf = (text: string, size: number, bold = false): number =>
  (measurer({ font: FONT, bold }, MEASURED)(text) * size) / MEASURED;

/** A text as one line that is no wider than it may be: too long ones end with "…". */
export function fitted(text: string, room: number, size: number, bold = false): string {
  const line = text.replace(/\s+/g, ' ').trim();
  if (widthOf(line, size, bold) <= room) return line;
  const letters = [...line];
  let [fits, not] = [0, letters.length];
  while (not - fits > 1) {
    const middle = (fits + not) >> 1;
    if (widthOf(`${letters.slice(0, middle).join('')}…`, size, bold) <= room) fits = middle;
    else not = middle;
  }
  return `${letters.slice(0, fits).join('').trimEnd()}…`;
}
