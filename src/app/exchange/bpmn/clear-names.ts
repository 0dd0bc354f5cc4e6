import { runsThrough } from '../../core/geometry/polyline.ts';
import { rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { routePoints, shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { shapeGeometry } from '../../core/style/shape-geometry.ts';
import { textWidth } from '../../core/text/measure.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { LETTERS } from './elements.ts';
import { placeLabel } from './place-label.ts';

const LINE = (LETTERS * 1.3) / 72;
const WIDEST = 1.1;
const AIR = 0.04;

/** Where a name can stand beside a shape: below as usual, above, and beside a line that leaves below. */
function placesFor({ x, y, w, h }: Rect, name: string): Rect[] {
  const lines = name.split('\n');
  const long = Math.max(...lines.map(line => textWidth(line, { size: LETTERS }) / 72)) + AIR;
  const width = Math.min(WIDEST, long);
  const size = { w: width, h: LINE * Math.max(lines.length, Math.ceil(long / WIDEST)) };
  const middle = x + w / 2;
  const below = y + h + AIR;
  return [
    { x: middle - width / 2, y: below, ...size },
    { x: middle - width / 2, y: y - AIR - size.h, ...size },
    { x: middle + 2 * AIR, y: below, ...size },
    { x: middle - 2 * AIR - width, y: below, ...size },
  ];
}

/** Names below shapes for which a file has no place of their own make way for its connectors, where there is one. */
export function clearNames(doc: Doc, page: Page, shapes: Iterable<Shape>): void {
  const now = plain(page);
  const all = Object.values(now.shapes);
  const routes = all.filter(({ kind }) => kind === 'line').map(routePoints);
  const boxes = all.filter(({ kind }) => kind !== 'line').map(shape => shapeBounds(now, shape));
  for (const shape of shapes) {
    const name = plainTextOf(shape);
    // What is found of a record is kept, and this one still changes.
    const isBelow = () => shapeGeometry(plain(doc), { ...now.shapes[shape.id]! }).text.t >= shape.h;
    if (!name || shape.textBlock || !isBelow()) continue;
    const own = shapeBounds(now, now.shapes[shape.id]!);
    const near = boxes.filter(box => !rectInside(own, box));
    const isFree = (place: Rect) =>
      !routes.some(route => route.some((p, i) => i > 0 && runsThrough(route[i - 1]!, p, place))) &&
      !near.some(box => rectsIntersect(box, place));
    const places = placesFor(own, name);
    const free = places.findIndex(isFree);
    if (free > 0) placeLabel(page.shapes[shape.id]!, places[free]!);
  }
}
