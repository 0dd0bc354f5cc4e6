/**
 * How many elements an SVG picture shows, those that `use` elements copy included: copies may hold copies, and a few lines
 * can ask for more than any machine can draw.
 */
export function shownElements(root: Element): number {
  const named = new Map<string, Element>();
  for (const element of root.querySelectorAll('[id]')) if (!named.has(element.id)) named.set(element.id, element);
  const counts = new Map<Element, number>();
  const count = (part: Element): number => {
    const known = counts.get(part);
    if (known !== undefined) return known;
    // A copy of itself inside shows nothing.
    counts.set(part, 0);
    let sum = part.querySelectorAll('*').length + 1;
    for (const use of [part, ...part.querySelectorAll('use')]) {
      const address = use.getAttribute('href') ?? use.getAttribute('xlink:href');
      const shown = use.localName === 'use' && address ? named.get(address.slice(1)) : undefined;
      if (shown) sum += count(shown);
    }
    counts.set(part, sum);
    return sum;
  };
  return count(root);
}
