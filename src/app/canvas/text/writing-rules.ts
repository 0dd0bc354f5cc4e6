/** Quotation marks of a language: double ones and single ones, each before and behind. */
export type Quotes = readonly [open: string, close: string, openSingle: string, closeSingle: string];

const ENGLISH: Quotes = ['“', '”', '‘', '’'];
const LOW: Quotes = ['„', '“', '‚', '‘'];
const LOW_AND_RAISED: Quotes = ['„', '”', '‚', '’'];
const ANGLED: Quotes = ['«', '»', '‘', '’'];

const QUOTES: Readonly<Record<string, Quotes>> = {
  ...Object.fromEntries(['de', 'cs', 'sk', 'sl', 'lt', 'et', 'is', 'bg'].map(language => [language, LOW])),
  ...Object.fromEntries(['pl', 'ro', 'hu'].map(language => [language, LOW_AND_RAISED])),
  ...Object.fromEntries(['ru', 'uk', 'el', 'nb', 'nn', 'no'].map(language => [language, ANGLED])),
  'de-ch': ['«', '»', '‹', '›'],
  fr: ['«\u202f', '\u202f»', '‘', '’'],
  sv: ['”', '”', '’', '’'],
  fi: ['”', '”', '’', '’'],
};

const codeOf = (language: string): string => /^[a-z]+/.exec(language.toLowerCase())?.[0] ?? 'en';

export const quotesIn = (language: string): Quotes =>
  QUOTES[language.toLowerCase()] ?? QUOTES[codeOf(language)] ?? ENGLISH;

/** Common abbreviations, by language; those under "" are the same in many. */
const ABBREVIATIONS: Readonly<Record<string, string>> = {
  '': 'etc vs ca cf incl max min resp dr prof',
  en: 'approx corp dept est inc ltd mr mrs ms st',
  de: 'abt abzgl bspw bzw dgl einschl entspr evtl exkl gem ggf hr inkl lfd mind sog st std str tgl ungef usf usw vgl zzgl',
  fr: 'art av bd chap env ex mlle mm mme suiv tél',
  es: 'aprox avda ej núm pág sr sra srta ud uds',
  it: 'dott ecc es ing pag sig',
  pt: 'aprox ex núm pág sr sra',
  nl: 'bijv blz dhr enz evt excl mevr',
};

const abbreviations = new Map<string, ReadonlySet<string>>();

/** Whether a word with a point behind it is short for a longer one, and ends no sentence. */
export function isAbbreviation(word: string, language: string): boolean {
  const code = codeOf(language);
  let known = abbreviations.get(code);
  if (!known) {
    known = new Set(`${ABBREVIATIONS['']} ${ABBREVIATIONS[code] ?? ''}`.split(/\s+/));
    abbreviations.set(code, known);
  }
  return /^\p{L}$/u.test(word) || known.has(word.toLowerCase());
}
