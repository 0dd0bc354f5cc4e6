import { endTextBox, endTexts, type LineEnds } from '../model/end-texts.ts';
import { hasText } from '../model/rich-text.ts';
import { effectiveStyle } from '../style/effective.ts';
import { inOneLine, labelExtent } from '../style/label-box.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Page, Point, Rect } from '../types/index.ts';
import { LOOP } from './diagram.ts';
import type { LayoutGraph } from './graph.ts';
import { messagesOn } from './messages.ts';

export interface Size {
  w: number;
  h: number;
}

/** What the texts of the connectors cover, by their ids. */
export function textsOf(doc: Doc, page: Page, { edges, loops }: LayoutGraph): ReadonlyMap<string, Size> {
  const theme = themeOf(doc, page);
  const lengths = new Map([...messagesOn(page)].map(([message, line]) => [line, page.shapes[message]!.w]));
  return new Map(
    [...edges, ...loops].flatMap(({ c }) => {
      const line = page.shapes[c]!;
      const ends = line.sol?.ends;
      const length = lengths.get(c);
      if (length !== undefined) return [[c, { w: length, h: length }] as const];
      if (!ends && !hasText(line)) return [];
      const style = effectiveStyle(doc, line, theme);
      const text = hasText(line) ? labelExtent(inOneLine(line), style) : null;
      const [{ w, h }, around] = [text ?? { w: 0, h: 0 }, ends ? endsExtent(ends, style.char.size) : { w: 0, h: 0 }];
      return text || ends ? [[c, { w: w + around.w, h: h + around.h }] as const] : [];
    }),
  );
}

/** A line as long as this has room for all texts at its ends, in inches. */
const LONG = 100;
/** What of its ends is free of texts in any case. */
const FREE = 0.3;

/** What the texts at both ends of a line take of its length, where it runs level and where it stands upright. */
function endsExtent(ends: LineEnds, size: number | undefined): Size {
  const [w, h] = (['x', 'y'] as const).map(axis => {
    const way = [0, LONG].map(at => ({ x: 0, y: 0, [axis]: at }));
    const side = axis === 'x' ? 'w' : 'h';
    const taken = (texts: LineEnds) =>
      endTexts(way, texts, size).reduce((most, text) => {
        const box = endTextBox(text);
        return Math.max(most, Math.min(box[axis] + box[side], LONG - box[axis]));
      }, 0);
    return Math.max(0, taken({ b: ends.b, bRole: ends.bRole }) + taken({ e: ends.e, eRole: ends.eRole }) - FREE);
  });
  return { w: w!, h: h! };
}

/** How far texts of connectors may reach out of the left side of an arranged block. */
export function textsBeyond(
  { nodeIds, edges, loops }: LayoutGraph,
  texts: ReadonlyMap<string, Size>,
  boxes: readonly Rect[],
  offsets: readonly Point[],
): number {
  const numbers = new Map(nodeIds.map((id, i) => [id, i]));
  // In a tree they stand on the lines, else other lines may run there.
  const isTree = edges.length < nodeIds.length;
  return [...edges, ...loops].reduce((most, { a, b, c }) => {
    const text = texts.get(c);
    if (!text) return most;
    const isLoop = a === b;
    const reaches = [a, b].map(id => {
      const i = numbers.get(id)!;
      return (isTree && !isLoop ? text.w / 2 : text.w + LOOP + boxes[i]!.w / 2) - offsets[i]!.x;
    });
    return Math.max(most, ...reaches);
  }, 0);
}
