import { store } from '../../core/store/store.ts';
import { spokenName } from '../../core/style/spoken-name.ts';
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

/** Goes on from the shape with hyperlinks that has the focus to the next one, or to the one before; gives where that is. */
export function focusNextLink(slide: Element, step: 1 | -1): DOMRect | undefined {
  const links = [...slide.querySelectorAll<SVGElement>('[data-sid]')].filter(
    element => linkedShape(element)?.id === element.getAttribute('data-sid'),
  );
  const now = links.indexOf(document.activeElement as SVGElement);
  const next = links[now < 0 && step < 0 ? links.length - 1 : now + step];
  if (!next) return undefined;
  const shape = linkedShape(next)!;
  const page = store.doc.pages.find(({ shapes }) => shapes[shape.id] === shape)!;
  next.setAttribute('role', 'link');
  next.setAttribute('aria-label', spokenName(store.doc, page, shape));
  next.setAttribute('tabindex', '-1');
  next.focus();
  return next.getBoundingClientRect();
}
