import { store } from '../../core/store/store.ts';
import type { Hyperlink } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';

/** The first hyperlink of the shape that an element draws, or of a group around it. */
export function linkOf(element: Element): Hyperlink | undefined {
  for (let at = element.closest('[data-sid]'); at; at = at.parentElement?.closest('[data-sid]') ?? null) {
    const id = at.getAttribute('data-sid')!;
    const pageId = at.closest('[data-page]')?.getAttribute('data-page');
    const link = store.doc.pages.find(page => page.id === pageId)?.shapes[id]?.links?.[0];
    if (link) return link;
  }
  return undefined;
}

export function followLink({ address = '' }: Hyperlink): void {
  if (address) bridge?.openExternal(address).catch(console.error);
}
