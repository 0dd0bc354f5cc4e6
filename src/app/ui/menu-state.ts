import { store } from '../core/store/store.ts';
import type { MenuItem } from '../core/types/index.ts';

/** A point in window pixels, or the rectangle of the control under which the menu opens. */
export type MenuPlace = { x: number; y: number } | DOMRect;

/** Where the focus was before it went into the menu. */
let cameFrom: HTMLElement | null = null;

/** The control whose menu the present press has closed: the same press must not open it again. */
let dismissed: MenuPlace | null = null;

/** Opens a popup menu in place of any other. */
export function openMenu(items: MenuItem[], place: MenuPlace): void {
  const under = 'bottom' in place;
  const { x, y } = under ? { x: place.left, y: place.bottom } : place;
  if (under && dismissed?.x === x && dismissed.y === y) {
    dismissed = null;
    return;
  }
  const focus = document.activeElement;
  if (!focus?.closest('.menu')) cameFrom = focus as HTMLElement | null;
  store.set('menu', { x, y, items, ...(under && { above: place.top }) });
}

/** Closes the menu and its submenus, and drops what they showed on the page. */
export function closeMenu(): void {
  if (!store.menu) return;
  if (document.activeElement?.closest('.menu')) cameFrom?.focus({ preventScroll: true });
  store.menu = null;
  store.liveDoc = null;
  store.emit();
}

/** Closes the menu because of a press elsewhere. */
export function dismissMenu(): void {
  dismissed = store.menu;
  closeMenu();
  const forget = () => {
    dismissed = null;
    removeEventListener('keydown', forget, true);
  };
  addEventListener('keydown', forget, { capture: true });
  addEventListener('pointerup', () => setTimeout(forget, 50), { capture: true, once: true });
}

/** A flag of a menu entry: a function is asked, anything else is the answer. */
export const flagValue = <T>(flag: T | (() => T)): T => (typeof flag === 'function' ? (flag as () => T)() : flag);
