/*
 * Works out what the dialog changed and stores just that. Changed folders are looked up before
 * anything is written, so a missing one leaves the stored settings untouched.
 */
import { keepSettings } from '../../core/store/keep-settings.ts';
import type { Settings } from '../../core/store/settings.ts';
import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { fromDisk } from '../../lib/user-files.ts';
import { LIMITS } from './page.ts';

const limited = (name: string, value: unknown): unknown => {
  // Settings without limits and values that are no numbers pass unchanged. With [1, 200], an
  // undoLevels of 5000 becomes 200 and 0 becomes 1.
  if (!Object.hasOwn(LIMITS, name) || typeof value !== 'number') return value;
  const [min, max] = LIMITS[name as keyof typeof LIMITS];
  return Math.min(max, Math.max(min, value));
};

/** What the user changed; another window may have changed the rest meanwhile. */
export function changedSettings(before: Settings, now: Settings): Partial<Settings> {
  // Compares by content, so a new list with the same entries is no change.
  const changed = Object.entries(now).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(before[name as keyof Settings]),
  );
  return Object.fromEntries(changed.map(([name, value]) => [name, limited(name, value)]));
}

/** False when something was set that can't hold, which the user is told. */
export async function keepOptions(before: Settings, now: Settings): Promise<boolean> {
  const changed = changedSettings(before, now);
  for (const [folder, what] of [
    [changed.defaultFolder, 'drawings'],
    [changed.templatesFolder, 'templates'],
  ]) {
    // An empty folder, or having no bridge to ask, skips the check; a lookup that fails counts as
    // missing.
    if (!folder || !bridge || (await fromDisk(folder, bridge.exists(folder)).catch(() => false))) continue;
    store.showToast(`The folder "${folder}" for your ${what} isn't there.`, 'error');
    return false;
  }
  if (Object.keys(changed).length > 0) await keepSettings(changed);
  return true;
}
