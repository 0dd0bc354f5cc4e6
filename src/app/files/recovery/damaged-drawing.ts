import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { base, extOf } from '../../lib/file-name.ts';
import { reasonOf } from '../../lib/reason.ts';
import { readZip, TooLarge, textOfBytes } from '../../lib/zip.ts';
import { showFailure } from '../commands/failure.ts';
import { showDrawing } from '../commands/show-drawing.ts';
import { fileToRead } from '../file-to-read.ts';
import { isDrawing } from '../native-reader.ts';
import { DOCUMENT } from '../package/native-package.ts';
import { readDrawing, UnknownFile } from '../readers.ts';
import { recoveredName } from './recovered-name.ts';
import { type Salvage, salvageZip } from './salvage.ts';

const PACKAGES = new Set(['orvandel', 'vsdx', 'vsdm', 'vstx', 'vstm']);

/** Whether nothing is missing in a package, so that a rebuilt one would fail for the same reason. */
function isWhole(bytes: Uint8Array): boolean {
  try {
    const text = readZip(bytes)[DOCUMENT];
    if (text) JSON.parse(textOfBytes(text));
    return true;
  } catch {
    return false;
  }
}

/**
 * Offers to open what can still be read of a file that failed to open, as a new drawing; the file stays as it is. Gives
 * whether the user was asked: if not, the failure is still to be told.
 */
export async function offerRecovery(
  bytes: Uint8Array,
  path: string,
  failure: unknown,
  name = base(path),
): Promise<boolean> {
  if (!bridge || failure instanceof TooLarge || isWhole(bytes)) return false;
  const salvage = salvageZip(bytes);
  if (!salvage || !(PACKAGES.has(extOf(path)) || isDrawing(fileToRead(salvage.bytes, path)))) return false;
  const answer = await bridge.message({
    type: 'warning',
    message: `${name} is damaged.`,
    detail: `Orvandel couldn't open it as it is${failure instanceof UnknownFile ? '' : ` (${reasonOf(failure)})`}. It can try to recover the parts that can still be read; anything missing will be left out. The original file isn't changed.`,
    buttons: ['Recover', 'Cancel'],
    defaultId: 0,
    cancelId: 1,
  });
  if (answer !== 0) return true;
  try {
    const { doc, format, incomplete } = await readDrawing(salvage.bytes, path);
    const isPartial = incomplete || salvage.altered.includes(DOCUMENT);
    if (isPartial && doc.pages.every(({ root }) => root.length === 0)) throw new Error('No shape is left.');
    showDrawing(doc, { name: recoveredName(name), format, dirty: true, foreign: true });
    const lost = Object.values(doc.assets).filter(({ data }) => !data).length;
    store.showToast(`Recovered the drawing${outcome(salvage, lost)}. Save it under a new name.`);
  } catch (error) {
    const help =
      'Too much of the file is damaged. If you have a backup copy or an AutoRecover version, open that instead.';
    await showFailure(`Orvandel couldn't recover ${name}.`, error, help);
  }
  return true;
}

/** What the user should know of the recovered drawing; `lost` pictures had no file in the package. */
function outcome({ skipped, altered }: Salvage, lost: number): string {
  const count = Math.max(skipped, lost);
  const left = count ? `; ${count} damaged part${count === 1 ? ' was' : 's were'} left out` : '';
  return altered.length ? `${left}; parts of it may be missing or wrong` : left;
}
