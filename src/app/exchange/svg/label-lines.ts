import { measurer } from '../../core/text/measure.ts';

/** Elements that begin a new line, and those whose text is not shown. */
const LINES = /^(br|div|p|li|h\d|tr)$/i;
const UNSEEN = /^(script|style|template)$/i;

/** Words that look alike. */
export interface Piece {
  text: string;
  /** Pixels, where the words have a size of their own. */
  size?: number;
  /** The styles of SVG texts that they have besides. */
  look: Readonly<Record<string, string>>;
}

const BOLD = /^(b|strong|h\d|th)$/i;
const ITALIC = /^(i|em)$/i;

/** What an element of a web page says of its words. */
function lookOf(element: Element): Pick<Piece, 'size' | 'look'> {
  const {
    fontWeight = '',
    fontStyle = '',
    fontSize = '',
    color = '',
  } = element instanceof HTMLElement ? element.style : {};
  const size = /px$/.test(fontSize) ? Number.parseFloat(fontSize) : 0;
  const weight = fontWeight || (BOLD.test(element.localName) ? 'bold' : '');
  const slant = fontStyle || (ITALIC.test(element.localName) ? 'italic' : '');
  const named = element.localName === 'font' ? (element.getAttribute('color') ?? '') : '';
  const ink = color || (/^#?\w+$/.test(named) ? named : '');
  return {
    ...(size > 0 && { size }),
    look: {
      ...(weight && { 'font-weight': weight }),
      ...(slant && { 'font-style': slant }),
      ...(ink && { fill: ink }),
    },
  };
}

function trimEnd(line: readonly Piece[]): void {
  const last = line.at(-1);
  if (last) last.text = last.text.trimEnd();
}

/** The lines of text in a piece of a web page. */
export function linesOf(element: Element): Piece[][] {
  const lines: Piece[][] = [[]];
  const walk = (node: Node, around: Pick<Piece, 'size' | 'look'>): void => {
    if (node.nodeType === Node.TEXT_NODE) {
      const line = lines.at(-1)!;
      const text = (node.textContent ?? '').replace(/\s+/g, ' ');
      const isNext = /^$| $/.test(line.at(-1)?.text ?? '');
      const shown = isNext ? text.trimStart() : text;
      if (shown) line.push({ ...around, text: shown });
    }
    let look = around;
    if (node instanceof Element) {
      if (UNSEEN.test(node.localName)) return;
      if (LINES.test(node.localName)) lines.push([]);
      const own = lookOf(node);
      look = { ...around, ...own, look: { ...around.look, ...own.look } };
    }
    for (const child of node.childNodes) walk(child, look);
  };
  walk(element, { look: {} });
  lines.forEach(trimEnd);
  return lines.map(line => line.filter(({ text }) => text)).filter(({ length }) => length > 0);
}

/** Measures texts that look like a piece. */
const widthIn = ({ size, look }: Piece, font: string, usual: number) =>
  measurer({ font, bold: /bold|[6-9]00/.test(look['font-weight'] ?? '') }, size ?? usual);

/** Words with what stands behind them; a line may end after a hyphen too. */
const WORDS = /[^\s-]*(?:-+|\s+|$)/g;

/** The lines into which a web page breaks one in so much room. */
export function wrapped(line: readonly Piece[], room: number, font: string, usual: number): Piece[][] {
  const lines: Piece[][] = [[]];
  let taken = 0;
  for (const piece of line) {
    const widthOf = widthIn(piece, font, usual);
    for (const word of piece.text.match(WORDS)?.filter(Boolean) ?? []) {
      if (taken > 0 && taken + widthOf(word.trimEnd()) > room + 0.5) {
        lines.push([]);
        taken = 0;
      }
      taken += widthOf(word);
      const last = lines.at(-1)!;
      const before = last.at(-1);
      if (before?.look === piece.look && before.size === piece.size) before.text += word;
      else last.push({ ...piece, text: word });
    }
  }
  lines.forEach(trimEnd);
  return lines;
}

/** How wide a line is in a font of which the usual size is given. */
export const lineWidth = (line: readonly Piece[], font: string, usual: number): number =>
  line.reduce((sum, piece) => sum + widthIn(piece, font, usual)(piece.text), 0);
