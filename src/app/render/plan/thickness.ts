import { isMetric } from '../../core/model/page-scale.ts';
import type { Page } from '../../core/types/index.ts';
import { unitOf } from '../../core/view/units.ts';

/**
 * The thicknesses offered for walls, as they are typed. On a page without a drawing scale they are those of lines on
 * paper, else those of real walls.
 */
export function wallThicknesses(page: Page): readonly { label: string; length: string }[] {
  const isInMillimeters = isMetric(unitOf(page).id);
  const inches = (label: string, length = label) => ({ label: `${label} inches`, length: `${length} in` });
  const millimeters = (count: number) => ({ label: `${count} mm`, length: `${count} mm` });
  if (!page.scale) {
    if (isInMillimeters) return [1, 2, 3, 4, 6].map(millimeters);
    return [
      inches('1/16', '0.0625'),
      inches('3/32', '0.09375'),
      inches('1/8', '0.125'),
      inches('3/16', '0.1875'),
      inches('1/4', '0.25'),
    ];
  }
  return isInMillimeters
    ? [100, 115, 150, 175, 200, 240, 300, 365].map(millimeters)
    : [4, 6, 8, 10, 12].map(count => inches(String(count)));
}
