import { slots, type TextFormat } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { cssFontFamily } from '../../core/text/font-family.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { CharStyle } from '../../core/types/index.ts';
import { painter, setPainter } from '../../ui/format-painter.ts';
import { spellOutSizes } from './block-lines.ts';
import { toggleCaps } from './capitals.ts';
import { currentEdit } from './editor-state.ts';
import { cssColor, firstFamily, halfPoints, isClear } from './shown-style.ts';
import { keepSelection } from './text-position.ts';

/** The selection in the editor; a field of the window may have taken the focus since it was made. */
export function selectedRange(): Range | undefined {
  const edit = currentEdit();
  if (!edit) return undefined;
  const selection = getSelection();
  const now = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  // A field may take the focus before the window hears of a selection that was just made.
  if (now && edit.element.contains(now.commonAncestorContainer)) edit.range = now;
  return edit.range;
}

/** Takes the focus, and the selection that was there, back into the editor. */
export function returnToEditor(): Range | undefined {
  const edit = currentEdit();
  const range = selectedRange()?.cloneRange();
  // A selection that is made anew forgets the formats chosen for what is to be typed next.
  if (edit && document.activeElement !== edit.element) {
    edit.element.focus({ preventScroll: true });
    if (range) {
      getSelection()?.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset);
    }
  }
  edit?.history.noteSelection();
  return range;
}

const TOGGLES = {
  bold: 'bold',
  italic: 'italic',
  underline: 'underline',
  strike: 'strikeThrough',
  super: 'superscript',
  sub: 'subscript',
} as const;

/** Runs one of the web engine's editing commands. It passes over what can't be edited, so fields can for the moment. */
function command(name: string, value?: string): void {
  const selection = getSelection()!;
  const fields = [...currentEdit()!.element.querySelectorAll<HTMLElement>('.fld')];
  const selected = selection.isCollapsed ? [] : fields.filter(field => selection.containsNode(field, true));
  for (const field of selected) field.contentEditable = 'inherit';
  document.execCommand('styleWithCSS', false, 'true');
  document.execCommand(name, false, value);
  for (const field of selected) field.contentEditable = 'false';
  if (selected.length > 0) leaveFields(selection);
}

/** Within what can't be edited no key would move the selection's ends. */
function leaveFields(selection: Selection): void {
  const range = selection.getRangeAt(0).cloneRange();
  const [first, last] = [range.startContainer, range.endContainer].map(node =>
    (node instanceof Element ? node : node.parentElement)?.closest('.fld'),
  );
  if (first) range.setStartBefore(first);
  if (last) range.setEndAfter(last);
  if (first || last) {
    selection.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset);
  }
}

/** A colour reference looks like a plain colour in the editor, and is remembered by it. */
function setColor(name: 'foreColor' | 'hiliteColor', color: string): void {
  const look = color.startsWith('@') ? resolveColor(color, store.theme) : color;
  const hex = cssColor(look);
  if (hex) currentEdit()?.context.originals.markColor(hex, color);
  command(name, look);
}

/** The engine's own sizes are seven; the largest is a stand-in for the wanted one. */
const STAND_IN = 'xxx-large';

function setSize(points: number): void {
  if (!(points > 0)) return;
  currentEdit()!.size = points;
  command('fontSize', '7');
  settleSizes();
}

/** Gives text in the stand-in's size the wanted one; at a caret there is none before something is typed. */
export function settleSizes(): void {
  const { element, context, isComposing, size: points } = currentEdit()!;
  if (!points) return;
  const { px } = context;
  const parts = [...element.querySelectorAll<HTMLElement>('[style*="font-size"]')];
  const found = parts.filter(({ style }) => style.fontSize.endsWith(STAND_IN));
  for (const { style } of found) style.fontSize = `${Math.round(points * px * 100) / 100}px`;
  if (found.length > 0 && !isComposing) spellOutSizes(element, (context.char.size ?? 12) * px);
}

/** Remembers what was chosen at a caret: nothing there shows it before text is typed. */
function noteNext(format: TextFormat, value?: string | number): void {
  const edit = currentEdit()!;
  const { anchorNode: node, anchorOffset: offset, isCollapsed } = getSelection()!;
  if (!isCollapsed || !node) return;
  const style: CharStyle = { ...nextStyle() };
  const isOn = (name: string) => document.queryCommandState(name);
  if (format === 'size') style.size = Number(value);
  else if (format === 'font') style.font = String(value);
  else if (format === 'color') style.color = cssColor(resolveColor(String(value), store.theme));
  else if (format === 'bold' || format === 'italic' || format === 'underline') style[format] = isOn(format);
  else if (format === 'strike') style.strike = isOn(TOGGLES.strike);
  else if (format === 'super' || format === 'sub') style.pos = isOn(TOGGLES[format]) ? format : 'normal';
  else return;
  edit.next = { style, node, offset };
  store.emit();
}

/** What was chosen at the caret, unless that has moved since. */
export function nextStyle(): CharStyle | undefined {
  const { next } = currentEdit() ?? {};
  const { anchorNode, anchorOffset, isCollapsed } = getSelection() ?? {};
  return next && isCollapsed && next.node === anchorNode && next.offset === anchorOffset ? next.style : undefined;
}

