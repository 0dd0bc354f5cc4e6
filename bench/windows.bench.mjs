// How long a person waits for windows, and a page for its host.
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { startEditor } from '../scripts/editor.mjs';

/**
 * Every start shares this folder, so only the first one meets it new.
 */
const folder = mkdtempSync(join(tmpdir(), 'orvandel-bench-'));
mkdirSync(join(folder, 'settings'));

/** Milliseconds since 1970 at which the page first showed something. */
const painted = page =>
  page.evaluate(async () => {
    // Asking every 10 ms doesn't blur the result: the browser has noted the time of the paint
    // itself. Adding `timeOrigin` turns it into time since 1970, which can be compared with
    // `Date.now()` in Node.
    const found = () => performance.getEntriesByName('first-contentful-paint')[0];
    while (!found()) await new Promise(done => setTimeout(done, 10));
    return performance.timeOrigin + found().startTime;
  });

async function start() {
  const started = Date.now();
  const editor = await startEditor({ folder });
  return { ...editor, window: (await painted(editor.page)) - started };
}

/**
 * Times below 10 ms keep two decimals: 0.437 shows as 0.44, 312.4 as 312.
 */
const show = (what, time) => console.log(`${what.padEnd(44)} ${time.toFixed(time < 10 ? 2 : 0)} ms`);

try {
  const first = await start();
  show('first start ever, to a painted window', first.window);
  await pause(3000);
  await first.stop();
  const times = [];
  // Each editor is stopped before the next starts, and the fastest of the three counts.
  for (let i = 0; i < 3; i++) {
    const { window, stop } = await start();
    times.push(window);
    await stop();
  }
  show('start to a painted window', Math.min(...times));

  const { page, opened, stop } = await start();
  const further = [];
  for (let i = 0; i < 3; i++) {
    const asked = Date.now();
    // `opened` gives the page of the window that the call brings up; the clock has run since
    // before the request.
    const next = await opened(() => page.evaluate(() => globalThis.orvandel.newWindow()));
    further.push((await painted(next)) - asked);
  }
  show('a further window', Math.min(...further));
  const calls = await page.evaluate(async () => {
    const host = globalThis.orvandel;
    // Measured in the page, so the time holds the call to the host but not the way from Node to
    // the page.
    const time = async task => {
      const started = performance.now();
      await task();
      return performance.now() - started;
    };
    const times = [];
    for (let i = 0; i < 200; i++) times.push(await time(() => host.getRecent()));
    const path = `${(await host.info()).userData}/bytes`;
    // 20 × 1,048,576 = 20,971,520 bytes.
    const bytes = new Uint8Array(20 << 20);
    const written = await time(() => host.writeFile(path, bytes));
    // Sorted by number, entry 100 of 200 is the upper of the two middle ones, so a few slow calls
    // don't count. The file is read only after the write above has ended.
    return { call: times.sort((a, b) => a - b)[100], written, read: await time(() => host.readFile(path)) };
  });
  show('a call to the host', calls.call);
  show('writing 20 MB', calls.written);
  show('reading 20 MB', calls.read);
  await stop();
} finally {
  // Tries again when the system still holds a file in the folder for a moment.
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
