const SVG = 'http://www.w3.org/2000/svg';

/** Elements that begin a new line, and those whose text is not shown. */
const LINES = /^(br|div|p|li|h\d|tr)$/i;
const UNSEEN = /^(script|style|template)$/i;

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
  if (other?.localName === 'text' && lines.length > 0)
    write(other, lines, lengthOf(other, 'x'), lengthOf(other, 'y'), 0);
  if (other || lines.length === 0 || !w || !h) {
    element.remove();
    return;
  }
  const text = element.ownerDocument.createElementNS(SVG, 'text');
  text.setAttribute('text-anchor', 'middle');
  write(text, lines, x + w / 2, y + h / 2, 0.35);
  element.replaceWith(text);
}

const lengthOf = (element: Element, name: string): number => Number.parseFloat(element.getAttribute(name) ?? '') || 0;

function linesOf(element: Element): string[] {
  const lines = [''];
  const walk = (node: Node): void => {
    if (node.nodeType === Node.TEXT_NODE) lines.push(`${lines.pop() ?? ''}${node.textContent}`);
    if (node instanceof Element) {
      if (UNSEEN.test(node.localName)) return;
      if (LINES.test(node.localName)) lines.push('');
    }
    node.childNodes.forEach(walk);
  };
  walk(element);
  return lines.map(line => line.replace(/\s+/g, ' ').trim()).filter(Boolean);
}

/** Writes lines about a height; `lower` is how far the baseline of one alone lies below it, in parts of the font size. */
function write(text: Element, lines: readonly string[], x: number, y: number, lower: number): void {
  const parts = lines.map((line, i) => {
    const part = text.ownerDocument.createElementNS(SVG, 'tspan');
    const down = (i - (lines.length - 1) / 2) * 1.2 + lower;
    for (const [name, value] of Object.entries({ x, y, dy: `${down}em` })) part.setAttribute(name, String(value));
    part.textContent = line;
    return part;
  });
  text.replaceChildren(...parts);
}
