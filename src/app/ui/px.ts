/** A length for a style attribute: numbers are pixels, texts stay as they are. */
export const px = (length: number | string | undefined): string | undefined =>
  typeof length === 'number' ? `${length}px` : length;
