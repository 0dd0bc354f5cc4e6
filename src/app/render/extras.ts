import type { ComponentChildren } from 'preact';
import { renderExtensions } from '../core/registries/hooks.ts';
import type { Doc, Page, Shape } from '../core/types/index.ts';

const isEmpty = (drawn: ComponentChildren) =>
  drawn === null || drawn === undefined || typeof drawn === 'boolean' || (Array.isArray(drawn) && drawn.length === 0);

/** What other parts of the editor draw on the shapes of a page; nothing while none does. */
export function extrasRenderer(doc: Doc, page: Page): ((shape: Shape) => ComponentChildren) | undefined {
  const { render, more } = renderExtensions;
  const renderers = render ? [render, ...more] : more;
  if (renderers.length === 0) return undefined;
  return shape => {
    const drawn = renderers.map(extra => extra(doc, page, shape)).filter(part => !isEmpty(part));
    return drawn.length > 1 ? drawn : drawn[0];
  };
}
