import { coveredPolygons, ringPoints, worldPaths } from '../../canvas/boolean/outline.ts';
import { flattenPath } from '../../core/geometry/path.ts';
import { polylineLength, signedArea } from '../../core/geometry/polyline.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Polyline, Shape } from '../../core/types/index.ts';
import { toUnits, unitOf } from '../../core/view/units.ts';
import { numberText } from '../../lib/region.ts';
import { clearOutlines } from '../../render/plan/clear-room.ts';
import { isRoomOfWalls } from '../../render/plan/rooms.ts';
import { def, util } from '../../ui/commands.ts';

/** Inches and square inches on the page. */
export interface Measures {
  area: number;
  perimeter: number;
  /** The shapes measured; a group counts as its members. */
  count: number;
}

/** Inches by which a measured curve may miss the drawn one. */
const TOLERANCE = 0.0005;

function outlineLength({ pts, closed }: Polyline): number {
  const gap = closed && pts.length > 2 ? pointDistance(pts.at(-1)!, pts[0]!) : 0;
  return polylineLength(pts) + (gap > 1e-9 ? gap : 0);
}

/**
 * How much a shape of the current document covers, and how long the edges of that are, those of holes included; what
 * covers nothing has the length of its lines. Rooms are measured between their walls.
 */
export function measureShape(page: Page, shape: Shape): Measures {
  const sum: Measures = { area: 0, perimeter: 0, count: 0 };
  if (shape.kind === 'group' && shape.children?.length) {
    for (const id of shape.children) {
      if (!page.shapes[id]) continue;
      const { area, perimeter, count } = measureShape(page, page.shapes[id]);
      sum.area += area;
      sum.perimeter += perimeter;
      sum.count += count;
    }
    return sum;
  }
  if (isRoomOfWalls(shape)) {
    for (const pts of clearOutlines(store.doc, shape)) {
      sum.area += Math.abs(signedArea(pts));
      sum.perimeter += outlineLength({ pts, closed: true });
    }
    return { ...sum, count: 1 };
  }
  const paths = worldPaths(store.doc, page, shape);
  const covered = coveredPolygons(paths, TOLERANCE);
  for (const polygon of covered) {
    for (const [i, points] of ringPoints([polygon]).entries()) {
      sum.area += (i === 0 ? 1 : -1) * Math.abs(signedArea(points));
      sum.perimeter += outlineLength({ pts: points, closed: true });
    }
  }
  if (covered.length === 0) {
    const drawn = paths.filter(({ isLine }) => isLine).flatMap(({ segs }) => flattenPath(segs, TOLERANCE));
    sum.perimeter = drawn.reduce((length, line) => length + outlineLength(line), 0);
  }
  return { ...sum, count: 1 };
}

/** Square inches of the page in its unit and scale. */
export function areaText(page: Page, squareInches: number): string {
  const value = squareInches * toUnits(page, 1) ** 2;
  return `${numberText(value, 3)} sq. ${unitOf(page).abbr.replace(/\.$/, '')}`;
}

def('shapeAreaPerimeter', {
  label: 'Shape Area and Perimeter...',
  icon: 'area',
  tip: 'Show the area and perimeter of the selected shapes in the page’s units and scale.',
  enabled: util.hasSel,
  run: () => store.openDialog('areaPerimeter'),
});

def('measureDistance', {
  label: 'Measure Distance',
  icon: 'measure',
  tip: 'Show the length of a line, or the distance and angle between the centers of two shapes.',
  enabled: util.hasSel,
  run: () => store.openDialog('areaPerimeter', { distance: true }),
});
