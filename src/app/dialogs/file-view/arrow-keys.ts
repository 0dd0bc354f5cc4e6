/*
 * Moves the focus in the File view by arrow keys and letters. Arrows look for a neighbour inside
 * the nearest area first, then cross between the entries and the page; other keys are tried as an
 * entry's first letter.
 */
import { CONTROLS, needsArrow, neighbourIn } from '../../ui/neighbour.ts';

/**
 * The arrow keys lead to what the eye sees next, from the column of entries into the page and back; a letter leads to the
 * entry that begins with it.
 */
export function arrowKeys(event: KeyboardEvent): void {
  const { key } = event;
  if (event.ctrlKey || event.altKey || event.metaKey || event.shiftKey || event.isComposing) return;
  const view = event.currentTarget as HTMLElement;
  const from = event.target as HTMLElement;
  // Undefined or null leaves the event untouched, so fields and buttons still get their own keys.
  const next = key.startsWith('Arrow') ? nextTo(view, from, key) : entryOf(view, from, key);
  if (!next) return;
  event.preventDefault();
  event.stopPropagation();
  next.focus();
  // Focus alone doesn't choose a radio button.
  if (next.matches('[role="radio"]')) next.click();
}

function nextTo(view: HTMLElement, from: HTMLElement, key: string): HTMLElement | null | undefined {
  if (needsArrow(from, key)) return undefined;
  const entry =
    view.querySelector<HTMLElement>('.nav-entry[aria-current]') ?? view.querySelector<HTMLElement>('.nav-entry');
  if (from === view) return entry;
  const area = from.closest('.starter-strip, .file-nav, .file-page');
  const next = area && neighbourIn(area, from, key);
  if (next) return next;
  // Reached when no neighbour lies to the right inside the column itself.
  if (key === 'ArrowRight' && area?.matches('.file-nav')) return view.querySelector(`.file-page :is(${CONTROLS})`);
  return key === 'ArrowLeft' && area?.matches('.file-page') ? entry : undefined;
}

function entryOf(view: HTMLElement, from: HTMLElement, key: string): HTMLElement | undefined {
  if (!/^\p{L}$/u.test(key) || from.matches('input, select, textarea')) return undefined;
  const entries = [...view.querySelectorAll<HTMLElement>('.file-nav:not([inert]) .nav-entry')];
  // An element that is no entry gives 0, so the search begins at the top.
  const after = entries.indexOf(from) + 1;
  const letter = key.toLowerCase();
  return [...entries.slice(after), ...entries.slice(0, after)].find(entry =>
    entry.textContent!.toLowerCase().startsWith(letter),
  );
}
