import { effectiveStyle } from '../../../core/style/effective.ts';
import { applyCaps } from '../../../core/text/caps.ts';
import { themeOf } from '../../../core/theme/resolve.ts';
import type { CharStyle, Doc, FullStyle, Page, RichText, Shape, TextPara } from '../../../core/types/index.ts';
import { xmlCharacters } from '../../../lib/xml.ts';
import { looksSame } from './restore-style.ts';

/** Gives a shape its own text back, with fields and formats that no cell holds, while the file still shows the same. */
export function restoreText(doc: Doc, page: Page, shape: Shape, own: RichText): void {
  const theme = themeOf(doc, page);
  const base = effectiveStyle(doc, { ...shape }, theme);
  const same = (key: string, one: object, other: object) => looksSame(key, one, other, theme);
  if (isSameText(shape.text, own, base, same)) shape.text = own;
}

type Compare = (key: string, one: object, other: object) => boolean;

function isSameText(read: RichText | undefined, own: RichText, { char, para }: FullStyle, same: Compare): boolean {
  const shown = read?.paras ?? [];
  const written = own.paras.flatMap(linesOf);
  // Empty lines at the end are none in files.
  const isRest = ({ runs }: TextPara, at: number) => at >= shown.length && runs.every(({ t }) => !t);
  return (
    shown.length <= written.length &&
    written.every((paragraph, at) => {
      const other = shown[at];
      if (!other) return isRest(paragraph, at);
      return (
        same('para', { ...para, ...other.s }, { ...para, ...paragraph.s }) && isSameLine(other, paragraph, char, same)
      );
    })
  );
}

/** Line breaks within a paragraph end it in files. */
function linesOf(para: TextPara): TextPara[] {
  const lines: TextPara[] = [{ ...para, runs: [] }];
  for (const run of para.runs) {
    for (const [i, t] of run.t.split('\n').entries()) {
      if (i) lines.push({ ...para, runs: [] });
      if (t) lines.at(-1)!.runs.push({ ...run, t });
    }
  }
  return lines;
}

/** The letters of a paragraph as they are written, with their formats. */
function lettersOf({ runs }: TextPara, base: CharStyle): { text: string; style: CharStyle }[] {
  return runs.flatMap(({ t, s }) => {
    const text = xmlCharacters(t);
    const style = { ...base, ...s };
    if (!text) return [];
    return style.caps === 'lower' ? [{ text: applyCaps(text, 'lower'), style }] : [{ text, style }];
  });
}

function isSameLine(read: TextPara, own: TextPara, base: CharStyle, same: Compare): boolean {
  const [one, other] = [lettersOf(read, base), lettersOf(own, base)];
  const whole = (letters: typeof one) => letters.map(({ text }) => text).join('');
  if (whole(one) !== whole(other)) return false;
  // Runs may be cut differently: each piece that lies in one run of both is compared.
  for (let i = 0, j = 0, a = 0, b = 0; i < one.length && j < other.length; ) {
    const [left, right] = [one[i]!, other[j]!];
    if (!same('char', left.style, right.style)) return false;
    const length = Math.min(left.text.length - a, right.text.length - b);
    a += length;
    b += length;
    if (a === left.text.length) [i, a] = [i + 1, 0];
    if (b === right.text.length) [j, b] = [j + 1, 0];
  }
  return true;
}
