import { store } from '../core/store/store.ts';
import type { ScanOptions } from './engine/scan-words.ts';

/** The language tag that the drawing is checked in: its own, else the user's choice, else the system's. */
export const proofLanguage = (): string =>
  store.doc.props.language || store.settings.proofLang || navigator.language || 'en-US';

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
