import { hasText } from '../../model/rich-text.ts';
import { effectiveStyle } from '../../style/effective.ts';
import { inOneLine, labelExtent } from '../../style/label-box.ts';
import { themeOf } from '../../theme/resolve.ts';
import type { Doc, Page, Shape } from '../../types/index.ts';

/** Inches of a line that one sees on both sides of its text. */
const AROUND = 0.15;

/** Inches between two shapes so that the text of a straight line along an axis can be read between them; 0 without one. */
export function labelGap(doc: Doc, page: Page, line: Shape, axis: 'x' | 'y'): number {
  const extent = hasText(line)
    ? labelExtent(inOneLine(line), effectiveStyle(doc, line, themeOf(doc, page)))
    : undefined;
  return extent ? (axis === 'x' ? extent.w : extent.h) + 2 * AROUND : 0;
}
