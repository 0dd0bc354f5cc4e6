import { readFileSync, statSync } from 'node:fs';
import { join, relative } from 'node:path';

/** More bytes than a script has that only starts another program. */
const LONGEST_SCRIPT = 20_000;

/** The snap that a browser belongs to, if it does: its program may be a script that starts the one of the snap. */
function snapOf(program: string): string | undefined {
  const inText = (text: string) => /\/snap\/bin\/([\w-]+)/.exec(text)?.[1];
  try {
    return (
      inText(program) ?? (statSync(program).size < LONGEST_SCRIPT ? inText(readFileSync(program, 'utf8')) : undefined)
    );
  } catch {
    return undefined;
  }
}

/**
 * Where a browser may keep what belongs to `folder`: there, but for a snap, which can't write into hidden folders nor
 * outside of the user's home.
 */
export function browserFolder(program: string, folder: string, home: string): string {
  const snap = relative(home, folder).startsWith('.') ? snapOf(program) : undefined;
  return snap ? join(home, 'snap', snap, 'common', folder) : folder;
}
