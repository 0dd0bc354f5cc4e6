import { readsFromRight } from '../../core/text/reading.ts';
import type { CssColor } from '../../lib/css-color.ts';
import { namedFont } from './named-font.ts';
import type { Paint } from './part.ts';

/** Characters of one look that stand beside each other on a line; lengths in the text's own coordinates. */
export interface SvgRun {
  text: string;
  /** Where its first character begins, on the baseline. */
  x: number;
  y: number;
  /** Where each character begins, and the last one ends, along the baseline from `x`. */
  steps: number[];
  end: number;
  /** Degrees clockwise that it is turned by within the text. */
  turn: number;
  font: string;
  size: number;
  bold: boolean;
  weight: number;
  italic: boolean;
  underline: boolean;
  strike: boolean;
  /** Further length after every character. */
  spacing: number;
  color?: CssColor;
  /** What is drawn around and behind the letters. */
  halo?: { color: CssColor; width: number };
}

export interface SvgText {
  kind: 'text';
  runs: SvgRun[];
  anchor: string;
}

/** Reads the lines of a text that is laid out, run by run. */
export function readText(text: SVGTextElement, opacity: number, paint: Paint): SvgText {
  const runs: SvgRun[] = [];
  const walk = (element: Element, above: number): void => {
    const style = getComputedStyle(element);
    if (style.display === 'none') return;
    const own = element === text ? above : above * Number(style.opacity);
    const words = wordsOf(element);
    if (words && element instanceof SVGTextContentElement) {
      if (style.visibility === 'visible') runs.push(...runsOf(element, words, style, own, paint));
      return;
    }
    for (const child of element.children) walk(child, own);
  };
  walk(text, opacity);
  return { kind: 'text', runs, anchor: getComputedStyle(text).textAnchor };
}

/** Gives every piece of a drawing's texts an element of its own: the web engine tells places by element. */
export function separateTexts(root: SVGSVGElement): void {
  const mixed: Text[] = [];
  for (const text of root.querySelectorAll('text')) {
    const pieces = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
    while (pieces.nextNode()) {
      const piece = pieces.currentNode as Text;
      const { parentNode: holder } = piece;
      // A link is no text itself.
      if (holder!.childNodes.length > 1 || !(holder instanceof SVGTextContentElement)) mixed.push(piece);
    }
  }
  for (const piece of mixed) {
    const holder = document.createElementNS('http://www.w3.org/2000/svg', 'tspan');
    piece.replaceWith(holder);
    holder.append(piece);
  }
}

const wordsOf = ({ childNodes }: Element): string =>
  childNodes.length === 1 && childNodes[0]!.nodeType === Node.TEXT_NODE ? childNodes[0]!.textContent! : '';

function runsOf(
  element: SVGTextContentElement,
  written: string,
  style: CSSStyleDeclaration,
  opacity: number,
  paint: Paint,
): SvgRun[] {
  const count = element.getNumberOfChars();
  const width = Number.parseFloat(style.strokeWidth);
  const edge = width > 0 ? paint(style.stroke, opacity * Number(style.strokeOpacity)) : undefined;
  const color = paint(style.fill, opacity * Number(style.fillOpacity)) ?? edge;
  const halo = edge && style.paintOrder.startsWith('stroke') ? { color: edge, width: width / 2 } : undefined;
  const size = Number.parseFloat(style.fontSize) || 12;
  const weight = Number(style.fontWeight) || 400;
  const decoration = style.textDecorationLine;
  const { font, bold, italic } = namedFont(style.fontFamily);
  const look = {
    font,
    size,
    weight,
    bold: bold || weight >= 600,
    italic: italic || style.fontStyle !== 'normal',
    underline: decoration.includes('underline'),
    strike: decoration.includes('line-through'),
    spacing: Number.parseFloat(style.letterSpacing) || 0,
    color,
    ...(halo && { halo }),
  };
  const lower = count > 0 ? baselineShift(element, style, size) : 0;
  const shown = shownText(written, count);
  const whole = readsFromRight(shown) ? lineReadFromRight(element, shown, size, lower) : undefined;
  if (whole) return [{ ...whole, ...look }];
  const runs: SvgRun[] = [];
  let run: SvgRun | undefined;
  let before: Place = { x: 0, y: 0 };
  for (let i = 0; i < count; i++) {
    if (run && /[\udc00-\udfff]/.test(shown[i] ?? '')) {
      // The second half of a character has no place of its own.
      run.text += shown[i];
      run.steps.push(run.end);
      continue;
    }
    const turn = element.getRotationOfChar(i);
    const { x, y } = lowered(element.getStartPositionOfChar(i), lower, turn);
    if (!run || run.turn !== turn || !follows(before, { x, y }, turn, size)) {
      run = { text: '', x, y, steps: [], end: 0, turn, ...look };
      runs.push(run);
    }
    before = lowered(element.getEndPositionOfChar(i), lower, turn);
    run.text += shown[i] ?? '';
    run.steps.push(Math.hypot(x - run.x, y - run.y));
    run.end = Math.hypot(before.x - run.x, before.y - run.y);
  }
  return runs;
}

