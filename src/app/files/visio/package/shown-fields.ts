import { fieldText } from '../../../core/text/field.ts';
import type { Doc, Field, FieldContext, Page } from '../../../core/types/index.ts';
import { fieldContext } from '../../../render/field-context.ts';

/** A picture that shows a number as it stands in a text: with its decimals, its groups of digits and what is around. */
function pictureOf(text: string): string | undefined {
  const match = /-?(\d[\d,]*)(?:\.(\d+))?/.exec(text);
  if (!match || text.includes('"')) return undefined;
  const [number, whole, decimals] = match;
  const quoted = (part: string) => part && `"${part}"`;
  const digits = (whole!.includes(',') ? '#,##0' : '0') + (decimals ? `.${'0'.repeat(decimals.length)}` : '');
  return quoted(text.slice(0, match.index)) + digits + quoted(text.slice(match.index + number.length));
}

const FORMULAS: Record<string, (arg: string) => string> = {
  formula: arg => arg,
  prop: arg => `Prop.${arg}`,
  user: arg => `User.${arg}`,
};

/** The field so that it shows the text; a formula that can't is none, while data stays what the text tells. */
function showing(text: string, field: Field, context: FieldContext): Field | undefined {
  const formula = FORMULAS[field.type]?.(field.arg ?? '');
  if (formula === undefined || !text || fieldText(field, context) === text) return field;
  const fmt = pictureOf(text);
  if (fmt === undefined) return field;
  const formatted: Field = { type: 'formula', arg: formula, fmt };
  if (fieldText(formatted, context) === text) return formatted;
  return field.type === 'formula' ? undefined : field;
}

/** Lets the fields of a page that another program wrote show what they showed there, whose formats aren't known here. */
export function keepShownFields(doc: Doc, page: Page): void {
  const contextOf = fieldContext(doc, page, '');
  for (const shape of Object.values(page.shapes)) {
    const runs = shape.text?.paras.flatMap(para => para.runs).filter(({ f }) => f) ?? [];
    if (!runs.length) continue;
    const context = contextOf(shape);
    for (const run of runs) {
      const field = showing(run.t, run.f!, context);
      if (field) run.f = field;
      else delete run.f;
    }
  }
}
