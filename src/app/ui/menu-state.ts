import { store } from '../core/store/store.ts';
import type { MenuItem } from '../core/types/index.ts';
import { enabled } from './commands.ts';
import { enterMenu, isByKey } from './menu-keys.ts';

/** A point in window pixels, or the rectangle of the control under which the menu opens. */
export type MenuPlace = { x: number; y: number; right?: number } | DOMRect;

/** Where the focus was before it went into the menu. */
let cameFrom: HTMLElement | null = null;

/** The control whose menu the present press has closed: the same press must not open it again. */
let dismissed: MenuPlace | null = null;

/** The name of the button whose press opens a menu now. */
function openerName(): string | undefined {
  const target = window.event?.target;
  const button = target instanceof Element ? target.closest('button') : null;
  return button?.ariaLabel || button?.textContent?.trim();
}

/**
 * Opens a popup menu in place of any other. One that a key opens begins with its first entry, but the list of a field.
 * It is called as the control that it hangs from, if it has no name of its own.
 */
export function openMenu(items: MenuItem[], place: MenuPlace, name?: string): void {
  const under = 'bottom' in place;
  const { x, y } = under ? { x: place.left, y: place.bottom } : place;
  if (under && dismissed?.x === x && dismissed.y === y) {
    dismissed = null;
    return;
  }
  const focus = document.activeElement;
  if (!focus?.closest('.menu')) cameFrom = focus as HTMLElement | null;
  const { right } = place;
  const label = name ?? (under && openerName());
  store.set('menu', {
    x,
    y,
    items,
    ...(under && { above: place.top }),
    ...(right !== undefined && { right }),
    ...(label && { label }),
  });
  if (isByKey() && !focus?.matches('input')) enterMenu();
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

export const isDisabled = (item: MenuItem): boolean =>
  item.disabled === undefined
    ? Boolean(item.cmd && !enabled(item.cmd, item.arg)) || Boolean(item.sub && isAllOff(flagValue(item.sub)))
    : Boolean(flagValue(item.disabled));

/** Whether a menu offers nothing that can be chosen now: it isn't worth opening. */
export const isAllOff = (items: readonly MenuItem[]): boolean =>
  items.length > 0 && items.every(item => item.sep || item.header !== undefined || (!item.render && isDisabled(item)));
