import type { FileStat, MadeContent } from '../../../../host/bridge.ts';
import type { FileFormat } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { backUp } from '../../lib/back-up.ts';
import { bridge } from '../../lib/bridge.ts';
import { base, extOf, folderOf, stemOf } from '../../lib/file-name.ts';
import { answered, askMeanwhile, GivenUp, writeAnswered } from '../../lib/late-disk.ts';
import { taskQueue } from '../../lib/task-queue.ts';
import { stencilsAlong } from '../../library/user-stencils/stencils-along.ts';
import { renderThumbnail } from '../../render/picture-file.ts';
import { say } from '../../ui/say.ts';
import {
  type DiskFile,
  diskFile,
  isChangedElsewhere,
  isGone,
  learnFiles,
  lookAt,
  ownFile,
  wroteFile,
} from '../disk-file.ts';
import { sendChanges } from '../mirror/mirror.ts';
import { packAside } from '../package/pack-aside.ts';
import { notePhotos } from '../package/photos.ts';
import { clearCopy } from '../recovery/copies.ts';
import { visioFile } from '../visio/export-vsdx.ts';
import { isOwnVisio } from '../visio/own-file.ts';
import { writesTheme } from '../visio/writes-theme.ts';
import { enterTyped } from './enter-typed.ts';
import { showFailure } from './failure.ts';
import { tellLeftOut } from './left-out.ts';
import { keepsOld, mayReplaceChanged, mayTakeFile } from './may-replace.ts';
import { addRecent } from './recent-files.ts';

const FILTERS = {
  orvandel: { name: 'Orvandel Drawing', extensions: ['orvandel'] },
  vsdx: { name: 'Visio Drawing', extensions: ['vsdx'] },
};

/** Milliseconds after which a drawing is saved without a picture of it. */
const THUMBNAIL_PATIENCE = 1000;

/**
 * One drawing is saved after the other: of two at once to one file the older might win. Where a disk takes its time the
 * next one goes on, and the host keeps the order.
 */
const queue = taskQueue();

/** Saves that haven't ended, though the next one may have begun. */
const going = new Set<Promise<boolean>>();

function inTurn(task: (goOn: () => void) => Promise<boolean>): Promise<boolean> {
  const all = queue(task);
  going.add(all);
  const end = () => going.delete(all);
  all.then(end, end);
  return all;
}

/** Settles when nothing is being saved any more. The user can go on before a slow disk has taken all. */
export async function saved(): Promise<void> {
  await queue(async () => {});
  if (going.size === 0 || !store.dirty) return;
  const answer = await askMeanwhile(Promise.allSettled(going), {
    type: 'info',
    message: `${store.fileName} is still being saved.`,
    detail: 'Its disk takes its time.',
    buttons: ["Don't Wait"],
  });
  if (answer !== undefined) going.clear();
}

/** Milliseconds that a save may take when the program has to end: one that waits for an answer gets none. */
const LAST_PATIENCE = 3000;

/** Settles when what is being saved is on the disk, or doesn't get there soon. */
export async function savedSoon(): Promise<void> {
  const late = new Promise(done => setTimeout(done, LAST_PATIENCE));
  if (going.size > 0) await Promise.race([Promise.allSettled(going), late]);
}

/** Saves the drawing where it came from, or asks where to. Gives whether it was written. */
export const save = (): Promise<boolean> =>
  inTurn(async goOn => {
    const { filePath: path, fileFormat: format } = store;
    if (path === null) return askAndWrite(undefined, goOn);
    return orElsewhere(path, format, goOn, async () => {
      const waiting = { size: ownFile()?.size, instead: 'Save As...', goOn };
      const [isChanged, wasGone] = await answered(path, Promise.all([isChangedElsewhere(), isGone()]), waiting);
      if (isChanged && !(await mayReplaceChanged())) return false;
      // Somebody else may save it while this drawing is being packed, and while the user is asked.
      const mayReplace = async () => {
        const seen = await answered(path, lookAt(path), waiting);
        if (isChanged || !(await answered(path, isChangedElsewhere(), waiting))) return seen;
        return (await mayReplaceChanged()) && answered(path, lookAt(path), waiting);
      };
      const isWritten = await write(path, format, goOn, mayReplace);
      if (isWritten && wasGone)
        store.showToast(`${base(path)} was no longer in its folder. It is saved there again: ${folderOf(path)}`);
      return isWritten;
    });
  });

/** Asks where to save the drawing. Gives whether it was written. */
export const saveAs = (format?: FileFormat): Promise<boolean> => inTurn(goOn => askAndWrite(format, goOn));

/** Saves the drawing under a path. Gives whether it was written. */
export const writeTo = (path: string, format: FileFormat): Promise<boolean> =>
  inTurn(goOn => orElsewhere(path, format, goOn, () => write(path, format, goOn)));

