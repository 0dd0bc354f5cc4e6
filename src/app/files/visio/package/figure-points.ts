import { distanceToPolyline } from '../../../core/geometry/polyline.ts';
import { centerOf, pointDistance, pointsBounds } from '../../../core/geometry/rect.ts';
import { intoBox } from '../../../core/model/frame.ts';
import { descendants } from '../../../core/model/tree.ts';
import { SIDE_CONNECTIONS } from '../../../core/presets/path-kit.ts';
import { aroundName } from '../../../core/style/around-name.ts';
import { outlinePolylines, shapeGeometry } from '../../../core/style/geometry.ts';
import type { ConnPoint, Doc, Page, Point, Shape } from '../../../core/types/index.ts';

/** Inches by which a figure may stay short of a side of its group's box. */
const NEAR = 0.03;

/**
 * Gives groups that show only what their members draw, such as a person, places for lines on these: on the box around them
 * a line would end in the air.
 */
export function findFigurePoints(doc: Doc, { shapes, ...page }: Page, groups: readonly Shape[]): void {
  const concerned = groups.filter(({ kind, conns }) => kind === 'group' && !conns);
  if (concerned.length === 0) return;
  // What is known of a record's geometry is kept with it, and these will change.
  const copies = Object.fromEntries(Object.entries(shapes).map(([id, shape]) => [id, { ...shape }]));
  for (const group of concerned) {
    const copy = copies[group.id]!;
    const points = isSeen(doc, copy) ? undefined : pointsOnFigure(doc, { ...page, shapes: copies }, copy);
    if (!points) continue;
    const geometry = shapeGeometry(doc, copy);
    const { l, r } = geometry.text;
    // Lines to a name below the figure lead to its middle.
    group.conns = aroundName({ ...geometry, cxn: points }, copy, undefined).map((point, i) =>
      point.y === points[i]!.y ? point : { ...point, x: (l + r) / 2 / copy.w },
    );
  }
}

function isSeen(doc: Doc, shape: Shape): boolean {
  const { fill, line } = shape.style ?? {};
  const isDrawn = (path: { fill: boolean; stroke: boolean }) =>
    (path.fill && fill?.type !== 'none') || (path.stroke && line?.pattern !== 0);
  return shape.kind === 'line' || Boolean(shape.image) || shapeGeometry(doc, shape).paths.some(isDrawn);
}

/** The outermost point of the figure on each side; nothing when it reaches to the middles of all sides of the box. */
function pointsOnFigure(doc: Doc, page: Page, group: Shape): ConnPoint[] | undefined {
  const { w, h } = group;
  const lines = descendants(page, group.id)
    .map(id => page.shapes[id]!)
    .filter(shape => isSeen(doc, shape))
    .flatMap(shape => outlinePolylines(doc, page, shape))
    .map(line => line.map(p => intoBox(page, group, p)));
  const points = lines.flat();
  if (points.length === 0) return undefined;
  const isMet = (p: Point) => lines.some(line => distanceToPolyline(p, [...line, line[0]!]) < NEAR);
  if (SIDE_CONNECTIONS.every(({ x, y }) => isMet({ x: x * w, y: y * h }))) return undefined;

  const middle = centerOf(pointsBounds(points));
  return SIDE_CONNECTIONS.map(({ dir }) => {
    const reach = ({ x, y }: Point) => dir!.x * x + dir!.y * y;
    const farthest = Math.max(...points.map(reach));
    // Of two hands and two feet the hands are nearer to the middle.
    const [p] = points
      .filter(p => reach(p) > farthest - NEAR / 6)
      .sort((a, b) => pointDistance(a, middle) - pointDistance(b, middle));
    return { x: p!.x / (w || 1), y: p!.y / (h || 1), dir: dir! };
  });
}
