import { type ChildProcess, spawn } from 'node:child_process';
import { closeSync, mkdirSync, openSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { type BrowserEvent, type Connection, connect } from './connection.ts';

const QUIET = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--disable-default-apps',
  '--password-store=basic',
];

export interface Browser extends Connection {
  process: ChildProcess;
  /** Settles when the process has ended and its folder is free. */
  exited: Promise<void>;
  /** The last lines that it wrote about its troubles. */
  log(): string;
}

/**
 * Starts an installed browser that listens to this process alone; it ends when this process does.
 * `folder` holds everything it keeps.
 */
export function startBrowser(
  path: string,
  folder: string,
  flags: string[],
  onEvent: (event: BrowserEvent) => void,
): Browser {
  mkdirSync(folder, { recursive: true });
  const logFile = join(folder, 'browser.log');
  const log = openSync(logFile, 'w');
  // Root has no sandbox to put pages into; the second flag hides the browser's warning about that.
  const asRoot = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
  const child = spawn(
    path,
    ['--remote-debugging-pipe', `--user-data-dir=${folder}`, ...QUIET, ...asRoot, ...flags],
    // A process group of its own: Ctrl+C in the terminal is for the host, which ends the browser in good order.
    { stdio: ['ignore', log, log, 'pipe', 'pipe'], detached: process.platform !== 'win32', windowsHide: true },
  );
  closeSync(log);
  const connection = connect(child.stdio[3] as Writable, child.stdio[4] as unknown as Readable, onEvent);
  const exited = new Promise<void>(done => {
    child.once('error', error => {
      connection.end(error.message);
      done();
    });
    child.once('exit', () => {
      connection.end('The browser has closed.');
      done();
    });
  });
  return {
    ...connection,
    process: child,
    exited,
    log: () => {
      try {
        return readFileSync(logFile, 'utf8').split('\n').slice(-12).join('\n').trim();
      } catch {
        return '';
      }
    },
  };
}
