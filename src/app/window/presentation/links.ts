import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';

/** The shape with hyperlinks that an element draws, or that is a group around it. */
export function linkedShape(element: Element): Shape | undefined {
  for (let at = element.closest('[data-sid]'); at; at = at.parentElement?.closest('[data-sid]') ?? null) {
    const pageId = at.closest('[data-page]')?.getAttribute('data-page');
    const shape = store.doc.pages.find(page => page.id === pageId)?.shapes[at.getAttribute('data-sid')!];
    if (shape?.links?.length) return shape;
  }
  return undefined;
}
