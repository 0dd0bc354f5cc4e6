import { layoutText } from '../../core/text/layout.ts';
import type { CharStyle, ParaStyle, ResolvedTheme, RichText, TextPara, TextRun } from '../../core/types/index.ts';
import type { Originals } from './originals.ts';
import { applyParaStyle, type ParagraphPlace } from './paragraph-css.ts';
import { applyCharStyle } from './run-css.ts';
import { shownStyle } from './shown-style.ts';

export interface ContentContext extends ParagraphPlace {
  /** The formats of the whole text; the colour of `char` is "#rrggbb". */
  char: CharStyle;
  para: ParaStyle;
  theme: ResolvedTheme;
  originals: Originals;
}

/** Fills the editor: a block for each paragraph, and an element for each run that has a format of its own. */
export function showText(editor: HTMLElement, text: RichText, context: ContentContext): void {
  const paras = text.paras.length > 0 ? text.paras : [{ runs: [] }];
  const tabs = hasTab(paras) ? tabStops(paras, context) : [];
  editor.replaceChildren(...paras.map((para, i) => paragraph(para, context, tabs[i] ?? [])));
}

const hasTab = (paras: readonly TextPara[]) => paras.some(({ runs }) => runs.some(({ t }) => t.includes('\t')));

function paragraph(para: TextPara, context: ContentContext, tabs: number[]): HTMLElement {
  const { char, theme, originals } = context;
  const block = document.createElement('div');
  if (para.s) originals.markPara(block, para.s);
  applyParaStyle(block, para, { ...context.para, ...para.s }, char, theme, context);
  const shown = para.runs.filter(run => run.t || run.f);
  // Small text lowers its lines only where all text has a size of its own.
  const spellOut = shown.some(({ s }) => lineSize({ ...char, ...s }) < lineSize(char));
  if (shown.length === 0) block.append(document.createElement('br'));
  for (const run of shown) block.append(runNode(run, context, spellOut, tabs));
  return block;
}

/** The size that a run counts with in the height of its line. */
const lineSize = ({ size = 12, pos }: CharStyle) => (pos === 'super' || pos === 'sub' ? 0.66 * size : size);

/** The drawing shows nothing for a line feed within a paragraph. */
const UNSEEN = /[^\S\t]*\n[^\S\t]*/g;

function runNode(run: TextRun, context: ContentContext, spellOut: boolean, tabs: number[]): Node {
  const { char, theme, originals, px } = context;
  const plain: CharStyle = {
    ...(spellOut && { size: char.size ?? 12 }),
    ...(char.highlight && { highlight: char.highlight }),
  };
  const style = { ...plain, ...run.s };
  const text = run.t.replace(UNSEEN, '');
  if (!run.f && !run.s && Object.keys(style).length === 0) return textNodes(text, tabs, px);
  const element = document.createElement('span');
  applyCharStyle(element, style, char, theme, px);
  let inner = element;
  if (style.pos === 'super' || style.pos === 'sub') {
    inner = document.createElement('span');
    inner.style.verticalAlign = style.pos;
    element.append(inner);
  }
  if (run.s) {
    const around = shownStyle(element, char, px);
    originals.markRun(element, { s: run.s, shown: inner === element ? around : shownStyle(inner, around, px) });
  }
  if (run.f) {
    element.contentEditable = 'false';
    element.className = 'fld';
    element.dataset.field = JSON.stringify(run.f);
    inner.append(run.t || '…');
  } else inner.append(textNodes(text, tabs, px));
  return element;
}

/** The text, with its next tabs as wide as the drawing has them. */
function textNodes(text: string, tabs: number[], px: number): Node {
  if (!text.includes('\t') || tabs.length === 0) return document.createTextNode(text);
  const nodes = document.createDocumentFragment();
  for (const part of text.split(/(\t)/)) {
    const stop = part === '\t' ? tabs.shift() : undefined;
    if (stop !== undefined && stop > 0) {
      const tab = document.createElement('span');
      tab.style.tabSize = `${Math.round(stop * px * 1000) / 1000}px`;
      tab.append(part);
      nodes.append(tab);
    } else if (part) nodes.append(part);
  }
  return nodes;
}

/** For each paragraph the places at which its tabs end, in points from where its lines start. */
function tabStops(paras: TextPara[], { char, para, width, wrap }: ContentContext): number[][] {
  const stops: number[][] = paras.map(() => []);
  let last = -1;
  for (const line of layoutText({ paras }, char, para, width, 1, 'top', undefined, wrap).lines) {
    const indent = line.para === last ? 0 : ({ ...para, ...paras[line.para]!.s }.indentFirst ?? 0);
    last = line.para;
    for (const { tab, x, w } of line.runs) if (tab) stops[line.para]!.push(indent + x + w - line.x);
  }
  return stops;
}
