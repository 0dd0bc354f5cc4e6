/*
 * Checks where a browser may keep its data: a hidden folder moves into the snap's own one when the
 * program is a snap or a script that starts one.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { browserFolder } from './browser-folder.ts';

const folder = mkdtempSync(join(tmpdir(), 'orvandel-snap-'));
const script = join(folder, 'chromium-browser');
// The script's path names no snap, so the name has to be found in this text.
writeFileSync(script, '#!/bin/sh\nexec /snap/bin/chromium "$@"\n');
afterAll(() => rmSync(folder, { recursive: true }));

const HIDDEN = '/home/anna/.config/Orvandel';
const ALLOWED = '/home/anna/snap/chromium/common/home/anna/.config/Orvandel';

test.skipIf(process.platform === 'win32').each([
  ['/snap/bin/chromium', HIDDEN, ALLOWED],
  [script, HIDDEN, ALLOWED],
  [script, '/home/anna/Orvandel', '/home/anna/Orvandel'],
  ['/usr/bin/google-chrome', HIDDEN, HIDDEN],
])('%s keeps its things where it may write', (program, wanted, given) => {
  expect(browserFolder(program, wanted, '/home/anna')).toBe(given);
});
