import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { reasonOf } from '../../lib/reason.ts';
import { hasCopy, holdOwnCopies, keepCopy } from './copies.ts';

const MINUTE = 60_000;
const DEFAULT_MINUTES = 5;

let timer: ReturnType<typeof setInterval> | undefined;
let copied: Doc | undefined;

store.subscribe(holdOwnCopies);

/** Begins to keep a copy of unsaved work; called once the window shows its first drawing. */
export function startAutoRecover(): void {
  clearInterval(timer);
  let passed = 0;
  // The user may choose another time meanwhile.
  timer = setInterval(() => {
    if (++passed < Math.max(1, Number(store.settings.autoRecoverMins) || DEFAULT_MINUTES)) return;
    passed = 0;
    copyUnsaved();
  }, MINUTE);
}

/** The window closes: what it still shows is safe, or was given up. */
export function endAutoRecover(): void {
  clearInterval(timer);
  timer = undefined;
}

let hasFailed = false;

/** Keeps a copy of what is unsaved, or tells that it can't. */
export function copyUnsaved(): void {
  if (timer === undefined) return;
  keepUnsaved().then(() => {
    hasFailed = false;
  }, tellOnce);
}

/** A copy that can't be kept is told once, until one can be kept again. */
function tellOnce(error: unknown): void {
  console.warn('AutoRecover', error);
  if (!hasFailed) store.showToast(`Orvandel can't keep a copy of your unsaved changes: ${reasonOf(error)}`, 'error');
  hasFailed = true;
}

/** Keeps a copy of the window's drawing if it has unsaved changes, or text still being typed, that no copy has yet. */
export async function keepUnsaved(): Promise<void> {
  const entered = store.committedDoc;
  const doc = slots.withEditedText?.(entered) ?? entered;
  const isDirty = store.dirty || doc !== entered;
  if (!bridge || !isDirty || (doc === copied && (await hasCopy(doc.id)))) return;
  await keepCopy(doc, store.fileName);
  copied = doc;
}
