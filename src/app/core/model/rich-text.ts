import type { RichText, TextPara, TextRun } from '../types/index.ts';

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

/** What stands for each character of a field in `paraText`. */
export const FIELD_MARK = '\ufffc';

/** How many characters a run has in `paraText`. */
export const lengthOf = ({ t, f }: TextRun): number => (f ? Math.max(1, t.length) : t.length);

/** The text of a paragraph to search in: fields, which nobody can search or change, are marks as long as their text. */
export const paraText = ({ runs }: TextPara): string =>
  runs.map(run => (run.f ? FIELD_MARK.repeat(lengthOf(run)) : run.t)).join('');

/**
 * Puts `replacement` in the place of a part of a paragraph, in the format of the part's beginning. `offset` and `length`
 * count the characters of `paraText`; fields within the part stay. Changes the text that it is given, so a drawing's must
 * be a draft.
 */
export function replaceText(text: RichText, para: number, offset: number, length: number, replacement: string): void {
  const runs = text.paras[para]?.runs;
  if (!runs) return;
  const end = offset + length;
  const emptied: number[] = [];
  let taker: TextRun | undefined;
  let after = -1;
  let start = 0;
  for (const [i, run] of runs.entries()) {
    const size = lengthOf(run);
    const [from, to] = [Math.max(offset - start, 0), Math.min(end - start, size)];
    // An insertion has no length and belongs to the run that it is within.
    if (!run.f && (from < to || (length === 0 && 0 < from && from < size))) {
      run.t = run.t.slice(0, from) + (taker ? '' : replacement) + run.t.slice(to);
      if (taker && !run.t) emptied.unshift(i);
      taker ??= run;
    } else if (after < 0 && size && start >= end) {
      after = i;
    }
    start += size;
  }
  if (taker) {
    for (const i of emptied) runs.splice(i, 1);
  } else if (replacement) {
    const next = runs[after];
    if (next && !next.f) next.t = replacement + next.t;
    else runs.splice(after < 0 ? runs.length : after, 0, { t: replacement });
  }
}
