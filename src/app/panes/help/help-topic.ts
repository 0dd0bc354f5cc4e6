import type { ComponentChildren } from 'preact';

export interface HelpTopic {
  id: string;
  title: string;
  /** Further words by which the topic is found, separated by blanks. */
  kw: string;
  /** Made anew whenever the topic is shown. */
  body: () => ComponentChildren;
  /** It describes a group of the ribbon. */
  ribbon?: true;
}

const holds = (text: string, word: string): boolean =>
  text.includes(word) || (word.length > 3 && word.endsWith('s') && text.includes(word.slice(0, -1)));

/** Words that people put between those that matter. */
const FILLERS = new Set('a an the to of in on my some any how do i can is it and or with'.split(' '));

/** The topics that hold every word of a search that matters, in their order. */
export function findTopics(topics: readonly HelpTopic[], search: string): HelpTopic[] {
  const typed = search.toLowerCase().split(/\s+/).filter(Boolean);
  const telling = typed.filter(word => !FILLERS.has(word));
  const words = telling.length > 0 ? telling : typed;
  return topics.filter(({ title, kw }) => {
    const text = `${title} ${kw}`.toLowerCase();
    return words.every(word => holds(text, word));
  });
}
