import { deleteShapes } from '../../core/pages/delete.ts';
import { slots } from '../../core/slots.ts';
import type { UndoEntry } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { loadAllFonts } from '../../core/text/fonts.ts';
import type { Point } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { taskQueue } from '../../lib/task-queue.ts';
import { def, editing, util } from '../../ui/commands.ts';
import { currentEdit } from '../text/editor-state.ts';
import { returnToEditor } from '../text/selection.ts';
import { isTableCell } from '../text/table-cells.ts';
import { textOfHtml, typeText } from '../text/transfer.ts';
import { pasteIntoCells } from './paste-into-cells.ts';
import { pastePicture, pasteSvg } from './paste-picture.ts';
import { pasteShapes } from './paste-shapes.ts';
import { pasteSpecial } from './paste-special.ts';
import { pasteText } from './paste-text.ts';
import { selectionPayload } from './payload.ts';
import { type ClipboardContents, othersReady, readClipboard, writeClipboard } from './system-clipboard.ts';

const hasSomething = () => util.hasSel() || editing();

/** Copies or cuts the selected part of the edited text. */
function inEditor(command: 'copy' | 'cut'): void {
  returnToEditor();
  document.execCommand(command);
}

const NOT_TAKEN = 'The clipboard could not be written.';

def('copy', {
  label: 'Copy',
  icon: 'copy',
  keys: 'Ctrl+C',
  keepsTyping: true,
  enabled: hasSomething,
  run: async () => {
    if (editing()) return inEditor('copy');
    const payload = selectionPayload();
    if (payload && !(await writeClipboard(payload))) throw new Error(NOT_TAKEN);
  },
});

/** Takes shapes off the page, and texts out of the cells of a chart; gives the step that it was. */
function cutOut(ids: readonly string[]): UndoEntry | undefined {
  const isEmptied = ids.every(id => isTableCell(store.docPage.shapes[id]));
  const wasCut = store.exec('Cut', (doc, page) => {
    if (!isEmptied) deleteShapes(page, ids, { heal: false, doc });
    else for (const id of ids) delete page.shapes[id]!.text;
  });
  return wasCut ? store.undoStack.at(-1) : undefined;
}

def('cut', {
  label: 'Cut',
  icon: 'cut',
  keys: 'Ctrl+X',
  keepsTyping: true,
  enabled: hasSomething,
  run: async () => {
    if (editing()) return inEditor('cut');
    const payload = selectionPayload({ isCut: true });
    if (!payload) return;
    const { redoStack } = store;
    // The clipboard takes its time, and the user goes on meanwhile: what is cut goes at once, and comes back if need be.
    const written = writeClipboard(payload).catch(() => false);
    const step = cutOut(payload.root);
    if (await written) return;
    if (step && store.forgetStep(step)) store.redoStack = redoStack;
    throw new Error(step && store.undoStack.includes(step) ? `${NOT_TAKEN} Undo brings the shapes back.` : NOT_TAKEN);
  },
});

/** Whether the picture on the clipboard only shows its text, as programs add one to cells; a copied picture has no text. */
const isPicturedText = ({ html, text }: ClipboardContents) =>
  text.trim() !== '' && html !== '' && (/<table[\s>]/i.test(html) || !/<img[\s>]/i.test(html));

interface PasteArg {
  at?: Partial<Point>;
  how?: string;
}

/** The page point that a paste was asked for. */
function pasteAt(arg: unknown): Point | undefined {
  const { x, y } = (arg as PasteArg | undefined)?.at ?? {};
  return Number.isFinite(x) && Number.isFinite(y) ? { x: x!, y: y! } : undefined;
}

async function pasteIntoText(): Promise<void> {
  const edit = currentEdit();
  await othersReady();
  const text = (await bridge?.clipRead())?.text;
  // The user goes on while the clipboard takes its time: another text isn't meant, and an open dialog keeps the keys.
  if (currentEdit() !== edit) return;
  const dialogField = document.activeElement?.closest<HTMLElement>('.dialog :focus');
  returnToEditor();
  typeText(text ?? '');
  dialogField?.focus();
}

/** Who presses the keys again meanwhile gets another copy, which finds its place beside the first. */
const inTurn = taskQueue();

async function pasteOntoPage(at: Point | undefined): Promise<void> {
  const [found] = await Promise.all([readClipboard({ shapesSoon: true }), loadAllFonts()]);
  if (pasteIntoCells(found)) return;
  const { shapes, svg, image, html, text } = found;
  if (shapes) return pasteShapes(shapes, { at });
  if (svg && pasteSvg(svg, true, at)) return;
  if (image && !isPicturedText(found)) return pastePicture(image, at);
  if (html && !text.trimStart().startsWith('<')) return pasteText(text, at, textOfHtml(html));
  if (text.trim()) pasteText(text, at);
}

def('paste', {
  label: 'Paste',
  icon: 'paste',
  keys: 'Ctrl+V',
  keepsTyping: true,
  run: async (arg?: PasteArg) => (editing() ? pasteIntoText() : inTurn(() => pasteOntoPage(pasteAt(arg)))),
});

def('pasteSpecial', {
  label: 'Paste Special...',
  icon: 'paste',
  keys: 'Ctrl+Alt+V',
  run: (arg?: PasteArg | string) => pasteSpecial(typeof arg === 'string' ? arg : arg?.how, pasteAt(arg)),
});

/** Whether the host runs where metafiles can be copied; asked for once, when a menu first wants to know. */
let onWindows: boolean | undefined;

function takesMetafiles(): boolean {
  if (onWindows === undefined && bridge) {
    onWindows = false;
    bridge.info().then(
      ({ platform }) => {
        onWindows = platform === 'win32';
        if (onWindows) store.emit();
      },
      () => undefined,
    );
  }
  return Boolean(onWindows && bridge && 'clipWriteEmf' in bridge && slots.pageEmf);
}

def('copyEmf', {
  label: 'Copy as Picture (EMF)',
  icon: 'copy',
  tip: 'Copy the selection, or the page, as a scalable Windows picture for Office and older programs.',
  enabled: takesMetafiles,
  run: async () => {
    const ids = [...store.sel];
    const area = ids.length > 0 ? { area: 'selection', ids } : { area: 'page' };
    const bytes = await slots.pageEmf!(store.doc, store.docPage, area);
    if (await bridge?.clipWriteEmf(bytes)) store.showToast('Copied as a picture (EMF).');
    else store.showToast('Windows did not take the picture. Try Copy, or Export as EMF.', 'error');
  },
});
