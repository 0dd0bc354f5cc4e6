import type { RichText } from '../types/index.ts';

export const emptyText = (): RichText => ({ paras: [{ runs: [] }] });

/** One paragraph for each line. */
export function textOf(text?: string | null): RichText {
  return { paras: (text ?? '').split('\n').map(line => ({ runs: line ? [{ t: line }] : [] })) };
}

/** Whether a record has a text with anything in it, be it a field. */
export const hasText = ({ text }: { text?: RichText }): boolean =>
  Boolean(text?.paras.some(({ runs }) => runs.some(({ t, f }) => f || t?.trim())));

/** The plain text of a record with a text, one line for each paragraph. */
export function plainTextOf(record: { text?: RichText } | null | undefined): string {
  return record?.text?.paras.map(para => para.runs.map(run => run.t ?? '').join('')).join('\n') ?? '';
}
