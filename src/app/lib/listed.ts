const MOST_NAMED = 3;

/** The first of some names, and how many more there are. */
export function listed(names: readonly string[]): string {
  const more = names.length - MOST_NAMED;
  return new Intl.ListFormat('en').format([...names.slice(0, MOST_NAMED), ...(more > 0 ? [`${more} more`] : [])]);
}
