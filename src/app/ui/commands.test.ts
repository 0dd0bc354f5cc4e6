/*
 * Checks how `run` treats refused commands, `repeat` and failures. The two hooks below are
 * registered once for all tests, and the second records the accepted ids in `steps`, which is
 * emptied before each test together with the store fields that `run` writes.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { store } from '../core/store/store.ts';
import { C, def, enabled, run, runHooks } from './commands.ts';

const steps: string[] = [];
// Throws on every accepted command and stands before the recording hook: ids still reach `steps`
// only because `noteStep` guards each hook by itself.
runHooks.push(() => {
  throw new Error('a watcher fails');
});
runHooks.push(id => steps.push(id));

beforeEach(() => {
  steps.length = 0;
  store.lastCommand = null;
  store.toast = null;
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

test('unknown and disabled commands leave no trace', () => {
  def('test.off', { enabled: () => false, run: () => steps.push('ran') });
  run('test.missing');
  run('test.off');
  expect([enabled('test.missing'), enabled('test.off')]).toEqual([false, false]);
  expect(steps).toEqual([]);
  expect(store.lastCommand).toBeNull();
});

test('repeat runs the last command again with its argument, undo between or not', () => {
  const seen: unknown[] = [];
  def('test.add', { run: arg => void seen.push(arg) });
  run('test.add', 7);
  // There is nothing to undo, so this is refused and missing from `steps`; `repeat` is noted, and
  // then the command that it runs.
  run('undo');
  run('repeat');
  expect(seen).toEqual([7, 7]);
  expect(steps).toEqual(['test.add', 'repeat', 'test.add']);
});

test.each([
  ['Group', () => Promise.reject('no room'), "Group couldn't be completed: no room"],
  [
    undefined,
    () => {
      throw new Error('broken');
    },
    "That command couldn't be completed: broken",
  ],
])('a failure is shown (%s)', async (label, fails, text) => {
  // Without a label the spread adds nothing, and the message falls back to "That command".
  C['test.fails'] = { run: fails, ...(label && { label }) };
  await run('test.fails');
  expect(store.toast).toMatchObject({ kind: 'error', text });
});
