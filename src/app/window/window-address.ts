import { store } from '../core/store/store.ts';

/** Keeps the file that the window shows in its address, by which its page is loaded again after a crash. */
export function followFile(): void {
  let named: string | null | undefined;
  const apply = () => {
    if (store.filePath === named) return;
    named = store.filePath;
    const address = new URL(location.href);
    address.searchParams.delete('file');
    if (named) address.searchParams.set('file', named);
    history.replaceState(null, '', address);
  };
  apply();
  store.subscribe(apply);
}
