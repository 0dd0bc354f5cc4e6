/** The dictionaries that come with the program. */
export const BUNDLED: readonly { code: string; name: string }[] = [
  { code: 'en-US', name: 'English (United States)' },
  { code: 'en-CA', name: 'English (Canada)' },
  { code: 'en-GB', name: 'English (United Kingdom)' },
  { code: 'en-AU', name: 'English (Australia)' },
];

/** Regions with a dictionary of their own among those that can be downloaded. */
const KEPT_REGIONS = 'es-MX es-US es-AR es-CO es-CL es-PE es-PR pt-PT en-ZA'.split(' ');

const RELATED: Readonly<Record<string, string>> = { 'en-NZ': 'en-AU', 'en-IE': 'en-GB', 'en-IN': 'en-GB' };

/** Written languages that the system may name by another code. */
const SAME: Readonly<Record<string, string>> = { no: 'nb', iw: 'he' };

export const isBundled = (code: string): boolean => BUNDLED.some(entry => entry.code === code);

/** The code of the dictionary for a language tag, such as "en-GB" for "en_ie". */
export function dictionaryFor(tag: string): string {
  const [, language = '', region] = /^([a-z]{2,3})(?:[-_]([a-z0-9]{2,4}))?(?![a-z0-9])/i.exec(tag) ?? [];
  if (!language) return 'en-US';
  const base = SAME[language.toLowerCase()] ?? language.toLowerCase();
  const code = region ? `${base}-${region.toUpperCase()}` : base;
  if (isBundled(code) || KEPT_REGIONS.includes(code)) return code;
  return base === 'en' ? (RELATED[code] ?? 'en-US') : base;
}

/** What people call a language, in English as everything in the program. */
export function languageName(code: string): string {
  const own = BUNDLED.find(entry => entry.code === code)?.name;
  if (own) return own;
  try {
    return new Intl.DisplayNames(['en'], { type: 'language', languageDisplay: 'standard' }).of(code) ?? code;
  } catch {
    return code;
  }
}

const SCRIPTS: Readonly<Record<string, RegExp>> = {
  ...Object.fromEntries('ru uk bg sr mk mn'.split(' ').map(code => [code, /\p{Script=Cyrillic}/u])),
  el: /\p{Script=Greek}/u,
  he: /\p{Script=Hebrew}/u,
  fa: /\p{Script=Arabic}/u,
  ko: /\p{Script=Hangul}/u,
  hy: /\p{Script=Armenian}/u,
  ka: /\p{Script=Georgian}/u,
  ne: /\p{Script=Devanagari}/u,
};

/** Finds a letter of the writing system of a dictionary. */
export const scriptOf = (code: string): RegExp => SCRIPTS[code.slice(0, 2)] ?? /\p{Script=Latin}/u;
