/** Words that people put between those that matter. */
const FILLERS = new Set('a an the to of in on my some any how do i can is it and or with as'.split(' '));

/** The words of a search that matter, in lower case. */
export function searchWords(search: string): string[] {
  const typed = search.toLowerCase().split(/\s+/).filter(Boolean);
  const telling = typed.filter(word => !FILLERS.has(word));
  return telling.length > 0 ? telling : typed;
}

/** Whether a text in lower case holds every word, in whatever order; "charts" finds "chart". */
export const holdsWords = (text: string, words: readonly string[]): boolean =>
  words.every(
    word => text.includes(word) || (word.length > 3 && word.endsWith('s') && text.includes(word.slice(0, -1))),
  );
