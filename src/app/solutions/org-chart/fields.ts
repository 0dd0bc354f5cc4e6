import { isEqual } from '../../core/equal.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import type { DataField, Page, RichText, Shape, TextPara, TextRun } from '../../core/types/index.ts';
import { findField } from '../../data/fields.ts';

/** The shape data of a position beside its type. */
export const ORG_FIELDS = ['Name', 'Title', 'Department', 'Telephone', 'E-mail'] as const;

const USUAL = ['Name', 'Title'];

/** The fields that positions show, the first one bold. */
export function shownFields({ layout }: Page): readonly string[] {
  const fields = layout.orgFields;
  return Array.isArray(fields) && fields.length > 0 ? fields.map(String) : USUAL;
}

export const fieldOf = (shape: Shape, name: string): string => findField(shape.data, name)?.value.trim() ?? '';

export const linesOf = (shape: Shape | undefined): string[] =>
  plainTextOf(shape)
    .split('\n')
    .map(line => line.trim());

export const nameOf = (shape: Shape): string => fieldOf(shape, 'Name') || linesOf(shape)[0]!;

export const titleOf = (shape: Shape): string => fieldOf(shape, 'Title') || (linesOf(shape)[1] ?? '');

/** One paragraph for each text, the first bold. */
export const cardText = (lines: readonly string[]): RichText => ({
  paras: lines.map((t, i) => ({ runs: t ? [{ t, ...(i === 0 && { s: { bold: true } }) }] : [] })),
});

interface Line {
  /** What somebody typed there, or what a field says in place of that. */
  text: string;
  /** Fields that were inserted beside what the position shows anyway: nobody typed these. */
  extra: TextRun[];
}

const typedIn = ({ runs }: TextPara): string =>
  runs
    .flatMap(({ t, f }) => (f ? [] : t))
    .join('')
    .trim();

function ownLines({ text, data }: Shape, shown: readonly string[]): Line[] {
  const paras = text?.paras ?? [];
  const typed = paras.map(typedIn);
  const shownAs = ({ f }: TextRun) =>
    f?.type === 'prop'
      ? shown
          .map(name => findField(data, name))
          .find(field => field?.key === f.arg)
          ?.value.trim()
      : '';
  return paras.map(({ runs }, i) => {
    const fields = runs.filter(({ f }) => f);
    // A line that is a field says what would stand there else.
    const said = !typed[i] && fields.length === 1 ? shownAs(fields[0]!) : '';
    return said && !typed.includes(said) ? { text: said, extra: [] } : { text: typed[i]!, extra: fields };
  });
}

/** The text of a position from the fields that it shows, and what was inserted there; nothing when none of them is filled. */
export function fieldsText(shape: Shape, shown: readonly string[]): RichText | undefined {
  const filled = shown.map(name => fieldOf(shape, name)).filter(Boolean);
  if (filled.length === 0) return undefined;
  const text = cardText(filled);
  for (const [at, { text: typed, extra }] of ownLines(shape, shown).entries()) {
    if (extra.length === 0) continue;
    const line = typed ? text.paras[at] : undefined;
    if (line) line.runs.push({ t: ' ' }, ...extra);
    else text.paras.push({ runs: extra });
  }
  return text;
}

/** The text of a position that another page shows too, which may show other fields. */
export function textOn(to: Page, from: Page, shape: Shape): RichText | undefined {
  const [shown, own] = [to, from].map(shownFields);
  return (isEqual(shown, own) ? undefined : fieldsText(shape, shown!)) ?? shape.text;
}

/** A shape's data with one value changed, a field added where it has none; the same list when it has the value. */
export function withValue(data: readonly DataField[] | undefined, name: string, value: string): DataField[] {
  const fields = [...(data ?? [])];
  const field = findField(fields, name);
  if (!field) return value ? [...fields, { key: name, label: name, type: 'string', value }] : fields;
  if (field.value !== value) fields[fields.indexOf(field)] = { ...field, value };
  return fields;
}

/**
 * The data of a position after its text was typed anew. A text that had one line for each filled field keeps that order;
 * any other fills the shown fields from the first on.
 */
export function typedData(old: Shape, now: Shape, shown: readonly string[]): DataField[] {
  const [said, lines] = [old, now].map(shape => ownLines(shape, shown).flatMap(({ text }) => text || [])) as [
    string[],
    string[],
  ];
  const filled = shown.filter(name => fieldOf(old, name));
  const isOneEach = filled.length > 0 && said.length === filled.length;
  // What the text said and says no longer is gone.
  const targets =
    isOneEach && lines.length <= filled.length
      ? filled
      : shown.filter((name, i) => i < lines.length || said.includes(fieldOf(old, name)));
  return targets.reduce((data, name, i) => withValue(data, name, lines[i] ?? ''), [...(now.data ?? [])]);
}
