import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { CharStyle, ResolvedTheme, RichText, TextPara, TextRun } from '../../core/types/index.ts';
import { luminance } from '../../lib/color.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { currentEdit, type Edit, editedText, hasOneLine, textChanged } from './editor-state.ts';
import { htmlToRichText } from './html-text.ts';
import { applyCharStyle } from './run-css.ts';
import { returnToEditor } from './selection.ts';
import { styleDiff } from './shown-style.ts';
import { deleteRange, insertText } from './splice.ts';
import { isTableCell } from './table-cells.ts';
import { placeAt, positionOf } from './text-position.ts';

/** What was last copied from a text of this window, with all that HTML can't say; known again by its name there. */
let copied: { name: string; text: RichText } | undefined;

let copies = 0;

/** The selected part of the edited text. */
function selectedText(edit: Edit): RichText | undefined {
  const { element } = edit;
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed || !element.contains(selection.anchorNode)) return undefined;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  const copy = element.cloneNode(true) as HTMLElement;
  const around = document.createRange();
  around.selectNodeContents(copy);
  around.setStart(...placeAt(copy, positionOf(element, endContainer, endOffset)));
  around.deleteContents();
  around.selectNodeContents(copy);
  around.setEnd(...placeAt(copy, positionOf(element, startContainer, startOffset)));
  around.deleteContents();
  return editedText(edit, copy);
}

/** CSS pixels in a point, which other programs count on. */
const PX = 96 / 72;

/** Letters lighter than this can't be read on white paper. */
const PALE = 0.7;

function htmlOf({ paras }: RichText, name: string, char: CharStyle, theme: ResolvedTheme): string {
  // The white letters of a dark shape take the colour of the place that they come to.
  const { color, ...colorless } = char;
  const plain = luminance(resolveColor(color, theme)) > PALE ? colorless : char;
  const all = document.createElement('div');
  all.dataset.copied = name;
  all.dataset.around = JSON.stringify(char);
  all.style.whiteSpace = 'pre-wrap';
  for (const { runs } of paras) {
    const block = document.createElement(paras.length > 1 ? 'p' : 'span');
    for (const { t, s } of runs) {
      const full = { ...plain, ...s };
      const run = document.createElement(full.pos === 'super' ? 'sup' : full.pos === 'sub' ? 'sub' : 'span');
      applyCharStyle(run, full, char, theme, PX);
      run.append(t);
      block.append(run);
    }
    all.append(block);
  }
  return all.outerHTML;
}

/** Hands the selected text over, in its formats and sizes whatever the zoom; false when none is selected. */
export function copyText(to: DataTransfer): boolean {
  const edit = currentEdit();
  const text = edit && selectedText(edit);
  if (!text) return false;
  copied = { name: `orvandel-${Date.now()}-${++copies}`, text };
  to.setData('text/plain', plainTextOf({ text }));
  to.setData('text/html', htmlOf(text, copied.name, edit.context.char, edit.context.theme));
  return true;
}

/** Deletes the selected text. */
export function deleteSelected(): void {
  const edit = currentEdit();
  const selection = getSelection();
  if (!edit || !selection?.rangeCount || selection.isCollapsed) return;
  deleteRange(edit.element, selection.getRangeAt(0));
  textChanged(edit);
}

/** A text for the edited one, which may have a single line; the rows of a spreadsheet spread from the cell of a table. */
function fitting(text: RichText): RichText {
  if (text.paras.length < 2 || !hasOneLine()) return text;
  if (isTableCell(store.docPage.shapes[currentEdit()?.shapeId ?? ''])) return text;
  return { paras: [{ runs: text.paras.flatMap(({ runs }, i) => (i ? [{ t: ' ' }, ...runs] : runs)) }] };
}

/** Puts plain text in place of what is selected. */
export function typeText(plain: string): void {
  const edit = currentEdit();
  if (!edit || !plain) return;
  insertText(edit.element, fitting(textOf(plain.replace(/\r\n?/g, '\n'))), edit.context, true);
  textChanged(edit);
}

/** Puts a run in place of what is selected, or was before a field of the window took the focus, in the format there. */
export function insertRun(run: TextRun): void {
  const edit = currentEdit();
  if (!edit) return;
  returnToEditor();
  insertText(edit.element, { paras: [{ runs: [run] }] }, edit.context, true);
  textChanged(edit);
}

/** The copied text itself when a piece of HTML is of one that was copied in this window. */
const ownText = (html: string) => (copied && html.includes(`"${copied.name}"`) ? copied.text : undefined);

/** The text of a piece of HTML. One that was copied in any of our windows leaves the formats of its shape there. */
function readHtml(html: string): RichText {
  const text = htmlToRichText(html);
  const copy = new DOMParser().parseFromString(html, 'text/html').querySelector<HTMLElement>('[data-around]');
  const around = parseRecord(copy?.dataset.around);
  if (!around) return text;
  const ownRun = ({ s, ...run }: TextRun): TextRun => {
    const own = s && styleDiff(s, around);
    return own ? { ...run, s: own } : run;
  };
  return { paras: text.paras.map(para => ({ ...para, runs: para.runs.map(ownRun) })) };
}

function parseRecord(json = ''): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(json);
    return isRecord(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** What a piece of HTML says, for a new place. */
export const textOfHtml = (html: string): RichText => ownText(html) ?? readHtml(html);

/** Puts what another program or text hands over in place of what is selected, with its formats. */
export function pasteText(from: DataTransfer, kind?: string): void {
  const edit = currentEdit();
  if (!edit) return;
  const html = from.getData('text/html');
  const plain = from.getData('text/plain');
  if (!html) {
    typeText(plain);
    return;
  }
  const text = ownText(html) ?? withBlanks(readHtml(html), plain);
  insertText(edit.element, fitting(text), edit.context);
  textChanged(edit, kind);
}

/** HTML may lose the blanks at both ends, by which a copied word stays apart from its neighbours. */
function withBlanks(text: RichText, plain: string): RichText {
  const [before, after] = [/^ */.exec(plain)![0], / *$/.exec(plain)![0]];
  if (text.paras.length !== 1 || plain.trim() === '') return text;
  const [{ runs }] = text.paras as [TextPara];
  if (!runs[0]?.t.startsWith(' ')) runs.unshift({ t: before });
  runs.push({ t: after });
  return text;
}
