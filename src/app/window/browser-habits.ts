import { isBrowserKey } from '../shell/keys/browser-keys.ts';
import { openFieldMenu } from './field-menu.ts';

/** Turns off what a browser does with a page and a program doesn't do with its window. */
export function dropBrowserHabits(): void {
  addEventListener('keydown', event => isBrowserKey(event) && event.preventDefault(), { capture: true });
  addEventListener('wheel', event => event.ctrlKey && event.preventDefault(), { passive: false });
  addEventListener('contextmenu', event => {
    if (!event.defaultPrevented) openFieldMenu(event);
    event.preventDefault();
  });
}
