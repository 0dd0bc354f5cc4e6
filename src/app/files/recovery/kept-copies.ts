import type { RecoverEntry } from '../../../../host/bridge.ts';
import { bridge } from '../../lib/bridge.ts';
import { confirmAgain, confirmDiscard } from '../commands/confirm-discard.ts';
import { showFailure } from '../commands/failure.ts';
import { showDrawing } from '../commands/show-drawing.ts';
import { loadOrvandel } from '../package/native-package.ts';
import { findPhotos } from '../package/photos.ts';
import { clearCopy, keepOrigin, ownCopies } from './copies.ts';
import { copiesInUse } from './copies-in-use.ts';
import { offerRecovery } from './damaged-drawing.ts';
import { recoveredName } from './recovered-name.ts';

/** The copies of unsaved drawings that can be opened, without those of drawings that any window shows. */
export async function recoverList(): Promise<RecoverEntry[]> {
  return (await bridge?.recoverList([...ownCopies(), ...(await copiesInUse())]).catch(() => [])) ?? [];
}

/**
 * Opens such a copy as an unsaved drawing; asks about unsaved changes and reports its own failures. The copy stays until
 * the drawing is saved or closed. Gives whether it was opened.
 */
export async function openRecovered(entry: Pick<RecoverEntry, 'id' | 'name' | 'path'>): Promise<boolean> {
  if (!bridge || !(await confirmDiscard())) return false;
  const askAgain = confirmAgain();
  let bytes: Uint8Array | undefined;
  try {
    if ((await copiesInUse()).includes(entry.id)) throw new Error('It is open in another window.');
    bytes = await bridge.readFile(entry.path);
    const { doc } = loadOrvandel(bytes);
    findPhotos(entry.path, doc, bytes);
    if (!(await askAgain())) return false;
    showDrawing(doc, { name: recoveredName(entry.name), dirty: true, foreign: true });
  } catch (error) {
    if (!bytes || !(await offerRecovery(bytes, entry.path, error, entry.name)))
      await showFailure(`Orvandel couldn't open ${entry.name}.`, error);
    return false;
  }
  keepOrigin(entry.id);
  return true;
}

/** Removes such a copy for good, when the user means it; gives whether it is gone. */
export async function removeKept({ id, name }: Pick<RecoverEntry, 'id' | 'name'>): Promise<boolean> {
  const answer = await bridge?.message({
    type: 'warning',
    message: `Remove the copy of ${name}?`,
    detail: "Changes that weren't saved are lost with it.",
    buttons: ['Remove', 'Cancel'],
    defaultId: 1,
    cancelId: 1,
  });
  if (answer !== 0) return false;
  await clearCopy(id);
  return true;
}
