import { mapLinePoints, shift } from '../core/model/line-points.ts';
import type { Doc, Page, Shape, ThemeRef } from '../core/types/index.ts';
import { deepCopy } from '../core/update.ts';

declare module '../core/types/solution.ts' {
  interface SolutionData {
    /** The shape is scenery: pictures of the drawing alone leave it out of account. */
    background?: boolean | string;
  }
}

/** The background pages behind a page, farthest first; one that is met again ends the chain. */
export function backPages(doc: Doc, page: Page): Page[] {
  const chain = [page];
  for (;;) {
    const { backPage } = chain[0]!;
    const next = backPage && doc.pages.find(({ id }) => id === backPage);
    if (!next || chain.some(({ id }) => id === next.id)) return chain.slice(0, -1);
    chain.unshift(covering(next, page));
  }
}

interface Fitted {
  page: Page;
  dx: number;
  dy: number;
}

/** Background pages as they lie behind other pages, by the id of these. */
const fitted = new WeakMap<Page, Map<string, Fitted>>();
/** The ids of the pages that they lie behind. */
const fronts = new WeakMap<Page, string>();

/** The page whose name and number a page shows: one that was taken from `backPages` lies behind another. */
export const frontPage = (doc: Doc, page: Page): Page => doc.pages.find(({ id }) => id === fronts.get(page)) ?? page;

/**
 * A background or border that covers its own page covers the page in front too, however large that is, and has the
 * colours of its theme unless its own page has a theme. What else there is lies behind the first sheet.
 */
function covering(back: Page, front: Page): Page {
  const { w, h } = front;
  // A page that grew to the left or upwards has other sheets before its first.
  const { x: dx, y: dy } = front.autoBase ?? { x: 0, y: 0 };
  const theme = back.theme ?? front.theme;
  const isFitting = (page: Page) => page.w === w && page.h === h && page.theme === theme;
  const known = fitted.get(back) ?? new Map<string, Fitted>();
  fitted.set(back, known);
  const last = known.get(front.id);
  if (last && isFitting(last.page) && last.dx === dx && last.dy === dy) return last.page;
  const page = { ...back, w, h, ...(theme && { theme }) };
  const covers = back.root.filter(id => back.shapes[id] && coversPage(back, back.shapes[id]));
  if (covers.length > 0 && (back.w !== w || back.h !== h)) {
    page.shapes = { ...back.shapes };
    for (const id of covers) page.shapes[id] = { ...back.shapes[id]!, x: w / 2, y: h / 2, w, h };
  }
  if (dx || dy) {
    page.shapes = { ...page.shapes };
    for (const id of back.root) {
      if (!back.shapes[id] || covers.includes(id)) continue;
      const shape = deepCopy(back.shapes[id]);
      shape.x += dx;
      shape.y += dy;
      if (shape.kind === 'line') mapLinePoints(shape, shift(dx, dy));
      page.shapes[id] = shape;
    }
  }
  known.set(front.id, { page, dx, dy });
  fronts.set(page, front.id);
  return page;
}

/** The theme in which a background page without one of its own is seen first, behind another page. */
export function themeInFront(doc: Doc, page: Page): ThemeRef | undefined {
  if (!page.bg || page.theme) return undefined;
  const front = doc.pages.find(other => !other.bg && backPages(doc, other).some(({ id }) => id === page.id));
  return front?.theme;
}

const TOLERANCE = 1e-6;

const coversPage = (page: Page, { sol, x, y, w, h }: Shape): boolean =>
  Boolean(sol?.background || sol?.border) &&
  [w - page.w, h - page.h, x - page.w / 2, y - page.h / 2].every(difference => Math.abs(difference) < TOLERANCE);