/** The size of raised and lowered letters is that of the element around, so each has an element of its own. */
function splitRaised(editor: HTMLElement): void {
  const elements = [...editor.querySelectorAll<HTMLElement>('[style*="vertical-align"]')];
  const sized = elements.filter(({ style }) => style.fontSize);
  if (sized.length === 0) return;
  keepSelection(() => {
    for (const element of sized) {
      const raised = document.createElement('span');
      raised.style.verticalAlign = element.style.verticalAlign;
      element.style.verticalAlign = '';
      raised.append(...element.childNodes);
      element.append(raised);
    }
  });
}

/** Formats the selected part of the edited text; false when none is edited. */
export function formatEditorText(format: TextFormat, value?: string | number): boolean {
  const edit = currentEdit();
  if (!edit) return false;
  if (!returnToEditor()) return true;
  if (format === 'size') setSize(Number(value));
  else if (format === 'color') setColor('foreColor', String(value));
  else if (format === 'highlight') setColor('hiliteColor', String(value));
  else if (format === 'font') command('fontName', cssFontFamily(String(value)));
  else if (format === 'allCaps' || format === 'smallCaps') {
    toggleCaps(format);
    leaveFields(getSelection()!);
  } else command(TOGGLES[format]);
  splitRaised(edit.element);
  edit.history.amend();
  edit.settle?.();
  noteNext(format, value);
  return true;
}

/** The element with the format that a range's first letter has, or a letter that is typed at a caret. */
function elementAtStart(editor: Element, { startContainer, startOffset, collapsed }: Range): Element {
  const next = startContainer.childNodes[startOffset];
  let node: Node = next ?? startContainer;
  while (node.hasChildNodes()) node = (next ? node.firstChild : node.lastChild)!;
  if (!collapsed && node === startContainer && startOffset === node.textContent?.length) {
    const texts = document.createTreeWalker(editor, NodeFilter.SHOW_TEXT);
    texts.currentNode = node;
    node = texts.nextNode() ?? node;
  }
  return node instanceof Element && node.tagName !== 'BR' ? node : node.parentElement!;
}

/** The names of the lines through and below an element's text, which the elements around it may have. */
function textLines(element: Element, editor: Element): string {
  let lines = '';
  for (let at = element; at !== editor; at = at.parentElement!) lines += getComputedStyle(at).textDecorationLine;
  return lines;
}

/** The character format where the selection begins; nothing without one. */
export function caretStyle(): CharStyle | undefined {
  const { element: editor, context } = currentEdit() ?? {};
  const range = selectedRange();
  if (!editor || !context || !range) return undefined;
  const at = elementAtStart(editor, range);
  const element = editor.contains(at) ? at : editor;
  const css = getComputedStyle(element);
  const raised = element.closest<HTMLElement>('sup, sub, [style*="vertical-align: su"]');
  const raisedInside = raised && editor.contains(raised) ? raised : null;
  const size = raisedInside?.parentElement ? getComputedStyle(raisedInside.parentElement).fontSize : css.fontSize;
  const lines = textLines(element, editor);
  const style: CharStyle = {
    font: firstFamily(css.fontFamily),
    size: halfPoints(Number.parseFloat(size) / context.px),
    bold: Number(css.fontWeight) >= 600,
    italic: css.fontStyle === 'italic',
    underline: lines.includes('underline'),
    strike: lines.includes('line-through'),
    pos: raisedInside
      ? /sup/.test(raisedInside.tagName + raisedInside.style.verticalAlign)
        ? 'super'
        : 'sub'
      : 'normal',
  };
  const color = cssColor(css.color);
  if (color && !isClear(css.color)) style.color = color;
  const marked = element.closest<HTMLElement>('[style*="background"]');
  const highlight = marked && marked !== editor && editor.contains(marked) && cssColor(marked.style.backgroundColor);
  if (highlight) style.highlight = highlight;
  return { ...style, ...nextStyle() };
}

/** Gives the selected text a whole character format; false when none is selected. */
function applyCharToEditorText(char: CharStyle): boolean {
  const range = selectedRange();
  if (!range || range.collapsed) return false;
  returnToEditor();
  currentEdit()?.history.asOneStep(() => takeOver(char));
  return true;
}

function takeOver(char: CharStyle): void {
  const wanted: Record<keyof typeof TOGGLES, boolean> = {
    bold: Boolean(char.bold),
    italic: Boolean(char.italic),
    underline: Boolean(char.underline),
    strike: Boolean(char.strike),
    super: char.pos === 'super',
    sub: char.pos === 'sub',
  };
  for (const [format, name] of Object.entries(TOGGLES)) {
    if (document.queryCommandState(name) !== wanted[format as keyof typeof TOGGLES]) command(name);
  }
  if (char.font) formatEditorText('font', char.font);
  if (char.color) formatEditorText('color', char.color);
  if (char.highlight) formatEditorText('highlight', char.highlight);
  if (char.size) formatEditorText('size', char.size);
}

/** Hands the format that is being painted to the selected text. */
export function paintSelectedText(): void {
  const format = painter();
  if (format?.char && applyCharToEditorText(format.char) && !format.sticky) setPainter(null);
}

slots.returnToEditor = returnToEditor;
slots.formatEditorText = formatEditorText;
slots.caretStyle = caretStyle;
