import { readFileSync, rmSync } from 'node:fs';
import { write } from './disk.ts';
import type { Disk } from './disk-process.ts';

/** Notes which files are open, for a start after an end that nobody asked for. */
export interface OpenAtEnd {
  /** What was open when the program last ended so. */
  readonly before: readonly string[];
  note(files: readonly string[]): void;
}

/** `isMissed` tells at the end whether something unsaved was kept beside its file, or not at all: the next start then says so. */
export function openAtEnd(disk: Disk, record: string, isMissed = (): boolean => false): OpenAtEnd {
  const before = readBefore(record);
  rmSync(record, { force: true });
  let noted = '[]';
  return {
    before,
    note(files) {
      const now = JSON.stringify(files);
      if (now === noted) return;
      // Only an end that was meant comes to this.
      if (noted === '[]') process.once('exit', code => code === 0 && !isMissed() && rmSync(record, { force: true }));
      noted = now;
      write(disk, record, now).catch(console.error);
    },
  };
}

function readBefore(record: string): string[] {
  try {
    const files: unknown = JSON.parse(readFileSync(record, 'utf8'));
    return Array.isArray(files) ? files.filter(file => typeof file === 'string') : [];
  } catch {
    return [];
  }
}
