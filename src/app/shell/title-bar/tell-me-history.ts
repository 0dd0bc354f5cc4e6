import { keepChoice, readChoice } from '../../lib/local-choices.ts';
import { textsOf } from '../../lib/untrusted.ts';

const KEY = 'orvandel.tellMeRecent';

/** Ids of the commands last chosen in the search, newest first. */
export const recentTellMe = (): string[] => textsOf(readChoice(KEY));

export const noteTellMe = (id: string): void =>
  keepChoice(KEY, [id, ...recentTellMe().filter(other => other !== id)].slice(0, 8));
