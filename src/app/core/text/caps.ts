import type { CharStyle } from '../types/index.ts';

/** A letter with no letter, digit or underscore before it, be it behind an apostrophe. */
const FIRST_LETTER = /(?<![\p{L}\p{M}\p{N}_]['’]?)\p{L}/gu;

/** The text in the letters that it is shown in. Small capitals are a matter of the font. */
export function applyCaps(text: string, mode: CharStyle['caps']): string {
  switch (mode) {
    case 'all':
      return text.toUpperCase();
    case 'lower':
      return text.toLowerCase();
    case 'initial':
      return text.replace(FIRST_LETTER, letter => letter.toUpperCase());
    default:
      return text;
  }
}
