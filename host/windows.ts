import type { Handle } from './requests.ts';
import type { Settings } from './settings.ts';
import type { Shell } from './shell/shell.ts';
import type { Bounds, ShellWindow } from './shell/window.ts';

const DEFAULT_SIZE = { width: 1400, height: 900 };
const MIN_SIZE = { width: 760, height: 520 };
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

/** Bounds for each of `count` windows. Any `how` but "cascade" and "vertical" stacks them. */
export function arranged(how: string, count: number, area: Bounds): Bounds[] {
  const { x, y, width, height } = area;
  return Array.from({ length: count }, (_, i) => {
    if (how === 'cascade')
      return { x: x + 32 * i, y: y + 32 * i, width: Math.round(0.7 * width), height: Math.round(0.75 * height) };
    const part = Math.floor((how === 'vertical' ? width : height) / count);
    return how === 'vertical'
      ? { x: x + i * part, y, width: part, height }
      : { x, y: y + i * part, width, height: part };
  });
}

export interface EditorWindows {
  /** Opens an editor window; `file` is an absolute path. */
  open(file?: string): Promise<ShellWindow>;
  moved(window: ShellWindow): void;
  closed(window: ShellWindow): void;
}

export function editorWindows(shell: Shell, settings: Settings, isTest: boolean): EditorWindows {
  const timers = new Map<ShellWindow, NodeJS.Timeout>();

  const keepBounds = async (window: ShellWindow) => {
    const { state, ...bounds } = await window.bounds();
    if (state === 'minimized') return;
    if (state === 'normal' && (bounds.width < MIN_SIZE.width || bounds.height < MIN_SIZE.height)) {
      bounds.width = Math.max(bounds.width, MIN_SIZE.width);
      bounds.height = Math.max(bounds.height, MIN_SIZE.height);
      await window.setBounds(bounds);
    }
    // A maximised window has the bounds that it had before, for the day it is restored.
    const maximized = state === 'maximized';
    settings.data.window = state === 'normal' ? { ...bounds, maximized } : { ...settings.data.window, maximized };
    await settings.save();
  };

  return {
    open: file =>
      shell.open(file ? { file } : {}, {
        place: area => windowState(settings, area, shell.windows.length === 1, isTest),
      }),
    moved(window) {
      if (timers.has(window)) return;
      const later = () => {
        timers.delete(window);
        keepBounds(window).catch(() => {}); // It has closed meanwhile.
      };
      timers.set(window, setTimeout(later, BOUNDS_DELAY));
    },
    closed(window) {
      clearTimeout(timers.get(window));
      timers.delete(window);
    },
  };
}

/** The requests of pages about windows. */
export function handleWindows(handle: Handle, shell: Shell, isPackaged: boolean): void {
  handle('win:closeConfirmed', window => window.close());
  handle('win:list', () =>
    Promise.all(shell.windows.map(async ({ id, title }) => ({ id, title: await title().catch(() => '') }))),
  );
  handle('win:focus', async (_window, id: number) => {
    await shell.windows.find(one => one.id === id)?.focus();
  });
  handle('win:fullscreen', async (window, on: boolean) => {
    const { state } = await window.bounds();
    if (on !== (state === 'fullscreen')) await window.setState(on ? 'fullscreen' : 'normal');
    return (await window.bounds()).state === 'fullscreen';
  });
  handle('win:devtools', async window => {
    if (!isPackaged) await window.openDevTools();
  });
  handle('win:arrange', async (window, how: string) => {
    const area = await window.workArea();
    const places = arranged(how, shell.windows.length, area);
    for (const [i, one] of [...shell.windows].entries()) {
      await one.setState('normal');
      await one.setBounds(places[i]);
    }
  });
}
