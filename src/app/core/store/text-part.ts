import { withFields } from '../fields.ts';
import { lengthOf } from '../model/rich-text.ts';
import type { CharStyle, RichText, TextPara, TextRun } from '../types/index.ts';
import type { CaretPlace } from './state.ts';

/** A text and what is selected in it. */
export interface TextPart {
  text: RichText;
  from: CaretPlace;
  to: CaretPlace;
}

/** The runs of a paragraph, cut where the part begins and ends. */
function cutRuns({ runs }: TextPara, para: number, { from, to }: TextPart): { run: TextRun; isInside: boolean }[] {
  const start = para === from[0] ? from[1] : para < from[0] ? Number.POSITIVE_INFINITY : 0;
  const end = para === to[0] ? to[1] : para > to[0] ? 0 : Number.POSITIVE_INFINITY;
  let at = 0;
  return runs.flatMap(run => {
    const length = lengthOf(run);
    const [a, b] = [start - at, end - at].map(cut => Math.min(Math.max(cut, 0), length)) as [number, number];
    at += length;
    if (run.f || a >= b) return [{ run, isInside: a < b }];
    const part = (cut: number, to: number, isInside: boolean) =>
      cut < to ? [{ run: { ...run, t: run.t.slice(cut, to) }, isInside }] : [];
    return [...part(0, a, false), ...part(a, b, true), ...part(b, length, false)];
  });
}

/** The runs within a part, one list for each of its paragraphs. */
export const runsOfPart = (part: TextPart): TextRun[][] =>
  part.text.paras
    .map((para, i) => cutRuns(para, i, part).flatMap(({ run, isInside }) => (isInside ? run : [])))
    .slice(part.from[0], part.to[0] + 1);

/** The text with some values of a character format in a part of it. */
export const withFormat = (part: TextPart, values: CharStyle): RichText => ({
  paras: part.text.paras.map((para, i) => ({
    ...para,
    runs: cutRuns(para, i, part).map(({ run, isInside }) =>
      isInside ? { ...run, s: withFields(run.s ?? {}, values) } : run,
    ),
  })),
});
