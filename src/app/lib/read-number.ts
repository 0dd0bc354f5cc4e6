/** What may stand in a number without meaning anything: white space, currency signs, percent signs and apostrophes. */
const MARKS = /[\s\p{Sc}%'’]/gu;

const PLAIN = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** Digits in groups: of three, or of two before the last three. */
const GROUPED = /^[+-]?\d{1,3}(([.,])\d{2,3})*[.,]\d{3}$/;

/**
 * The number that a text shows, as people of any country write it: "$1,234.50", "1.234,50 €", "12,5 %"; NaN for a text
 * that shows none, and for an empty one.
 *
 * Where points and commas both occur, the last is the decimal sign. A single point always is, since that is how workbooks
 * and programs write; a single comma is, unless exactly three digits follow it that may be thousands. Tables from text
 * are settled by column before, see `tables/decimal-commas.ts`.
 */
export function readNumber(text: string): number {
  // Most are plain, and tables have millions.
  const plain = finite(text);
  if (!Number.isNaN(plain)) return plain;
  const bare = text
    .replace(MARKS, '')
    .replace(/^[−–]/, '-')
    // As accounts write what is owed.
    .replace(/^\((.*\d.*)\)$/, '-$1');
  if (PLAIN.test(bare)) return finite(bare);
  const comma = bare.lastIndexOf(',');
  const point = bare.lastIndexOf('.');
  if (comma >= 0 && point >= 0) {
    const at = Math.max(comma, point);
    const whole = bare.slice(0, at);
    if (whole.includes(bare[at]!) || !GROUPED.test(whole)) return Number.NaN;
    return finite(`${whole.replace(/[.,]/g, '')}.${bare.slice(at + 1)}`);
  }
  if (GROUPED.test(bare) && !/^[+-]?0/.test(bare)) return finite(bare.replace(/[.,]/g, ''));
  return finite(bare.replace(',', '.'));
}

function finite(text: string): number {
  const value = PLAIN.test(text) ? Number(text) : Number.NaN;
  return Number.isFinite(value) ? value : Number.NaN;
}
