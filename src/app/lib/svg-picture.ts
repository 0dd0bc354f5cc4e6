import { dataUrlToBytes } from './data-url.ts';
import { decodeText } from './decode-text.ts';
import { parseXml } from './xml.ts';

/** The text of the SVG picture that a data address holds, if it holds one. */
function textOf(address: string): string {
  if (!address.startsWith('data:image/svg+xml')) return '';
  try {
    return decodeText(dataUrlToBytes(address)!.bytes);
  } catch {
    return '';
  }
}

function rootOf(text: string): Element | undefined {
  try {
    return text ? parseXml(text).documentElement : undefined;
  } catch {
    return undefined;
  }
}

/** The root of the SVG picture that a data address holds, if it holds one that can be read. */
export const svgPicture = (address: string): Element | undefined => rootOf(textOf(address));

/** Elements that can still be drawn; more would hang the window. */
const MOST = 1_000_000;

/**
 * Whether a data address holds an SVG picture that nobody can draw: copies may hold copies, and a few lines ask for more
 * than any machine can do.
 */
export function isEndless(address: string): boolean {
  const text = textOf(address);
  // Most have no copies, and some are very long.
  const svg = /<(?:[\w.-]+:)?use\b/.test(text) ? rootOf(text) : undefined;
  return svg !== undefined && shownElements(svg) > MOST;
}

/** How many elements it shows, those that `use` elements copy included. */
function shownElements(root: Element): number {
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
