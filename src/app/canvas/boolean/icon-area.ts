/*
 * Works out which area of the page a shape covers, for operations that reckon with areas where an
 * icon may have only lines. `coveringPaths` walks down through groups and takes ordinary outlines
 * as they are. A drawn icon counts as its rounded plate if it has a fill, otherwise as bands along
 * its lines. `inkedArea` goes with the second case and paints that area in the colour of the
 * lines. Both rely on `hasPlate`, so that area and paint agree.
 */
import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { geomOf, shapeGeometry } from '../../core/style/geometry.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Point, Segments, Shape, Style } from '../../core/types/index.ts';
import { ICON_PLATE } from '../../render/shape-paint.ts';
import { lineBand } from './line-band.ts';
import { TOLERANCE, type WorldPath, worldPaths } from './outline.ts';

/** What a shape and everything in it cover: of an icon its plate, or without one what its lines cover. */
export function coveringPaths(doc: Doc, page: Page, shape: Shape): WorldPath[] {
  const members = (shape.children ?? []).flatMap(id => page.shapes[id] ?? []);
  const geom = shape.kind === 'line' ? undefined : geomOf(doc, shape);
  const isDrawn = geom?.t === 'icon' && geom.mode !== 'fill';
  // The children are taken away because the recursion below adds them; with them left in they
  // would count twice, and icons among them by their plain outlines.
  const own = isDrawn ? iconArea(doc, page, shape) : worldPaths(doc, page, { ...shape, children: [] });
  return [...own, ...members.flatMap(member => coveringPaths(doc, page, member))];
}

/** Whether an icon has a plate, which alone counts as its area. */
export const hasPlate = (doc: Doc, page: Page, shape: Shape): boolean => {
  const geom = geomOf(doc, shape);
  return (
    geom.t === 'icon' && geom.mode !== 'fill' && effectiveStyle(doc, shape, themeOf(doc, page)).fill.type !== 'none'
  );
};

/** How the area of an icon without a plate is painted, so that it looks as its lines did; nothing for other shapes. */
export function inkedArea(doc: Doc, page: Page, shape: Shape): Pick<Style, 'fill' | 'line'> | undefined {
  const geom = geomOf(doc, shape);
  if (geom.t !== 'icon' || geom.mode === 'fill' || hasPlate(doc, page, shape)) return undefined;
  const { color, transparency } = effectiveStyle(doc, shape, themeOf(doc, page)).line;
  return { fill: { type: 'solid', color, ...(transparency && { transparency }) }, line: { pattern: 0 } };
}

function iconArea(doc: Doc, page: Page, shape: Shape): WorldPath[] {
  const { w, h } = shape;
  const toPage = worldMatrix(page, shape);
  const area = (segs: Segments): WorldPath => ({ segs, closed: true, isLine: true });
  if (hasPlate(doc, page, shape)) {
    return [area(transformSegs(PATH_KIT.rrect(0, 0, w, h, ICON_PLATE * Math.min(w, h)), toPage))];
  }
  const { weight = 0.75 } = effectiveStyle(doc, shape, themeOf(doc, page)).line;
  // 72 of the weight make one unit of the page, so 144 gives half the width: a weight of 18 gives
  // 0.125 to either side. Thin lines are widened to at least TOLERANCE.
  const half = Math.max(TOLERANCE, weight / 144);
  return shapeGeometry(doc, shape).paths.flatMap(({ segs, fill }) => {
    const placed = transformSegs(segs, toPage);
    const bands = flattenPath(placed, TOLERANCE).flatMap(({ pts: line, closed }) => {
      // A closed line may repeat its first point at the end, which would give the band a side
      // without length.
      const isRepeated = closed && line.length > 1 && pointDistance(line[0]!, line.at(-1)!) < 1e-6;
      const pts = isRepeated ? line.slice(0, -1) : line;
      // Only open lines have ends. A line of a single point has no band and is covered by these
      // circles alone.
      const ends = closed ? [] : [pts[0]!, pts.at(-1)!].map(p => roundEnd(p, half));
      const band = pts.length > 1 ? lineBand(pts, closed, half).flat() : [];
      return [...ends, ...band.map(ring => ring.map(([x, y]) => ({ x, y })))].map(points =>
        area(polylineToSegs(points, true)),
      );
    });
    return fill ? [area(placed), ...bands] : bands;
  });
}

const SIDES = 16;

const roundEnd = ({ x, y }: Point, r: number): Point[] =>
  Array.from({ length: SIDES }, (_, i) => {
    const angle = (2 * Math.PI * i) / SIDES;
    return { x: x + r * Math.cos(angle), y: y + r * Math.sin(angle) };
  });
