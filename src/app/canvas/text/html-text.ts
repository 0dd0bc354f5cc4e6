/*
 * Parses HTML into a document of its own and walks the nodes once, depth first, handing the
 * character style down from parent to child. The closures of the walk share one open paragraph,
 * the list format that waits for its first text, and the mark of an item. Blocks and line breaks
 * close the open paragraph, while a table row stays one paragraph with tabs between its cells.
 * Blank ends are trimmed last, and at least one paragraph comes out, if only an empty one.
 */
import { isEqual } from '../../core/equal.ts';
import { listPara } from '../../core/text/list-para.ts';
import type { CharStyle, ParaStyle, RichText, TextPara } from '../../core/types/index.ts';
import { cssColorToHex, cssFontPt } from './css-values.ts';
import { firstFamily, halfPoints, TAG_FORMATS } from './shown-style.ts';

const SKIPPED = new Set('SCRIPT STYLE HEAD TITLE META LINK NOSCRIPT TEMPLATE'.split(' '));

const BLOCKS = new Set(
  'P DIV LI H1 H2 H3 H4 H5 H6 TR BLOCKQUOTE PRE SECTION ARTICLE HEADER FOOTER TABLE UL OL DT DD'.split(' '),
);

/** Points. */
const HEADINGS: Readonly<Record<string, number>> = { H1: 24, H2: 18, H3: 14, H4: 12, H5: 10, H6: 8 };

/** Points of the sizes 1 to 7. */
const FONT_SIZES = [7.5, 10, 12, 13.5, 18, 24, 36];

/**
 * Later sources win: the style around, the tag, the heading, the attributes of FONT, then the
 * inline style. Changes go into a copy, so the parent's style stays as it is.
 */
function styleOf(element: HTMLElement, around: CharStyle): CharStyle {
  const style: CharStyle = { ...around, ...TAG_FORMATS[element.tagName] };
  const heading = HEADINGS[element.tagName];
  if (heading) Object.assign(style, { size: heading, bold: true });
  if (element.tagName === 'FONT') {
    const color = cssColorToHex(element.getAttribute('color') ?? '');
    const face = firstFamily(element.getAttribute('face') ?? '');
    const size = Number.parseInt(element.getAttribute('size') ?? '', 10);
    if (color) style.color = color;
    if (face) style.font = face;
    if (size) style.size = FONT_SIZES[Math.max(1, Math.min(7, size)) - 1]!;
  }

  const css = element.style;
  if (!css.length) return style;
  // Words such as bolder give NaN, for which both comparisons fail, so the weight from around
  // stays. A weight of 400 within bold text takes bold away again.
  const weight = Number.parseInt(css.fontWeight, 10);
  if (css.fontWeight === 'bold' || weight >= 600) style.bold = true;
  else if (css.fontWeight === 'normal' || weight > 0) delete style.bold;
  if (css.fontStyle === 'italic') style.italic = true;
  const decoration = css.textDecorationLine || css.textDecoration;
  if (decoration.includes('underline')) style.underline = true;
  if (decoration.includes('line-through')) style.strike = true;
  const color = cssColorToHex(css.color);
  if (color) style.color = color;
  const highlight = cssColorToHex(css.backgroundColor);
  if (highlight && highlight !== '#ffffff') style.highlight = highlight;
  const size = cssFontPt(css.fontSize);
  if (size) style.size = halfPoints(size);
  const font = firstFamily(css.fontFamily);
  if (font) style.font = font;
  if (css.verticalAlign === 'super' || css.verticalAlign === 'sub') style.pos = css.verticalAlign;
  return style;
}

/** Points by which the lists within lists stand further in. */
const INDENT = 18;

/** The format of an item's paragraph. */
function listItem(bullet: string, depth: number): ParaStyle {
  const { indentLeft = 0, ...style } = listPara(bullet);
  return { ...style, indentLeft: indentLeft + INDENT * depth };
}

/** What an item of a list is here: numbers that don't begin at 1 are a part of its text. */
function itemOf(item: Element): { mark: string; para?: ParaStyle } {
  const list = item.parentElement;
  const depth = Math.max(0, listsAround(item) - 1);
  if (!(list instanceof HTMLOListElement)) return { mark: '• ', para: listItem('•', depth) };
  const before = [...list.children].filter(({ tagName }) => tagName === 'LI').indexOf(item);
  // The second item of a list that starts at 3 gets 3 + 1, thus the mark "4. " and no format.
  // Where there is a format, the walk uses the mark only within a table cell.
  return { mark: `${list.start + before}. `, ...(list.start === 1 && { para: listItem('#', depth) }) };
}

function listsAround(element: Element): number {
  const list = element.parentElement?.closest('ul, ol');
  return list ? 1 + listsAround(list) : 0;
}

/** Word processors write the items of a list as paragraphs, with the mark in an element that others are to ignore. */
function wordItem(element: HTMLElement): ParaStyle | undefined {
  // Read from the attribute, since the parsed style drops properties that the web engine doesn't
  // know.
  const css = element.getAttribute('style') ?? '';
  const [, level] = /mso-list:\s*l\d+ level(\d+)/i.exec(css) ?? [];
  if (!level) return undefined;
  const mark = [...element.querySelectorAll('span')].find(isIgnored)?.textContent ?? '';
  // A mark such as "1." or "b)" makes a numbered item, any other a bullet; level 2 is depth 1.
  return listItem(/^\s*[\da-z]+[.)]/i.test(mark) ? '#' : '•', Number(level) - 1);
}

