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
  '': 'etc vs ca cf incl max min resp dr prof tel ref nr',
  en: 'approx apt assoc ave bldg corp dept dist div ed eds est ext fig figs gov inc jr ltd mfg misc mr mrs ms no nos pp qty rev sr st tbd vol',
  de: 'abb abs abschn abt abzgl anm art bd bsp bspw bzgl bzw dgl einschl entspr evtl exkl fa fam gem ggf hr hrsg inkl kap lfd mind mio mrd nrn pos sog st std stk stck str tab tgl ungef usf usw verf vgl zzgl zzt',
  fr: 'art av bd chap env ex mlle mm mme suiv tél',
  es: 'aprox avda ej núm pág sr sra srta ud uds',
  it: 'dott ecc es ing pag sig',
  pt: 'aprox ex núm pág sr sra',
  nl: 'bijv blz dhr enz evt excl mevr',
  sv: 'bl dvs ev exkl inkl kl kr mfl mm osv st tfn',
  da: 'bl dvs eks evt fx inkl jf kl kr mfl mm osv pga pkt stk tlf vedr',
  nb: 'bl dvs eks evt fx inkl jf kl kr mfl mm osv pga pkt stk tlf vedr',
  pl: 'godz itd itp mln np ok pkt str tj tys tzn ul wg',
  cs: 'apod atd mj např popř str tj tzv ul',
  sk: 'apod atď napr popr str tj tzv ul',
  hu: 'ill kb pl stb ún',
  fi: 'esim jne ks mm noin puh ym yms',
};

/** Languages that write "the third" as a number with a point. */
const POINTED_ORDINALS = new Set('bs cs da de et fi hr hu is lb lv nb nn no pl sk sl sr tr'.split(' '));

/** Whether a number with a point behind it is one in a row, such as a quarter or a day, and ends no sentence. */
export const isOrdinal = (number: string, language: string): boolean =>
  /^(?:\d+|[IVXLC]+)$/.test(number) && POINTED_ORDINALS.has(codeOf(language));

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

/** Units, and names of techniques. */
const BEGIN_WITH_TWO_CAPITALS = new Set(
  'MPa GPa TPa MBit GBit TBit MOhm GOhm OAuth IPsec XPath XQuery XBox CMake UInt SQLite'.split(' '),
);

/**
 * Whether a word that begins with two capitals is meant so: no word is without a vowel, but units and chemical formulas are,
 * such as "GHz" and "HCl".
 */
export const isMeantWithTwoCapitals = (word: string): boolean =>
  !/[aeiouy]/i.test(word) || BEGIN_WITH_TWO_CAPITALS.has(word);
