import { bridge } from '../../lib/bridge.ts';
import type { Settings } from './settings.ts';
import { store } from './store.ts';

/** Reaches the other windows, once this one follows them. */
let windows: BroadcastChannel | undefined;

/** Changes settings, in all windows and for the next start. */
export async function keepSettings(changed: Partial<Settings>): Promise<void> {
  store.set('settings', { ...store.settings, ...changed });
  windows?.postMessage(changed);
  await bridge?.setSettings(changed);
}

/** Takes over from now on what is set in other windows. */
export function followSettings(): void {
  windows = new BroadcastChannel('settings');
  windows.onmessage = ({ data }) => store.set('settings', { ...store.settings, ...data });
}
