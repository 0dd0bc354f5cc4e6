import { useMemo } from 'preact/hooks';
import { multiplyMatrix, scaleMatrix } from '../../core/geometry/matrix.ts';
import { pathNum, segsToPath } from '../../core/geometry/path.ts';
import { smoothPolylineSegs } from '../../core/geometry/polyline.ts';
import { pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import { cornerPoints, routeSegs, worldMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';

const pathData = (points: readonly Point[], isClosed: boolean): string =>
  points.map(({ x, y }, i) => `${i ? 'L' : 'M'}${pathNum(x * PPI)} ${pathNum(y * PPI)}`).join('') +
  (isClosed ? 'Z' : '');

/** The way of a line as it is drawn; `points` are those of its route. */
function linePath(page: Page, line: Shape, points: readonly Point[]): string {
  const scale = scaleMatrix(PPI);
  if (line.arc) return segsToPath(routeSegs(line), multiplyMatrix(scale, worldMatrix(page, line)));
  const isCurved = line.conn?.route === 'curved' && points.length > 2;
  return isCurved ? segsToPath(smoothPolylineSegs(points), scale) : pathData(points, false);
}

/** The outlines of the selected shapes near the window, joined by how they look: thousands are as quick as one. */
function selectionPaths(page: Page, ids: readonly string[], near: Rect): Record<string, string> {
  const paths: Record<string, string> = {};
  const primary = ids.find(id => page.shapes[id]);
  for (const id of ids) {
    const shape = page.shapes[id];
    if (!shape) continue;
    const corners = cornerPoints(page, shape);
    if (!rectsIntersect(pointsBounds(corners), near, 1)) continue;
    const isLine = shape.kind === 'line';
    const kind = isLine ? 'sel-line' : ids.length === 1 ? 'sel-box' : id === primary ? 'sel-primary' : 'sel-member';
    paths[kind] = (paths[kind] ?? '') + (isLine ? linePath(page, shape, corners) : pathData(corners, true));
  }
  return paths;
}

/** In page coordinates at zoom 1; the strokes keep their width on the screen. */
export function SelectionOutlines({ page, ids, near }: { page: Page; ids: readonly string[]; near: Rect }) {
  const paths = useMemo(() => selectionPaths(page, ids, near), [page.shapes, ids, near]);
  return (
    <svg class="selection" aria-hidden="true" style={{ '--pixel': 1 / store.zoom }}>
      {Object.entries(paths).map(([kind, d]) => (
        <path key={kind} class={kind} d={d} />
      ))}
    </svg>
  );
}
