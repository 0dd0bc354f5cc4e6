/*
 * Lists printers and prints PDF files through the commands `lpstat` and `lp`. Both run with
 * `LC_ALL=C`, because their answers are matched by English words. A command that is missing or
 * fails rejects neither promise: the list then holds what could be read, perhaps nothing, and
 * printing gives `ok: false` with a reason.
 */
import { spawn } from 'node:child_process';
import type { PrinterInfo, PrintJobOptions, PrintResult } from '../bridge.ts';
import { run } from './run.ts';

const ENGLISH = { LC_ALL: 'C' };

/** The printers of the system; null on Windows, where no program takes a file to a printer. */
export async function listPrinters(system: NodeJS.Platform = process.platform): Promise<PrinterInfo[] | null> {
  if (system === 'win32') return null;
  const ask = async (...args: string[]) => (await run('lpstat', args, { env: ENGLISH, timeout: 10_000 })).output;
  const [names, chosen, details] = await Promise.all([ask('-e'), ask('-d'), ask('-l', '-p')]);
  const main = /destination: (\S+)/.exec(chosen)?.[1];
  const described = new Map<string, string>();
  // The printer of the last heading seen; the indented lines after it belong to it. An empty
  // `Description:` doesn't match, so that printer is shown by its plain name.
  let name = '';
  for (const line of details.split('\n')) {
    name = /^printer (\S+)/.exec(line)?.[1] ?? name;
    const text = /^\s+Description: (.+)/.exec(line)?.[1];
    if (text) described.set(name, text);
  }
  return names
    .split('\n')
    .filter(Boolean)
    .map(one => ({ name: one, displayName: described.get(one) ?? one, isDefault: one === main }));
}

/** What the printing service calls papers that it doesn't know by their usual names. */
const MEDIA = new Map([
  ['Ledger', 'na_ledger_11x17in'],
  ['Tabloid', 'na_ledger_11x17in'],
  ['Executive', 'na_executive_7.25x10.5in'],
  ['Statement', 'na_invoice_5.5x8.5in'],
  ['ANSI C', 'na_c_17x22in'],
  ['ANSI D', 'na_d_22x34in'],
  ['ANSI E', 'na_e_34x44in'],
  ['Arch A', 'na_arch-a_9x12in'],
  ['Arch B', 'na_arch-b_12x18in'],
  ['Arch C', 'na_arch-c_18x24in'],
  ['Arch D', 'na_arch-d_24x36in'],
  ['Arch E', 'na_arch-e_36x48in'],
  ['B5', 'iso_b5_176x250mm'],
  ['B4', 'iso_b4_250x353mm'],
]);

/**
 * Copies become a whole number of at least 1: 2.7 gives 2, while 0 and NaN give 1. After `--`
 * nothing counts as an option, and the last `-` makes `lp` read its standard input.
 */
function lpArgs({ printer, copies = 1, title, color, pageSize }: PrintJobOptions): string[] {
  return [
    ...(printer ? ['-d', printer] : []),
    '-n',
    String(Math.max(1, Math.floor(copies) || 1)),
    ...(title ? ['-t', title] : []),
    ...(pageSize ? ['-o', `media=${MEDIA.get(pageSize) ?? pageSize}`] : []),
    ...(color === false ? ['-o', 'print-color-mode=monochrome', '-o', 'ColorModel=Gray'] : []),
    '--',
    '-',
  ];
}

/** Hands a PDF file to a printer. */
export function printPdf(pdf: Uint8Array, options: PrintJobOptions): Promise<PrintResult> {
  return new Promise(done => {
    const lp = spawn('lp', lpArgs(options), { stdio: ['pipe', 'ignore', 'pipe'], env: { ...process.env, ...ENGLISH } });
    let err = '';
    lp.stderr.setEncoding('utf8').on('data', part => {
      err += part;
    });
    // Whichever of `error` and `close` comes first decides the result; a later `done` changes
    // nothing.
    lp.on('error', () => done({ ok: false, err: 'This system has no printing service.' }));
    lp.on('close', code =>
      done(
        code === 0 ? { ok: true, err: '' } : { ok: false, err: err.replace(/^lp: /, '').trim() || 'Printing failed.' },
      ),
    );
    // `lp` may end before it has read everything. Without a listener the broken pipe would be
    // thrown as an uncaught error; the result comes from `close` anyway.
    lp.stdin.on('error', () => {});
    lp.stdin.end(pdf);
  });
}
