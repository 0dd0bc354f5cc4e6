import { createHash } from 'node:crypto';
import { lstatSync, mkdirSync, rmSync, statSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

const isWindows = process.platform === 'win32';

/** Where the running instance listens. A socket's path may have about 100 letters. */
export function meetingPoint(folder: string): string {
  const name = `orvandel-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`;
  if (isWindows) return `\\\\.\\pipe\\${name}`;
  const inFolder = join(folder, 'instance.sock');
  return Buffer.byteLength(inFolder) < 100 ? inFolder : join(ownTemporaryFolder(), `${name}.sock`);
}

/** A folder beside those of others, into which nobody else can put a listener. */
function ownTemporaryFolder(): string {
  const user = process.getuid!();
  const folder = join(tmpdir(), `orvandel-${user}`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const about = lstatSync(folder);
  if (!about.isDirectory() || about.uid !== user || (about.mode & 0o077) !== 0)
    throw new Error(`Others can use ${folder}. Delete it, and start Orvandel again.`);
  return folder;
}

/** Milliseconds that the running instance may take to answer. */
const PATIENCE = 10_000;
/** Milliseconds that it may take to end, with all that it has to save. */
const LONGEST_END = 30_000;
const NO_ANSWER = 'Orvandel is running already, but does not answer. End it and start it again.';
const TAKEN = 'taken';
/** Letters that a list of files may have. */
const LONGEST_LIST = 1 << 20;

type Answer = 'taken' | 'leaving' | 'nobody there';

/**
 * Gives the files to the running instance. What is said ends with a line end, and the other side closes: on Windows
 * nobody can close his half of a conversation and still hear an answer.
 */
function handOver(path: string, files: string[]): Promise<Answer> {
  return new Promise((done, fail) => {
    const socket = connect(path);
    let connected = false;
    let answer = '';
    socket.setEncoding('utf8').on('data', part => {
      answer += part;
    });
    socket.setTimeout(PATIENCE, () => {
      fail(new Error(NO_ANSWER));
      socket.destroy();
    });
    socket.on('connect', () => {
      connected = true;
      socket.write(`${JSON.stringify(files)}\n`);
    });
    socket.on('error', () => {});
    socket.on('close', () => done(answer === TAKEN ? 'taken' : connected ? 'leaving' : 'nobody there'));
  });
}

function listen(path: string, onStart: (files: string[]) => boolean): Promise<boolean> {
  return new Promise((done, fail) => {
    const server = createServer(socket => {
      let text = '';
      socket.setEncoding('utf8');
      socket.on('data', part => {
        text += part;
        if (text.length > LONGEST_LIST) return socket.destroy();
        if (!text.endsWith('\n')) return;
        let taken = false;
        try {
          taken = onStart(JSON.parse(text).map(String));
        } catch {
          // Not one of ours.
        }
        socket.end(taken ? TAKEN : '');
      });
      socket.on('error', () => {});
    });
    server.on('error', (error: NodeJS.ErrnoException) => (error.code === 'EADDRINUSE' ? done(false) : fail(error)));
    server.listen(path, () => done(true));
    server.unref();
  });
}

/** Tells a socket from the next one in its place. */
function markOf(path: string): string | undefined {
  const about = statSync(path, { throwIfNoEntry: false });
  return about && `${about.ino} ${about.mtimeMs}`;
}

/** Later starts needn't find out that nobody listens any more. */
function leavePlaceFree(path: string): void {
  const mine = markOf(path);
  process.once('exit', () => {
    if (mine !== undefined && markOf(path) === mine) rmSync(path, { force: true });
  });
}

/**
 * Makes this process the one instance that uses the settings folder, told of every later start and its files. False
 * when there is one already: it has the files now. `onStart` gives false once this process is about to end: the later
 * start then waits for that and goes on by itself. Files of starts that come before this is settled join `files`.
 */
export async function becomeOnlyInstance(
  folder: string,
  files: string[],
  onStart: (files: string[]) => boolean,
): Promise<boolean> {
  mkdirSync(folder, { recursive: true });
  const path = meetingPoint(folder);
  for (const patience = performance.now() + LONGEST_END; ; await pause(50)) {
    // Where Windows is only played, as by Wine, several can listen in one place.
    if (isWindows && (await handOver(path, files)) === 'taken') return false;
    if (await listen(path, onStart)) {
      if (!isWindows) leavePlaceFree(path);
      return true;
    }
    const found = markOf(path);
    const answer = await handOver(path, files);
    if (answer === 'taken') return false;
    // Windows leaves nothing behind: there somebody has gone just now, or may not be talked to.
    if (answer === 'leaving' || isWindows) {
      if (performance.now() > patience) throw new Error(NO_ANSWER);
      continue;
    }
    // Left behind by an instance that was killed, unless another start has taken its place meanwhile.
    if (markOf(path) !== found) continue;
    rmSync(path, { force: true });
    let isSettled = false;
    const early = (more: string[]) => (isSettled ? onStart(more) : files.push(...more) >= 0);
    if (!(await listen(path, early))) continue;
    // Of two starts that both did this, the later one wins.
    const mine = markOf(path);
    await pause(100);
    if (markOf(path) !== mine) continue;
    isSettled = true;
    leavePlaceFree(path);
    return true;
  }
}
