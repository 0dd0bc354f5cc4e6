import type { FileFormat } from '../../core/store/state.ts';
import { notBuilt } from '../../lib/not-built.ts';

/** Saves the drawing where it came from, or asks where to. Gives whether it was written. */
export async function save(): Promise<boolean> {
  return notBuilt('save');
}

/** Asks where to save the drawing. Gives whether it was written. */
export async function saveAs(_format?: FileFormat): Promise<boolean> {
  return notBuilt('saveAs');
}
