import { expect, test } from 'vitest';
import type { Settings, SettingsFile } from './settings.ts';
import { arranged, windowState } from './windows.ts';

const screen = { x: 0, y: 30, width: 1920, height: 1050 };
const settings = (window: SettingsFile['window']) => ({ data: { window } }) as Settings;

test('a window goes where the last one was, if there is room, and only the first', () => {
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

test('three windows share the screen', () => {
  expect(arranged('vertical', 3, screen).map(({ x, y, width }) => [x, y, width])).toEqual([
    [0, 30, 640],
    [640, 30, 640],
    [1280, 30, 640],
  ]);
  expect(arranged('', 3, screen)[2]).toEqual({ x: 0, y: 730, width: 1920, height: 350 });
  expect(arranged('cascade', 3, screen)[2]).toEqual({ x: 64, y: 94, width: 1344, height: 788 });
});
