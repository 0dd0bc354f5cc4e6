import { store } from '../../core/store/store.ts';
import { namedFonts, replacedFonts } from '../../core/style/replaced-fonts.ts';
import { loadFontsFor } from '../../core/text/fonts.ts';
import type { Doc } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { bridge } from '../../lib/bridge.ts';
import { base, extOf, folderOf } from '../../lib/file-name.ts';
import { answered, GivenUp } from '../../lib/late-disk.ts';
import { type DiskFile, diskFile, lookAt, ownFile, readFile } from '../disk-file.ts';
import { readDrawing } from '../readers.ts';
import { offerRecovery } from '../recovery/damaged-drawing.ts';
import { windowWith } from '../shown-file.ts';
import { confirmAgain, confirmDiscard } from './confirm-discard.ts';
import { nextDrawingName } from './drawing-name.ts';
import { showFailure } from './failure.ts';
import { noteMacros } from './left-out.ts';
import { addRecent, forgetRecent } from './recent-files.ts';
import { showDrawing } from './show-drawing.ts';
import { addStencilFile, STENCIL_FILES } from './stencil-file.ts';

export interface OpenOptions {
  /** Opens the file as a new drawing without a path. */
  asCopy?: boolean;
}

/**
 * Opens a file in this window, whatever kind it is: a stencil file joins My Shapes, any other becomes the window's
 * drawing. One that another window shows is shown there. Asks about unsaved changes and reports its own failures. Gives
 * whether the file was opened.
 */
export async function openPath(path: string, options: OpenOptions = {}): Promise<boolean> {
  if (!bridge) return false;
  const saved = ownFile();
  let bytes: Uint8Array | undefined;
  try {
    const other = options.asCopy ? null : await answered(path, windowWith(path), { instead: 'Cancel' });
    if (other !== null) {
      await bridge.focusWindow(other);
      return false;
    }
    const about = await answered(path, lookAt(path), { instead: 'Cancel' });
    bytes = await answered(path, bridge.readFile(path), { instead: 'Cancel', size: about?.size });
    if (STENCIL_FILES.has(extOf(path))) return await addStencilFile(bytes, path);
    if (!(await confirmDiscard())) return false;
    // The drawing was saved just now, perhaps to this very file.
    if (ownFile() !== saved) return await openPath(path, options);
    return await open(bytes, path, diskFile(path, about, bytes), options);
  } catch (error) {
    if (error instanceof GivenUp) return false;
    if (!bytes && (await offerToForget(path))) return false;
    if (!bytes || STENCIL_FILES.has(extOf(path)) || !(await offerRecovery(bytes, path, error)))
      await showFailure(`Orvandel couldn't open ${base(path)}.`, error);
    return false;
  }
}

/** A recent file that is gone can be taken off the list. Gives whether it is one. */
async function offerToForget(path: string): Promise<boolean> {
  if (!store.recent.some(file => file.path === path) || (await bridge?.exists(path))) return false;
  const answer = await bridge?.message({
    type: 'warning',
    message: `${base(path)} isn't there any more.`,
    detail: `It was moved, renamed or deleted, or its disk isn't connected: ${folderOf(path)}`,
    buttons: ['Remove from List', 'Keep'],
    defaultId: 0,
    cancelId: 1,
  });
  if (answer === 0) forgetRecent(path);
  return true;
}

async function open(bytes: Uint8Array, path: string, file: DiskFile | null, options: OpenOptions): Promise<boolean> {
  const askAgain = confirmAgain();
  const { doc, format, warnings, ...result } = await readDrawing(bytes, path);
  await loadFontsFor(() => namedFonts(doc));
  // A large file takes long.
  if (!(await askAgain())) return false;
  const asCopy = options.asCopy || result.asCopy;
  // What is made from a template is new; a drawing of another program keeps its name, though not its path.
  const isNew = options.asCopy || (result.asCopy && format === 'vsdx');
  const keepsPath = !asCopy && !result.incomplete && (format === 'orvandel' || extOf(path) === 'vsdx');
  showDrawing(isNew ? begun(doc) : doc, {
    path: keepsPath ? path : null,
    name: isNew ? nextDrawingName() : base(path),
    format,
    foreign: true,
  });
  readFile(file);
  if (result.hasMacros) noteMacros(base(path));
  if (!asCopy) addRecent(path);
  const notice = warnings[0] ?? fontNotice();
  if (notice) store.showToast(notice);
  return true;
}

/** A drawing that begins now: its template may have been made long ago, and by somebody else. */
function begun(doc: Doc): Doc {
  const { modified: _, ...props } = doc.props;
  const author = (!props.noPersonal && store.settings.userName) || props.author;
  const begins = { ...doc, props: { ...props, created: new Date().toISOString(), ...(author && { author }) } };
  const signed = doc.pages.flatMap(({ shapes }, at) =>
    Object.values(shapes).flatMap(({ id, geom }) =>
      geom?.t === 'gen' && geom.g === 'pageBorder' && geom.p?.by ? { at, id, geom } : [],
    ),
  );
  return update(begins, draft => {
    for (const { at, id, geom } of signed)
      draft.pages[at]!.shapes[id]!.geom = { ...geom, p: { ...geom.p, by: author ?? '' } };
  });
}

/** Says which fonts of the window's drawing look otherwise here. */
function fontNotice(): string | undefined {
  const fonts = replacedFonts(store.doc);
  if (fonts.length === 0) return undefined;
  return `This computer doesn't have ${new Intl.ListFormat('en').format(fonts)}. Other fonts are shown instead.`;
}

/** Lets the user choose a file and opens it. */
export async function openDialog(): Promise<void> {
  const path = await bridge?.openDialog();
  if (path) await openPath(path);
}