/** A line with letters that don't follow each other from the left, as one run; nothing if they aren't all on one line. */
function lineReadFromRight(element: SVGTextContentElement, text: string, size: number, lower: number) {
  const turn = element.getRotationOfChar(0);
  const first = element.getStartPositionOfChar(0);
  const sides = Array.from({ length: text.length }, (_, i) =>
    [element.getStartPositionOfChar(i), element.getEndPositionOfChar(i)].map(side => offsetOf(first, side, turn)),
  );
  if (sides.flat().some(({ down }) => Math.abs(down) > 0.01 * size)) return undefined;
  const widths = sides.map(([from, to]) => Math.abs(to!.along - from!.along));
  const left = Math.min(...sides.flat().map(({ along }) => along));
  let end = 0;
  const steps = widths.map(width => {
    end += width;
    return end - width;
  });
  const angle = (turn * Math.PI) / 180;
  const start = { x: first.x + left * Math.cos(angle), y: first.y + left * Math.sin(angle) };
  return { text, ...lowered(start, lower, turn), steps, end, turn };
}

let surface: CanvasRenderingContext2D | null | undefined;

/** How far below its given place a text has its letters' baseline, as it may be placed by its middle or its top. */
function baselineShift(element: SVGTextContentElement, style: CSSStyleDeclaration, size: number): number {
  if (/^(auto|alphabetic)$/.test(style.dominantBaseline) || element.getRotationOfChar(0)) return 0;
  surface ??= document.createElement('canvas').getContext('2d');
  if (!surface) return 0;
  surface.font = `${style.fontStyle} ${style.fontWeight} 100px ${style.fontFamily}`;
  const ascent = (surface.measureText('x').fontBoundingBoxAscent / 100) * size;
  return element.getExtentOfChar(0).y + ascent - element.getStartPositionOfChar(0).y;
}

/** A place moved down across a text that is turned by so many degrees clockwise. */
function lowered({ x, y }: Place, by: number, turn: number): Place {
  const angle = (turn * Math.PI) / 180;
  return by ? { x: x - by * Math.sin(angle), y: y + by * Math.cos(angle) } : { x, y };
}

/** Whether a character stands behind another on the same baseline. */
function follows(end: Place, start: Place, turn: number, size: number): boolean {
  const { along, down } = offsetOf(end, start, turn);
  return Math.abs(down) < 0.01 * size && Math.abs(along) < 0.25 * size;
}

interface Place {
  x: number;
  y: number;
}

/** How far one place lies behind and below another for who reads a text that is turned by so many degrees clockwise. */
export function offsetOf(from: Place, to: Place, turn: number): { along: number; down: number } {
  const angle = (turn * Math.PI) / 180;
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  return {
    along: dx * Math.cos(angle) + dy * Math.sin(angle),
    down: dy * Math.cos(angle) - dx * Math.sin(angle),
  };
}

/** The characters that are shown of a text whose blanks may have been drawn together. */
function shownText(written: string, count: number): string {
  const asWritten = written.replace(/[\t\r\n]/g, ' ');
  if (asWritten.length === count) return asWritten;
  const closed = asWritten.replace(/ +/g, ' ');
  const ways = [closed, closed.trimStart(), closed.trimEnd(), closed.trim()];
  return ways.find(way => way.length === count) ?? closed.trim().padEnd(count).slice(0, count);
}
