import { decodeCodePage } from '../code-page.ts';
import type { Font } from './device.ts';

/** The code pages of the character sets that Windows fonts name; the others are Latin. */
const CODE_PAGES: Readonly<Record<number, number>> = {
  77: 10000,
  128: 932,
  129: 949,
  134: 936,
  136: 950,
  161: 1253,
  162: 1254,
  163: 1258,
  177: 1255,
  178: 1256,
  186: 1257,
  204: 1251,
  222: 874,
  238: 1250,
};

/** A text with the distance from each of its characters to the next, where these are known. */
export interface Letters {
  text: string;
  advances?: number[];
}

/** What stands for bytes that mean nothing in their alphabet. */
const UNKNOWN = '\ufffd';

/** The character at a place, of one byte or two; Latin where the alphabet has none. */
function letterAt(bytes: Uint8Array, at: number, page: number): string[] {
  for (const size of [1, 2]) {
    const letter = decodeCodePage(bytes.subarray(at, at + size), page);
    if (!letter.includes(UNKNOWN)) return size === 1 ? [letter] : [letter, ''];
  }
  return [decodeCodePage(bytes.subarray(at, at + 1), 1252)];
}

/** Reads a text in the character set of its font. Distances count for bytes, of which a character may have two. */
export function lettersOf(bytes: Uint8Array, { charset }: Font, advances?: readonly number[]): Letters {
  const page = CODE_PAGES[charset] ?? 1252;
  const text = decodeCodePage(bytes, page);
  if (text.length === bytes.length && !text.includes(UNKNOWN)) {
    return { text, ...(advances && { advances: [...advances] }) };
  }
  const letters: string[] = [];
  const widths: number[] = [];
  for (let at = 0; at < bytes.length; ) {
    const parts = letterAt(bytes, at, page);
    letters.push(parts[0]!);
    if (advances) widths.push(advances.slice(at, at + parts.length).reduce((sum, advance) => sum + advance, 0));
    at += parts.length;
  }
  return { text: letters.join(''), ...(advances && { advances: widths }) };
}

/** Fonts whose glyphs stand in the order that most programs of the time knew. */
const IN_KNOWN_ORDER = /^(?:Arial|Courier New|Georgia|Tahoma|Times New Roman|Verdana)$/i;

/** The characters of glyphs, given by their numbers in the font; nothing where these can't be told. */
export function lettersOfGlyphs(glyphs: readonly number[], { face }: Font): string {
  if (!IN_KNOWN_ORDER.test(face) || glyphs.some(glyph => glyph < 3 || glyph > 225)) return '';
  // The first are those of ASCII from the blank on, then follow the others of the Macintosh.
  return decodeCodePage(
    Uint8Array.from(glyphs, glyph => glyph + (glyph < 98 ? 29 : 30)),
    10000,
  );
}

/** What the font Symbol draws for the codes from 0x20 and from 0xA0 on. */
const SYMBOLS: readonly (readonly [first: number, letters: string])[] = [
  [0x20, ' !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼'],
  [0xa0, '€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪'],
  [0xf1, '〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭'],
];

/** A text as it is seen: codes of the font Symbol stand for other characters, also where they are moved to their own area. */
export function seenLetters(text: string, { face }: Font): string {
  if (!/^symbol$/i.test(face)) return text;
  return text.replace(/[\u0020-\u00ff\uf020-\uf0ff]/g, letter => {
    const code = letter.charCodeAt(0) & 0xff;
    const [first, letters] = SYMBOLS.findLast(([first]) => code >= first)!;
    return letters[code - first] ?? letter;
  });
}
