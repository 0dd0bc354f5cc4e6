import { paraText, replaceText } from '../core/model/rich-text.ts';
import { store } from '../core/store/store.ts';
import type { RichText } from '../core/types/index.ts';
import { plain } from '../core/update.ts';

/** A place in the drawing where a word was found. */
export interface WordPlace {
  page: string;
  shape: string;
  para: number;
  /** Where the word begins in the paragraph's `paraText`. */
  c: number;
  word: string;
  repeat?: boolean;
}

/**
 * Puts something in the place of a word, if it still stands there; null deletes it with the blanks before it. The text is
 * a draft.
 */
function fixWord(text: RichText, { para, c, word }: WordPlace, replacement: string | null): void {
  const source = plain(text).paras[para];
  const whole = source && paraText(source);
  if (!whole?.startsWith(word, c)) return;
  const start = replacement === null ? whole.slice(0, c).trimEnd().length : c;
  replaceText(text, para, start, c + word.length - start, replacement ?? '');
}

/** Corrects words anywhere in the drawing in one step; repeated ones are deleted. */
export function correctWords(places: readonly WordPlace[], replacement: string): void {
  // From the last to the first, so that the places before stay right.
  const ordered = places.toSorted((a, b) => b.c - a.c);
  store.execDoc(places[0]?.repeat ? 'Delete Repeated Word' : 'Spelling', doc => {
    for (const place of ordered) {
      const at = store.doc.pages.findIndex(({ id }) => id === place.page);
      if (!store.doc.pages[at]?.shapes[place.shape]?.text) continue;
      fixWord(doc.pages[at]!.shapes[place.shape]!.text!, place, place.repeat ? null : replacement);
    }
  });
}
