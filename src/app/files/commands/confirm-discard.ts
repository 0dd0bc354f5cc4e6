import { notBuilt } from '../../lib/not-built.ts';

/** Whether the window's drawing may be dropped; asks when it has unsaved changes, and saves it if the user wants. */
export async function confirmDiscard(): Promise<boolean> {
  return notBuilt('confirmDiscard');
}
