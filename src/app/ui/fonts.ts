import { STAND_INS } from '../core/text/font-family.ts';

/** Offered until the machine's own fonts are known, and where they can't be listed. */
export const FALLBACK_FONTS: readonly string[] = [
  'Arial',
  'Arial Black',
  'Bahnschrift',
  'Calibri',
  'Calibri Light',
  'Cambria',
  'Candara',
  'Comic Sans MS',
  'Consolas',
  'Constantia',
  'Corbel',
  'Courier New',
  'Ebrima',
  'Franklin Gothic Medium',
  'Gabriola',
  'Gadugi',
  'Georgia',
  'Impact',
  'Ink Free',
  'Leelawadee UI',
  'Lucida Console',
  'Lucida Sans Unicode',
  'Malgun Gothic',
  'Microsoft Sans Serif',
  'MV Boli',
  'Palatino Linotype',
  'Segoe Print',
  'Segoe Script',
  'Segoe UI',
  'Segoe UI Light',
  'Segoe UI Semibold',
  'Sitka Text',
  'Sylfaen',
  'Tahoma',
  'Times New Roman',
  'Trebuchet MS',
  'Verdana',
];

/** Those that the program has fonts of the same widths for, on every machine. */
const OWN_FONTS = FALLBACK_FONTS.filter(font => Object.hasOwn(STAND_INS, font));

interface FontWindow {
  queryLocalFonts?: () => Promise<{ family: string }[]>;
}

let fonts: Promise<readonly string[]> | undefined;

/** The machine's font families in alphabetical order; asked once for each window. */
export function localFonts(): Promise<readonly string[]> {
  fonts ??= readFonts();
  return fonts;
}

async function readFonts(): Promise<readonly string[]> {
  try {
    const found = await (window as FontWindow).queryLocalFonts?.();
    if (!found?.length) return FALLBACK_FONTS;
    const families = new Set([...found.map(font => font.family), ...OWN_FONTS]);
    return [...families].sort((a, b) => a.localeCompare(b));
  } catch {
    return FALLBACK_FONTS;
  }
}
