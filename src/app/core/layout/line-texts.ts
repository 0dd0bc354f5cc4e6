import { hasText } from '../model/rich-text.ts';
import { effectiveStyle } from '../style/effective.ts';
import { labelExtent } from '../style/label-box.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Page, Point, Rect } from '../types/index.ts';
import { LOOP } from './diagram.ts';
import type { LayoutGraph } from './graph.ts';

export interface Size {
  w: number;
  h: number;
}

/** What the texts of the connectors cover, by their ids. */
export function textsOf(doc: Doc, page: Page, { edges, loops }: LayoutGraph): ReadonlyMap<string, Size> {
  const theme = themeOf(doc, page);
  return new Map(
    [...edges, ...loops].flatMap(({ c }) => {
      const line = page.shapes[c]!;
      const text = hasText(line) && labelExtent(line, effectiveStyle(doc, line, theme));
      return text ? [[c, text] as const] : [];
    }),
  );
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
