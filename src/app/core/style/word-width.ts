import { DEFAULT_SIZE } from '../text/measure.ts';
import { runsOf, wholeWords, wordsOf } from '../text/pieces.ts';
import type { FullStyle, Shape } from '../types/index.ts';

/** The width of the longest word of a text in points, in letters that are `less` points smaller. */
export function wordWidth({ text }: Shape, { char }: Pick<FullStyle, 'char'>, less = 0): number {
  let longest = 0;
  for (const para of text?.paras ?? []) {
    for (const group of wholeWords(runsOf(para, char, undefined, less))) {
      // No letter is wider than its size.
      if (group.reduce((sum, { text, look }) => sum + text.length * (look.s.size ?? DEFAULT_SIZE), 0) <= longest)
        continue;
      for (const word of wordsOf(group))
        longest = Math.max(
          longest,
          word.reduce((sum, { text, look }) => sum + look.measure(text.trim()), 0),
        );
    }
  }
  return longest;
}
