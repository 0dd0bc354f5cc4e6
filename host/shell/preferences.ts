import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** What a program's window has no use for, among it a spell checker and a translator of the browser's own. */
const FIRST = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  browser: { enable_spellchecking: false },
  credentials_enable_service: false,
  spellcheck: { dictionaries: [] },
  translate: { enabled: false },
};

type Values = { [name: string]: unknown };
const isValues = (value: unknown): value is Values =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Both, and where they differ the second. */
function joined(values: Values, others: Values): Values {
  const all = { ...values };
  for (const [name, value] of Object.entries(others)) {
    const old = all[name];
    all[name] = isValues(old) && isValues(value) ? joined(old, value) : value;
  }
  return all;
}

/**
 * Windows of applications have a menu of the browser's own, which nothing hides. Takes from it what would close the window
 * at once, with the drawing, and what prints the window in place of the drawing. `page` is what the application is
 * installed from; the browser gives up neither that nor the application while it finds it here.
 */
export function disarmMenu(folder: string, page: string, system: NodeJS.Platform = process.platform): void {
  const path = join(folder, 'Default', 'Preferences');
  const forcelist = [{ url: page, default_launch_container: 'window', create_desktop_shortcut: false }];
  const wanted = {
    profile: { web_app: { install: { forcelist } } },
    // There the browser's own dialog is the way to a printer.
    ...(system === 'win32' ? {} : { printing: { enabled: false } }),
  };
  try {
    const now = existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : FIRST;
    const all = joined(now, wanted);
    if (JSON.stringify(all) === JSON.stringify(now)) return;
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, JSON.stringify(all));
  } catch {
    // The browser puts others in place of what can't be read.
  }
}

/** Prepares the folder of a browser that is about to start: a new one, or one in which the user has enlarged the windows. */
export function setPreferences(folder: string): void {
  const path = join(folder, 'Default', 'Preferences');
  if (!existsSync(path)) {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, JSON.stringify(FIRST));
    return;
  }
  try {
    const { partition, ...others } = JSON.parse(readFileSync(path, 'utf8'));
    if (!partition?.per_host_zoom_levels) return;
    const { per_host_zoom_levels: _, ...kept } = partition;
    writeFileSync(path, JSON.stringify({ ...others, partition: kept }));
  } catch {
    // The browser puts others in place of what can't be read.
  }
}
