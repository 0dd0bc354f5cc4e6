/*
 * Puts shell scripts named `lp` and `lpstat` first on the PATH, so that the printing code runs
 * them in place of the system's. `lpstat` answers with fixed lists; `lp` writes its arguments and
 * its input to files beside itself, which the tests read back. PATH belongs to the whole process,
 * so it is set before each test and restored after it.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { listPrinters, printPdf } from './printers.ts';

/** Stands in for the printing service: two printers, of which one is out of order. */
const LPSTAT = `#!/bin/sh
case "$*" in
-e) printf 'office\\nkitchen\\n' ;;
-d) echo 'system default destination: kitchen' ;;
*) printf 'printer office is idle.\\n\\tDescription: Large Printer\\nprinter kitchen is idle.\\n\\tDescription:\\n' ;;
esac`;
/**
 * Reads all of its input before it fails, so that a failure shows as exit code and message and not
 * as a broken pipe.
 */
const LP = `#!/bin/sh
folder=$(dirname "$0")
echo "$@" > "$folder/asked"
cat > "$folder/printed"
case "$*" in *kitchen*) echo 'lp: The printer is out of order.' >&2; exit 1 ;; esac`;

describe.skipIf(process.platform === 'win32')('a printing service', () => {
  const path = process.env.PATH;
  let folder: string;
  beforeEach(() => {
    folder = mkdtempSync(join(tmpdir(), 'orvandel-lp-'));
    for (const [name, script] of Object.entries({ lp: LP, lpstat: LPSTAT })) {
      writeFileSync(join(folder, name), script);
      chmodSync(join(folder, name), 0o755);
    }
    // The old path stays behind the folder: the scripts themselves need `dirname` and `cat`.
    process.env.PATH = `${folder}${delimiter}${path}`;
  });
  afterEach(() => {
    process.env.PATH = path;
    rmSync(folder, { recursive: true, force: true });
  });

  test('lists its printers', async () => {
    expect(await listPrinters()).toEqual([
      { name: 'office', displayName: 'Large Printer', isDefault: false },
      { name: 'kitchen', displayName: 'kitchen', isDefault: true },
    ]);
  });

  test('gets the file and the wishes', async () => {
    const options = { printer: 'office', copies: 2, color: false, pageSize: 'A4' };
    expect(await printPdf(Buffer.from('%PDF'), options)).toEqual({ ok: true, err: '' });
    // `A4` is not in the table of papers and goes through unchanged, unlike `ANSI C` below.
    expect(readFileSync(join(folder, 'asked'), 'utf8').trim()).toBe(
      '-d office -n 2 -o media=A4 -o print-color-mode=monochrome -o ColorModel=Gray -- -',
    );
    expect(readFileSync(join(folder, 'printed'), 'utf8')).toBe('%PDF');
    await printPdf(Buffer.from('%PDF'), { pageSize: 'ANSI C' });
    expect(readFileSync(join(folder, 'asked'), 'utf8')).toContain('-o media=na_c_17x22in ');
  });

  test('gives the reason when it fails, or is not there', async () => {
    const broken = await printPdf(Buffer.from('%PDF'), { printer: 'kitchen' });
    expect(broken).toEqual({ ok: false, err: 'The printer is out of order.' });
    process.env.PATH = '/nowhere';
    expect((await printPdf(Buffer.from('%PDF'), {})).ok).toBe(false);
    // Without `lpstat` the output is empty, and so is the list; for win32 nothing is run at all.
    expect([await listPrinters(), await listPrinters('win32')]).toEqual([[], null]);
  });
});
