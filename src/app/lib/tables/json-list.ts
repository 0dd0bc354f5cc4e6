import type { Pieces } from '../pieces.ts';

/** Shorter texts are read at once. */
const SHORT = 2_000_000;

/** The place of the quote that ends the text which begins at `at`. */
function quoteEnd(text: string, at: number): number {
  for (let end = text.indexOf('"', at + 1); end >= 0; end = text.indexOf('"', end + 1)) {
    let slashes = 0;
    while (text[end - slashes - 1] === '\\') slashes++;
    if (slashes % 2 === 0) return end;
  }
  throw new SyntaxError('a text has no end');
}

/**
 * The value of a JSON text. Of a long one that is a list, or a record with a list, only that: its items are read one after
 * the other, so that the window doesn't stand still.
 */
export function* parseJson(text: string): Pieces<unknown> {
  if (text.length < SHORT) return JSON.parse(text);
  const marks = /[[\]{},"]/g;
  const items: unknown[] = [];
  let depth = 0;
  /** How deep the items are, and where the next one begins. */
  let inside = 0;
  let from = 0;
  for (let mark = marks.exec(text); mark; mark = marks.exec(text)) {
    const { index } = mark;
    const sign = text[index];
    if (sign === '"') marks.lastIndex = quoteEnd(text, index) + 1;
    else if (sign === '[' || sign === '{') {
      depth++;
      if (inside || sign === '{' || depth > 2) continue;
      inside = depth;
      from = index + 1;
    } else {
      const isEnd = sign !== ',';
      if (inside && depth === inside) {
        const item = text.slice(from, index);
        if (!isEnd || items.length > 0 || item.trim()) items.push(JSON.parse(item));
        if (isEnd) return items;
        from = index + 1;
        yield;
      }
      if (isEnd) depth--;
    }
  }
  // There is no list in it, or no end.
  return JSON.parse(text);
}
