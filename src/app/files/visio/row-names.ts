import type { DataField } from '../../core/types/index.ts';

/** Letters of every script count, and so do the marks that stand with them. */
const NO_LETTER = /[^\p{L}\p{M}\p{N}_]/gu;

/** What may be the name of a row. */
export const rowName = (text: string): string => text.replace(NO_LETTER, '_');

/**
 * Names of rows for texts, each its own: of those that would be called alike, the second gets "_2". `empty` begins the
 * names of those without any text, before their place from 1.
 */
export function rowNames(texts: readonly string[], empty = 'Row_'): string[] {
  const taken = new Set<string>();
  return texts.map((text, i) => {
    const name = rowName(text) || `${empty}${i + 1}`;
    let free = name;
    // Names of rows are the same in capital and small letters.
    for (let n = 2; taken.has(free.toLowerCase()); n++) free = `${name}_${n}`;
    taken.add(free.toLowerCase());
    return free;
  });
}

export const dataRowNames = (data: readonly DataField[]): string[] => rowNames(data.map(({ key }) => key));

/** The row of the field that a text names by its key or label. */
export function dataRowOf(data: readonly DataField[] = [], name: string): string {
  const index = data.findIndex(({ key, label }) => key === name || label === name);
  return index < 0 ? rowName(name) : dataRowNames(data)[index]!;
}
