import { readCssColor } from '../../lib/css-color.ts';
import { linesOf, lineWidth, type Piece, wrapped } from './label-lines.ts';
import { namedFont } from './named-font.ts';
import type { StyleOf } from './style-reader.ts';

const SVG = 'http://www.w3.org/2000/svg';

/**
 * Puts a text in the place of an element that holds a piece of a web page: some programs write all their labels so. Where
 * the drawing has a text for programs that don't know such pieces, which may be cut off, that one gets all the words.
 */
export function keepWords(element: Element, styleOf: StyleOf): void {
  const lines = linesOf(element);
  const other = element.parentElement?.localName === 'switch' ? element.nextElementSibling : null;
  if (lines.length > 0) {
    if (!other) element.before(...ownText(element, lines, styleOf));
    else if (other.localName === 'text') completeText(other, element, lines, styleOf);
  }
  element.remove();
}

/** Gives a text that stands for a piece of a web page all its words, and the area behind them. */
function completeText(text: Element, element: Element, lines: readonly Piece[][], styleOf: StyleOf): void {
  const size = lengthOf(text, 'font-size') || USUAL_SIZE;
  const [frame] = element.children;
  const { width = '', alignItems = '', whiteSpace = '' } = frame instanceof HTMLElement ? frame.style : {};
  const { font } = namedFont(text.getAttribute('font-family') ?? '');
  const room = Number.parseFloat(width);
  // One pixel of width says that the words don't wrap.
  const shown = room > 1 && whiteSpace !== 'nowrap' ? lines.flatMap(line => wrapped(line, room, font, size)) : lines;
  const hangs = /end/.test(alignItems) ? 1 : /start/.test(alignItems) ? 0 : 0.5;
  const middle = lengthOf(text, 'x');
  const [top, bottom] = write(text, shown, middle, lengthOf(text, 'y') - LOWER * size, size, hangs);
  if (text.getAttribute('text-anchor') !== 'middle') return;
  const wide = Math.max(...shown.map(line => lineWidth(line, font, size)));
  const place = { x: middle - wide / 2, y: top, width: wide, height: bottom - top };
  element.parentElement!.before(...groundOf(element, place, styleOf));
}

/** The text of a piece of a web page for which the drawing has no other, with the area behind it. */
function ownText(element: Element, lines: readonly Piece[][], styleOf: StyleOf): Element[] {
  const [x, y] = [lengthOf(element, 'x'), lengthOf(element, 'y')];
  const [width, height] = [lengthOf(element, 'width'), lengthOf(element, 'height')];
  if (!width || !height) return [];
  const said = (property: string) => within(element, property, styleOf) || around(element, property, styleOf);
  const size = Number(/^([\d.]+)px$/.exec(around(element, 'font-size', styleOf))?.[1] ?? USUAL_SIZE);
  const { font } = namedFont(around(element, 'font-family', styleOf));
  // The room for a single line is that which its own font needs.
  const isBroken = height > 2 * size && said('white-space') !== 'nowrap';
  const shown = isBroken ? lines.flatMap(line => wrapped(line, width, font, size)) : lines;
  const align = said('text-align') + within(element, 'justify-content', styleOf);
  const [anchor, at] = /center/.test(align) ? ['middle', 0.5] : /right|end/.test(align) ? ['end', 1] : ['start', 0];
  const text = element.ownerDocument.createElementNS(SVG, 'text');
  text.setAttribute('text-anchor', anchor);
  write(text, shown, x + at * width, y + height / 2, size);
  return [...groundOf(element, { x, y, width, height }, styleOf), text];
}

/** What the innermost part of a piece of a web page that has any of a style has of it. */
const within = (element: Element, property: string, styleOf: StyleOf, isAny: (value: string) => unknown = Boolean) =>
  [...element.querySelectorAll('*')].map(part => styleOf(part, property)).findLast(isAny) ?? '';

/** What an element has of a style, or the next one around it that has any. */
function around(element: Element | null, property: string, styleOf: StyleOf): string {
  return element ? styleOf(element, property) || around(element.parentElement, property, styleOf) : '';
}

/** The area behind the words, if there is one: it keeps the lines below them away. */
function groundOf(element: Element, place: object, styleOf: StyleOf): Element[] {
  const fill = within(element, 'background-color', styleOf, color => readCssColor(color)?.alpha);
  if (!fill) return [];
  const rect = element.ownerDocument.createElementNS(SVG, 'rect');
  for (const [name, value] of Object.entries({ ...place, fill })) rect.setAttribute(name, String(value));
  // Style sheets may have other wishes for the boxes of the drawing.
  for (const [name, value] of Object.entries({ fill, opacity: '1', stroke: 'none' }))
    rect.style.setProperty(name, value);
  return [rect];
}

const lengthOf = (element: Element, name: string): number => Number.parseFloat(element.getAttribute(name) ?? '') || 0;

/** How far below the middle of a line its baseline lies, in parts of the font size. */
const LOWER = 0.35;
const LINE_HEIGHT = 1.2;
/** Pixels of texts that say nothing of their size. */
const USUAL_SIZE = 16;

/**
 * Writes lines in a text of that size. The middle of the first line lies at a height, or that of the last (`hangs` is 1),
 * or of them all (0.5). Gives the heights at which they begin and end.
 */
function write(
  text: Element,
  lines: readonly Piece[][],
  x: number,
  y: number,
  usual: number,
  hangs = 0.5,
): [top: number, bottom: number] {
  const tspan = (attributes: object) => {
    const part = text.ownerDocument.createElementNS(SVG, 'tspan');
    for (const [name, value] of Object.entries(attributes)) part.setAttribute(name, String(value));
    return part;
  };
  const heights = lines.map(line => LINE_HEIGHT * Math.max(...line.map(({ size = usual }) => size)));
  const [first = 0, last = 0] = [heights[0], heights.at(-1)];
  const rest = heights.reduce((sum, height) => sum + height, 0) - (first + last) / 2;
  const start = y - first / 2 - hangs * rest;
  let top = start;
  const parts = lines.map((line, i) => {
    const height = heights[i]!;
    const part = tspan({ x, y: top + height / 2 + (LOWER * height) / LINE_HEIGHT });
    top += height;
    for (const { text: words, size, look } of line) {
      const piece = tspan({ ...look, ...(size !== undefined && { 'font-size': size }) });
      piece.textContent = words;
      part.append(piece);
    }
    return part;
  });
  text.replaceChildren(...parts);
  return [start, top];
}
