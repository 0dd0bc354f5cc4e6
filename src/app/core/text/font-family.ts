const MONOSPACE = /mono|consol|courier/i;
const SERIF = /georgia|times|cambria|garamond|serif|book|palatino|constantia/i;

const families = new Map<string, string>();

/** A CSS font family list for a font name. Calibri has a stand-in of the same widths, which is always there. */
export function cssFontFamily(font = 'Calibri'): string {
  let family = families.get(font);
  if (family === undefined) {
    // Quotes, backslashes and line ends would let a name out of its quotes.
    const name = font.replace(/["\\\p{Cc}]/gu, '');
    const generic = MONOSPACE.test(name) ? 'monospace' : SERIF.test(name) ? 'serif' : 'sans-serif';
    family = `"${name}", ${name === 'Calibri' ? '"Carlito", ' : ''}${generic}`;
    families.set(font, family);
  }
  return family;
}
