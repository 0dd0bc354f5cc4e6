// How long a person waits for windows, and a page for its host.
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { buildFolder } from '../scripts/setup.mjs';

const folder = mkdtempSync(join(tmpdir(), 'orvandel-bench-'));
const portFile = join(folder, 'Browser', 'DevToolsActivePort');

/** Milliseconds since 1970 at which the page first showed something. */
const painted = page =>
  page.evaluate(async () => {
    const found = () => performance.getEntriesByName('first-contentful-paint')[0];
    while (!found()) await new Promise(done => setTimeout(done, 10));
    return performance.timeOrigin + found().startTime;
  });

async function start() {
  rmSync(portFile, { force: true });
  const started = Date.now();
  const host = spawn(process.execPath, [join(buildFolder(), 'host.mjs')], {
    stdio: 'inherit',
    env: { ...process.env, ORVANDEL_TEST: '1', ORVANDEL_USERDATA: folder, HOME: folder },
  });
  let port = '';
  while (!port) {
    await pause(10);
    try {
      port = readFileSync(portFile, 'utf8').split('\n')[0];
    } catch {}
  }
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const [context] = browser.contexts();
  context.on('dialog', () => {});
  const page = context.pages()[0] ?? (await context.waitForEvent('page'));
  const window = (await painted(page)) - started;
  const stop = async () => {
    const ended = new Promise(done => host.once('exit', done));
    host.kill();
    await ended;
    await browser.close();
  };
  return { context, page, window, stop };
}

const show = (what, time) => console.log(`${what.padEnd(44)} ${time.toFixed(time < 10 ? 2 : 0)} ms`);

try {
  const first = await start();
  show('first start ever, to a painted window', first.window);
  await pause(3000);
  await first.stop();
  const times = [];
  for (let i = 0; i < 3; i++) {
    const { window, stop } = await start();
    times.push(window);
    await stop();
  }
  show('start to a painted window', Math.min(...times));

  const { context, page, stop } = await start();
  const further = [];
  for (let i = 0; i < 3; i++) {
    const asked = Date.now();
    const [next] = await Promise.all([
      context.waitForEvent('page'),
      page.evaluate(() => globalThis.orvandel.newWindow()),
    ]);
    further.push((await painted(next)) - asked);
  }
  show('a further window', Math.min(...further));
  const calls = await page.evaluate(async () => {
    const host = globalThis.orvandel;
    const time = async task => {
      const started = performance.now();
      await task();
      return performance.now() - started;
    };
    const times = [];
    for (let i = 0; i < 200; i++) times.push(await time(() => host.getRecent()));
    const path = `${(await host.info()).userData}/bytes`;
    const bytes = new Uint8Array(20 << 20);
    const written = await time(() => host.writeFile(path, bytes));
    return { call: times.sort((a, b) => a - b)[100], written, read: await time(() => host.readFile(path)) };
  });
  show('a call to the host', calls.call);
  show('writing 20 MB', calls.written);
  show('reading 20 MB', calls.read);
  await stop();
} finally {
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
