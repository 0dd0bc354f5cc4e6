import type { DocSyncMessage, MirrorInit } from './bridge.ts';
import { lookOf, rgbOf } from './first-look.ts';
import { isPackaged } from './folders.ts';
import type { OpenFiles } from './open-files.ts';
import { dateLocale } from './region.ts';
import type { Handle } from './requests.ts';
import type { Sessions } from './sessions.ts';
import type { Settings } from './settings.ts';
import type { Shell } from './shell/shell.ts';
import type { Bounds, ShellWindow } from './shell/window.ts';

const DEFAULT_SIZE = { width: 1400, height: 900 };
const MIN_SIZE = { width: 760, height: 520 };
/** Milliseconds in which a browser that is ending has ended. */
const FAREWELL = 800;
/** Bounds are written at most this often, in milliseconds. */
const BOUNDS_DELAY = 300;

/** Where a new window goes. Only the first one goes where the last one was. */
export function windowState(settings: Settings, area: Bounds, first: boolean, isTest: boolean) {
  const { width, height, x, y, maximized } = settings.data.window ?? {};
  return {
    width: Math.min(width ?? DEFAULT_SIZE.width, area.width),
    height: Math.min(height ?? DEFAULT_SIZE.height, area.height),
    ...(first && x !== undefined && y !== undefined ? { x, y } : {}),
    maximized: first && (maximized ?? !isTest),
  };
}

/** The part of a title bar by which a window can be taken hold of, in pixels. */
const GRIP = { width: 100, height: 30 };

/** The bounds themselves where the user can reach the window, else the same size in the middle of the first screen. */
export function withinReach(bounds: Bounds, areas: readonly Bounds[]): Bounds {
  const { x, y, width, height } = bounds;
  const isOn = (area: Bounds) =>
    Math.min(x + width, area.x + area.width) - Math.max(x, area.x) >= GRIP.width &&
    y >= area.y - GRIP.height / 2 &&
    y + GRIP.height <= area.y + area.height;
  const [area] = areas;
  if (!area || areas.some(isOn)) return bounds;
  const size = { width: Math.min(width, area.width), height: Math.min(height, area.height) };
  const middle = (from: number, room: number) => Math.round(from + room / 2);
  return { x: middle(area.x, area.width - size.width), y: middle(area.y, area.height - size.height), ...size };
}

/** Side by side or one above the other, windows are no narrower and no lower than this: then they form a grid. */
const LEAST_SHARE = { width: 600, height: 340 };

/** Bounds for each of `count` windows. Any `how` but "cascade" and "vertical" stacks them. */
export function arranged(how: string, count: number, area: Bounds): Bounds[] {
  const { x, y, width, height } = area;
  if (how === 'cascade')
    return Array.from({ length: count }, (_, i) => ({
      x: x + 32 * i,
      y: y + 32 * i,
      width: Math.round(0.7 * width),
      height: Math.round(0.75 * height),
    }));
  const [room, least] = how === 'vertical' ? [width, LEAST_SHARE.width] : [height, LEAST_SHARE.height];
  const most = Math.max(1, Math.min(count, Math.floor(room / least)));
  const lines = Math.ceil(count / most);
  return Array.from({ length: count }, (_, i) => {
    const line = Math.floor(i / most);
    const inLine = Math.min(most, count - line * most);
    const [across, down] = how === 'vertical' ? [inLine, lines] : [lines, inLine];
    const [column, row] = how === 'vertical' ? [i % most, line] : [line, i % most];
    const size = { width: Math.floor(width / across), height: Math.floor(height / down) };
    return { x: x + column * size.width, y: y + row * size.height, ...size };
  });
}

export interface EditorWindows {
  /** Opens an editor window on a file, on the drawing of another window, or an empty one. A file that is open is shown. */
  open(what?: string | { mirror: MirrorInit }): Promise<ShellWindow>;
  /** Shares the screen of a window among all; see `arranged`. */
  arrange(how: string, window: ShellWindow): Promise<void>;
  moved(window: ShellWindow): void;
  /** Gives the window the place that it had last. */
  putBack(window: ShellWindow): Promise<void>;
  /** `isLost` is called when the window had something unsaved and nobody closed it: another one opens in its place. */
  closed(window: ShellWindow, isLost?: () => void): void;
}

export interface EditorWindowsOptions {
  isTest: boolean;
  openFiles: OpenFiles;
  /** The last window has closed, and none is on its way. */
  onEmpty(): void;
}

