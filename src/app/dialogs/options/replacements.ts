import type { Replacement } from '../../canvas/text/auto-correct-list.ts';

/** Replacements as lines such as "teh => the". */
export const replacementLines = (list: readonly Replacement[]): string =>
  list.map(([typed, replacement]) => `${typed} => ${replacement}`).join('\n');

/** What stands before the last arrow between blanks may hold arrows itself. */
const SPACED = /^(.*\S)\s+=>(?:\s+(.*))?$/;
const CLOSE = /^([^=<>]*[^=<>\s])=>(.*)$/;

/** The replacements that lines describe; others are left out. */
export const readReplacements = (text: string): Replacement[] =>
  text.split('\n').flatMap(line => {
    const [, typed, replacement = ''] = SPACED.exec(line.trim()) ?? CLOSE.exec(line.trim()) ?? [];
    return typed ? [[typed.trim(), replacement.trim()] as const] : [];
  });
