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

/** For others, which the themes name, those of the program's fonts that come nearest in width: the usual ones are much wider. */
const NEAREST: Readonly<Record<string, string>> = {
  'Segoe UI': 'Arimo',
  Tahoma: 'Arimo',
  'Trebuchet MS': 'Arimo',
  'Century Gothic': 'Arimo',
  'Comic Sans MS': 'Arimo',
  Corbel: 'Carlito',
  Candara: 'Carlito',
  'Tw Cen MT': 'Carlito',
  Georgia: 'Tinos',
  Consolas: 'Cousine',
};

/** The font of the program that is shown where a machine lacks a font, by the name of that. */
export const SHOWN_INSTEAD: Readonly<Record<string, string>> = { ...STAND_INS, ...NEAREST };

const families = new Map<string, string>();

/** Quotes, backslashes and line ends would let a name out of its quotes. */
const plain = (font: string) => font.replace(/["\\\p{Cc}]/gu, '');

/** A font name as a CSS text. */
export const quotedFont = (font: string): string => `"${plain(font)}"`;

/** A CSS font family list for a font name, with the font of the program that stands in for it if there is one. */
export function cssFontFamily(font = 'Calibri'): string {
  let family = families.get(font);
  if (family === undefined) {
    const name = plain(font);
    const generic = MONOSPACE.test(name) ? 'monospace' : SERIF.test(name) ? 'serif' : 'sans-serif';
    const standIn = Object.hasOwn(SHOWN_INSTEAD, font) ? `"${SHOWN_INSTEAD[font]}", ` : '';
    family = `${quotedFont(font)}, ${standIn}${generic}`;
    families.set(font, family);
  }
  return family;
}
