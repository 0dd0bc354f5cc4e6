/*
 * Passes more than a hundred megabytes between page and host, as bytes in both directions and as
 * text for a PDF, and checks that the content, the order of two writes to one path and the
 * connection survive.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { test as base } from './fixture.ts';

const test = base.extend({ options: { html: '<!doctype html><title>Page</title>' } });

test('more than the browser takes in one message crosses in pieces, and the window keeps its host', async ({
  editor: { page, folder },
}) => {
  const path = join(folder, 'large');
  const same = await page.evaluate(async path => {
    const host = globalThis.orvandel!;
    const bytes = new Uint8Array(110_000_000);
    // A byte keeps the value modulo 256, so the marks start again from 0 at offset 256,000.
    for (let i = 0; i < bytes.length; i += 1000) bytes[i] = i / 1000;
    // The second write is much smaller, and still the last.
    host.writeFile(`${path} and small`, bytes);
    await host.writeFile(`${path} and small`, 'small');
    await host.writeFile(path, bytes);
    const read = await host.readFile(path);
    // Each ä takes two bytes in UTF-8, which makes about 120 MB.
    const pdf = await host.printToPDF(`<p>x<!--${'ä'.repeat(60_000_000)}-->`);
    return [read.length === bytes.length && read.every((byte, i) => byte === bytes[i]), pdf.length > 500];
  }, path);
  expect(same).toEqual([true, true]);
  expect(readFileSync(`${path} and small`, 'utf8')).toBe('small');
  expect(await page.evaluate(path => globalThis.orvandel!.exists(path), path)).toBe(true);
});
