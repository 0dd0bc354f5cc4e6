import { store } from '../core/store/store.ts';
import { mirrorWindowNo } from '../files/mirror/mirror.ts';
import { bridge } from '../lib/bridge.ts';

/** Keeps the title by which the system shows this window. */
export function followTitle(): void {
  let shown = '';
  const apply = () => {
    const number = mirrorWindowNo ? `:${mirrorWindowNo}` : '';
    const title = `${store.fileName}${number}${store.dirty ? '*' : ''} - Orvandel`;
    if (title === shown) return;
    shown = title;
    document.title = title;
    bridge?.setTitle(title).catch(console.error);
  };
  apply();
  store.subscribe(apply);
}
