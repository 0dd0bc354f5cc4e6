import { effectiveStyle } from '../../../core/style/effective.ts';
import { applyCaps } from '../../../core/text/caps.ts';
import { themeOf } from '../../../core/theme/resolve.ts';
import type { CharStyle, Doc, FullStyle, Page, RichText, Shape, TextPara } from '../../../core/types/index.ts';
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
  // Empty lines at the end are none in files.
  const isRest = ({ runs }: TextPara, at: number) => at >= shown.length && runs.every(({ t }) => !t);
  return (
    shown.length <= own.paras.length &&
    own.paras.every((paragraph, at) => {
      const other = shown[at];
      if (!other) return isRest(paragraph, at);
      return (
        same('para', { ...para, ...other.s }, { ...para, ...paragraph.s }) && isSameLine(other, paragraph, char, same)
      );
    })
  );
}

/** The letters of a paragraph as they are written, with their formats. */
function lettersOf({ runs }: TextPara, base: CharStyle): { text: string; style: CharStyle }[] {
  return runs.flatMap(({ t, s }) => {
    const style = { ...base, ...s };
    if (style.caps !== 'lower') return t ? [{ text: t, style }] : [];
    return t ? [{ text: applyCaps(t, 'lower'), style: { ...style, caps: 'none' as const } }] : [];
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
