import { proofLanguage } from '../core/store/proof-language.ts';
import { store } from '../core/store/store.ts';
import { bridge } from '../lib/bridge.ts';
import { keepChoice, readChoice } from '../lib/local-choices.ts';
import { checkAnew, checking } from './checked-texts.ts';
import { scheduleEditorMarks, watchEditor } from './editor-marks.ts';
import { dictionaryFor } from './languages.ts';
import { spellingOn, spellOptions } from './spell-options.ts';
import { speller } from './speller.ts';

/** The languages whose missing dictionary the user was told of. */
const TOLD = 'orvandel.unchecked';

/** Says why nothing is marked, once for each language. */
function tellProblem(): void {
  const { problem } = speller;
  if (!problem || !spellingOn() || checking()) return;
  const code = dictionaryFor(proofLanguage());
  const kept = readChoice(TOLD);
  const told = Array.isArray(kept) ? kept : [];
  if (told.includes(code)) return;
  keepChoice(TOLD, [...told, code]);
  store.showToast(`Spelling isn't being checked: ${problem}`);
}

/** Loads the dictionary of the drawing's language, unless that is the one there is. */
async function followLanguage(): Promise<void> {
  if (!speller.isStarted()) return;
  await speller.whenReady();
  if (speller.language !== dictionaryFor(proofLanguage())) speller.reload();
}

/** Follows what the spelling depends on: the drawing's language, the settings, and words added in other windows. */
export function watchSpelling(): void {
  const look = () => ({
    language: dictionaryFor(proofLanguage()),
    withRare: store.settings.spellKjv !== false,
    options: JSON.stringify([spellingOn(), spellOptions()]),
  });
  let before: ReturnType<typeof look> | undefined;
  store.subscribe(() => {
    const now = look();
    const old = before ?? now;
    before = now;
    if (old.language !== now.language) followLanguage();
    if (old.withRare !== now.withRare && speller.isStarted()) speller.reload();
    if (old.options !== now.options) checkAnew();
    if (store.editing) scheduleEditorMarks();
  });
  speller.onChange(() => {
    checkAnew();
    tellProblem();
  });
  watchEditor();
  // The way to the host isn't to be used while modules load.
  queueMicrotask(() =>
    bridge?.spell.onChanged(() => {
      if (speller.isStarted()) speller.reload(speller.language || undefined);
    }),
  );
}
