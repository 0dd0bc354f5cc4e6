import { store } from '../core/store/store.ts';
import { loseFile } from '../files/shown-file.ts';
import { bridge } from '../lib/bridge.ts';

/**
 * Keeps the file that the window shows in its address, by which its page is loaded again after a crash, and tells the
 * host, which opens no file twice.
 */
export function followFile(): void {
  let named: string | null | undefined;
  const apply = () => {
    if (store.filePath === named) return;
    named = store.filePath;
    const address = new URL(location.href);
    address.searchParams.delete('file');
    if (named) address.searchParams.set('file', named);
    if (address.href !== location.href) history.replaceState(null, '', address);
    bridge?.setFile(named).catch(console.warn);
  };
  apply();
  store.subscribe(apply);
  bridge?.onFileTaken(() => void loseFile());
}
