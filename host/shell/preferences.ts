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
