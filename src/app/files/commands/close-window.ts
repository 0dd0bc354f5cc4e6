import { bridge } from '../../lib/bridge.ts';

/** Closes this window. */
export async function closeWindow(): Promise<void> {
  await bridge?.closeConfirmed();
}
