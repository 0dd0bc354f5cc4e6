import { once } from './once.ts';

/** Loading the rules of a language takes the browser a while. */
const collator = once(() => new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }));

/** Orders texts as people read them: numbers in them by value, whatever the case and the accents. */
export const natural = { compare: (a: string, b: string): number => collator().compare(a, b) };
