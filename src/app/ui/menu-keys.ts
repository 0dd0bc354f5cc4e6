import { neighbour } from './neighbour.ts';

/** Buttons that an entry with a view of its own offers stand in the same order of keys as plain entries. */
const STOPS = '.menu-item:not([data-off]), .menu-custom button:not(:disabled)';

const levels = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>('.menu')];

const stopsOf = (level: Element): HTMLElement[] => [...level.querySelectorAll<HTMLElement>(STOPS)];

const isTyping = (element: Element | null): boolean =>
  element instanceof HTMLElement && (element.isContentEditable || element.matches('input, textarea, select'));

/** Where the keys begin: below what a menu only carries along, such as a toolbar. */
const firstEntry = (stops: readonly HTMLElement[]) => stops.find(stop => !stop.closest('[data-aside]')) ?? stops[0];

/**
 * Answers a key for the open menu, wherever the focus is. Gives whether the key was used, "close" when it closes the
 * menu, and "leave" when it does so and is for others too.
 */
export function menuKey(event: KeyboardEvent): boolean | 'close' | 'leave' {
  const { key } = event;
  if (key === 'Escape') return 'close';
  const all = levels();
  const active = document.activeElement as HTMLElement | null;
  const depth = Math.max(
    0,
    all.findIndex(level => level.contains(active)),
  );
  const level = all[depth];
  if (!level || event.ctrlKey || event.altKey || event.metaKey) return false;
  const stops = stopsOf(level);
  const current = level.querySelector<HTMLElement>('.menu-item.on') ?? stops.find(stop => stop === active);
  // From a field the keys go to what it says now, the last where a list has that twice.
  const chosen = isTyping(active) && !current && stops.findLast(stop => stop.ariaChecked === 'true');
  if (chosen && (key === 'ArrowDown' || key === 'ArrowUp')) {
    chosen.focus();
    return true;
  }

  switch (key) {
    case 'ArrowDown':
      (current ? (neighbour(stops, current, key) ?? stops[0]) : firstEntry(stops))?.focus();
      return true;
    case 'ArrowUp':
      (current ? (neighbour(stops, current, key) ?? stops.at(-1)) : stops.at(-1))?.focus();
      return true;
    case 'ArrowRight':
    case 'ArrowLeft': {
      if (isTyping(active)) return false;
      if (!current) {
        if (active !== level) return false;
        // The menu itself has the focus, above its pictures.
        if (key === 'ArrowRight') firstEntry(stops)?.focus();
        return true;
      }
      const next = neighbour(stops, current, key);
      if (next) next.focus();
      else if (key === 'ArrowRight') openSubmenu(current, depth);
      else if (depth > 0) all[depth - 1]!.querySelector<HTMLElement>('.menu-item[aria-expanded="true"]')?.focus();
      return true;
    }
    case 'Enter':
      if (!current) return isTyping(active) ? 'leave' : true;
      if (!openSubmenu(current, depth)) current.click();
      return true;
    case ' ':
      if (current !== active || !current) return false;
      if (!openSubmenu(current, depth)) current.click();
      return true;
    case 'Home':
    case 'End':
      if (isTyping(active)) return false;
      stops.at(key === 'Home' ? 0 : -1)?.focus();
      return true;
    case 'Tab':
      return 'leave';
  }
  if (key.length !== 1 || isTyping(active)) return false;
  const from = current ? stops.indexOf(current) + 1 : 0;
  const order = [...stops.slice(from), ...stops.slice(0, from)];
  const letter = key.toLowerCase();
  // Pictures have their names beside them.
  order.find(stop => (stop.ariaLabel || stop.textContent)?.trim().toLowerCase().startsWith(letter))?.focus();
  return true;
}

/** Opens the submenu of an entry, if it has one, and goes to its first entry. */
function openSubmenu(item: HTMLElement, depth: number): boolean {
  if (!item.hasAttribute('aria-haspopup')) return false;
  item.click();
  // The submenu is drawn after this turn.
  setTimeout(() => {
    const level = levels()[depth + 1];
    if (level) stopsOf(level)[0]?.focus();
  });
  return true;
}

/** Whether a key has asked for what happens now: Enter on a button and the menu key arrive as presses of no button. */
export function isByKey(): boolean {
  const { event } = window;
  if (!event?.isTrusted) return false;
  return event instanceof KeyboardEvent || (event instanceof PointerEvent && (event.button < 0 || !event.pointerType));
}

/**
 * Goes to the first entry of a menu that a key has just opened. Pictures would show at once what they do: a menu that
 * begins with them has the focus itself and waits for the arrow keys.
 */
export function enterMenu(): void {
  setTimeout(() => {
    const level = levels()[0];
    const first = level && firstEntry(stopsOf(level));
    (first?.matches('.menu-item') ? first : level)?.focus();
  });
}
