import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { base } from '../../lib/file-name.ts';

/** Puts a file first among the recent files, which the host keeps. */
export async function addRecent(path: string): Promise<void> {
  try {
    const recent = await bridge?.addRecent({ path, name: base(path) });
    if (recent) store.set('recent', recent);
  } catch (error) {
    console.warn('recent files', error);
  }
}

/** Takes a file off the list. */
export function forgetRecent(path: string): void {
  const recent = store.recent.filter(file => file.path !== path);
  store.set('recent', recent);
  bridge?.setRecent(recent).catch(console.warn);
}
