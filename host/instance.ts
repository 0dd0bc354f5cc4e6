import { createHash } from 'node:crypto';
import { mkdirSync, rmSync, statSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

/** Where the running instance listens. A socket's path may have about 100 letters. */
function meetingPoint(folder: string): string {
  const name = `orvandel-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const inFolder = join(folder, 'instance.sock');
  return Buffer.byteLength(inFolder) < 100 ? inFolder : join(tmpdir(), `${name}.sock`);
}

/** Gives the files to the running instance; false when there is none. */
function handOver(path: string, files: string[]): Promise<boolean> {
  return new Promise(done => {
    const socket = connect(path);
    socket.on('connect', () => socket.end(JSON.stringify(files)));
    socket.on('error', () => done(false));
    socket.on('close', failed => done(!failed));
    socket.resume();
  });
}

function listen(path: string, onStart: (files: string[]) => void): Promise<boolean> {
  return new Promise((done, fail) => {
    const server = createServer({ allowHalfOpen: true }, socket => {
      let text = '';
      socket.setEncoding('utf8');
      socket.on('data', part => {
        text += part;
      });
      socket.on('error', () => {});
      socket.on('end', () => {
        socket.end();
        try {
          onStart(JSON.parse(text).map(String));
        } catch {
          // Not one of ours.
        }
      });
    });
    server.on('error', (error: NodeJS.ErrnoException) => (error.code === 'EADDRINUSE' ? done(false) : fail(error)));
    server.listen(path, () => done(true));
    server.unref();
  });
}

/**
 * Makes this process the one instance that uses the settings folder, told of every later start and its files. False
 * when there is one already: it has the files now.
 */
export async function becomeOnlyInstance(
  folder: string,
  files: string[],
  onStart: (files: string[]) => void,
): Promise<boolean> {
  mkdirSync(folder, { recursive: true });
  const path = meetingPoint(folder);
  for (;;) {
    if (await listen(path, onStart)) return true;
    if (await handOver(path, files)) return false;
    // Left behind by an instance that was killed. Of two starts that both find it, the later one here wins.
    rmSync(path, { force: true });
    if (!(await listen(path, onStart))) continue;
    const mine = statSync(path).ino;
    await pause(100);
    if (statSync(path, { throwIfNoEntry: false })?.ino === mine) return true;
  }
}