export function editorWindows(
  shell: Shell,
  settings: Settings,
  shared: Sessions,
  { isTest, openFiles, onEmpty }: EditorWindowsOptions,
): EditorWindows {
  const timers = new Map<ShellWindow, NodeJS.Timeout>();
  /** Where windows were put that share a screen: they may be smaller there than a user can make them. */
  const shares = new Map<ShellWindow, Bounds>();
  /** Where each window was last. */
  const places = new Map<ShellWindow, Awaited<ReturnType<ShellWindow['bounds']>>>();
  /** Windows that are being opened. */
  let coming = 0;
  const leaveIfEmpty = () => {
    if (coming === 0 && shell.windows.length === 0) onEmpty();
  };

  const keepBounds = async (window: ShellWindow) => {
    const place = await window.bounds();
    const { state, ...bounds } = place;
    if (state === 'minimized' || state === 'fullscreen') return;
    places.set(window, place);
    const share = shares.get(window);
    const isShare = share?.width === bounds.width && share.height === bounds.height;
    if (!isShare) shares.delete(window);
    if (state === 'normal' && !isShare && (bounds.width < MIN_SIZE.width || bounds.height < MIN_SIZE.height)) {
      bounds.width = Math.max(bounds.width, MIN_SIZE.width);
      bounds.height = Math.max(bounds.height, MIN_SIZE.height);
      await window.setBounds(bounds);
    }
    // A maximised window keeps the bounds that it had before, for the day when it is restored.
    const maximized = state === 'maximized';
    settings.data.window = state === 'normal' ? { ...bounds, maximized } : { ...settings.data.window, maximized };
    await settings.save();
  };

  const prepare = async (window: ShellWindow) => {
    const [, { state, ...now }, area, areas] = await Promise.all([
      window.setBackground(...rgbOf(lookOf(settings.data.look).window)),
      window.bounds(),
      window.workArea(),
      window.workAreas(),
    ]);
    const { maximized, ...bounds } = windowState(settings, area, shell.windows.length === 1, isTest);
    // One that already fills its screen isn't made smaller first, for all to see.
    if (state !== 'maximized' || !maximized) {
      if (state !== 'normal') await window.setState('normal');
      // The screen where it was last may be gone, and the browser places new windows beside the last one.
      await window.setBounds(withinReach({ x: now.x, y: now.y, ...bounds }, areas));
      if (maximized) await window.setState('maximized');
    }
    places.set(window, await window.bounds());
  };

  return {
    async open(what) {
      coming++;
      try {
        const shown = typeof what === 'string' ? await openFiles.withFile(what) : undefined;
        if (shown) {
          await shown.focus();
          return shown;
        }
        const query = {
          region: dateLocale(),
          ...(typeof what === 'string' && { file: what }),
          ...(typeof what === 'object' && { shared: '' }),
        };
        return await shell.open(query, async window => {
          if (typeof what === 'object') shared.expect(window, what.mirror);
          if (typeof what === 'string') openFiles.expect(window, what);
          await prepare(window);
        });
      } finally {
        coming--;
        // Whoever asked for the window hears first why there is none.
        setImmediate(leaveIfEmpty);
      }
    },
    async arrange(how, window) {
      const places = arranged(how, shell.windows.length, await window.workArea());
      for (const [i, one] of [...shell.windows].entries()) {
        const place = places[i];
        // One may have opened since.
        if (!place) break;
        shares.set(one, place);
        await one.setState('normal');
        await one.setBounds(place);
      }
    },
    moved(window) {
      if (timers.has(window)) return;
      const later = () => {
        timers.delete(window);
        keepBounds(window).catch(() => {}); // It has closed meanwhile.
      };
      timers.set(window, setTimeout(later, BOUNDS_DELAY));
    },
    async putBack(window) {
      clearTimeout(timers.get(window));
      timers.delete(window);
      const place = places.get(window);
      if (!place) return;
      const { state, ...bounds } = place;
      await window.setState('normal');
      if (state === 'normal') await window.setBounds(bounds);
      else await window.setState(state);
    },
    closed(window, isLost) {
      clearTimeout(timers.get(window));
      timers.delete(window);
      places.delete(window);
      shares.delete(window);
      shared.closed(window);
      if (!isLost) return leaveIfEmpty();
      isLost();
      coming++;
      // The browser itself may be ending, and is then started again.
      setTimeout(() => {
        coming--;
        this.open().catch(console.error);
      }, FAREWELL);
    },
  };
}

/** The requests of pages about windows. */
export function handleWindows(handle: Handle, shell: Shell, windows: EditorWindows, shared: Sessions): void {
  handle('win:closeConfirmed', window => window.close());
  handle('win:new', async (_window, what: unknown) => {
    const mirror = (what as { mirror?: MirrorInit } | null)?.mirror;
    await windows.open(typeof what === 'string' && what ? what : mirror && { mirror });
    return true;
  });
  handle('win:setSession', (window, session: string | null) => {
    shared.join(window, session);
    return true;
  });
  handle('doc:sync', (window, message: DocSyncMessage) => {
    const others = shared.accept(window, message);
    for (const other of others ?? []) other.send('doc:sync', message);
    return others !== null;
  });
  handle('win:sessionPeers', window => shared.peers(window));
  handle('win:list', () =>
    Promise.all(shell.windows.map(async ({ id, title }) => ({ id, title: await title().catch(() => '') }))),
  );
  handle('win:focus', async (_window, id: number) => {
    await shell.windows.find(one => one.id === id)?.focus();
  });
  /** Windows in full screen that are to be maximised again afterwards. */
  const maximized = new WeakSet<ShellWindow>();
  handle('win:fullscreen', async (window, on: boolean) => {
    const { state } = await window.bounds();
    if (on && state === 'maximized') maximized.add(window);
    if (on !== (state === 'fullscreen') || (!on && maximized.has(window))) {
      await window.setState(on ? 'fullscreen' : maximized.delete(window) ? 'maximized' : 'normal');
    }
    return (await window.bounds()).state === 'fullscreen';
  });
  handle('win:devtools', async window => {
    if (!isPackaged) await window.openDevTools();
  });
  handle('win:arrange', (window, how: string) => windows.arrange(how, window));
}
