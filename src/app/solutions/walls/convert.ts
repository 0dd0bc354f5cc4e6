import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { hasText, textOf } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { reorderShapes } from '../../core/pages/order.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Master, Page, Point, Shape } from '../../core/types/index.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { lineSegs } from '../../render/plan/road.ts';
import { usualThickness } from '../../render/plan/thickness.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { isOpening } from './openings.ts';
import { showArea } from './spaces.ts';

/** What becomes of the shapes whose outlines the walls follow. */
export type Original = 'space' | 'retain' | 'delete';

export const isConvertible = (shape: Shape): boolean =>
  shape.parent === undefined && shape.kind !== 'guide' && !isWall(shape) && !isOpening(shape) && !isDimension(shape);

/** For curves: the walls miss them by at most 0.05 inches. */
const TOLERANCE = 0.066;

/** The outlines that walls follow, in page coordinates. */
function outlines(doc: Doc, page: Page, shape: Shape): Point[][] {
  const paths = shape.kind === 'line' ? [lineSegs(shape)] : shapeGeometry(doc, shape).paths.map(({ segs }) => segs);
  return paths
    .flatMap(segs => flattenPath(transformSegs(segs, worldMatrix(page, shape)), TOLERANCE))
    .map(({ pts, closed }) => {
      const isOpen = pointDistance(pts[0]!, pts.at(-1)!) > 1e-6;
      return closed && pts.length > 2 && isOpen ? [...pts, pts[0]!] : pts;
    });
}

function addWall(doc: Doc, page: Page, master: Master, begin: Point, end: Point, t: number): string {
  const wall = placeMaster(doc, page, master, begin.x, begin.y);
  const route = [{ ...begin }, { ...end }];
  Object.assign(wall, pointsBounds(route), { begin: { ...begin }, end: { ...end }, route });
  wall.sol = { ...wall.sol, wall: { t } };
  return wall.id;
}

function makeSpace(shape: Shape): void {
  const { style } = shape;
  shape.sol = { ...shape.sol, space: true };
  shape.style = {
    ...style,
    fill: { type: 'solid', color: '#eef4fb' },
    line: { ...style?.line, color: '#9fb6d3', weight: 0.5, pattern: 2 },
    char: { ...style?.char, color: '#555555', size: 9 },
  };
  if (!hasText(shape)) shape.text = textOf('Space');
  showArea(shape);
}

/** Makes walls along the selected lines and outlines. Shapes that have none stay as they are. */
export function convertToWalls({ t, orig }: { t?: unknown; orig?: unknown }): void {
  const master = builtinMaster('fp.wall');
  if (!master) return;
  const { doc: now, docPage } = store;
  const thickness = Number(t) > 0 && Number.isFinite(Number(t)) ? Number(t) : usualThickness(docPage);
  const sources = store.selShapes
    .filter(isConvertible)
    .map(shape => ({ shape, ways: outlines(now, docPage, shape) }))
    .filter(({ ways }) => ways.length > 0);
  const made: string[] = [];
  const isDone = store.exec('Convert to Walls', (doc, page) => {
    const spaces: string[] = [];
    const doomed: string[] = [];
    for (const { shape, ways } of sources) {
      for (const way of ways) {
        for (let i = 1; i < way.length; i++) {
          const [a, b] = [way[i - 1]!, way[i]!];
          if (pointDistance(a, b) >= 1e-6) made.push(addWall(doc, page, master, a, b, thickness));
        }
      }
      if (orig === 'space' && shape.kind !== 'line') {
        makeSpace(page.shapes[shape.id]!);
        spaces.push(shape.id);
      } else if (orig !== 'retain') doomed.push(shape.id);
    }
    reorderShapes(page, spaces, 'back');
    deleteShapes(page, doomed);
    return made;
  });
  if (isDone && made.length > 0) store.showToast(`Made ${made.length} wall${made.length === 1 ? '' : 's'}.`);
}
