/*
 * Prints a tiny page through a real browser three times, around one call of `quit`, and checks
 * only the first four bytes of each result.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { pdfMaker } from './pdf.ts';

const folder = mkdtempSync(join(tmpdir(), 'orvandel-pdf-'));
const pdf = pdfMaker(process.env.ORVANDEL_BROWSER || 'chromium', folder, async () => undefined);
afterAll(async () => {
  await pdf.quit();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

test('pages are printed while the browser that printed the one before ends, and after that', async () => {
  const print = async () => (await pdf.make('<p>x', {})).subarray(0, 4).toString();
  expect(await print()).toBe('%PDF');
  // Not awaited: `quit` forgets the helper before its first wait, so the next `make` has to start
  // another.
  const ended = pdf.quit();
  expect(await print()).toBe('%PDF');
  await ended;
  expect(await print()).toBe('%PDF');
});
