import type { Shape } from '../types/index.ts';
import { plainTextOf } from './rich-text.ts';

declare module '../types/solution.ts' {
  interface SolutionData {
    /** The number that stands in the shape's text, or only that there is one at its beginning. */
    numbered?: string | true;
  }
}

/** How many characters of a text are its number, at the beginning and at the end. */
export function numberLength({ sol, ...shape }: Shape): { start: number; end: number } {
  const text = plainTextOf(shape);
  const known = sol?.numbered;
  if (typeof known === 'string') {
    if (text === known) return { start: text.length, end: 0 };
    if (text.startsWith(`${known} `)) return { start: known.length + 1, end: 0 };
    if (text.endsWith(` ${known}`)) return { start: 0, end: known.length + 1 };
  }
  return { start: /^\S*\d[.)]?[^\S\n]+/.exec(text)?.[0].length ?? 0, end: 0 };
}

/** What a shape says without the number that was put beside it. */
export function textBesideNumber(shape: Shape): string {
  const text = plainTextOf(shape);
  if (!shape.sol?.numbered) return text;
  const { start, end } = numberLength(shape);
  return text.slice(start, text.length - end);
}
