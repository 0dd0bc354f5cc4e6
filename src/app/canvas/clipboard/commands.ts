import { deleteShapes } from '../../core/pages/delete.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { def, editing, util } from '../../ui/commands.ts';
import { returnToEditor } from '../text/selection.ts';
import { isTableCell } from '../text/table-cells.ts';
import { textOfHtml, typeText } from '../text/transfer.ts';
import { pasteIntoCells } from './paste-into-cells.ts';
import { pastePicture, pasteSvg } from './paste-picture.ts';
import { pasteShapes } from './paste-shapes.ts';
import { pasteSpecial } from './paste-special.ts';
import { pasteText } from './paste-text.ts';
import { type ClipboardPayload, selectionPayload } from './payload.ts';
import { type ClipboardContents, readClipboard, writeClipboard } from './system-clipboard.ts';

const hasSomething = () => util.hasSel() || editing();

/** Copies or cuts the selected part of the edited text. */
function inEditor(command: 'copy' | 'cut'): void {
  returnToEditor();
  document.execCommand(command);
}

/** Gives what was copied once it is on the clipboard; throws when it can't be put there. */
async function copySelection(): Promise<ClipboardPayload | undefined> {
  const payload = selectionPayload();
  if (payload && !(await writeClipboard(payload))) throw new Error('The clipboard could not be written.');
  return payload;
}

def('copy', {
  label: 'Copy',
  icon: 'copy',
  keys: 'Ctrl+C',
  keepsTyping: true,
  enabled: hasSomething,
  run: async () => {
    if (editing()) return inEditor('copy');
    await copySelection();
  },
});

def('cut', {
  label: 'Cut',
  icon: 'cut',
  keys: 'Ctrl+X',
  keepsTyping: true,
  enabled: hasSomething,
  run: async () => {
    if (editing()) return inEditor('cut');
    const payload = await copySelection();
    if (!payload) return;
    // The user may have gone on meanwhile: what was copied is deleted, where it was.
    const { root, docId, pageId } = payload;
    if (store.doc.id !== docId || !store.doc.pages.some(({ id }) => id === pageId)) return;
    const { shapes } = store.doc.pages.find(({ id }) => id === pageId)!;
    if (root.every(id => isTableCell(shapes[id]))) {
      const empty = (_: Doc, page: Page) => {
        for (const id of root) delete page.shapes[id]!.text;
      };
      store.exec('Cut', empty, { pageId });
      return;
    }
    const left = store.sel.filter(id => !root.includes(id));
    store.exec('Cut', (_, page) => deleteShapes(page, root, { heal: false }), { pageId, select: left });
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
  const text = (await bridge?.clipRead())?.text;
  returnToEditor();
  typeText(text ?? '');
}

def('paste', {
  label: 'Paste',
  icon: 'paste',
  keys: 'Ctrl+V',
  keepsTyping: true,
  run: async (arg?: PasteArg) => {
    if (editing()) return pasteIntoText();
    const at = pasteAt(arg);
    const found = await readClipboard();
    if (pasteIntoCells(found)) return;
    const { shapes, svg, image, html, text } = found;
    if (shapes) return pasteShapes(shapes, { at });
    if (svg && pasteSvg(svg, true, at)) return;
    if (image && !isPicturedText(found)) return pastePicture(image, at);
    if (html && !text.trimStart().startsWith('<')) return pasteText(text, at, textOfHtml(html));
    if (text.trim()) pasteText(text, at);
  },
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
