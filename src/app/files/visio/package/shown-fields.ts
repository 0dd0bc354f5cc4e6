import { pageScaleFactor } from '../../../core/model/page-scale.ts';
import { fieldText } from '../../../core/text/field.ts';
import type { Doc, Field, FieldContext, Page } from '../../../core/types/index.ts';
import { inchesIn } from '../../../lib/length-units.ts';
import { rounded } from '../../../lib/round.ts';
import { fieldContext } from '../../../render/field-context.ts';
import type { PageImportState } from './page-state.ts';

/** What a field shows, as a formula. */
const FORMULAS: Record<string, (arg: string) => string> = {
  formula: arg => arg,
  prop: arg => `Prop.${arg}`,
  user: arg => `User.${arg}`,
  width: () => 'Width',
  height: () => 'Height',
  angle: () => 'Angle',
  date: () => 'NOW()',
};

const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`;

/** A picture that shows a number as it stands in a text: with its decimals, its groups of digits and what is around. */
function numberPicture(text: string): string | undefined {
  const match = /-?(\d[\d,]*)(?:\.(\d+))?/.exec(text);
  if (!match || text.includes('"')) return undefined;
  const [number, whole, decimals] = match;
  const around = (part: string) => part && quoted(part);
  const digits = (whole!.includes(',') ? '#,##0' : '0') + (decimals ? `.${'0'.repeat(decimals.length)}` : '');
  return around(text.slice(0, match.index)) + digits + around(text.slice(match.index + number.length));
}

/** How dates are written, with the pictures that do so. */
const DATES: readonly [pattern: RegExp, picture: string][] = [
  [/^\d\d\.\d\d\.\d{4}$/, 'dd.mm.yyyy'],
  [/^\d{1,2}\.\d{1,2}\.\d{4}$/, 'd.m.yyyy'],
  [/^\d{4}-\d\d-\d\d$/, 'yyyy-mm-dd'],
  [/^\d\d\/\d\d\/\d{4}$/, 'mm/dd/yyyy'],
];

const datePicture = (text: string): string | undefined => DATES.find(([pattern]) => pattern.test(text))?.[1];

const UNIT = /\d\s*(mm|cm|m|in|ft|pt)\.?$/;

/** Units of texts that give only the number. */
const UNITS = ['mm', 'cm', 'm', 'in', 'ft'];

/** A size times another one. */
const PRODUCT = /(?:Width|Height)[^+-]*\*[^+-]*(?:Width|Height)/;

const AREA = /\d\s*(?:sq\.?\s*)?(mm|cm|m|in|ft)\.?\s*(?:²|\^?2)?$/;

/** Sizes of shapes, which formulas give as they are on paper. */
const SIZES = /(?<![\p{L}\p{N}_.!])(?:Width|Height)(?![\p{L}\p{N}_.])/u;

/** Formulas and pictures under which a formula's value may look as in the file. */
function* forms(text: string, formula: string, times: number): Generator<Field> {
  const field = (arg: string, fmt?: string): Field => ({ type: 'formula', arg, ...(fmt && { fmt }) });
  const unit = UNIT.exec(text)?.[1];
  for (const fmt of [numberPicture(text), datePicture(text)]) if (fmt) yield field(formula, fmt);
  if (unit) yield field(`0 ${unit}+${formula}`, numberPicture(text));
  if (SIZES.test(formula)) {
    for (const each of unit ? [unit] : UNITS) yield field(`0 ${each}+${drawn(formula, times)}`, numberPicture(text));
    const square = AREA.exec(text)?.[1];
    for (const each of !PRODUCT.test(formula) ? [] : square ? [square] : UNITS) {
      yield field(`(${formula})/(1 in)*${rounded((times / inchesIn(each)) ** 2, 9)}`, numberPicture(text));
    }
  }
  for (const name of ['UPPER', 'LOWER']) yield field(`${name}(${formula})`);
}

/** A length as it is in the drawing, which may have a scale. */
const drawn = (formula: string, times: number) => (times === 1 ? formula : `(${formula})*${times}`);

const isFailure = (text: string) => /^#[A-Z0-9/]+[!?]?$/.test(text);

/**
 * Lets a field show the text of the file, if need be until its value changes; nothing when that can't be worked out. The
 * text of a master tells its form alone: its shapes have values of their own.
 */
function showing(text: string, field: Field, context: FieldContext, page: Page, isMasters: boolean): Field | undefined {
  const formula = FORMULAS[field.type]?.(field.arg ?? '');
  if (formula === undefined || !text || fieldText(field, context) === text) return field;
  // What is shown of today was shown on another day.
  if (field.type === 'date') {
    const fmt = datePicture(text);
    return fmt ? { type: 'formula', arg: formula, fmt } : field;
  }
  const times = rounded(1 / pageScaleFactor(page), 6);
  for (const form of forms(text, formula, times)) if (fieldText(form, context) === text) return form;
  const value = `""&(${formula})`;
  const now = context.formula?.(value) ?? '';
  if (isFailure(now)) return undefined;
  if (isMasters) return field;
  const changed = times !== 1 && SIZES.test(formula) ? `0 ${page.scale!.unit}+${drawn(formula, times)}` : formula;
  return { type: 'formula', arg: `IF(STRSAME(${value},${quoted(now)}),${quoted(text)},${changed})` };
}

/**
 * Lets the fields of a page that another program wrote show what they showed there, whose formats aren't known here. They
 * may tell of the whole document, which must be there.
 */
export function keepShownFields(doc: Doc, { page, fxq, isOwn }: PageImportState): void {
  if (isOwn) return;
  const contextOf = fieldContext(doc, page, '');
  for (const { id, raw } of fxq) {
    const shape = page.shapes[id];
    const runs = shape?.text?.paras.flatMap(para => para.runs).filter(({ f }) => f) ?? [];
    if (!runs.length) continue;
    const context = contextOf(shape!);
    for (const run of runs) {
      const field = showing(run.t, run.f!, context, page, !raw.text);
      if (field) run.f = field;
      else delete run.f;
    }
  }
}
