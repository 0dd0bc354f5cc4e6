import { existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { RecentEntry } from './bridge.ts';
import type { Handle } from './requests.ts';
import { writeWhole } from './whole-file.ts';

/** What all windows share between one start and the next. */
export interface SettingsFile {
  /** Bounds of the window that last moved, while it was neither maximised nor minimised. */
  window?: { x?: number; y?: number; width?: number; height?: number; maximized?: boolean };
  /** The user's settings as the editor stores them; the host reads these four. */
  app?: { theme?: unknown; defaultFolder?: unknown; onlineFeatures?: unknown; updates?: unknown };
  recent?: RecentEntry[];
  lastDir?: string;
  /** Milliseconds since 1970. */
  lastUpdateCheck?: number;
}

export interface Settings {
  /** Change it, then save. */
  data: SettingsFile;
  /** Settles when what it holds now is on the disk; a failure is only logged. */
  save(): Promise<void>;
}

const RECENT_FILES = 50;

export function loadSettings(folder: string): Settings {
  const path = join(folder, 'settings.json');
  let waiting: Promise<void> | undefined;
  let last = Promise.resolve();
  const settings: Settings = {
    data: read(path),
    save() {
      // However many changes come while one write is under way, one more write holds them all.
      waiting ??= last.then(() => {
        waiting = undefined;
        last = writeWhole(path, JSON.stringify(settings.data, null, 1)).catch(error =>
          console.error(`The settings could not be saved: ${error.message}`),
        );
        return last;
      });
      return waiting;
    },
  };
  return settings;
}

function read(path: string): SettingsFile {
  if (!existsSync(path)) return {};
  try {
    const data = JSON.parse(readFileSync(path, 'utf8'));
    if (typeof data === 'object' && data !== null && !Array.isArray(data)) return data;
  } catch {
    // Kept below.
  }
  try {
    renameSync(path, `${path}.unreadable`);
  } catch {
    // Then the next change replaces it.
  }
  return {};
}

/** `addToSystem` tells the operating system about a file that was used. */
export function handleSettings(handle: Handle, settings: Settings, addToSystem: (path: string) => void): void {
  const { data, save } = settings;
  const recent = () => (Array.isArray(data.recent) ? data.recent : []);

  handle('settings:get', () => data.app ?? {});
  handle('settings:set', async (_window, partial: object) => {
    data.app = { ...data.app, ...partial };
    await save();
    return true;
  });
  handle('recent:get', recent);
  handle('recent:set', async (_window, list: RecentEntry[]) => {
    data.recent = list;
    await save();
    return true;
  });
  handle('recent:add', async (_window, { path, name }: { path: string; name: string }) => {
    const old = recent().find(entry => entry.path === path);
    const entry: RecentEntry = { path, name, time: Date.now() };
    if (old?.pinned !== undefined) entry.pinned = old.pinned;
    const list = [entry, ...recent().filter(other => other.path !== path)];
    while (list.length > RECENT_FILES) {
      const oldest = list.findLastIndex((other, at) => at > 0 && !other.pinned);
      list.splice(oldest > 0 ? oldest : list.length - 1, 1);
    }
    data.recent = list;
    await save();
    addToSystem(path);
    return list;
  });
}
