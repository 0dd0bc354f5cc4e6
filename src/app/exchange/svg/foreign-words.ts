import { linesOf, lineWidth, type Piece, wrapped } from './label-lines.ts';
import { namedFont } from './named-font.ts';

const SVG = 'http://www.w3.org/2000/svg';

/**
 * Puts a text in the place of an element that holds a piece of a web page: some programs write all their labels so. Where
 * the drawing has a text for programs that don't know such pieces, which may be cut off, that one gets all the words.
 */
export function keepWords(element: Element): void {
  const lines = linesOf(element);
  const other = element.parentElement?.localName === 'switch' ? element.nextElementSibling : null;
  const [x, y, w, h] = ['x', 'y', 'width', 'height'].map(name => lengthOf(element, name)) as [
    number,
    number,
    number,
    number,
  ];
  if (other?.localName === 'text' && lines.length > 0) {
    const size = lengthOf(other, 'font-size') || USUAL_SIZE;
    const [frame] = element.children;
    const { width = '', alignItems = '', whiteSpace = '' } = frame instanceof HTMLElement ? frame.style : {};
    const { font } = namedFont(other.getAttribute('font-family') ?? '');
    const room = Number.parseFloat(width);
    // One pixel of width says that the words don't wrap.
    const shown = room > 1 && whiteSpace !== 'nowrap' ? lines.flatMap(line => wrapped(line, room, font, size)) : lines;
    const hangs = /end/.test(alignItems) ? 1 : /start/.test(alignItems) ? 0 : 0.5;
    const middle = lengthOf(other, 'x');
    const [top, bottom] = write(other, shown, middle, lengthOf(other, 'y') - LOWER * size, size, hangs);
    const ground = groundOf(element);
    if (ground && other.getAttribute('text-anchor') === 'middle') {
      const wide = Math.max(...shown.map(line => lineWidth(line, font, size)));
      const rect = element.ownerDocument.createElementNS(SVG, 'rect');
      const look = { x: middle - wide / 2, y: top, width: wide, height: bottom - top, fill: ground };
      for (const [name, value] of Object.entries(look)) rect.setAttribute(name, String(value));
      element.parentElement!.before(rect);
    }
  }
  if (other || lines.length === 0 || !w || !h) {
    element.remove();
    return;
  }
  const text = element.ownerDocument.createElementNS(SVG, 'text');
  text.setAttribute('text-anchor', 'middle');
  write(text, lines, x + w / 2, y + h / 2, USUAL_SIZE);
  element.replaceWith(text);
}

/** The colour behind the words, which keeps the lines below them away. */
const groundOf = (element: Element): string | undefined =>
  [...element.querySelectorAll('*')]
    .map(part => (part instanceof HTMLElement ? part.style.backgroundColor : ''))
    .find(color => color && color !== 'transparent');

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
