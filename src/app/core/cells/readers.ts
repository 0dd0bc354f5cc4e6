import { everyShape, foundOnPage } from '../model/found-on-page.ts';
import type { Page, Shape } from '../types/index.ts';

/** Functions that read nothing but their arguments, or the shape's own text. */
const OWN = new Set(
  (
    'GUARD THEMEGUARD IF IFERROR ISERR ISERROR AND OR NOT BOUND ABS SIGN EXP INT INTUP SQRT POW LN LOG10 SUM MIN MAX MOD ' +
    'TRUNC ROUND CEILING FLOOR PI MAGNITUDE SIN COS TAN SINH COSH TANH ASIN ACOS ATAN ATAN2 RAD DEG ANG360 LEN LEFT ' +
    'RIGHT MID FIND REPLACE SUBSTITUTE UPPER LOWER TRIM CHAR STRSAME INDEX LOOKUP FORMAT FORMATEX SHAPETEXT TEXTWIDTH ' +
    'TEXTHEIGHT RGB HSL RED GREEN BLUE HUE SAT LUM TINT SHADE TONE SATURATE BLEND THEMEVAL THEME'
  ).split(' '),
);

interface Readers {
  /** Shapes with formulas that read more than a search of their text can tell, such as the time or the page. */
  always: string[];
  /** Shapes with formulas by the ids of the shapes that they name; each reads itself. */
  of: Map<string, string[]>;
}

/** The ids of the shapes that formulas name as "Sheet.5!Width"; nothing when they read something else. */
function sheetsRead({ fx = {} }: Shape): Set<string> | undefined {
  const read = new Set<string>();
  for (const formula of Object.values(fx)) {
    for (const [, name] of formula.matchAll(/([A-Za-z_][\w.]*)\s*\(/g))
      if (!OWN.has(name!.toUpperCase())) return undefined;
    const named = [...formula.matchAll(/\bSheet\.(\d+)!/gi)];
    if (named.length !== formula.split('!').length - 1) return undefined;
    for (const [, number] of named) read.add(`s${number}`);
  }
  return read;
}

const readersOn = foundOnPage(
  (shapes): Readers => {
    const readers: Readers = { always: [], of: new Map() };
    for (const shape of everyShape(shapes)) {
      if (!shape.fx) continue;
      const { id } = shape;
      const read = sheetsRead(shape);
      if (!read) readers.always.push(id);
      for (const other of read ?? []) readers.of.set(other, [...(readers.of.get(other) ?? []), id]);
    }
    return readers;
  },
  (was, now) => was?.fx === now?.fx,
);

/** The shapes of a plain page whose formulas may have other values since some shapes changed. */
export function readersOf(page: Page, changed: Iterable<string>): Set<string> {
  const { always, of } = readersOn(page);
  const found = new Set<string>();
  const waiting = [...changed, ...always];
  const seen = new Set<string>();
  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    if (seen.has(id)) continue;
    seen.add(id);
    if (page.shapes[id]?.fx) found.add(id);
    for (const reader of of.get(id) ?? []) waiting.push(reader);
  }
  return found;
}
