import { store } from '../../core/store/store.ts';

const inMenu = (event: Event) => (event.target as Element).closest('.menu') !== null;

/**
 * Calls `close` for controls that show only until something is chosen in them: then, at a press elsewhere, and on Escape.
 * They stay while a menu of one of them is open. `root` holds the controls and what they hang from. Gives its end.
 */
export function untilChosen(root: HTMLElement, controls: HTMLElement, close: () => void): () => void {
  const onPress = (event: Event) => {
    if (!root.contains(event.target as Element) && !inMenu(event)) close();
  };
  const onClick = (event: Event) => {
    const target = event.target as Element;
    const chosen = controls.contains(target)
      ? // A button that opens a group chooses nothing yet.
        target.closest('.rb-button, .rb-launcher, .gallery-item')?.matches(':not([aria-expanded])')
      : inMenu(event);
    if (chosen && !store.menu) close();
  };
  const onKey = (event: KeyboardEvent) => {
    if (store.menu) return;
    if (event.key !== 'Escape') {
      if (!store.keyTips && !root.contains(document.activeElement)) close();
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    if (controls.contains(document.activeElement)) root.querySelector<HTMLElement>('[tabindex="0"], button')?.focus();
    close();
  };
  addEventListener('pointerdown', onPress, true);
  addEventListener('click', onClick);
  addEventListener('keydown', onKey, true);
  addEventListener('blur', close);
  return () => {
    removeEventListener('pointerdown', onPress, true);
    removeEventListener('click', onClick);
    removeEventListener('keydown', onKey, true);
    removeEventListener('blur', close);
  };
}
