import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { polylineLength, signedArea } from '../../core/geometry/polyline.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { routeSegs, worldMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Page, Polyline, Shape } from '../../core/types/index.ts';
import { toUnits, unitOf } from '../../core/view/units.ts';
import { rounded } from '../../lib/round.ts';
import { def, util } from '../../ui/commands.ts';

/** Inches and square inches on the page. */
export interface Measures {
  area: number;
  perimeter: number;
  /** The shapes measured; a group counts as its members. */
  count: number;
}

/** Inches by which a measured curve may miss the drawn one. */
const TOLERANCE = 0.002;

function outlineLength({ pts, closed }: Polyline): number {
  const gap = closed && pts.length > 2 ? pointDistance(pts.at(-1)!, pts[0]!) : 0;
  return polylineLength(pts) + (gap > 1e-9 ? gap : 0);
}

/** How much a shape of the current document covers, and how long its outline is; a line has only a length. */
export function measureShape(page: Page, shape: Shape): Measures {
  const M = worldMatrix(page, shape);
  if (shape.kind === 'line') {
    const lines = flattenPath(transformSegs(routeSegs(shape), M), TOLERANCE);
    return { area: 0, perimeter: lines.reduce((sum, { pts }) => sum + polylineLength(pts), 0), count: 1 };
  }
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
  for (const { segs, fill } of shapeGeometry(store.doc, shape).paths) {
    for (const line of flattenPath(transformSegs(segs, M), TOLERANCE)) {
      sum.perimeter += outlineLength(line);
      if (line.closed && fill) sum.area += Math.abs(signedArea(line.pts));
    }
  }
  return { ...sum, count: 1 };
}

/** Square inches of the page in its unit and scale. */
export function areaText(page: Page, squareInches: number): string {
  const value = squareInches * toUnits(page, 1) ** 2;
  return `${rounded(value, 3)} sq. ${unitOf(page).abbr.replace(/\.$/, '')}`;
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
