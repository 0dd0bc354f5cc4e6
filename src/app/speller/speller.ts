import { slots } from '../core/slots.ts';
import { proofLanguage } from '../core/store/proof-language.ts';
import { store } from '../core/store/store.ts';
import { bridge } from '../lib/bridge.ts';
import { guarded } from '../lib/guarded.ts';
import { reasonOf } from '../lib/reason.ts';
import { aside } from './engine/aside.ts';
import { type Dictionary, plainWord } from './engine/checker.ts';
import { dictionaryFor, isBundled, languageName } from './languages.ts';

const FILES: Readonly<Record<string, string>> = {
  ...import.meta.glob<string>('../../../node_modules/dictionary-{en,en-ca,en-gb,en-au}/index.{aff,dic}', {
    query: '?url',
    import: 'default',
    eager: true,
  }),
  ...import.meta.glob<string>('./words/*.dic', { query: '?url', import: 'default', eager: true }),
};

async function ownFile(ending: string): Promise<Uint8Array> {
  const [, address] = Object.entries(FILES).find(([path]) => path.endsWith(ending))!;
  const response = await fetch(address);
  if (!response.ok) throw new Error(`A file of the spelling dictionary is missing (${ending}).`);
  return new Uint8Array(await response.arrayBuffer());
}

async function missing(code: string): Promise<Error> {
  const known = await bridge?.dictionaries().catch(() => []);
  const name = known?.find(entry => entry.code === code)?.name;
  return new Error(
    name
      ? `The ${name} spelling dictionary isn't on this computer. Choose it in Review > Language to download it.`
      : `There is no spelling dictionary for the proofing language (${languageName(code)}). Choose another in Review > Language.`,
  );
}

async function filesOf(code: string): Promise<Omit<Dictionary, 'words'>> {
  const isEnglish = code.startsWith('en');
  const more = isEnglish ? [await ownFile('extra.dic')] : [];
  const rare = isEnglish && store.settings.spellKjv !== false ? await ownFile('kjv.dic') : undefined;
  if (isBundled(code)) {
    const folder = `dictionary-${code === 'en-US' ? 'en' : code.toLowerCase()}`;
    const [aff, dic] = await Promise.all([ownFile(`${folder}/index.aff`), ownFile(`${folder}/index.dic`)]);
    return { code, aff, dic, more, rare };
  }
  const files = await bridge?.dictionary(code);
  if (!files) throw await missing(code);
  return { code, ...files, more, rare };
}

const listeners = new Set<() => void>();
let custom: string[] = [];
let pending: Promise<void> | undefined;

function changed(): void {
  for (const listener of listeners) guarded('following the speller', listener);
}

async function load(code: string): Promise<void> {
  try {
    if (bridge) custom = await bridge.spell.list().catch(() => custom);
    await aside('load', { ...(await filesOf(code)), words: custom });
    Object.assign(speller, { ready: true, language: code, problem: '' });
  } catch (error) {
    speller.problem = reasonOf(error);
    console.warn(`Spelling: ${speller.problem}`);
  }
  changed();
}

/** The spelling checker of this window. Its engine works beside the window, and is started when it is first needed. */
export const speller = {
  /** Whether a dictionary is loaded. */
  ready: false,
  /** The code of that dictionary. */
  language: '',
  /** Why the last load failed; empty when it didn't. */
  problem: '',

  /** Loads a dictionary, by itself that of the proofing language. The one before stays when that fails. */
  reload(code?: string): Promise<void> {
    const next = (pending ?? Promise.resolve()).then(() => load(code ?? dictionaryFor(proofLanguage())));
    pending = next;
    return next;
  },
  /** Settles when nothing is being loaded; the first time it starts the checker. */
  whenReady: (): Promise<void> => pending ?? speller.reload(),
  /** Whether the checker was ever needed. */
  isStarted: (): boolean => pending !== undefined,

  /** Corrections, best first. */
  suggest: (word: string, most = 8): Promise<string[]> =>
    speller.ready ? aside('suggest', word, most).catch(() => []) : Promise.resolve([]),

  /** Puts a word into the user's dictionary, which holds in every window; says so and gives false when it can't be kept. */
  async addWord(text: string): Promise<boolean> {
    const word = plainWord(text).trim();
    if (!word) return false;
    const isKept = bridge ? await bridge.spell.add(word).catch(() => false) : true;
    if (!isKept) {
      const why = /\s/.test(word) ? ' Add each of its words by itself.' : '';
      store.showToast(`"${word}" couldn't be added to the dictionary.${why}`, 'error');
      return false;
    }
    if (!custom.includes(word)) {
      custom.push(word);
      if (speller.ready) await aside('add', word);
    }
    changed();
    return true;
  },
  async removeWords(words: readonly string[]): Promise<void> {
    for (const word of words) await bridge?.spell.remove(word);
    custom = custom.filter(word => !words.includes(word));
    await speller.reload(speller.language || undefined);
  },
  /** The user's own words in alphabetical order. */
  customWords: (): string[] => custom.toSorted((a, b) => a.localeCompare(b)),

  /** Counts a word as right for as long as the window is open, or only that it stands there twice. */
  async ignoreAll(word: string, repeat = false): Promise<void> {
    await aside('ignore', word, repeat);
    changed();
  },

  /** Calls a function whenever words may be judged otherwise; gives one that ends this. */
  onChange(listener: () => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
};

slots.customWords = () => custom;
