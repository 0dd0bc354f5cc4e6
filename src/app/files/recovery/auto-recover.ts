import { isDragging } from '../../canvas/gesture/drag.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { stencilsAlong } from '../../library/user-stencils/stencils-along.ts';
import { type DiskFile, knownFiles } from '../disk-file.ts';
import { hasCopy, holdOwnCopies, keepCopy } from './copies.ts';

const MINUTE = 60_000;
const DEFAULT_MINUTES = 5;

/** Milliseconds without a change after which a copy is kept, and the most that changes without a pause put it off. */
const PAUSE = 1500;
const PATIENCE = 8000;
/**
 * Copies take no more than one part in so many of the time: those of a large drawing come less often, but however slow the
 * machine is, twice as seldom as the user wants them at most.
 */
const SHARE = 15;
const MOST_INTERVALS = 2;

const interval = (): number => Math.max(1, Number(store.settings.autoRecoverMins) || DEFAULT_MINUTES);

let timer: ReturnType<typeof setInterval> | undefined;
let copied: Doc | undefined;

store.subscribe(holdOwnCopies);

/** Begins to keep a copy of unsaved work; called once the window shows its first drawing. */
export function startAutoRecover(): void {
  endAutoRecover();
  isCopying = false;
  freeAt = 0;
  changedAt = undefined;
  let passed = 0;
  // The user may choose another time meanwhile.
  timer = setInterval(() => {
    if (++passed < interval()) return;
    passed = 0;
    copyUnsaved();
  }, MINUTE);
}

let soon: ReturnType<typeof setTimeout> | undefined;
/** When the first change was made that no copy has, and when the next copy may be made. */
let changedAt: number | undefined;
let freeAt = 0;
let isCopying = false;
let seen: Doc | undefined;

/** Keeps a copy once the user pauses: however a window ends, the host has what it showed a moment before. */
export function copySoon(): void {
  if (timer === undefined) return;
  const now = performance.now();
  changedAt ??= now;
  if (isCopying) return;
  clearTimeout(soon);
  soon = setTimeout(copyNow, Math.max(Math.min(PAUSE, changedAt + PATIENCE - now), freeAt - now, 0));
}

async function copyNow(): Promise<void> {
  // Nothing may halt what the pointer moves.
  if (isDragging()) {
    soon = setTimeout(copyNow, PAUSE);
    return;
  }
  changedAt = undefined;
  const began = performance.now();
  isCopying = true;
  await copyUnsaved();
  isCopying = false;
  const now = performance.now();
  freeAt = now + Math.min(SHARE * (now - began), MOST_INTERVALS * interval() * MINUTE);
  if (changedAt !== undefined) copySoon();
}

/** The states of the drawing's file that were known when `seen` was. */
let files: readonly DiskFile[] = [];

store.subscribe(() => {
  const isChanged = store.committedDoc !== seen;
  // Who saves the drawing in another window removes the copy, with what is still being typed in this one.
  const isSaved = knownFiles() !== files;
  seen = store.committedDoc;
  files = knownFiles();
  if (isSaved || (isChanged && store.dirty)) copySoon();
});

/** The window closes: what it still shows is safe, or was given up. */
export function endAutoRecover(): void {
  clearInterval(timer);
  clearTimeout(soon);
  timer = undefined;
}

/** Keeps a copy of what is unsaved; the window says while it can't. */
export async function copyUnsaved(): Promise<void> {
  if (timer !== undefined) await keepUnsaved().catch(error => console.warn('AutoRecover', error));
}

/** Keeps a copy of the window's drawing if it has unsaved changes, or texts still being typed, that no copy has yet. */
export async function keepUnsaved(): Promise<void> {
  const entered = store.committedDoc;
  const typed = slots.withEditedText?.(entered) ?? entered;
  const doc = slots.withReplies?.(typed) ?? typed;
  const isDirty = store.dirty || doc !== entered;
  if (!bridge || !isDirty || (doc === copied && (await hasCopy(doc.id)))) return;
  await keepCopy({ ...doc, ...stencilsAlong() }, store.fileName);
  copied = doc;
}
