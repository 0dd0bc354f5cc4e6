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

/** How far texts of connectors that lead back to their shape may reach out of the left side of an arranged block. */
export function textsBeyond(
  { nodeIds, loops }: LayoutGraph,
  texts: ReadonlyMap<string, Size>,
  boxes: readonly Rect[],
  offsets: readonly Point[],
): number {
  return loops.reduce((most, { a, c }) => {
    const [text, i] = [texts.get(c), nodeIds.indexOf(a)];
    return text ? Math.max(most, text.w + LOOP - offsets[i]!.x + boxes[i]!.w / 2) : most;
  }, 0);
}
