let counter = 0;

/** A new id: the prefix, the time in base 36, a counter and four random characters. */
export function newId(prefix: string): string {
  counter++;
  const random = Math.floor(Math.random() * 36 ** 4)
    .toString(36)
    .padStart(4, '0');
  return `${prefix}${Date.now().toString(36)}${counter.toString(36)}${random}`;
}
