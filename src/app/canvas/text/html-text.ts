import { isEqual } from '../../core/equal.ts';
import type { CharStyle, RichText, TextPara } from '../../core/types/index.ts';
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

/** What stands before an item of a list. */
function markOf(item: Element): string {
  const list = item.parentElement;
  if (!(list instanceof HTMLOListElement)) return '• ';
  const before = [...list.children].filter(({ tagName }) => tagName === 'LI').indexOf(item);
  return `${list.start + before}. `;
}

/** Whether an element says that blanks and line ends in it are shown as they are. */
function keepsBlanks({ tagName, style }: HTMLElement): boolean | undefined {
  const collapse = style.getPropertyValue('white-space-collapse');
  return collapse ? collapse === 'preserve' || collapse === 'break-spaces' : tagName === 'PRE' || undefined;
}

/** The text of a copied piece of HTML with its character formats, a paragraph for each block. */
export function htmlToRichText(html: string): RichText {
  const paras: TextPara[] = [];
  let para: TextPara = { runs: [] };
  /** The mark of an item that has no text yet. */
  let mark: string | undefined;

  const finish = () => {
    if (para.runs.length > 0 || paras.length > 0) paras.push(para);
    para = { runs: [] };
  };
  const finishStarted = () => {
    if (para.runs.length > 0) finish();
  };
  const add = (text: string, style: CharStyle) => {
    const last = para.runs.at(-1);
    const isSame = last && isEqual(last.s ?? {}, style);
    if (isSame) last.t += text;
    else para.runs.push({ t: text, ...(Object.keys(style).length > 0 && { s: { ...style } }) });
  };
  const lastText = () => para.runs.at(-1)?.t ?? '';
  const addText = (text: string, style: CharStyle) => {
    const collapsed = text.replace(/[\r\n\t ]+/g, ' ');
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
    if (para.runs.length !== 1 || lastText() !== mark) finishStarted();
  };
  const endCell = () => {
    const last = para.runs.at(-1);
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
      if (!(node instanceof HTMLElement) || SKIPPED.has(node.tagName)) continue;
      if (node.tagName === 'BR') {
        breakLine(inCell);
        continue;
      }
      const isBlock = BLOCKS.has(node.tagName);
      const isCell = node.tagName === 'TD' || node.tagName === 'TH';
      const inner = styleOf(node, style);
      if (isBlock) breakLine(inCell, startBlock);
      if (node.tagName === 'LI') {
        mark = markOf(node);
        add(mark, inner);
      }
      walk(node, inner, keepsBlanks(node) ?? isPre, inCell || isCell);
      if (isCell && !inCell) endCell();
      if (isBlock) breakLine(inCell, finishStarted);
    }
  };
  walk(new DOMParser().parseFromString(html, 'text/html').body, {}, false, false);
  finishStarted();

  for (const { runs } of paras) {
    const last = runs.at(-1);
    if (last) last.t = last.t.replace(/[ \t]+$/, '');
  }
  const kept = paras.map(({ runs }) => ({ runs: runs.filter(({ t }) => t !== '') }));
  while (kept[0]?.runs.length === 0) kept.shift();
  while (kept.at(-1)?.runs.length === 0) kept.pop();
  return { paras: kept.length > 0 ? kept : [{ runs: [{ t: '' }] }] };
}
