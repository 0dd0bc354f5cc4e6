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

const textAt = ({ page, shape }: WordPlace): RichText | undefined =>
  store.doc.pages.find(({ id }) => id === page)?.shapes[shape]?.text;

/** Whether a word still stands where it was found. */
const isThere = (text: RichText | undefined, { para, c, word }: WordPlace): boolean =>
  Boolean(text?.paras[para] && paraText(text.paras[para]).startsWith(word, c));

/**
 * Puts something in the place of a word, if it still stands there; null deletes it with the blanks before it. The text is
 * a draft.
 */
function fixWord(text: RichText, place: WordPlace, replacement: string | null): void {
  const { para, c, word } = place;
  const now = plain(text);
  if (!isThere(now, place)) return;
  const start = replacement === null ? paraText(now.paras[para]!).slice(0, c).trimEnd().length : c;
  replaceText(text, para, start, c + word.length - start, replacement ?? '');
}

/**
 * Corrects words anywhere in the drawing in one step; repeated ones are deleted. Gives the places that stay as they are,
 * such as those in protected shapes.
 */
export function correctWords<Place extends WordPlace>(places: readonly Place[], replacement: string): Place[] {
  const before = new Map(places.map(place => [place, textAt(place)]));
  // From the last to the first, so that the places before stay right.
  const ordered = places.toSorted((a, b) => b.c - a.c);
  store.execDoc(places[0]?.repeat ? 'Delete Repeated Word' : 'Spelling', doc => {
    for (const place of ordered) {
      const at = store.doc.pages.findIndex(({ id }) => id === place.page);
      if (!store.doc.pages[at]?.shapes[place.shape]?.text) continue;
      fixWord(doc.pages[at]!.shapes[place.shape]!.text!, place, place.repeat ? null : replacement);
    }
  });
  return places.filter(place => textAt(place) === before.get(place) && isThere(before.get(place), place));
}
