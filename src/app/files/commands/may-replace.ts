import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { base } from '../../lib/file-name.ts';
import { GivenUp } from '../../lib/late-disk.ts';
import { reasonOf } from '../../lib/reason.ts';
import { windowWith } from '../shown-file.ts';

const [SAVE_AS, REPLACE, CANCEL] = [0, 1, 2];

/** Asks whether a file may be replaced. Throws `GivenUp` when the user saves in another place instead. */
async function ask(message: string, detail: string, replace = 'Replace'): Promise<boolean> {
  const buttons = ['Save As...', replace, 'Cancel'];
  const answer = await bridge?.message({
    type: 'warning',
    message,
    detail,
    buttons,
    defaultId: SAVE_AS,
    cancelId: CANCEL,
  });
  if (answer === SAVE_AS) throw new GivenUp();
  return answer === REPLACE;
}

/** Somebody else has written the drawing's file. */
export const mayReplaceChanged = (): Promise<boolean> =>
  ask(
    `${store.fileName} was changed by another program or window since you opened it.`,
    'Save your drawing under another name to keep both. If you replace the file, those changes are lost.',
  );

/** Whether a file is kept before it is replaced, or the user does without that. */
export async function keepsOld(backup: Promise<void>, path: string): Promise<boolean> {
  try {
    await backup;
    return true;
  } catch (error) {
    if (error instanceof GivenUp) throw error;
    const loss = 'If you replace the file without one, what it holds now is lost.';
    return ask(`Orvandel can't keep a backup of ${base(path)}.`, `${reasonOf(error)} ${loss}`, 'Replace Anyway');
  }
}

/** Whether the drawing may take the file that another window shows, if one does. */
export async function mayTakeFile(path: string): Promise<boolean> {
  if ((await windowWith(path)) === null) return true;
  return ask(
    `${base(path)} is open in another window.`,
    "If you replace the file, the drawing in that window isn't saved any more.",
  );
}
