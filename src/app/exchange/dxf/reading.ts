import { store } from '../../core/store/store.ts';
import { nextPicture } from '../../lib/next-picture.ts';

/** Bytes of a file that is read before anybody notices. */
const SMALL = 2e6;

/** Reads a CAD drawing; for a large one the status bar says so first. */
export async function sayingSo<T>(name: string, size: number, read: () => T): Promise<T> {
  if (size <= SMALL) return read();
  store.set('status', `Reading ${name}`);
  try {
    await nextPicture();
    return read();
  } finally {
    store.set('status', '');
  }
}
