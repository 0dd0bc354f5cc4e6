import type { RichText } from '../types/index.ts';

const WORD = /[\p{L}\p{M}\p{N}'’]+/gu;

/** What stands between two sentences. */
const ENDS_SENTENCE = /[.!?…]["”’»)]*\s/;

/** A text in small letters, with a capital at the start of each sentence. */
export function sentenceCase({ paras }: RichText): RichText {
  return {
    paras: paras.map(para => {
      let gap = '. ';
      const runs = para.runs.map(run => {
        let end = 0;
        const t = run.f
          ? run.t
          : run.t.replace(WORD, (word, at: number) => {
              gap += run.t.slice(end, at);
              const starts = ENDS_SENTENCE.test(gap);
              gap = '';
              end = at + word.length;
              const small = /^I(?:['’]|$)/.test(word) ? word : word.toLowerCase();
              return starts ? small.replace(/^\p{L}/u, letter => letter.toUpperCase()) : small;
            });
        gap = run.f ? '' : gap + run.t.slice(end);
        return { ...run, t };
      });
      return { ...para, runs };
    }),
  };
}
