import { addressOf } from './named-by.ts';

const SVG = 'http://www.w3.org/2000/svg';

/** Elements whose content is not shown where it stands. */
export const UNSEEN = new Set([
  'defs',
  'clipPath',
  'mask',
  'symbol',
  'marker',
  'pattern',
  'linearGradient',
  'radialGradient',
  'filter',
  'metadata',
  'title',
  'desc',
  'style',
]);

/** Elements that all copies have together at most: copies may hold copies, and a few lines could fill the memory. */
const MOST = 50_000;

/** Puts copies of what a drawing shows through `use` elements in the place of these. */
export function expandUses(root: SVGSVGElement): void {
  const uses = [...root.querySelectorAll('use')].filter(use => !use.closest([...UNSEEN].join()));
  if (uses.length === 0) return;
  const named = new Map<string, Element>();
  for (const element of root.querySelectorAll('[id]')) if (!named.has(element.id)) named.set(element.id, element);
  let left = MOST;

  const expand = (use: Element, within: readonly Element[]): void => {
    const address = addressOf(use);
    const shown = named.get(address.slice(1));
    if (!shown || within.includes(shown) || shown.contains(use)) {
      use.remove();
      return;
    }
    left -= shown.querySelectorAll('*').length + 1;
    if (left < 0) throw new Error('This SVG drawing has too many parts to become shapes.');
    const place = copyInPlace(use, shown);
    use.replaceWith(place);
    for (const inner of place.querySelectorAll('use')) expand(inner, [...within, shown]);
  };
  for (const use of uses) expand(use, []);
}

/** A group that looks and stands like the `use` element, with a copy of what it shows. */
function copyInPlace(use: Element, shown: Element): Element {
  const place = use.ownerDocument.createElementNS(SVG, 'g');
  for (const { name, value } of use.attributes)
    if (!/^(x|y|width|height|(xlink:)?href)$/.test(name)) place.setAttribute(name, value);
  const [x, y] = ['x', 'y'].map(name => Number.parseFloat(use.getAttribute(name) ?? '') || 0);
  if (x || y) place.setAttribute('transform', `${use.getAttribute('transform') ?? ''} translate(${x} ${y})`);

  let copy = shown.cloneNode(true) as Element;
  if (/^(symbol|svg)$/.test(shown.localName)) {
    const frame = use.ownerDocument.createElementNS(SVG, 'svg');
    for (const { name, value } of copy.attributes) frame.setAttribute(name, value);
    for (const name of ['width', 'height']) {
      const size = use.getAttribute(name);
      if (size) frame.setAttribute(name, size);
    }
    frame.append(...copy.childNodes);
    copy = frame;
  }
  place.append(copy);
  return place;
}
