import { hasText, plainTextOf } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, RichText, Shape } from '../../core/types/index.ts';
import { type DimensionLine, isDimension, MEASURED, measuredText, numberIn } from '../../render/dimension/dimension.ts';

const escaped = (text: string): string => text.replace(/[.*+?^${}()|[\]\\/-]/g, '\\$&');

/** What was measured, where it stands by itself in a text and not within another number. */
const wholly = (measured: string): RegExp =>
  new RegExp(`(?<![\\d\\p{L}]|\\d[.,])${escaped(measured)}(?![\\d\\p{L}]|[.,]\\d)`, 'u');

/** Its number alone, at the beginning and before its unit, a tolerance or a fit: "4 holes" are none. */
function numberOnly(measured: string): RegExp {
  const number = numberIn(measured);
  const [sign = '', unit = ''] = measured.split(number).map(part => escaped(part.trim()));
  const next = [String.raw`\s*$`, String.raw`\s*[±+−–-]`, String.raw`\s*[A-Za-z]{1,2}\d`, unit && `\\s*${unit}`];
  return new RegExp(`(?<=^\\s*(?:${sign})?\\s*)${escaped(number)}(?=${next.filter(Boolean).join('|')})`, 'u');
}

/** A text in which the first place that a pattern finds is measured again; nothing without one. */
function measuring({ paras }: RichText, pattern: RegExp): RichText | undefined {
  const para = paras.findIndex(({ runs }) => runs.some(({ t }) => pattern.test(t)));
  if (para < 0) return undefined;
  const run = paras[para]!.runs.findIndex(({ t }) => pattern.test(t));
  const runs = paras[para]!.runs.map((one, i) => (i === run ? { ...one, t: one.t.replace(pattern, MEASURED) } : one));
  return { paras: paras.map((one, i) => (i === para ? { ...one, runs } : one)) };
}

/** What a dimension says after somebody has typed on it: what is left of the measured text is measured on. */
function typedOn(page: Page, line: DimensionLine): Pick<Shape, 'text'> & { isNumber?: boolean } {
  const { text } = line;
  const measured = measuredText(page, line);
  const whole = measuring(text!, wholly(measured));
  if (whole) return plainTextOf({ text: whole }).trim() === MEASURED ? {} : { text: whole };
  const number = measuring(text!, numberOnly(measured));
  return number ? { text: number, isNumber: true } : { text };
}

recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of before ? changed : []) {
    const [was, line] = [before!.shapes[id], base.shapes[id]];
    if (!isDimension(line) || !was || was.text === line.text || !hasText(line)) continue;
    const words = plainTextOf(line);
    if (words === plainTextOf(was) || words.includes(MEASURED)) continue;
    const { text, isNumber } = typedOn(base, line);
    const target = page.shapes[id]!;
    if (text !== line.text) {
      if (text) target.text = text;
      else delete target.text;
    }
    if (isNumber) target.sol!.dim!.isNumber = true;
    else if (line.sol.dim.isNumber) delete target.sol!.dim!.isNumber;
  }
});
