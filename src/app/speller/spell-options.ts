/*
 * Reads the spelling choices from the settings; each counts as on until it is stored as false, so
 * a setting that is undefined means true.
 */
import { store } from '../core/store/store.ts';
import type { ScanOptions } from './engine/scan-words.ts';

/** Whether words are checked while the user types. */
export const spellingOn = (): boolean => store.settings.spelling !== false;

export function spellOptions(): ScanOptions {
  const { spellUpper, spellNumbers, spellInternet, spellRepeated } = store.settings;
  return {
    upper: spellUpper !== false,
    numbers: spellNumbers !== false,
    internet: spellInternet !== false,
    repeated: spellRepeated !== false,
  };
}
