/*
 * Has several starts meet over one settings folder, and sees which stays and which hands over its
 * files. The one that stays gets true and hears the files of later ones through its callback; a
 * later one gets false. Each test has a fresh temporary folder, removed afterwards, so none meets
 * the socket of another.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, existsSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { becomeOnlyInstance, meetingPoint } from './instance.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orvandel-instance-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test('a second start hands over its files and gives way', async () => {
  const heard: string[][] = [];
  // What push gives is the new length, so this callback always says that the files were taken.
  const start = (...files: string[]) => becomeOnlyInstance(folder, files, more => heard.push(more) > 0);
  expect(await start('/first')).toBe(true);
  expect(await start('/a b/ü.vsdx', '/c.svg')).toBe(false);
  expect(await start()).toBe(false);
  await expect.poll(() => heard).toEqual([['/a b/ü.vsdx', '/c.svg'], []]);
});

test('a later start is answered while it listens, since some systems have no half-closed conversations', async () => {
  const heard: string[][] = [];
  await becomeOnlyInstance(folder, [], more => heard.push(more) > 0);
  const socket = connect(meetingPoint(folder));
  // The line comes in two halves and the socket isn't ended, so only the line break can say that
  // the message is whole.
  socket.write('["/plan');
  await pause(50);
  socket.write('.vsdx"]\n');
  const [answer] = await once(socket.setEncoding('utf8'), 'data');
  expect([answer, heard]).toEqual(['taken', [['/plan.vsdx']]]);
});

test('who writes without an end is not listened to for long', async () => {
  await becomeOnlyInstance(folder, [], () => true);
  const socket = connect(meetingPoint(folder));
  socket.on('error', () => {});
  const closed = new Promise(done => socket.once('close', done));
  // Each write that succeeds starts the next, until the other side closes and one fails.
  const write = () => socket.write('x'.repeat(1 << 16), error => error ?? write());
  write();
  await closed;
  expect(await becomeOnlyInstance(folder, [], () => true)).toBe(false);
});

test.skipIf(process.platform === 'win32')(
  "where the settings lie deep, later starts meet in a folder that is the user's alone",
  async () => {
    vi.stubEnv('TMPDIR', folder);
    // These 96 characters on top of the temporary folder are more than the path of a Unix socket
    // can hold.
    const deep = join(folder, 'settings'.repeat(12));
    expect(await becomeOnlyInstance(deep, [], () => true)).toBe(true);
    expect(await becomeOnlyInstance(deep, [], () => true)).toBe(false);
    const place = dirname(meetingPoint(deep));
    expect(statSync(place).mode & 0o777).toBe(0o700);
    // A folder open to everybody is refused, and the error names it.
    chmodSync(place, 0o777);
    expect(() => meetingPoint(deep)).toThrow(place);
    vi.unstubAllEnvs();
  },
);

test.skipIf(process.platform === 'win32')('a start while the running one ends goes on by itself', async () => {
  const path = join(folder, 'instance.sock');
  // Refuses what it is given, and is gone a little later.
  const leaving = spawn(process.execPath, [
    '-e',
    `require('net').createServer(socket => {
      socket.on('data', () => socket.end());
      setTimeout(process.exit, 300);
    }).listen(${JSON.stringify(path)})`,
  ]);
  // Listened for before the start, since the process may be gone by the time that returns.
  const ended = new Promise(done => leaving.once('exit', done));
  await expect.poll(() => existsSync(path)).toBe(true);
  expect(await becomeOnlyInstance(folder, ['/plan'], () => true)).toBe(true);
  await ended;
});

test.skipIf(process.platform === 'win32')('of several starts after a crash one opens the files of all', async () => {
  const path = join(folder, 'instance.sock');
  const killed = spawn(process.execPath, ['-e', `require('net').createServer().listen(${JSON.stringify(path)})`]);
  await expect.poll(() => existsSync(path)).toBe(true);
  // Killed this way it can't remove its socket, so the file stays with nobody listening.
  killed.kill('SIGKILL');
  await new Promise(done => killed.once('exit', done));
  const heard: string[] = [];
  const start = async (file: string) => {
    const files = [file];
    return (await becomeOnlyInstance(folder, files, more => heard.push(...more) > 0)) ? [files] : [];
  };
  const results = await Promise.all(['1', '2', '3', '4'].map(start));
  // A start that stays gives its list inside another, the rest give an empty one, so flattening
  // once leaves one entry for each that stayed.
  expect(results.flat()).toHaveLength(1);
  // Which start stays, and in what order the others hand over, is open, hence the sorting.
  expect([...results.flat(2), ...heard].sort()).toEqual(['1', '2', '3', '4']);
});
