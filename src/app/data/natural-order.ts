/** Orders texts as people read them: numbers in them by value, whatever the case and the accents. */
export const natural = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
