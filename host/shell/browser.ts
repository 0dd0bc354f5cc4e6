import { spawn } from 'node:child_process';
import { closeSync, openSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { type BrowserEvent, type Connection, connect } from './connection.ts';
import { setPreferences } from './preferences.ts';

const QUIET = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--disable-default-apps',
  '--password-store=basic',
  // Some services of the browser ask their maker at every start all the same. Nobody is to hear of them, by no way: the
  // host answers what pages ask for, and reads the web for them.
  '--host-resolver-rules=MAP * ~NOTFOUND',
  '--no-proxy-server',
];

/** Root has no sandbox to put pages into; the second flag hides the browser's warning about that. */
export const ROOT_FLAGS = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];

export interface Browser extends Connection {
  /** Name and version. */
  engine: string;
  /** Settles when the process has ended and its folder is free. */
  exited: Promise<void>;
  /** Closes it, by force when it takes too long. */
  quit(): Promise<void>;
}

/** Milliseconds that an earlier browser, which is on its way out, may still hold the folder. */
const HAND_OVER = 20_000;
/** How a browser ends at once that finds its folder in use: content, or with a code for that where it shows nothing. */
const IN_USE = [0, 21];

/**
 * Starts an installed browser that listens to this process alone; it ends when this process does.
 * `folder` holds everything it keeps.
 */
export async function startBrowser(
  path: string,
  folder: string,
  flags: string[],
  onEvent: (event: BrowserEvent) => void,
): Promise<Browser> {
  for (const patience = performance.now() + HAND_OVER; ; await pause(250)) {
    const browser = launch(path, folder, flags, onEvent);
    try {
      const { product } = await browser.send<{ product: string }>('Browser.getVersion');
      return { ...browser, engine: product };
    } catch (error) {
      await browser.exited;
      const { exitCode, signalCode } = browser.process;
      // On a busy machine it is ended by force before it has ended by itself.
      const isInUse = IN_USE.includes(exitCode ?? -1) || signalCode === 'SIGKILL';
      if (isInUse && performance.now() < patience) continue;
      if (browser.process.pid === undefined)
        throw new Error(
          `Orvandel needs Chromium, Chrome or Edge, and "${path}" can't be started. Install one of them.`,
        );
      throw new Error(`The browser could not be started: ${(error as Error).message}\n${lastLines(folder)}`.trim());
    }
  }
}

/** Milliseconds between the end of the conversation and that of the browser, when it ends in good order. */
const LAST_MOMENTS = 3000;

const logOf = (folder: string) => join(folder, 'browser.log');

function lastLines(folder: string): string {
  try {
    return readFileSync(logOf(folder), 'utf8').split('\n').slice(-12).join('\n').trim();
  } catch {
    return '';
  }
}

function launch(path: string, folder: string, flags: string[], onEvent: (event: BrowserEvent) => void) {
  setPreferences(folder);
  const log = openSync(logOf(folder), 'w');
  const child = spawn(
    path,
    ['--remote-debugging-pipe', `--user-data-dir=${folder}`, ...QUIET, ...ROOT_FLAGS, ...flags],
    // A process group of its own: Ctrl+C in the terminal is for the host, which ends the browser in good order.
    { stdio: ['ignore', log, log, 'pipe', 'pipe'], detached: process.platform !== 'win32', windowsHide: true },
  );
  closeSync(log);
  const connection = connect(child.stdio[3] as Writable, child.stdio[4] as unknown as Readable, onEvent);
  // A browser that no longer talks to this process can do nothing for its windows.
  child.stdio[4]?.once('close', () => setTimeout(() => child.kill('SIGKILL'), LAST_MOMENTS).unref());
  const exited = new Promise<void>(done => {
    const ended = (reason: string) => {
      connection.end(reason);
      done();
    };
    child.once('error', error => ended(error.message));
    child.once('exit', () => ended('The browser has closed.'));
  });
  const quit = async () => {
    const late = setTimeout(() => child.kill('SIGKILL'), 5000);
    await connection.send('Browser.close').catch(() => {});
    await exited;
    clearTimeout(late);
  };
  return { ...connection, process: child, exited, quit };
}
