import { decodeCodePage } from './code-page.ts';
import { regionLanguage } from './region.ts';

/** Languages by the code page in which older programs write them, each with the letters that it has beside those of English. */
const LANGUAGES: readonly (readonly [page: number, languages: Readonly<Record<string, string>>])[] = [
  [
    1252,
    {
      de: 'äöüß',
      fr: 'àâæçéèêëîïôœùûüÿ',
      es: 'áéíñóúüç',
      pt: 'áâãàçéêíóôõúü',
      it: 'àèéìíòóùú',
      nl: 'áéëïíóöúü',
      da: 'æøåéö',
      sv: 'åäöéü',
      is: 'áðéíóúýþæö',
      ca: 'àçèéíïòóúü',
    },
  ],
  [
    1250,
    {
      pl: 'ąćęłńóśźż',
      cs: 'áčďéěíňóřšťúůýž',
      sk: 'áäčďéíĺľňóôŕšťúýž',
      hu: 'áéíóöőúüű',
      ro: 'ăâîşţ',
      hr: 'čćđšž',
      sl: 'čšž',
    },
  ],
  [
    1251,
    {
      ru: 'абвгдеёжзийклмнопрстуфхцчшщъыьэюя',
      uk: 'абвгґдеєжзиіїйклмнопрстуфхцчшщьюя',
      sr: 'абвгдђежзијклљмнњопрстћуфхцчџш',
    },
  ],
  [1253, { el: 'αβγδεζηθικλμνξοπρστυφχψωςάέήίόύώϊϋΐΰ' }],
  [1254, { tr: 'âçğıiîöşüû' }],
  [1257, { lt: 'ąčęėįšųūž', lv: 'āčēģīķļņšūž', et: 'äõöüšž' }],
];

const OWN_LETTERS = new Set([1251, 1253]);

/** Bytes that tell enough. */
const SAMPLE = 200_000;

const isAscii = (letter: string) => letter < '\u0080';

/**
 * A text of an older program, which doesn't say its code page: that in whose languages most of its words could be written; where
 * several are as good, that of the region, and else the Western one.
 */
export function decodeOld(bytes: Uint8Array): string {
  const sample = bytes.subarray(0, SAMPLE);
  const home = regionLanguage();
  let best = { page: 1252, score: 0 };
  for (const [page, languages] of LANGUAGES) {
    const words = (
      decodeCodePage(sample, page)
        .toLowerCase()
        .match(/\p{L}+/gu) ?? []
    ).filter(word => ![...word].every(isAscii));
    for (const [language, letters] of Object.entries(languages)) {
      const isLetter = (letter: string) => letters.includes(letter) || (!OWN_LETTERS.has(page) && isAscii(letter));
      const count = words.filter(word => [...word].every(isLetter)).length;
      const score = (words.length > 0 ? count / words.length : 0) + (language === home ? 0.01 : 0);
      if (score > best.score + 1e-9) best = { page, score };
    }
  }
  return decodeCodePage(bytes, best.page);
}
