import type { Hunspell, HunspellFactory } from 'hunspell-asm';
import { scriptOf } from '../languages.ts';
import type { WordTests } from './scan-words.ts';

export interface Dictionary {
  /** Language code, such as "en-GB" or "de". */
  code: string;
  aff: Uint8Array;
  dic: Uint8Array;
  /** Further words, each list in the form of `dic`. */
  more?: readonly Uint8Array[];
  /** The same, but its words are the last to be suggested. */
  rare?: Uint8Array;
  /** The user's own words. */
  words: readonly string[];
}

export interface Checker extends WordTests {
  suggest(word: string, most?: number): string[];
  add(word: string): void;
  /** To be called when other words are ignored. */
  forget(): void;
  dispose(): void;
}

/** An English word whose only other form is the possessive, as an added word is to have it too. */
const MODEL_WORD = 'Francesca';

const ENGLISH_PREFIXES = new Set(
  'anti bi co counter de ex extra inter intra macro micro mid mini multi non over post pre pro re semi sub super trans tri ultra un under uni'.split(
    ' ',
  ),
);

/** A word as dictionaries write it. */
export const plainWord = (word: string): string => word.replaceAll('’', "'").replaceAll('\u00ad', '');

/** What is ignored when a word may stand behind itself: no word has a blank. */
export const twice = (word: string): string => `${plainWord(word).toLowerCase()} `.repeat(2).trim();

/** A word with its double letters written once: what most misspelt words have in common with the meant one. */
const single = (word: string): string => word.replace(/(.)\1+/g, '$1');

/** Whether a hand that typed a word quickly left out one letter of the meant one, or changed two neighbours round. */
function isSlip(word: string, meant: string): boolean {
  let start = 0;
  while (start < word.length && word[start] === meant[start]) start++;
  const [typed, left] = [word.slice(start), meant.slice(start)];
  if (start === 0 || left === "'s") return false;
  return typed === left.slice(1) || (typed.length > 1 && typed[1]! + typed[0] + typed.slice(2) === left);
}

const wordsOf = (list: Uint8Array): string[] =>
  new TextDecoder()
    .decode(list)
    .split(/\r?\n/)
    .slice(1)
    .map(line => line.split('/', 1)[0]!.toLowerCase())
    .filter(Boolean);

let mounted = 0;

function createEngine(factory: HunspellFactory, { aff, dic, more = [], rare }: Dictionary): Hunspell {
  const paths: string[] = [];
  const mount = (bytes: Uint8Array, kind: string) => {
    const path = factory.mountBuffer(bytes, `sp${++mounted}.${kind}`);
    paths.push(path);
    return path;
  };
  try {
    const engine = factory.create(mount(aff, 'aff'), mount(dic, 'dic'));
    for (const list of rare ? [...more, rare] : more) engine.addDictionary(mount(list, 'dic'));
    return engine;
  } finally {
    for (const path of paths) factory.unmount(path);
  }
}

/** Checks and corrects the words of one language. `ignored` are plain words that count as right, or do so `twice`. */
export function createChecker(
  factory: HunspellFactory,
  dictionary: Dictionary,
  ignored: ReadonlySet<string> = new Set(),
): Checker {
  const { code } = dictionary;
  const engine = createEngine(factory, dictionary);
  const isEnglish = code.startsWith('en');
  const script = scriptOf(code);
  const rare = new Set(dictionary.rare && wordsOf(dictionary.rare));
  const known = new Map<string, boolean>();

  const add = (word: string) => {
    const plain = plainWord(word);
    if (isEnglish) engine.addWordWithAffix(plain, MODEL_WORD);
    if (!engine.spell(plain)) engine.addWord(plain);
    known.clear();
  };
  for (const word of dictionary.words) add(word);

  function isWrong(word: string): boolean {
    if (!script.test(word) || ignored.has(word) || engine.spell(word)) return false;
    if (!isEnglish) return true;
    const stem = /^(\p{Lu}[\p{Lu}\d]*)'s$/u.exec(word)?.[1] ?? /^(\p{Lu}{3,})s$/u.exec(word)?.[1];
    return !stem || !engine.spell(stem);
  }

  function misspelled(word: string): boolean {
    const plain = plainWord(word);
    let wrong = known.get(plain);
    if (wrong === undefined) {
      wrong = isWrong(plain);
      known.set(plain, wrong);
    }
    return wrong;
  }

  const isPrefix = (part: string) => isEnglish && ENGLISH_PREFIXES.has(part.toLowerCase());
  const isProperName = (word: string) => engine.spell(word) && !engine.spell(word.toLowerCase());

  return {
    misspelled,
    repeatable: word => ignored.has(twice(word)),
    add,
    forget: () => known.clear(),
    dispose: () => engine.dispose(),

    suggest(word, most = 8) {
      const plain = plainWord(word);
      const all = [...new Set(engine.suggest(plain))].filter(other => other && other !== plain);
      const apart = all.filter(other => !other.includes('-') || !all.includes(other.replaceAll('-', ' ')));
      const rank = (other: string) => {
        if (rare.has(other.toLowerCase())) return 3;
        if (/\s/.test(other)) return 2;
        return single(other) === single(plain) ? 0 : isSlip(plain, other) ? 1 : 2;
      };
      const ordered = apart.toSorted((a, b) => rank(a) - rank(b)).slice(0, most);
      return word.includes('’') ? ordered.map(other => other.replaceAll("'", '’')) : ordered;
    },

    written(word, before, after) {
      const plain = plainWord(word);
      if (before && (engine.spell(`'${plain}`) || ignored.has(`'${plain}`))) return true;
      if (!after) return false;
      return engine.spell(`${plain}'`) || (isEnglish && /\p{Ll}in$/u.test(plain) && engine.spell(`${plain}g`));
    },

    compound(words) {
      const plain = plainWord(words);
      if (!misspelled(plain)) return true;
      if (!isEnglish) return false;
      const parts = plain.split('-');
      return parts.every((part, i) => {
        return (
          part.length < 2 ||
          /\d/.test(part) ||
          !misspelled(part) ||
          (i < parts.length - 1 && isPrefix(part)) ||
          (i >= 2 && parts[i - 1] === 'a' && /^thon(?:'?s)?$/.test(part))
        );
      });
    },

    prefix: isPrefix,

    afterThe(word) {
      const plain = plainWord(word);
      if (!isEnglish || !/^\p{Lu}[\p{Ll}']*s$/u.test(plain)) return false;
      if (/(?:[sxz]|ch|sh)es$/.test(plain)) return isProperName(plain.slice(0, -2));
      const single = plain.slice(0, -1);
      return !/(?:[sxz]|ch|sh)$/.test(single) && isProperName(single);
    },
  };
}
