/** The id in a value such as `url("#a")`. */
export const referenceIn = (value: string): string | undefined => /^url\(["']?#([^"')]+)["']?\)/.exec(value)?.[1];

/** The element of the same drawing that a value such as `url("#a")` names. */
export function namedBy(element: Element, value: string): Element | null {
  const id = referenceIn(value);
  const root = element.getRootNode();
  return id !== undefined && root instanceof ShadowRoot ? root.getElementById(id) : null;
}
