import { base, extOf } from '../../lib/file-name.ts';
import { keepChoice, readChoice } from '../../lib/local-choices.ts';
import { DATA_FILES } from '../../lib/tables/pick-data-file.ts';
import { textsOf } from '../../lib/untrusted.ts';
import { ask } from '../../ui/message.ts';
import { isElsewhere, warningOf } from '../../ui/other-computers.ts';

const KEY = 'orvandel.dataSources';
const MOST = 500;

/** Keeps in mind that the user chose this file on this computer. */
export function noteSource(path: string): void {
  keepChoice(KEY, [path, ...textsOf(readChoice(KEY)).filter(other => other !== path)].slice(0, MOST));
}

/**
 * Whether the user ever chose this file on this computer. Drawings from elsewhere can name any file or server: only these
 * are read without being asked for.
 */
export const isKnownSource = (path: string): boolean => textsOf(readChoice(KEY)).includes(path);

/** Whether a file may be read because a drawing names it, when the user refreshes its data. */
export const isTableFile = (path: string): boolean =>
  DATA_FILES[0]!.extensions.includes(extOf(path)) || isKnownSource(path);

/** Lets the user decide whether a file is looked for on another computer, unless it was chosen here once. */
export async function mayLookFor(path: string): Promise<boolean> {
  if (!isElsewhere(path) || isKnownSource(path)) return true;
  if ((await ask(`Read ${base(path)}?`, warningOf(path), ['Read', 'Cancel'])) !== 0) return false;
  noteSource(path);
  return true;
}
