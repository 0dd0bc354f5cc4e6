/*
 * Runs the editor once so that a browser has it installed, keeps the resulting profile in a cache
 * folder, and copies that to where the caller wants it. The kept folder's name is a hash, so a
 * changed browser or shell source gets a profile of its own.
 */
import type { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { removeFolder } from './remove-folder.ts';

const ROOT = join(import.meta.dirname, '..', '..');
/**
 * Tested against the base name at each depth; a folder that matches is left out with all it
 * contains.
 */
const PASSING = /^(Singleton.*|DevToolsActivePort|.*Cache|Safe Browsing|component_crx_cache|browser\.log)$/;

function copyProfile(from: string, to: string): void {
  cpSync(from, to, { recursive: true, filter: path => !PASSING.test(basename(path)) });
}

/**
 * Puts a browser profile in place in which the editor is installed already; that takes seconds, so it is done once for
 * each browser and kept.
 */
export async function prepareProfile(
  to: string,
  start: (folder: string) => { process: ReturnType<typeof spawn>; ended: Promise<unknown> },
): Promise<void> {
  const browser = process.env.ORVANDEL_BROWSER || '/usr/bin/chromium';
  const about = statSync(browser);
  const shell = ['shell.ts', 'browser.ts'].map(name => readFileSync(join(ROOT, 'host', 'shell', name), 'utf8')).join();
  const key = createHash('sha256').update(`${browser} ${about.size} ${about.mtimeMs}`).update(shell).digest('hex');
  const kept = join(ROOT, 'node_modules', '.cache', 'orvandel', `profile-${key.slice(0, 12)}`);
  if (!existsSync(kept)) {
    mkdirSync(dirname(kept), { recursive: true });
    // Made beside the kept folder, so that the rename stays within one file system and other tests
    // see the complete profile or none.
    const folder = mkdtempSync(`${kept}-`);
    const { process: host, ended } = start(folder);
    while (!existsSync(join(folder, 'settings.json')) && host.exitCode === null) await pause(50);
    host.kill();
    await ended;
    copyProfile(join(folder, 'Browser'), join(folder, 'Kept'));
    try {
      renameSync(join(folder, 'Kept'), kept);
    } catch (error) {
      // Another test may have been quicker.
      if (!existsSync(kept)) throw error;
    }
    await removeFolder(folder);
  }
  copyProfile(kept, to);
}
