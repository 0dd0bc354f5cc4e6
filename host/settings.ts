import { existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { RecentEntry } from './bridge.ts';
import type { Handle } from './requests.ts';
import { writeWhole } from './whole-file.ts';

/** What all windows share between one start and the next. */
export interface SettingsFile {
  /** Bounds of the window that last moved, while it was neither maximised nor minimised. */
  window?: { x?: number; y?: number; width?: number; height?: number; maximized?: boolean };
  /** The user's settings as the editor stores them; the host reads the first four, and writes the last. */
  app?: { theme?: unknown; defaultFolder?: unknown; onlineFeatures?: unknown; updates?: unknown; setAside?: string };
  /** How windows looked last; see `lookOf`. */
  look?: unknown;
  recent?: RecentEntry[];
  lastDir?: string;
  /** The address of a place of the user's own that serves packages, such as dictionaries; the public ones when missing. */
  packages?: unknown;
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

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const isRecent = (entry: unknown): entry is RecentEntry =>
  isRecord(entry) && typeof entry.path === 'string' && typeof entry.name === 'string' && Number.isFinite(entry.time);

/** The settings without what is of a wrong kind, which would keep every window from opening. */
function sound({ window, app, recent, lastDir, lastUpdateCheck, ...others }: Record<string, unknown>): SettingsFile {
  const data: SettingsFile = others;
  if (isRecord(window))
    data.window = Object.fromEntries(
      Object.entries(window).filter(([name, value]) =>
        name === 'maximized' ? typeof value === 'boolean' : Number.isFinite(value),
      ),
    );
  if (isRecord(app)) data.app = app;
  if (Array.isArray(recent)) data.recent = recent.filter(isRecent);
  if (typeof lastDir === 'string') data.lastDir = lastDir;
  if (Number.isFinite(lastUpdateCheck)) data.lastUpdateCheck = lastUpdateCheck as number;
  return data;
}

function read(path: string): SettingsFile {
  if (!existsSync(path)) return {};
  try {
    const data = JSON.parse(readFileSync(path, 'utf8'));
    if (isRecord(data)) return sound(data);
  } catch {
    // Kept below.
  }
  const aside = `${path}.unreadable`;
  try {
    renameSync(path, aside);
  } catch {
    // Then the next change replaces it.
  }
  return { app: { setAside: aside } };
}

/** `addToSystem` tells the operating system about a file that was used. */
export function handleSettings(
  handle: Handle,
  settings: Settings,
  addToSystem: (path: string) => void,
  system: NodeJS.Platform = process.platform,
): void {
  const { data, save } = settings;
  /** Windows knows a file by its name in any case. */
  const nameOf = (path: string) => (system === 'win32' ? path.replaceAll('/', '\\').toLowerCase() : path);
  const recent = () => data.recent ?? [];

  handle('settings:get', () => data.app ?? {});
  handle('settings:set', async (_window, partial: object) => {
    data.app = { ...data.app, ...partial };
    await save();
    return true;
  });
  handle('recent:get', recent);
  handle('recent:set', async (_window, list: RecentEntry[]) => {
    data.recent = Array.isArray(list) ? list.filter(isRecent) : [];
    await save();
    return true;
  });
  handle('recent:add', async (_window, { path, name }: { path: string; name: string }) => {
    const isSame = (other: RecentEntry) => nameOf(other.path) === nameOf(path);
    const old = recent().find(isSame);
    const entry: RecentEntry = { path, name, time: Date.now() };
    if (old?.pinned !== undefined) entry.pinned = old.pinned;
    const list = [entry, ...recent().filter(other => !isSame(other))];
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
