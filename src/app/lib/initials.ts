/** The first letters of the words of a name, at most three. */
export const initialsOf = (name: string): string =>
  name
    .split(/\s+/)
    .map(word => word.slice(0, 1))
    .join('')
    .slice(0, 3)
    .toUpperCase() || 'A';