async function askAndWrite(given: FileFormat | undefined, goOn: () => void): Promise<boolean> {
  const format = given ?? (store.fileFormat === 'vsdx' ? 'vsdx' : store.settings.defaultFormat);
  const { orvandel, vsdx } = FILTERS;
  const from = store.filePath ?? ownFile()?.path;
  // A new drawing that began with a file, such as a template, has another name, and no place of its own.
  const hasPlace = from !== undefined && base(from) === store.fileName;
  const path = await bridge?.saveDialog({
    name: `${stemOf(store.fileName)}.${format}`,
    ...(hasPlace && { dir: folderOf(from) }),
    filters: format === 'vsdx' ? [vsdx, orvandel] : [orvandel, vsdx],
  });
  if (!path) return false;
  const chosen = extOf(path) === 'vsdx' ? 'vsdx' : 'orvandel';
  return orElsewhere(path, chosen, goOn, async () => (await mayTakeFile(path)) && write(path, chosen, goOn));
}

/** Saves the drawing; when that fails, or the user wants so instead, in another place. */
async function orElsewhere(
  path: string,
  format: FileFormat,
  goOn: () => void,
  attempt: () => Promise<boolean>,
): Promise<boolean> {
  try {
    return await attempt();
  } catch (error) {
    store.set('status', '');
    const message = `Orvandel couldn't save ${base(path)}.`;
    const isWanted =
      error instanceof GivenUp || (await showFailure(message, error, undefined, ['OK', 'Save As...'])) === 1;
    return isWanted && askAndWrite(format, goOn);
  }
}

/** How many times a drawing has been written, and the last of them that ended. */
let begun = 0;
let newest = 0;

/** `mayReplace` gives what the file is like that may be replaced, if there is one, or false. */
async function write(
  path: string,
  format: FileFormat,
  goOn: () => void,
  mayReplace: () => Promise<FileStat | null | false> = async () => null,
): Promise<boolean> {
  if (!bridge) return false;
  enterTyped({ goesOn: true });
  // What is written counts as saved, not what the user makes of it meanwhile.
  const doc = store.committedDoc;
  const no = ++begun;
  store.set('status', 'Saving...');
  const { content, leftOut } = await fileOf(doc, format, base(path));
  const waiting = { size: content.length, instead: 'Save As...', goOn };
  const needsBackup =
    store.settings.backupOnSave || (format === 'vsdx' && (await answered(path, isForeignVisio(path), waiting)));
  const isKept = async () => !needsBackup || keepsOld(answered(path, backUp(path), waiting), path);
  const seen = await mayReplace();
  if (seen === false || !(await isKept())) {
    store.set('status', '');
    return false;
  }
  await writeAnswered(path, content, { ...waiting, ...(seen && { seen }) }, async () => {
    notePhotos(path, content);
    const file = diskFile(path, await lookAt(path), content);
    if (format === 'vsdx' && file) ownVisioFiles.set(path, file.mtime);
    if (no > newest) isSaved(doc, path, format, file);
    else if (file) learnFiles([file]);
    newest = Math.max(no, newest);
  });
  tellLeftOut(leftOut, doc);
  return true;
}

/** A drawing is on the disk, perhaps long after the user went on with others. */
function isSaved(doc: Doc, path: string, format: FileFormat, file: DiskFile | null): void {
  store.status = '';
  const now = store.committedDoc;
  const isSame = store.savedDoc === doc;
  if (now.id === doc.id) {
    store.filePath = path;
    store.fileName = base(path);
    store.fileFormat = format;
    wroteFile(file);
    store.savedDoc = doc;
    store.dirty = now !== doc;
    if (!store.dirty) clearCopy(doc.id);
  }
  store.emit();
  // Of a drawing in which nothing was changed nothing else would tell.
  if (isSame) say('Saved');
  // Before another window on the drawing saves it too.
  sendChanges();
  addRecent(path);
}

async function fileOf(
  doc: Doc,
  format: FileFormat,
  fileName: string,
): Promise<{ content: MadeContent; leftOut?: string[] }> {
  const { author: own, noPersonal } = doc.props;
  const author = own || (noPersonal ? undefined : store.settings.userName) || undefined;
  const stamped = { ...doc, ...stencilsAlong(), props: { ...doc.props, modified: new Date().toISOString(), author } };
  if (format === 'vsdx') {
    const { bytes, leftOut } = await visioFile(stamped, { theme: writesTheme(doc), fileName });
    return { content: bytes, leftOut };
  }
  return { content: await packAside(stamped, await thumbnailOf(doc)) };
}

async function thumbnailOf(doc: Doc): Promise<Uint8Array | undefined> {
  const late = new Promise<undefined>(done => setTimeout(done, THUMBNAIL_PATIENCE));
  return Promise.race([renderThumbnail(doc).catch(() => undefined), late]);
}

/** When this window wrote Visio files, which need not be looked into until somebody else writes them. */
const ownVisioFiles = new Map<string, number>();

/** Whether another program wrote the file: it may hold what a save over it would destroy. */
async function isForeignVisio(path: string): Promise<boolean> {
  const about = await lookAt(path);
  if (!about || ownVisioFiles.get(path) === about.mtime) return false;
  const bytes = await bridge!.readFile(path).catch(() => undefined);
  return bytes === undefined || !isOwnVisio(bytes);
}
