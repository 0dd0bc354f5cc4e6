import { isEqual } from '../core/equal.ts';
import { paraText } from '../core/model/rich-text.ts';
import { proofLanguage } from '../core/store/proof-language.ts';
import type { TextPara } from '../core/types/index.ts';
import { guarded } from '../lib/guarded.ts';
import { aside } from './engine/aside.ts';
import type { Hit } from './engine/scan-words.ts';
import { dictionaryFor, languageName } from './languages.ts';
import { spellOptions } from './spell-options.ts';
import { speller } from './speller.ts';

/** A text and what was found in it. */
interface Checked {
  text: string;
  /** Missing until the first answer; the same list as before while nothing in it changes. */
  hits?: readonly Hit[];
  /** The round that the answer is from. */
  round: number;
  /** It is a paragraph of the drawing, and not one that is being typed. */
  isDrawn?: boolean;
}

const NONE: readonly Hit[] = [];
const MOST_TEXTS = 4000;
/** Texts that are checked at once, so that one that is being typed never waits long. */
const BATCH = 200;
/** Milliseconds until the drawing shows what was found while more is checked, since it looks at all its texts for it. */
const SHOW_AFTER = 1000;
const MOST_FAILURES = 3;

const byPara = new WeakMap<TextPara, Checked>();
const byText = new Map<string, Checked>();
const waiting = new Set<Checked>();
const listeners = new Set<(isNew: boolean) => void>();
/** Another one whenever words are judged otherwise. */
let round = 1;
let isBusy = false;
let isScheduled = false;
let failures = 0;

/** Whether there is a dictionary for the language of the drawing. */
export const checking = (): boolean => speller.ready && speller.language === dictionaryFor(proofLanguage());

/** The language in which the drawing is checked, as the user knows it. */
export const checkedLanguage = (): string =>
  languageName(dictionaryFor(proofLanguage())) + (speller.problem && !checking() ? ' (not checked)' : '');

/** Calls a function after each round of checking, with whether there are other words in the drawing. */
export function onFound(listener: (isNew: boolean) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

const tell = (isNew: boolean) => {
  for (const listener of listeners) guarded('showing misspelt words', () => listener(isNew));
};

/** To be called when words are judged otherwise: everything that is asked about again is checked again. */
export function checkAnew(): void {
  round++;
  tell(true);
}

function recordOf(text: string): Checked {
  let checked = byText.get(text);
  if (!checked) {
    if (byText.size >= MOST_TEXTS) byText.delete(byText.keys().next().value!);
    checked = { text, round: 0 };
    byText.set(text, checked);
  }
  return checked;
}

/** What is found in some texts; nothing when the checker fails, which is then loaded anew, but not for ever. */
async function find(texts: readonly string[]): Promise<readonly (readonly Hit[])[]> {
  try {
    return await aside('check', texts, spellOptions());
  } catch (error) {
    console.warn('Spelling:', error);
    if (failures++ < MOST_FAILURES) speller.reload();
    return texts.map(() => NONE);
  }
}

/** Checks what waits, the latest texts first. */
async function work(): Promise<void> {
  isScheduled = false;
  if (isBusy) return;
  isBusy = true;
  try {
    // An idle moment for the first time: the window may just be starting.
    if (!speller.isStarted()) await new Promise(done => requestIdleCallback(done, { timeout: 2000 }));
    await speller.whenReady();
    let isNew = false;
    let shown = performance.now();
    const goesOn = () => waiting.size > 0 && checking();
    while (goesOn()) {
      const batch = [...waiting].slice(-BATCH);
      const now = round;
      for (const checked of batch) waiting.delete(checked);
      const found = await find(batch.map(({ text }) => text));
      batch.forEach((checked, i) => {
        const before = checked.hits ?? NONE;
        const hits = found[i]!.length > 0 ? found[i]! : NONE;
        isNew ||= checked.isDrawn === true && !isEqual(before, hits);
        checked.hits = isEqual(before, hits) ? before : hits;
        checked.round = now;
      });
      const isDue = !goesOn() || performance.now() - shown > SHOW_AFTER;
      tell(isNew && isDue);
      if (!isDue) continue;
      isNew = false;
      shown = performance.now();
    }
  } finally {
    isBusy = false;
  }
}

function ask(checked: Checked): Checked {
  if (checked.round === round) return checked;
  if (!/\p{L}/u.test(checked.text)) {
    checked.hits = NONE;
    checked.round = round;
  } else {
    waiting.add(checked);
    if (!isBusy && !isScheduled) {
      isScheduled = true;
      setTimeout(work);
    }
  }
  return checked;
}

/** What was last found in a text, if it was ever checked, and whether that still holds. What doesn't is checked again. */
export function checkText(text: string): { hits?: readonly Hit[]; isCurrent: boolean } {
  const checked = ask(recordOf(text));
  return { hits: checked.hits, isCurrent: checked.round === round };
}

/** The same for a paragraph of the drawing, which is remembered for as long as there is such a record. */
export function checkPara(para: TextPara): { hits?: readonly Hit[]; isCurrent: boolean } {
  let checked = byPara.get(para);
  if (!checked) {
    checked = recordOf(paraText(para));
    checked.isDrawn = true;
    byPara.set(para, checked);
  }
  ask(checked);
  return { hits: checked.hits, isCurrent: checked.round === round };
}
