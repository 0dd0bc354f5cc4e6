/*
 * Answers a thesaurus lookup from the WordNet database: for each part of speech, the senses of a
 * word with their definition, synonyms and antonyms. A lookup tries the word and its possible base
 * forms against the sorted lines of an index, takes byte offsets from the line it finds, and reads
 * one line of a data file at each offset. Indexes and open file handles are made on first use and
 * shared by later lookups until they are closed.
 */
import { type FileHandle, open, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ThesaurusEntry, ThesaurusSense } from '../bridge.ts';

/** Parts of speech in the order in which they are looked up. */
const POS = ['noun', 'verb', 'adj', 'adv'] as const;
type Pos = (typeof POS)[number];

/** How a form of a word ends, and its base. */
const RULES: Readonly<Record<Pos, readonly (readonly [suffix: string, base: string])[]>> = {
  noun: [
    ['s', ''],
    ['ses', 's'],
    ['xes', 'x'],
    ['zes', 'z'],
    ['ches', 'ch'],
    ['shes', 'sh'],
    ['men', 'man'],
    ['ies', 'y'],
  ],
  verb: [
    ['s', ''],
    ['ies', 'y'],
    ['es', 'e'],
    ['es', ''],
    ['ed', 'e'],
    ['ed', ''],
    ['ing', 'e'],
    ['ing', ''],
  ],
  adj: [
    ['er', ''],
    ['est', ''],
    ['er', 'e'],
    ['est', 'e'],
  ],
  adv: [],
};

const MOST_SENSES = 10;
const LONGEST_WORD = 80;
/**
 * Checked before each block is read, so a line without an end stops after 16 full blocks, at
 * 65,536 characters.
 */
const LONGEST_LINE = 64_000;
const BLOCK = 4096;

interface Synset {
  words: string[];
  gloss: string;
  /** Numbers of words count from 1; 0 means all. */
  pointers: { symbol: string; offset: number; pos: Pos; source: number; target: number }[];
}

/** The forms under which a word may stand in the index. */
function candidates(word: string, pos: Pos): string[] {
  // The word itself goes first, so an entry of its own wins over that of a base form.
  const all = [word];
  for (const [suffix, base] of RULES[pos]) {
    // At least two letters must stay before the ending: "sing" is not cut to "s".
    if (!word.endsWith(suffix) || word.length <= suffix.length + 1) continue;
    const stem = word.slice(0, -suffix.length) + base;
    all.push(stem);
    // A doubled last consonant is also tried single: "running" gives "runne", "runn" and then
    // "run".
    if (!base && /([b-df-hj-np-tv-z])\1$/.test(stem)) all.push(stem.slice(0, -1));
  }
  return [...new Set(all)];
}

const POS_OF: Readonly<Record<string, Pos>> = { n: 'noun', v: 'verb', r: 'adv' };

/**
 * The count of words is hexadecimal, that of pointers decimal. A word takes two fields and a
 * pointer four: with 2 words, these are fields 4 and 6, the count of pointers is field 8, and the
 * first pointer starts at field 9.
 */
function readSynset(line: string): Synset {
  const at = line.indexOf(' | ');
  const fields = (at < 0 ? line : line.slice(0, at)).split(' ');
  const count = Number.parseInt(fields[3]!, 16);
  const words = Array.from({ length: count }, (_, i) =>
    fields[4 + 2 * i]!.replace(/\([^)]*\)$/, '').replaceAll('_', ' '),
  );
  const first = 4 + 2 * count;
  const pointers = Array.from({ length: Number(fields[first]) }, (_, i) => {
    const [symbol, offset, pos, ends] = fields.slice(first + 1 + 4 * i) as [string, string, string, string];
    return {
      symbol,
      offset: Number(offset),
      pos: POS_OF[pos] ?? 'adj',
      source: Number.parseInt(ends.slice(0, 2), 16),
      target: Number.parseInt(ends.slice(2, 4), 16),
    };
  });
  return { words, gloss: at < 0 ? '' : line.slice(at + 3).trim(), pointers };
}

