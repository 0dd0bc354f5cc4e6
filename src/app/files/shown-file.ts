import { store } from '../core/store/store.ts';
import { bridge } from '../lib/bridge.ts';
import { isChangedElsewhere } from './disk-file.ts';

/** Another window that shows a file, and not the drawing of this one; null when there is none. */
export async function windowWith(path: string): Promise<number | null> {
  try {
    return (await bridge?.windowWith(path)) ?? null;
  } catch {
    return null;
  }
}

/** Another window has saved its drawing to the file of this one, which is nowhere on the disk now. */
export async function loseFile(): Promise<void> {
  if (!(await isChangedElsewhere())) return;
  store.savedDoc = null;
  store.set('dirty', true);
}
