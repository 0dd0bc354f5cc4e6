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

/**
 * Elements that can still be drawn; more would hang the window. What a fill or a mask draws is kept and used again, so
 * there may be more with those.
 */
const MOST = 1_000_000;
const MOST_WITH_FILLS = 20 * MOST;

/** What draws other parts again: copies, patterns and the like, and pictures in the picture. */
const REPEATS = /<(?:[\w.-]+:)?(?:use|pattern|mask|marker|clipPath|feImage)\b|data:image\/svg/;

/**
 * Whether a data address holds an SVG picture that nobody can draw: copies may hold copies, and a few lines ask for more
 * than any machine can do.
 */
export function isEndless(address: string): boolean {
  const text = textOf(address);
  // Most have nothing of the kind, and some are very long.
  const svg = REPEATS.test(text) ? rootOf(text) : undefined;
  return (
    svg !== undefined &&
    (shownElements(svg, copied) > MOST ||
      shownElements(svg, filled(svg)) > MOST_WITH_FILLS ||
      [...svg.querySelectorAll('image, feImage')].some(image => isEndless(hrefOf(image))))
  );
}

const hrefOf = (element: Element): string => element.getAttribute('href') ?? element.getAttribute('xlink:href') ?? '';

/** The names of what the elements of a part draw again, and how often each time. */
type Repeated = (part: Element) => [name: string, times: number][];

const once = (name: string): [string, number] => [name, 1];

const copied: Repeated = part => [
  ...[part, ...part.querySelectorAll('use')].flatMap(use =>
    use.localName === 'use' ? [once(hrefOf(use).slice(1))] : [],
  ),
  ...[part, ...part.querySelectorAll(MARKED)].flatMap(element =>
    [...MARKERS.map(name => element.getAttribute(name) ?? ''), markerStyle(element)].flatMap(names =>
      marks(element, names),
    ),
  ),
];

const MARKERS = ['marker', 'marker-start', 'marker-mid', 'marker-end'];
const MARKED = [...MARKERS.map(name => `[${name}*="url("]`), '[style*="marker"]'].join();

/** What an element's own style says of its marks. */
const markerStyle = (element: Element): string =>
  (element.getAttribute('style') ?? '')
    .split(';')
    .filter(rule => rule.trim().startsWith('marker'))
    .join();

/** Marks stand at every corner of a line; of a group, at those of all lines in it. */
function marks(element: Element, style: string): [string, number][] {
  const names = namesIn(style);
  if (names.length === 0) return [];
  const lines = [element, ...element.querySelectorAll('path, polyline, polygon, line')];
  const corners = lines.reduce((sum, line) => {
    const numbers = (line.getAttribute('d') ?? line.getAttribute('points') ?? '').match(/\d+/g);
    return sum + (numbers?.length ?? 0) / 2 + 2;
  }, 0);
  return names.map(name => [name, corners]);
}

const FILLS = 'fill stroke mask clip-path filter style'.split(' ');
const FILLED = FILLS.map(name => `[${name}*="url("]`).join();

const namesIn = (style: string): string[] => [...style.matchAll(/url\(\s*["']?#([^"')\s]+)/g)].map(([, name]) => name!);

/** The same with what fills and masks draw, whether elements or style sheets name it. */
function filled(root: Element): Repeated {
  const ruled = new Map<Element, [string, number][]>();
  for (const sheet of root.querySelectorAll('style'))
    for (const [, selector, style] of (sheet.textContent ?? '').matchAll(/([^{}]+)\{([^{}]*url\([^{}]*)\}/g))
      for (const element of matching(root, selector!.trim()))
        ruled.set(element, [...(ruled.get(element) ?? []), ...ruledBy(element, style!)]);
  return part => [
    ...copied(part),
    ...[part, ...part.querySelectorAll(FILLED)].flatMap(element =>
      FILLS.flatMap(name => namesIn(element.getAttribute(name) ?? '').map(once)),
    ),
    ...[...part.querySelectorAll('feImage, pattern')].map(element => once(hrefOf(element).slice(1))),
    ...(ruled.size > 0 ? [part, ...part.querySelectorAll('*')].flatMap(element => ruled.get(element) ?? []) : []),
  ];
}

const ruledBy = (element: Element, style: string) =>
  style.includes('marker') ? marks(element, style) : namesIn(style).map(once);

function matching(root: Element, selector: string): Element[] {
  try {
    return [...root.querySelectorAll(selector)];
  } catch {
    return [];
  }
}

/** How many elements it shows, those included that others draw again. */
function shownElements(root: Element, repeated: Repeated): number {
  const named = new Map<string, Element>();
  for (const element of root.querySelectorAll('[id]')) if (!named.has(element.id)) named.set(element.id, element);
  const counts = new Map<Element, number>();
  const count = (part: Element): number => {
    const known = counts.get(part);
    if (known !== undefined) return known;
    // A copy of itself inside shows nothing.
    counts.set(part, 0);
    let sum = part.querySelectorAll('*').length + 1;
    for (const [name, times] of repeated(part)) {
      const shown = named.get(name);
      if (shown) sum += times * count(shown);
    }
    counts.set(part, sum);
    return sum;
  };
  return count(root);
}
