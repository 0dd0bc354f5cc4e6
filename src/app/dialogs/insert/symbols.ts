import { keepChoice, readChoice } from '../../lib/local-choices.ts';
import { textsOf } from '../../lib/untrusted.ts';

export const SYMBOL_SUBSETS: Readonly<Record<string, string>> = {
  Common: '©®™§¶†‡•…‰′″€£¥¢°±×÷≈≠≤≥∞√∑∏∂∫µΩπ',
  Arrows: '←↑→↓↔↕↖↗↘↙⇐⇑⇒⇓⇔⇕➔➜➝➞➟➠➡➢➣➤⟵⟶⟷',
  Shapes: '■□▪▫▲△▶▷▼▽◀◁◆◇○◎●◐◑★☆✦✧❖⬛⬜⬟⬢⬣',
  Checks: '✓✔✗✘☐☑☒⊗⊕⊖⊙',
  Math: '∀∃∅∈∉∋∩∪⊂⊃⊆⊇∧∨¬⊢⊨∴∵≅≡≪≫∝∠∥⊥',
  Greek: 'ΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡΣΤΥΦΧΨΩαβγδεζηθικλμνξοπρστυφχψω',
  Currency: '$¢£¤¥₣₤₧₩₪₫€₭₮₱₲₳₴₵₹₺₽₿',
  Misc: '☀☁☂☃☄☎☏☕☘☝☠☢☣☮☯☺☻♀♂♠♣♥♦♪♫⚑⚐⚠⚡⛔✂✆✈✉✍✎✏❄❤',
};

/** Empty for the font of the text. */
export const SYMBOL_FONTS = [
  '',
  'Segoe UI Symbol',
  'Segoe UI Emoji',
  'Symbol',
  'Wingdings',
  'Wingdings 2',
  'Wingdings 3',
  'Webdings',
  'Cambria Math',
  'Arial Unicode MS',
  'DejaVu Sans',
] as const;

const KINDS: readonly (readonly [first: number, last: number, kind: string])[] = [
  [0x2190, 0x21ff, 'Arrow'],
  [0x2200, 0x22ff, 'Mathematical operator'],
  [0x2500, 0x257f, 'Box drawing'],
  [0x25a0, 0x25ff, 'Geometric shape'],
  [0x2600, 0x27bf, 'Symbol'],
  [0x0370, 0x03ff, 'Greek letter'],
  [0x20a0, 0x20cf, 'Currency sign'],
  [0x1f300, 0x10ffff, 'Emoji'],
];

export function charKind(char: string): string {
  const code = char.codePointAt(0)!;
  return KINDS.find(([first, last]) => code >= first && code <= last)?.[2] ?? 'Character';
}

/** The code of a character as people write it, such as "00A9". */
export const hexCode = (char: string): string => char.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0');

const LAST = 0x10ffff;
/** Codes that stand for half a character, or for none that can be seen. */
const isNone = (code: number) => code < 0x20 || (code >= 0x7f && code < 0xa0) || (code >= 0xd800 && code < 0xe000);

/** The character of a typed code; nothing when there is none. */
export function charOfCode(typed: string): string | undefined {
  const digits = /^\s*(?:U\+|0x)?([0-9a-f]{1,6})\s*$/i.exec(typed)?.[1];
  const code = Number.parseInt(digits ?? '', 16);
  return code <= LAST && !isNone(code) ? String.fromCodePoint(code) : undefined;
}

/** A character and its font, as the recent ones are kept. */
export const symbolKey = (char: string, font: string): string => `${char}\0${font}`;

export function readSymbolKey(key: string): { char: string; font: string } {
  const [char = '', font = ''] = key.split('\0');
  return { char, font };
}

const RECENT = 'orvandel.recentSymbols';
const MOST_RECENT = 20;

/** Newest first. */
export const recentSymbols = (): string[] => textsOf(readChoice(RECENT));

export function noteSymbol(key: string): void {
  const others = recentSymbols().filter(other => other !== key);
  keepChoice(RECENT, [key, ...others].slice(0, MOST_RECENT));
}
