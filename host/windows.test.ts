/*
 * Checks where editor windows are placed and how they enter and leave full screen, without a real
 * window or browser. The functions for placing only calculate, so they are given plain bounds and
 * compared with exact numbers. The full screen test sends requests through a request table to an
 * object that merely remembers its state.
 */
import { expect, test } from 'vitest';
import { requestTable } from './requests.ts';
import type { Sessions } from './sessions.ts';
import type { Settings, SettingsFile } from './settings.ts';
import type { Shell } from './shell/shell.ts';
import type { ShellWindow, WindowState } from './shell/window.ts';
import { arranged, type EditorWindows, handleWindows, windowState, withinReach } from './windows.ts';

const screen = { x: 0, y: 30, width: 1920, height: 1050 };
const settings = (window: SettingsFile['window']) => ({ data: { window } }) as Settings;

test('a window goes where the last one was, if there is room, and only the first', () => {
  // Larger than the screen on purpose: the size is cut to 1920 by 1050, while the position is
  // passed on as it was saved.
  const large = settings({ x: 10, y: 20, width: 3000, height: 2000, maximized: false });
  expect(windowState(large, screen, true, false)).toEqual({
    x: 10,
    y: 20,
    width: 1920,
    height: 1050,
    maximized: false,
  });
  expect(windowState(large, screen, false, false)).toEqual({ width: 1920, height: 1050, maximized: false });
  expect(windowState(settings(undefined), screen, true, false)).toEqual({ width: 1400, height: 900, maximized: true });
  expect(windowState(settings(undefined), screen, true, true).maximized).toBe(false);
});

// The second case is the limit: from -700, a window 800 wide shows exactly the 100 pixels that
// must be in reach. Those out of reach go to the middle of the first screen: (1920 - 800) / 2 =
// 560 and 30 + (1050 - 600) / 2 = 255.
test.each([
  ['on the second screen', { x: 2000, y: 100 }, null],
  ['half outside', { x: -700, y: 100 }, null],
  ['on a screen that is gone', { x: 5000, y: 100 }, { x: 560, y: 255 }],
  ['above every screen', { x: 100, y: -500 }, { x: 560, y: 255 }],
])('a window %s can be reached', (_, place, moved) => {
  const size = { width: 800, height: 600 };
  const second = { x: 1920, y: 0, width: 1000, height: 800 };
  expect(withinReach({ ...place, ...size }, [screen, second])).toEqual({ ...(moved ?? place), ...size });
});

test.each(['vertical', ''])('windows that share a screen never lie on each other (%s)', how => {
  // Nine fill a grid of three by three, each 640 by 350. A tenth in "vertical" would need a fourth
  // line and leave a height of only 262.
  for (let count = 1; count <= 9; count++) {
    const places = arranged(how, count, screen);
    places.forEach((a, i) => {
      expect([a.width, a.height].every(side => side >= 340)).toBe(true);
      for (const b of places.slice(i + 1))
        expect(a.x + a.width <= b.x || b.x + b.width <= a.x || a.y + a.height <= b.y || b.y + b.height <= a.y).toBe(
          true,
        );
    });
  }
});

test('three windows share the screen', () => {
  expect(arranged('vertical', 3, screen).map(({ x, y, width }) => [x, y, width])).toEqual([
    [0, 30, 640],
    [640, 30, 640],
    [1280, 30, 640],
  ]);
  expect(arranged('', 3, screen)[2]).toEqual({ x: 0, y: 730, width: 1920, height: 350 });
  // The third is two steps of 32 from the corner, and 0.75 * 1050 = 787.5 is rounded up.
  expect(arranged('cascade', 3, screen)[2]).toEqual({ x: 64, y: 94, width: 1344, height: 788 });
});

test('a maximised window is so again after full screen', async () => {
  let state: WindowState = 'maximized';
  const window = {
    bounds: async () => ({ state }),
    setState: async (to: WindowState) => {
      state = to;
    },
  } as unknown as ShellWindow;
  const { handle, answer } = requestTable();
  // Empty objects will do, because they are used only when other requests are answered.
  handleWindows(handle, {} as Shell, {} as EditorWindows, {} as Sessions);
  const states: [unknown, WindowState][] = [];
  // The second false must change nothing: leaving full screen has already used up the note that
  // the window was maximised. If that note stayed, the last round below would end maximised, not
  // normal.
  for (const on of [true, false, false]) states.push([await answer(window, 'win:fullscreen', [on]), state]);
  state = 'normal';
  for (const on of [true, false]) states.push([await answer(window, 'win:fullscreen', [on]), state]);
  expect(states).toEqual([
    [true, 'fullscreen'],
    [false, 'maximized'],
    [false, 'maximized'],
    [true, 'fullscreen'],
    [false, 'normal'],
  ]);
});