const isIgnored = (element: Element) => /mso-list:\s*ignore/i.test(element.getAttribute('style') ?? '');

/** Whether an element says that blanks and line ends in it are shown as they are. */
function keepsBlanks({ tagName, style }: HTMLElement): boolean | undefined {
  // Undefined means that the element says nothing, so the walk keeps what holds around it; false
  // ends the effect of a PRE further out.
  const collapse = style.getPropertyValue('white-space-collapse');
  return collapse ? collapse === 'preserve' || collapse === 'break-spaces' : tagName === 'PRE' || undefined;
}

/** The text of a copied piece of HTML with its character formats, a paragraph for each block. */
export function htmlToRichText(html: string): RichText {
  const paras: TextPara[] = [];
  let para: TextPara = { runs: [] };
  /** The mark of an item that has no text yet. */
  let mark: string | undefined;
  /** The format of the paragraph that comes next. */
  let item: ParaStyle | undefined;

  const finish = () => {
    // An empty paragraph counts only once another has been kept, so two breaks in a row leave an
    // empty line between texts but none at the start.
    if (para.runs.length > 0 || paras.length > 0) paras.push(para);
    para = { runs: [] };
  };
  const finishStarted = () => {
    if (para.runs.length > 0) finish();
  };
  const add = (text: string, style: CharStyle) => {
    // Blanks between an item's tag and its text must not use up its format.
    if (item && text.trim()) {
      para.s = item;
      item = undefined;
    }
    const last = para.runs.at(-1);
    const isSame = last && isEqual(last.s ?? {}, style);
    if (isSame) last.t += text;
    else para.runs.push({ t: text, ...(Object.keys(style).length > 0 && { s: { ...style } }) });
  };
  const lastText = () => para.runs.at(-1)?.t ?? '';
  const addText = (text: string, style: CharStyle) => {
    const collapsed = text.replace(/[\r\n\t ]+/g, ' ');
    // A blank at the start of a paragraph, or after another blank or a tab, is dropped: "a " and "
    // b" from two elements become "a b".
    const shown = /^$|[ \t]$/.test(lastText()) ? collapsed.replace(/^ /, '') : collapsed;
    if (shown) add(shown, style);
  };
  /** A row of cells is one paragraph: lines within a cell go on in it. */
  const breakLine = (inCell: boolean, ends = finish) => {
    if (inCell) addText(' ', {});
    else ends();
  };
  /** The mark of an item stands before its first block. */
  const startBlock = () => {
    // A P within an LI finds just the mark, such as "4. ", in the open paragraph and goes on
    // behind it.
    if (para.runs.length !== 1 || lastText() !== mark) finishStarted();
  };
  const endCell = () => {
    const last = para.runs.at(-1);
    // Cells a and b leave a, tab, b, tab; the last tab goes when the ends are trimmed after the
    // walk.
    if (last) last.t = `${last.t.replace(/ +$/, '')}\t`;
    else add('\t', {});
  };
  const walk = (parent: Node, style: CharStyle, isPre: boolean, inCell: boolean) => {
    for (const node of parent.childNodes) {
      if (node instanceof Text && !isPre) addText(node.data, style);
      else if (node instanceof Text) {
        node.data.split(/\r\n?|\n/).forEach((line, i) => {
          if (i > 0) breakLine(inCell);
          if (line) add(line, style);
        });
      }
      if (!(node instanceof HTMLElement) || SKIPPED.has(node.tagName) || isIgnored(node)) continue;
      if (node.tagName === 'BR') {
        breakLine(inCell);
        continue;
      }
      const isBlock = BLOCKS.has(node.tagName);
      const isCell = node.tagName === 'TD' || node.tagName === 'TH';
      const inner = styleOf(node, style);
      if (isBlock) breakLine(inCell, startBlock);
      // A P within an LI that has no list format of its own must keep the one that the LI has set.
      if (isBlock) item = wordItem(node) ?? item;
      if (node.tagName === 'LI') {
        const found = itemOf(node);
        item = inCell ? undefined : found.para;
        // A row is one paragraph and takes no list format from its items, so within a cell the
        // mark is written out as text.
        mark = item ? undefined : found.mark;
        if (mark) add(mark, inner);
      }
      walk(node, inner, keepsBlanks(node) ?? isPre, inCell || isCell);
      if (isCell && !inCell) endCell();
      if (isBlock) breakLine(inCell, finishStarted);
      // An item without text must not hand its format on to the next paragraph.
      if (node.tagName === 'LI') item = undefined;
    }
  };
  walk(new DOMParser().parseFromString(html, 'text/html').body, {}, false, false);
  finishStarted();

  for (const { runs } of paras) {
    const last = runs.at(-1);
    if (last) last.t = last.t.replace(/[ \t]+$/, '');
  }
  const kept = paras.map(para => ({ ...para, runs: para.runs.filter(({ t }) => t !== '') }));
  while (kept[0]?.runs.length === 0) kept.shift();
  while (kept.at(-1)?.runs.length === 0) kept.pop();
  return { paras: kept.length > 0 ? kept : [{ runs: [{ t: '' }] }] };
}
