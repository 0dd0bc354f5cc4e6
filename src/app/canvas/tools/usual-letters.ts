import { hasText } from '../../core/model/rich-text.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

/** So many shapes with a text make a habit, if so large a part of them agrees. */
const [FEW, MOST] = [3, 0.9];

/** The size that the letters of a page have, if nearly all its shapes say the same. */
function usualSize(page: Page): number | undefined {
  const written = Object.values(page.shapes).filter(shape => shape.kind !== 'line' && hasText(shape));
  const counts = new Map<number, number>();
  for (const { style } of written) {
    const size = style?.char?.size;
    if (size !== undefined) counts.set(size, (counts.get(size) ?? 0) + 1);
  }
  const most = Math.max(FEW, MOST * written.length);
  return [...counts].find(([, count]) => count >= most)?.[0];
}

/** Gives a new shape of a draft page letters like those around it: diagrams from other programs have sizes of their own. */
export function followLetters(page: Page, shape: Shape): void {
  if (shape.style?.char?.size !== undefined) return;
  const size = usualSize(plain(page));
  if (size !== undefined) shape.style = { ...shape.style, char: { ...shape.style?.char, size } };
}
