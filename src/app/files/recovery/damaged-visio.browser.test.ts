/*
 * Cuts a Visio package at a chosen part, so that this part and the directory at the end are lost,
 * and opens it through a stubbed bridge that accepts the offer to recover. Without its pages the
 * file must be refused; without only the package's relationships its shape must come back.
 */
import { expect, test, vi } from 'vitest';
import type { Bridge, MessageBoxOptions } from '../../../../host/bridge.ts';
import { store } from '../../core/store/store.ts';
import { setBridge } from '../../lib/bridge.ts';
import { writeZip } from '../../lib/zip.ts';
import '../commands/index.ts';
import { openPath } from '../commands/open.ts';
import { rectangle, visioPackage } from '../visio/package/testing/visio-package.ts';

/** A Visio file that lacks its end, with the parts whose names match behind all others. */
function cutFile(lost: RegExp): Uint8Array<ArrayBuffer> {
  const parts = Object.entries(visioPackage({ pages: [{ shapes: [rectangle(1, [2, 2, 1, 1])] }] }));
  const [kept, last] = [parts.filter(([path]) => !lost.test(path)), parts.filter(([path]) => lost.test(path))];
  const start = writeZip(Object.fromEntries([...kept, ...last]));
  const name = new TextEncoder().encode(last[0]![0]);
  // The name first stands in the entry's own header, ahead of its data, so the cut drops the whole
  // part. `lost` has to match at least one path.
  const at = start.findIndex((_, i) => name.every((byte, j) => start[i + j] === byte));
  return start.slice(0, at);
}

test('a Visio file of which no shape is left is not said to be recovered', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let file = cutFile(/pages\//);
  const told: Partial<MessageBoxOptions>[] = [];
  setBridge({
    readFile: async () => file,
    message: async options => told.push(options) && 0,
    addRecent: async () => [],
    recoverClear: async () => true,
  } satisfies Partial<Bridge>);
  const before = store.doc;
  await openPath('/plan.vsdx');
  expect(told).toMatchObject([{ message: 'plan.vsdx is damaged.' }, { type: 'error' }]);
  expect(store.doc).toBe(before);

  // The pattern is anchored, so relationships in deeper folders stay before the cut with the page.
  file = cutFile(/^_rels/);
  await openPath('/plan.vsdx');
  expect(store.docPage.root).toHaveLength(1);
});
