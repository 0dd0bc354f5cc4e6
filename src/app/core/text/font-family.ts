const MONOSPACE = /mono|consol|courier/i;
const SERIF = /georgia|times|cambria|garamond|serif|book|palatino|constantia/i;

/** Fonts of the program that have the widths of others, which a machine may lack. */
export const STAND_INS: Readonly<Record<string, string>> = {
  Calibri: 'Carlito',
  Arial: 'Arimo',
  'Times New Roman': 'Tinos',
  'Courier New': 'Cousine',
  // Printers' names for nearly the same fonts.
  Helvetica: 'Arimo',
  Times: 'Tinos',
  Courier: 'Cousine',
};

const families = new Map<string, string>();

/** Quotes, backslashes and line ends would let a name out of its quotes. */
const plain = (font: string) => font.replace(/["\\\p{Cc}]/gu, '');

/** A font name as a CSS text. */
export const quotedFont = (font: string): string => `"${plain(font)}"`;

/** A CSS font family list for a font name, with its stand-in of the same widths if it has one. */
export function cssFontFamily(font = 'Calibri'): string {
  let family = families.get(font);
  if (family === undefined) {
    const name = plain(font);
    const generic = MONOSPACE.test(name) ? 'monospace' : SERIF.test(name) ? 'serif' : 'sans-serif';
    const standIn = Object.hasOwn(STAND_INS, font) ? `"${STAND_INS[font]}", ` : '';
    family = `${quotedFont(font)}, ${standIn}${generic}`;
    families.set(font, family);
  }
  return family;
}
