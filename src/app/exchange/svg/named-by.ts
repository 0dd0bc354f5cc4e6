/** The id in a value such as `url("#a")`. */
export const referenceIn = (value: string): string | undefined => /^url\(["']?#([^"')]+)["']?\)/.exec(value)?.[1];

/** The element of the same drawing that a value such as `url("#a")` names. */
export function namedBy(element: Element, value: string): Element | null {
  const id = referenceIn(value);
  const root = element.getRootNode();
  return id !== undefined && root instanceof ShadowRoot ? root.getElementById(id) : null;
}

export const addressOf = (element: Element): string =>
  (element.getAttribute('href') ?? element.getAttribute('xlink:href') ?? '').trim();

/** The element that a `use` element shows; nothing for any other. */
export const copiedBy = (element: Element): Element | null =>
  element.localName === 'use' ? namedBy(element, `url(${addressOf(element)})`) : null;
