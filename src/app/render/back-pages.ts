import type { Doc, Page, Shape } from '../core/types/index.ts';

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

/** Background pages as they lie behind other pages, by the id of these. */
const fitted = new WeakMap<Page, Map<string, Page>>();

/**
 * A background or border that covers its own page covers the page in front too, however large that is, and has the
 * colours of its theme unless its own page has a theme.
 */
function covering(back: Page, front: Page): Page {
  const { w, h } = front;
  const theme = back.theme ?? front.theme;
  const isFitting = (page: Page) => page.w === w && page.h === h && page.theme === theme;
  if (isFitting(back)) return back;
  const known = fitted.get(back) ?? new Map<string, Page>();
  fitted.set(back, known);
  const last = known.get(front.id);
  if (last && isFitting(last)) return last;
  const shapes = { ...back.shapes };
  for (const id of back.root) {
    const shape = shapes[id];
    if (shape && coversPage(back, shape)) shapes[id] = { ...shape, x: w / 2, y: h / 2, w, h };
  }
  const page = { ...back, w, h, shapes, ...(theme && { theme }) };
  known.set(front.id, page);
  return page;
}

const TOLERANCE = 1e-6;

const coversPage = (page: Page, { sol, x, y, w, h }: Shape): boolean =>
  Boolean(sol?.background || sol?.border) &&
  [w - page.w, h - page.h, x - page.w / 2, y - page.h / 2].every(difference => Math.abs(difference) < TOLERANCE);
