import { readFileSync, renameSync } from 'node:fs';
import { writeWhole } from '../whole-file.ts';

const LONGEST = 80;

/** The user's own words, kept as a list in a file, which is read when it is first needed. */
export function customWords(path: string) {
  let words: string[] | undefined;

  function read(): string[] {
    let text: string;
    try {
      text = readFileSync(path, 'utf8');
    } catch {
      return [];
    }
    try {
      const list: unknown = JSON.parse(text);
      if (Array.isArray(list)) return list.filter(word => typeof word === 'string' && word !== '');
    } catch {
      // Kept below.
    }
    try {
      renameSync(path, `${path}.unreadable`);
    } catch {
      // Then the next word replaces it.
    }
    return [];
  }

  const all = (): string[] => {
    words ??= read();
    return words;
  };

  /** Gives whether the list is safe; if not, it stays as it was. */
  async function keep(next: string[]): Promise<boolean> {
    const before = all();
    words = next;
    try {
      await writeWhole(path, JSON.stringify(next, null, 1));
      return true;
    } catch (error) {
      console.error(`The custom dictionary could not be saved: ${(error as Error).message}`);
      words = before;
      return false;
    }
  }

  return {
    list: (): string[] => all().toSorted((a, b) => a.localeCompare(b)),
    /** False for what is no word, and when it can't be kept. */
    async add(text: unknown): Promise<boolean> {
      const word = typeof text === 'string' ? text.trim() : '';
      if (!word || word.length > LONGEST || /\s/.test(word)) return false;
      return all().includes(word) || keep([...all(), word]);
    },
    /** False for a word that isn't there. */
    async remove(word: unknown): Promise<boolean> {
      return all().includes(word as string) && keep(all().filter(other => other !== word));
    },
  };
}
