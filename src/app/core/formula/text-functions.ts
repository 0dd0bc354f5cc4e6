/*
 * Maps the names of text functions to code that reads its arguments through the call and gives
 * back a cell value. Character positions count from 1 in formulas and are moved to 0 here, while
 * the list items of INDEX and LOOKUP count from 0. What depends on the shape comes from optional
 * members of the context, with zero or empty text when they are missing.
 */
import type { Call, FormulaFunction, FunctionTable } from './call.ts';
import { formatValue } from './picture.ts';
import type { CellValue } from './types.ts';
import { boolValue, numValue, textValue } from './value.ts';

/**
 * An empty separator falls back to ";", as splitting at "" would give single characters.
 */
const items = (call: Call): string[] => call.text(1).split(call.text(2) || ';');

/**
 * Takes the raw value and not its text, because the picture needs its kind and unit.
 */
const format: FormulaFunction = call => textValue(formatValue(call.values[0] ?? textValue(''), call.text(1)));

const textSide =
  (side: 'w' | 'h'): FormulaFunction =>
  call =>
    numValue(call.context.textSize?.(call.given(1) ? call.number(1) : undefined)[side] ?? 0, 'in');

/** Replaces every occurrence, or the one of a number, counting occurrences that overlap. */
function substitute(call: Call): CellValue {
  const [text, old, replacement] = [call.text(0), call.text(1), call.text(2)];
  // Replacing an empty text would put the replacement between all the characters.
  if (!old) return textValue(text);
  if (!call.given(3)) return textValue(text.replaceAll(old, () => replacement));
  const instance = Math.floor(call.number(3));
  let at = instance < 1 ? -1 : text.indexOf(old);
  // Searching on from one character further finds overlaps: in "aaa" the second "aa" begins at 1,
  // so replacing it with "b" gives "ab".
  for (let i = 1; i < instance && at >= 0; i++) at = text.indexOf(old, at + 1);
  return textValue(at < 0 ? text : text.slice(0, at) + replacement + text.slice(at + old.length));
}

export const TEXT_FUNCTIONS: FunctionTable = {
  LEN: call => numValue(call.text(0).length),
  LEFT: call => textValue(call.text(0).slice(0, Math.max(0, Math.trunc(call.number(1, 1))))),
  RIGHT: call => {
    const text = call.text(0);
    // The start is counted from the front because `slice(-0)` would return the whole text for a
    // count of 0.
    return textValue(text.slice(text.length - Math.min(text.length, Math.max(0, Math.trunc(call.number(1, 1))))));
  },
  MID: call => {
    const start = Math.max(0, Math.trunc(call.number(1)) - 1);
    return textValue(call.text(0).slice(start, start + Math.max(0, Math.trunc(call.number(2)))));
  },
  FIND: call => {
    const fold = (text: string) => (call.number(3) ? text.toLowerCase() : text);
    // Adding 1 makes the -1 of a failed search the result 0.
    return numValue(fold(call.text(1)).indexOf(fold(call.text(0)), Math.max(0, Math.trunc(call.number(2, 1)) - 1)) + 1);
  },
  REPLACE: call => {
    const text = call.text(0);
    const start = Math.max(1, Math.trunc(call.number(1, 1))) - 1;
    const count = Math.max(0, Math.trunc(call.number(2)));
    return textValue(text.slice(0, start) + call.text(3) + text.slice(start + count));
  },
  SUBSTITUTE: substitute,
  UPPER: call => textValue(call.text(0).toUpperCase()),
  LOWER: call => textValue(call.text(0).toLowerCase()),
  TRIM: call => textValue(call.text(0).trim().replace(/\s+/g, ' ')),
  CHAR: call => textValue(String.fromCharCode(call.number(0))),
  STRSAME: call => {
    const [a, b] = [call.text(0), call.text(1)];
    return boolValue(a === b || (call.number(2) !== 0 && a.toLowerCase() === b.toLowerCase()));
  },
  INDEX: call => {
    const item = items(call)[Math.floor(call.number(0))];
    // An index below 0 or past the end finds nothing and gives the fourth argument with its kind
    // kept, or else empty text.
    if (item !== undefined) return textValue(item);
    return call.given(3) ? call.values[3]! : textValue('');
  },
  LOOKUP: call => {
    const key = call.text(0).toLowerCase();
    // Gives -1 when no item matches, which INDEX in turn treats as out of range.
    return numValue(items(call).findIndex(item => item.toLowerCase() === key));
  },
  FORMAT: format,
  FORMATEX: format,
  SHAPETEXT: call => (call.given(0) ? textValue(call.text(0)) : (call.context.info?.('text') ?? textValue(''))),
  TEXTWIDTH: textSide('w'),
  TEXTHEIGHT: textSide('h'),
};
