import { invertMatrix } from '../../core/geometry/matrix.ts';
import { pathBounds, segsToPath, transformSegs } from '../../core/geometry/path.ts';
import { inflateRect, unionRect } from '../../core/geometry/rect.ts';
import type { Rect, Segments } from '../../core/types/index.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { isEndless } from '../../lib/svg-picture.ts';
import { bytesOfText } from '../../lib/zip.ts';
import type { Clip } from './clip-window.ts';
import { namedBy } from './named-by.ts';
import type { Part } from './part.ts';
import type { SvgPicture } from './read-picture.ts';

const SVG = 'http://www.w3.org/2000/svg';

/** What an element has from those around it. */
const INHERITED = ['color', 'fill', 'fill-opacity', 'fill-rule', 'stroke', 'stroke-opacity', 'stroke-width'];

/** Pixels across a picture for programs that draw it in its own size. */
const PIXELS = 1000;

/** What of an element a picture shows. One that is "filtered" has room for what its filter draws around it. */
type Shown = 'all' | 'fill' | 'line' | 'filtered';

/**
 * An element as a picture of its own, which shows what shapes can't: shades of a mask, and clips of any form. `opacity` is
 * that of what lies around it.
 */
export function drawnPicture(
  { element, matrix }: Part,
  opacity: number,
  clips: readonly Clip[],
  shown: Shown = 'all',
): SvgPicture | undefined {
  const { x, y, w, h } = BOXES[shown](element);
  const inElement = clips.map(clip => clip.map(segs => transformSegs(segs, invertMatrix(matrix))));
  const box = inElement.reduce<Rect | undefined>((seen, clip) => seen && common(seen, boundsOf(clip)), { x, y, w, h });
  if (!box || !(box.w > 0 && box.h > 0)) return undefined;

  const picture = document.createElementNS(SVG, 'svg');
  const scale = PIXELS / Math.max(box.w, box.h);
  picture.setAttribute('width', String(box.w * scale));
  picture.setAttribute('height', String(box.h * scale));
  picture.setAttribute('viewBox', `${box.x} ${box.y} ${box.w} ${box.h}`);
  let around: SVGElement = picture;
  for (const [i, clip] of inElement.entries()) around = clippedGroup(around, `edge-of-picture-${i}`, clip);
  const inherited = getComputedStyle(element.parentElement!);
  for (const name of INHERITED) around.style.setProperty(name, inherited.getPropertyValue(name));
  const copy = element.cloneNode(true) as SVGElement;
  copy.removeAttribute('transform');
  copy.style.removeProperty('transform');
  if (shown === 'fill') copy.style.setProperty('stroke', 'none', 'important');
  if (shown === 'line') copy.style.setProperty('fill', 'none', 'important');
  around.append(copy);
  picture.prepend(...neededBy(picture, element.getRootNode() as ShadowRoot));

  const text = new XMLSerializer().serializeToString(picture);
  const address = bytesToDataUrl(bytesOfText(text), 'image/svg+xml');
  return isEndless(address) ? undefined : { kind: 'picture', element, matrix, address, box, opacity };
}

function boxOf(element: SVGGraphicsElement): Rect {
  const { x, y, width: w, height: h } = element.getBBox();
  return { x, y, w, h };
}

/** The box of an element with what its filter draws around it. */
function filteredBox(element: SVGGraphicsElement): Rect {
  const box = boxOf(element);
  const filter = namedBy(element, getComputedStyle(element).filter);
  if (!(filter instanceof SVGFilterElement)) return box;
  const [x, y, w, h] = [filter.x, filter.y, filter.width, filter.height].map(
    ({ baseVal }) =>
      baseVal.valueInSpecifiedUnits / (baseVal.unitType === SVGLength.SVG_LENGTHTYPE_PERCENTAGE ? 100 : 1),
  ) as [number, number, number, number];
  return filter.filterUnits.baseVal === SVGUnitTypes.SVG_UNIT_TYPE_USERSPACEONUSE
    ? { x, y, w, h }
    : { x: box.x + x * box.w, y: box.y + y * box.h, w: w * box.w, h: h * box.h };
}

/** The box of an element with its lines; where these meet they reach no further than so many times their width. */
const linedBox = (element: SVGGraphicsElement): Rect =>
  inflateRect(boxOf(element), 2 * (Number.parseFloat(getComputedStyle(element).strokeWidth) || 0));

const BOXES: Record<Shown, (element: SVGGraphicsElement) => Rect> = {
  all: boxOf,
  fill: boxOf,
  line: linedBox,
  filtered: filteredBox,
};

const boundsOf = (clip: Clip): Rect | null =>
  clip.reduce<Rect | null>((all, segs) => unionRect(all, pathBounds(segs)), null);

function common(a: Rect, b: Rect | null): Rect | undefined {
  if (!b) return undefined;
  const [x, y] = [Math.max(a.x, b.x), Math.max(a.y, b.y)];
  return { x, y, w: Math.min(a.x + a.w, b.x + b.w) - x, h: Math.min(a.y + a.h, b.y + b.h) - y };
}

function clippedGroup(parent: Element, id: string, clip: readonly Segments[]): SVGElement {
  const path = document.createElementNS(SVG, 'clipPath');
  path.id = id;
  for (const segs of clip) {
    const outline = document.createElementNS(SVG, 'path');
    outline.setAttribute('d', segsToPath(segs));
    path.append(outline);
  }
  const group = document.createElementNS(SVG, 'g');
  group.setAttribute('clip-path', `url(#${id})`);
  parent.append(path, group);
  return group;
}

/** Copies of the style sheets of a drawing, and of all elements that one names, directly or through others. */
function neededBy(element: Element, root: ShadowRoot): Element[] {
  const found = new Set<Element>();
  const search = (part: Element) => {
    for (const [, id] of part.outerHTML.matchAll(/(?:url\((?:["']|&quot;)?|href=["'])#([^"')&]+)/g)) {
      const named = root.getElementById(id!);
      if (!named || found.has(named)) continue;
      found.add(named);
      search(named);
    }
  };
  search(element);
  const defs = document.createElementNS(SVG, 'defs');
  defs.append(...Array.from(found, named => named.cloneNode(true)));
  return [...Array.from(root.querySelectorAll('style'), sheet => sheet.cloneNode(true) as Element), defs];
}
