import { hasText } from '../model/rich-text.ts';
import { recalcHooks } from '../registries/hooks.ts';
import { effectiveStyle } from '../style/effective.ts';
import { layoutText } from '../text/layout.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Page, Shape } from '../types/index.ts';

/** Inches of a box without words, and of one with few. */
export const USUAL_WIDTH = 1.5;
/** Points beside a text that just fits: none of its lines is broken for a rounding. */
const SLACK = 1;
/** Inches that stay free at the edges of the page. */
const EDGE = 0.1;

/** Inches that a text takes with its margins when none of its lines is broken. */
export function unbrokenWidth(doc: Doc, page: Page, shape: Shape): number {
  const { char, para, block } = effectiveStyle(doc, shape, themeOf(doc, page));
  const { marginL = 4, marginR = 4 } = block;
  const lines = hasText(shape) ? layoutText(shape.text!, char, para, 1e5, 0, 'top', { wrap: false }).lines : [];
  return (Math.max(0, ...lines.map(({ w }) => w)) + (para.indentLeft ?? 0) + marginL + marginR + SLACK) / 72;
}

/**
 * Where a box stands that gets wider with its text: about its middle, until it meets an edge of the page, then to the other side.
 * Only a text that is longer than the page is wide is broken into lines. Nothing for other boxes.
 */
export function widened(doc: Doc, page: Page, shape: Shape): Pick<Shape, 'x' | 'w'> | undefined {
  const { beh, angle, parent, locX = 0.5 } = shape;
  if (!beh?.textWidens || angle || parent) return undefined;
  const w = Math.min(Math.max(USUAL_WIDTH, unbrokenWidth(doc, page, shape)), page.w - 2 * EDGE);
  const middle = shape.x + (0.5 - locX) * shape.w;
  const left = Math.min(Math.max(middle - w / 2, EDGE), page.w - EDGE - w);
  return { x: left + locX * w, w };
}

/** A text box that nobody has drawn, but for a click, is as wide as its text; one that was sized by hand keeps its width. */
recalcHooks.add(({ doc, before, page, base, changed }) => {
  for (const id of changed) {
    const [was, now] = [before?.shapes[id], base.shapes[id]!];
    if (!was || !now.beh?.textWidens) continue;
    const shape = page.shapes[id]!;
    if (now.text !== was.text || now.style !== was.style) Object.assign(shape, widened(doc, page, now));
    else if (now.w !== was.w) {
      const { textWidens: _, ...beh } = now.beh;
      shape.beh = beh;
    }
  }
});