/** Looks words up in the files of WordNet, of which only the indexes are kept in memory. */
export function wordNet(folder: string) {
  const indexes = new Map<Pos, Promise<string[]>>();
  const handles = new Map<Pos, Promise<FileHandle>>();

  // Keeps the promise, not its result, so that calls at the same time share one read or one open
  // file. A failed one is dropped and the next call tries again; whoever awaits it still gets the
  // error.
  function kept<T>(all: Map<Pos, Promise<T>>, pos: Pos, make: () => Promise<T>): Promise<T> {
    let made = all.get(pos);
    if (!made) {
      made = make();
      all.set(pos, made);
      made.catch(() => all.delete(pos));
    }
    return made;
  }

  const indexOf = (pos: Pos) =>
    kept(indexes, pos, async () => {
      const text = await readFile(join(folder, 'dict', `index.${pos}`), 'latin1');
      return text.split('\n').filter(line => line && !line.startsWith(' '));
    });

  // A binary search, which holds only while the file is sorted in the order in which `<` compares
  // strings.
  async function findIndex(pos: Pos, lemma: string): Promise<string | undefined> {
    const lines = await indexOf(pos);
    let [low, high] = [0, lines.length - 1];
    while (low <= high) {
      const middle = (low + high) >> 1;
      const line = lines[middle]!;
      const key = line.slice(0, line.indexOf(' '));
      if (key === lemma) return line;
      if (key < lemma) low = middle + 1;
      else high = middle - 1;
    }
    return undefined;
  }

  async function synset(pos: Pos, offset: number): Promise<Synset> {
    const handle = await kept(handles, pos, () => open(join(folder, 'dict', `data.${pos}`)));
    const block = Buffer.alloc(BLOCK);
    let line = '';
    while (line.length <= LONGEST_LINE) {
      // Latin-1 makes one character of each byte, so the length of the line so far is also the
      // number of bytes already read.
      const { bytesRead } = await handle.read(block, 0, BLOCK, offset + line.length);
      const end = block.subarray(0, bytesRead).indexOf(10);
      line += block.toString('latin1', 0, end < 0 ? bytesRead : end);
      if (end >= 0 || bytesRead === 0) break;
    }
    return readSynset(line);
  }

  async function senseOf(pos: Pos, offset: number, lemma: string): Promise<ThesaurusSense> {
    const { words: all, gloss, pointers } = await synset(pos, offset);
    const isLemma = (word: string) => word.toLowerCase().replaceAll(' ', '_') === lemma;
    // Counts from 1 as the pointers do. It is 0 when the lemma is not among the words, and then
    // none is left out.
    const own = all.findIndex(isLemma) + 1;
    const words = all.filter((_, i) => i + 1 !== own);
    for (const { offset: like, pos: itsPos } of pointers.filter(({ symbol }) => symbol === '&').slice(0, 4)) {
      for (const word of (await synset(itsPos, like)).words.slice(0, 2)) {
        if (!words.includes(word) && !isLemma(word)) words.push(word);
      }
    }
    const antonyms = new Set<string>();
    for (const { symbol, source, target, offset: other, pos: itsPos } of pointers) {
      // With source 2, the antonym counts only if the lemma is the second word of its synset.
      if (symbol !== '!' || (source !== 0 && source !== own)) continue;
      const word = (await synset(itsPos, other)).words[Math.max(0, target - 1)];
      if (word) antonyms.add(word);
    }
    return { gloss: gloss.split('; "', 1)[0]!.replace(/[;\s]+$/, ''), words, antonyms: [...antonyms] };
  }

  return {
    async lookup(text: string): Promise<ThesaurusEntry[]> {
      const word = text.trim().toLowerCase().replace(/\s+/g, '_');
      if (!word || word.length > LONGEST_WORD) return [];
      const entries: ThesaurusEntry[] = [];
      for (const pos of POS) {
        let line: string | undefined;
        for (const candidate of candidates(word, pos)) {
          line = await findIndex(pos, candidate);
          if (line) break;
        }
        if (!line) continue;
        const fields = line.trim().split(' ');
        const lemma = fields[0]!;
        // Field 3 says how many pointer symbols follow, and two more counts come after these: with
        // 2 symbols, the offsets start at field 8.
        const offsets = fields.slice(6 + Number(fields[3]), 6 + Number(fields[3]) + MOST_SENSES).map(Number);
        const senses: ThesaurusSense[] = [];
        for (const offset of offsets) {
          const sense = await senseOf(pos, offset, lemma);
          if (sense.words.length > 0 || sense.antonyms.length > 0) senses.push(sense);
        }
        if (senses.length > 0) entries.push({ pos, lemma: lemma.replaceAll('_', ' '), senses });
      }
      return entries;
    },
    /** Lets go of the files. */
    async close(): Promise<void> {
      indexes.clear();
      const open = [...handles.values()];
      // Emptied before the first wait, so that a lookup meanwhile opens new handles instead of
      // taking one that is being closed.
      handles.clear();
      for (const handle of open) await handle.then(file => file.close()).catch(() => {});
    },
  };
}
