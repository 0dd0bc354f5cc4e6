import type { RichText } from '../types/index.ts';

export const emptyText = (): RichText => ({ paras: [{ runs: [] }] });

/** One paragraph for each line. */
export function textOf(text?: string | null): RichText {
  return { paras: (text ?? '').split('\n').map(line => ({ runs: line ? [{ t: line }] : [] })) };
}

/** The plain text of a record with a text, one line for each paragraph. */
export function plainTextOf(record: { text?: RichText } | null | undefined): string {
  return record?.text?.paras.map(para => para.runs.map(run => run.t ?? '').join('')).join('\n') ?? '';
}
