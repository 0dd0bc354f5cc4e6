import type { CharStyle, FieldContext, TextPara } from '../types/index.ts';
import { applyCaps } from './caps.ts';
import type { LayoutLine, LineItem } from './layout-line.ts';
import { measurer } from './measure.ts';
import { shownText } from './pieces.ts';
import { readsFromRight } from './reading.ts';

/** A word of a paragraph that is to be marked where it is drawn. */
export interface MarkedWord {
  /** Where it begins in the `paraText` of its paragraph. */
  c: number;
  word: string;
}

/** A stretch of a line; lengths in points. */
export interface LinePart {
  x: number;
  /** The baseline. */
  y: number;
  w: number;
  /** The font size. */
  size: number;
}

const solid = (text: string): number => text.replace(/\s/g, '').length;

/**
 * How many characters that aren't blank are drawn of a paragraph before a place in its `paraText`. Lines lose blanks at
 * their ends and nothing else, so these characters are found again among them.
 */
function drawnBefore(para: TextPara, place: number, char: CharStyle, fields: FieldContext | undefined): number {
  let [left, drawn] = [place, 0];
  for (const run of para.runs) {
    if (left <= 0) break;
    const length = run.f ? Math.max(1, run.t.length) : run.t.length;
    const text = run.f ? shownText(run, fields) : run.t.slice(0, left);
    drawn += solid(applyCaps(text, run.s?.caps ?? char.caps));
    left -= length;
  }
  return drawn;
}

function partOf({ x, text, s, size, w, shift }: LineItem, y: number, from: number, to: number): LinePart {
  const measure = measurer(s, size);
  const [before, word] = [measure(text.slice(0, from)), measure(text.slice(from, to))];
  const left = readsFromRight(text.slice(from, to)) ? w - before - word : before;
  return { x: x + left, y: y + shift, w: word, size };
}

/** Where a word of a paragraph stands in the lines of its text: in several parts when it is broken or changes its format. */
export function placesOf(
  { c, word }: MarkedWord,
  para: TextPara,
  lines: readonly LayoutLine[],
  char: CharStyle,
  fields?: FieldContext,
): LinePart[] {
  const start = drawnBefore(para, c, char, fields);
  const end = drawnBefore(para, c + word.length, char, fields);
  const parts: LinePart[] = [];
  let passed = 0;
  for (const line of lines) {
    for (const item of line.runs) {
      const length = solid(item.text);
      const [from, to] = [Math.max(start - passed, 0), Math.min(end - passed, length)];
      if (from < to) parts.push(partOf(item, line.y, placeOf(item.text, from), placeOf(item.text, to - 1) + 1));
      passed += length;
      if (passed >= end) return parts;
    }
  }
  return parts;
}

/** The place in a text of its n-th character that isn't blank. */
function placeOf(text: string, n: number): number {
  let left = n;
  for (let i = 0; i < text.length; i++) if (!/\s/.test(text[i]!) && left-- === 0) return i;
  return text.length;
}
