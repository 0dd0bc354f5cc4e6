import { shownText } from '../../core/text/pieces.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { CharStyle, FieldContext, RichText, TextPara, TextRun } from '../../core/types/index.ts';
import type { Originals } from './originals.ts';
import type { WholeText } from './paragraph-css.ts';
import { applyCharStyle } from './run-css.ts';
import { bareStyle, shownStyle } from './shown-style.ts';

/** Stands in the editor for a field that shows nothing, so that it can be seen and deleted. */
export const EMPTY_FIELD = '…';

/** The colour of `char` is "#rrggbb". */
export interface ContentContext extends WholeText {
  originals: Originals;
  /** What the fields of the text show. */
  fields?: FieldContext;
}

/** Fills the editor: a block for each paragraph, and an element for each run that has a format of its own. */
export function showText(editor: HTMLElement, text: RichText, context: ContentContext): void {
  const paras = text.paras.length > 0 ? text.paras : [{ runs: [] }];
  editor.replaceChildren(...paras.map(para => paragraph(para, context)));
}

export function paragraph(para: TextPara, context: ContentContext): HTMLElement {
  const { char, originals } = context;
  const block = document.createElement('div');
  if (para.s) originals.markPara(block, para.s);
  const shown = para.runs.filter(run => run.t || run.f);
  // Small text lowers its lines only where all text has a size of its own.
  const spellOut = shown.some(({ s }) => lineSize({ ...char, ...s }) < lineSize(char));
  if (shown.length === 0) block.append(emptyLine(context));
  for (const run of shown) block.append(runNode(run, context, spellOut));
  return block;
}

/** What gives a paragraph without text its line, in the format that text is to have there. */
function emptyLine(context: ContentContext): Node {
  const line = document.createElement('br');
  const run = runNode({ t: '' }, context);
  if (!(run instanceof HTMLElement)) return line;
  run.replaceChildren(line);
  return run;
}

/** The size that a run counts with in the height of its line. */
const lineSize = ({ size = 12, pos }: CharStyle) => (pos === 'super' || pos === 'sub' ? 0.66 * size : size);

/** The drawing shows nothing for a line feed within a paragraph. */
const UNSEEN = /[^\S\t]*\n[^\S\t]*/g;

export function runNode(run: TextRun, context: ContentContext, spellOut = false): Node {
  const { char, theme, originals, px, fields } = context;
  const { highlight, underline, strike } = char;
  const plain: CharStyle = {
    ...(spellOut && { size: char.size ?? 12 }),
    ...(highlight && { highlight }),
    ...((underline || strike) && { underline, strike }),
  };
  const style = { ...plain, ...run.s };
  const text = run.t.replace(UNSEEN, '');
  if (!run.f && !run.s && Object.keys(style).length === 0) return textNodes(text);
  const element = document.createElement('span');
  applyCharStyle(element, style, char, theme, px);
  let inner = element;
  if (style.pos === 'super' || style.pos === 'sub') {
    inner = document.createElement('span');
    inner.style.verticalAlign = style.pos;
    // Their lines are drawn where the letters stand.
    inner.style.textDecoration = element.style.textDecoration;
    element.style.textDecoration = '';
    element.append(inner);
  }
  if (run.s) {
    // Where the web engine writes the format anew, colours come back as they look.
    for (const color of [run.s.color, run.s.highlight]) {
      if (color) originals.markColor(resolveColor(color, theme), color);
    }
    const around = shownStyle(element, bareStyle(char), px);
    originals.markRun(element, { s: run.s, shown: inner === element ? around : shownStyle(inner, around, px) });
  }
  if (run.f) {
    element.contentEditable = 'false';
    element.className = 'fld';
    element.dataset.field = JSON.stringify(run.f);
    inner.append(shownText(run, fields) || EMPTY_FIELD);
  } else inner.append(textNodes(text));
  return element;
}

/** Each tab has an element of its own, which can be given the width that the drawing has for it. */
function textNodes(text: string): Node {
  if (!text.includes('\t')) return document.createTextNode(text);
  const nodes = document.createDocumentFragment();
  for (const part of text.split(/(\t)/)) {
    if (part !== '\t') {
      if (part) nodes.append(part);
      continue;
    }
    const tab = document.createElement('span');
    tab.dataset.tab = '';
    tab.append(part);
    nodes.append(tab);
  }
  return nodes;
}
