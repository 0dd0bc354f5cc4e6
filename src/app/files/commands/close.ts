import { bridge } from '../../lib/bridge.ts';
import { notBuilt } from '../../lib/not-built.ts';

/** Answers the host's wish to close this window: closes it unless the user wants to keep unsaved changes. */
export async function closeWindow(): Promise<void> {
  await bridge?.closeConfirmed();
}

/** Puts a new blank drawing in place of the window's drawing and shows the File view. */
export async function closeDocument(): Promise<void> {
  return notBuilt('closeDocument');
}
