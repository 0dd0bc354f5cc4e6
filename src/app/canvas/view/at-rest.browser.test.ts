/*
 * Sends pointer events to the window and the body to see when a waiting callback runs: at once,
 * after a rest, or on a press beside the canvas.
 */
import { expect, test, vi } from 'vitest';
import { watchPresses } from './at-rest.ts';

test('nothing moves away below a pointer that is on its way', async () => {
  const atRest = watchPresses();
  const then = vi.fn();
  atRest(then);
  expect(then).toHaveBeenCalledOnce();
  // Needs a movement other than zero, or it would be passed over.
  dispatchEvent(new PointerEvent('pointermove', { movementX: 3 }));
  atRest(then);
  expect(then).toHaveBeenCalledOnce();
  await expect.poll(() => then.mock.calls.length).toBe(2);
});

test('what is dragged from beside the canvas sees where it goes', () => {
  const atRest = watchPresses();
  const then = vi.fn();
  dispatchEvent(new PointerEvent('pointermove', { movementX: 3 }));
  atRest(then);
  expect(then).not.toHaveBeenCalled();
  // The body lies in no canvas element, so this press ends the wait.
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(then).toHaveBeenCalledOnce();
});
