import type { RecoverEntry } from '../../../../host/bridge.ts';
import { notBuilt } from '../../lib/not-built.ts';

/** The copies of unsaved drawings that can be opened, without that of this window's drawing. */
export async function recoverList(): Promise<RecoverEntry[]> {
  return [];
}

/** Opens such a copy as an unsaved drawing; asks about unsaved changes and reports its own failures. */
export async function openRecovered(_entry: Pick<RecoverEntry, 'id' | 'name' | 'path'>): Promise<boolean> {
  return notBuilt('openRecovered');
}
