import type { FileFormat } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { backUp } from '../../lib/back-up.ts';
import { bridge } from '../../lib/bridge.ts';
import { base, extOf, stemOf } from '../../lib/file-name.ts';
import { taskQueue } from '../../lib/task-queue.ts';
import { renderThumbnail } from '../../render/picture-file.ts';
import { type DiskFile, diskFile, isChangedElsewhere, lookAt, wroteFile } from '../disk-file.ts';
import { sendChanges } from '../mirror/mirror.ts';
import { packAside } from '../package/pack-aside.ts';
import { clearCopy } from '../recovery/copies.ts';
import { visioFile } from '../visio/export-vsdx.ts';
import { isOwnVisio } from '../visio/own-file.ts';
import { enterTyped } from './enter-typed.ts';
import { showFailure } from './failure.ts';
import { tellLeftOut } from './left-out.ts';
import { addRecent } from './recent-files.ts';

const FILTERS = {
  orvandel: { name: 'Orvandel Drawing', extensions: ['orvandel'] },
  vsdx: { name: 'Visio Drawing', extensions: ['vsdx'] },
};

/** Milliseconds after which a drawing is saved without a picture of it. */
const THUMBNAIL_PATIENCE = 1000;

/** One drawing is saved after the other: of two at once to one file the older might win. */
const inTurn = taskQueue();

/** Settles when nothing is being saved any more. */
export const saved = (): Promise<unknown> => inTurn(async () => {});

/** Saves the drawing where it came from, or asks where to. Gives whether it was written. */
export const save = (): Promise<boolean> =>
  inTurn(async () => {
    if (store.filePath === null) return askAndWrite();
    const answer = (await isChangedElsewhere()) ? await askAboutChange() : REPLACE;
    if (answer === REPLACE) return write(store.filePath, store.fileFormat);
    return answer === SAVE_AS ? askAndWrite() : false;
  });

const [SAVE_AS, REPLACE, CANCEL] = [0, 1, 2];

const askAboutChange = async () =>
  bridge?.message({
    type: 'warning',
    message: `${store.fileName} was changed by another program or window since you opened it.`,
    detail: 'Save your drawing under another name to keep both. If you replace the file, those changes are lost.',
    buttons: ['Save As...', 'Replace', 'Cancel'],
    defaultId: SAVE_AS,
    cancelId: CANCEL,
  });

/** Asks where to save the drawing. Gives whether it was written. */
export const saveAs = (format?: FileFormat): Promise<boolean> => inTurn(() => askAndWrite(format));

/** Saves the drawing under a path. Gives whether it was written. */
export const writeTo = (path: string, format: FileFormat): Promise<boolean> => inTurn(() => write(path, format));

async function askAndWrite(
  format: FileFormat = store.fileFormat === 'vsdx' ? 'vsdx' : store.settings.defaultFormat,
): Promise<boolean> {
  const { orvandel, vsdx } = FILTERS;
  const path = await bridge?.saveDialog({
    name: `${stemOf(store.fileName)}.${format}`,
    filters: format === 'vsdx' ? [vsdx, orvandel] : [orvandel, vsdx],
  });
  return path ? write(path, extOf(path) === 'vsdx' ? 'vsdx' : 'orvandel') : false;
}

async function write(path: string, format: FileFormat): Promise<boolean> {
  if (!bridge) return false;
  enterTyped({ goesOn: true });
  // What is written counts as saved, not what the user makes of it meanwhile.
  const doc = store.committedDoc;
  store.set('status', 'Saving...');
  let file: DiskFile | null;
  try {
    const { bytes, leftOut } = await fileOf(doc, format, base(path));
    if (store.settings.backupOnSave || (format === 'vsdx' && (await isForeignVisio(path))))
      await backUp(path).catch(error => console.warn('backup', error));
    await bridge.writeFile(path, bytes);
    tellLeftOut(leftOut);
    file = diskFile(path, await lookAt(path), bytes);
    if (format === 'vsdx' && file) ownVisioFiles.set(path, file.mtime);
  } catch (error) {
    store.set('status', '');
    await showFailure(`Orvandel couldn't save ${base(path)}.`, error);
    return false;
  }
  store.status = '';
  const now = store.committedDoc;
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
  // Before another window on the drawing saves it too.
  sendChanges();
  addRecent(path);
  return true;
}

async function fileOf(
  doc: Doc,
  format: FileFormat,
  fileName: string,
): Promise<{ bytes: Uint8Array; leftOut?: string[] }> {
  const { author: own, noPersonal } = doc.props;
  const author = own || (noPersonal ? undefined : store.settings.userName) || undefined;
  const stamped = { ...doc, props: { ...doc.props, modified: new Date().toISOString(), author } };
  if (format === 'vsdx') return visioFile(stamped, { theme: store.settings.vsdxTheme === true, fileName });
  return { bytes: await packAside(stamped, await thumbnailOf(doc)) };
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
  return bytes !== undefined && !isOwnVisio(bytes);
}
