/*
 * Runs the dvOpenSource command on a drawing whose pages link to a workbook on a network share,
 * with a mocked bridge that records the calls.
 */
import { expect, test, vi } from 'vitest';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { setBridge } from '../../lib/bridge.ts';
import { run } from '../../ui/commands.ts';
import './commands.ts';

// Exactly one message must appear, and even exists must stay uncalled, since merely looking up a
// UNC path can contact the other host.
test('the workbook of a received drawing is neither looked for nor opened on another computer without being asked', async () => {
  const [openPath, exists, message] = [vi.fn(), vi.fn(), vi.fn(async () => 1)];
  const restore = setBridge({ openPath, exists, message });
  const doc = drawing({});
  const dv = { path: '\\\\host\\share\\steps.xlsx', sheet: 'Map', map: { id: 'ID', desc: 'Text' }, kind: 'cff' };
  store.setDoc({ ...doc, pages: doc.pages.map(page => ({ ...page, dv: dv as never })) });
  await run('dvOpenSource');
  restore();
  expect([message.mock.calls.length, exists.mock.calls, openPath.mock.calls]).toEqual([1, [], []]);
});
