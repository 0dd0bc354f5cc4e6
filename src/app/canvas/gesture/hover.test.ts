/*
 * Leads a pointer on and off an arrow under a fake clock and reads after each wait whether shapes
 * are offered. The hover state and its one timer carry over from step to step, so the order of the
 * steps counts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { currentHover, leaveArrow, moveOnArrow } from './hover.ts';

beforeEach(() => {
  vi.useFakeTimers();
  // `hover.ts` calls `window.setTimeout`, so `window` has to exist here and lead to the faked
  // timers.
  vi.stubGlobal('window', globalThis);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('who passes an arrow is offered nothing; who rests there has time to reach what is offered', () => {
  const arrow = { id: 'a', dir: 'down' } as const;
  const offersAfter = (time: number) => {
    vi.advanceTimersByTime(time);
    return currentHover().offers;
  };
  moveOnArrow(arrow);
  // 150 ms is short of the 200 that an arrow needs; the 250 below are enough.
  expect(offersAfter(150)).toBe(false);
  leaveArrow();
  expect(offersAfter(1000)).toBe(false);
  moveOnArrow(arrow);
  expect(offersAfter(250)).toBe(true);
  leaveArrow();
  // After leaving, offers linger for 400 ms: at 300 they are still there, at 1300 gone.
  expect(offersAfter(300)).toBe(true);
  expect(offersAfter(1000)).toBe(false);
});
