import type { ComponentChildren } from 'preact';
import { holdsWords, searchWords } from '../../lib/search-words.ts';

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

/** The topics that hold every word of a search that matters, in their order. */
export function findTopics(topics: readonly HelpTopic[], search: string): HelpTopic[] {
  const words = searchWords(search);
  return topics.filter(({ title, kw }) => holdsWords(`${title} ${kw}`.toLowerCase(), words));
}
