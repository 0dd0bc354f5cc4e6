import { store } from '../core/store/store.ts';
import { bridge } from '../lib/bridge.ts';
import { titleText } from '../shell/title-bar/title-text.ts';

/** Keeps the title by which the system shows this window. */
export function followTitle(): void {
  let shown = '';
  const apply = () => {
    const title = titleText();
    if (title === shown) return;
    shown = title;
    document.title = title;
    bridge?.setTitle(title).catch(console.error);
  };
  apply();
  store.subscribe(apply);
}
