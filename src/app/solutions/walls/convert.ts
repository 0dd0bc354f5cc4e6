/*
 * Turns the outlines of the selected shapes into walls. Outlines are flattened to page points, led
 * onto walls that exist, cut into sides and merged where they overlap; each side that has no wall
 * yet gets one. The originals then become spaces, stay or are deleted. If some sides were already
 * walled, a second edit fits the new spaces to the floor between the walls. Both edits run inside
 * one asOneStep call.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { fitBoxToPaths, replacePaths } from '../../core/cells/new-outline.ts';
import { canTakePaths } from '../../core/cells/outline-text.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { offsetRing } from '../../core/geometry/offset-ring.ts';
import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { centerOf, pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { usualThickness } from '../../core/masters/real-lengths.ts';
import { localMatrix, shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { hasText, plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { reorderShapes } from '../../core/pages/order.ts';
import { resizeShape } from '../../core/pages/size.ts';
import { store } from '../../core/store/store.ts';
import { geomOf, shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Master, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { lineSegs } from '../../render/plan/road.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { coverFloor, floorAt, isMostlyIn, outlineOf } from './floors.ts';
import { ontoWalls } from './onto-walls.ts';
import { isOpening } from './openings.ts';
import { askForMore, showArea } from './spaces.ts';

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
      // Walls come from pairs of neighbouring points, so a closed outline must repeat its first
      // point or its last side would get no wall. Four corners become five points and thus four
      // sides.
      const isOpen = pointDistance(pts[0]!, pts.at(-1)!) > 1e-6;
      return closed && pts.length > 2 && isOpen ? [...pts, pts[0]!] : pts;
    });
}

type Segment = readonly [a: Point, b: Point];

/** Inches between two sides that are one wall. */
const TOGETHER = 0.02;

/** The sides, each once: neighbours share the wall between them, as long as both sides together. */
function sharedSides(sides: readonly Segment[]): Segment[] {
  const walls: Segment[] = [];
  for (const side of sides) {
    // A side without length has no direction, and joined() would divide by zero if it were kept.
    if (pointDistance(...side) < 1e-6) continue;
    let wall = side;
    // Going backwards keeps the remaining indexes right after a splice. The side grows with each
    // match, and the longer one is compared with the walls still ahead.
    for (let i = walls.length - 1; i >= 0; i--) {
      const whole = joined(walls[i]!, wall);
      if (!whole) continue;
      walls.splice(i, 1);
      wall = whole;
    }
    walls.push(wall);
  }
  return walls;
}

/** Two segments that lie on each other as one; nothing when they don't. */
function joined([a, b]: Segment, other: Segment): Segment | undefined {
  // Measures the other segment along the first one and aside from it. With a first side from (0,0)
  // to (4,0) and another from (6,0) to (3,0), the sorted distances are 3 and 6, the overlap is 1,
  // and the result runs from (0,0) to (6,0). Sorting makes the direction of the other side
  // irrelevant.
  const length = pointDistance(a, b);
  const u = { x: (b.x - a.x) / length, y: (b.y - a.y) / length };
  const along = (p: Point) => (p.x - a.x) * u.x + (p.y - a.y) * u.y;
  const aside = (p: Point) => Math.abs((p.x - a.x) * u.y - (p.y - a.y) * u.x);
  if (other.some(p => aside(p) > TOGETHER)) return undefined;
  const [from, to] = other.map(along).sort((p, q) => p - q) as [number, number];
  // Sides that merely meet end to end overlap by 0 and stay two walls.
  if (Math.min(to, length) - Math.max(from, 0) < TOGETHER) return undefined;
  const at = (d: number): Point => ({ x: a.x + d * u.x, y: a.y + d * u.y });
  return [from < 0 ? at(from) : a, to > length ? at(to) : b];
}

function addWall(doc: Doc, page: Page, master: Master, begin: Point, end: Point, t: number): string {
  const wall = placeMaster(doc, page, master, begin.x, begin.y);
  // Begin, end and route each get their own copies of the points, so changing one doesn't move
  // another.
  const route = [{ ...begin }, { ...end }];
  Object.assign(wall, pointsBounds(route), { begin: { ...begin }, end: { ...end }, route });
  wall.sol = { ...wall.sol, wall: { t } };
  return wall.id;
}

/** Makes a space of a shape along whose outline there are walls now: of what is clear between them. */
function makeSpace(doc: Doc, page: Page, shape: Shape, thickness: number): void {
  const { fill, line, char } = builtinMaster('fp.space')!.style!;
  const { style } = shape;
  shape.sol = { ...shape.sol, space: true };
  // The fill is replaced as a whole, while line and character settings of the shape survive where
  // the space master has none.
  shape.style = { ...style, fill, line: { ...style?.line, ...line }, char: { ...style?.char, ...char } };
  if (!hasText(shape)) shape.text = textOf('Space');
  askForMore(shape);
  // The name repeats the text, so the text has to be set first; the Name field must exist after
  // askForMore.
  shape.data!.find(({ key }) => key === 'Name')!.value = plainTextOf(shape).trim();
  showArea(shape);
  drawBetween(doc, page, shape, thickness);
}

/** These keep their look when they are made smaller all around. */
const EVEN = new Set(['rect', 'ellipse', 'roundRect']);

/** Moves the outline of a shape inwards by half of the thickness of the walls along it. */
function drawBetween(doc: Doc, page: Page, shape: Shape, thickness: number): void {
  const now = plain(shape);
  const { w, h, children } = now;
  // A shape no wider or higher than one wall would have nothing left after losing half a thickness
  // on each side, so it keeps its outline, as does one with children.
  if (children?.length || Math.min(w, h) <= thickness) return;
  const geom = geomOf(doc, now);
  const isEven = geom.t === 'preset' && EVEN.has(geom.p);
  if (isEven) {
    const { locX = 0.5, locY = 0.5 } = now;
    const inner = { w: w - thickness, h: h - thickness };
    // The pin is found in the old box, where the smaller one starts half a thickness in. For 4 by
    // 3 with walls of 0.5 and a central pin, the inner size is 3.5 by 2.5 and the pin is (2, 1.5),
    // so the centre stays put. With locX at 0 the pin moves in by 0.25.
    const pin = { x: thickness / 2 + locX * inner.w, y: thickness / 2 + locY * inner.h };
    resizeShape(page, shape, inner.w, inner.h, apply(localMatrix(now), pin));
    return;
  }
  if (!canTakePaths(doc, now)) return;
  // Only closed outlines can be moved inwards. The offset is made in real lengths, and the points
  // are then divided by the box size, since the new paths are in fractions of it: 0.25 in a width
  // of 4 becomes 0.0625.
  const rings = shapeGeometry(doc, now)
    .paths.flatMap(({ segs }) => flattenPath(segs))
    .filter(({ closed }) => closed)
    .map(({ pts }) => offsetRing(pts, thickness / 2).map(({ x, y }) => ({ x: x / w, y: y / h })));
  if (rings.length === 0) return;
  replacePaths(doc, page, shape, [
    { segs: rings.flatMap(ring => polylineToSegs(ring, true)), fill: true, stroke: true },
  ]);
  // The smaller outline no longer reaches the edges of the old box.
  fitBoxToPaths(page, shape);
  // Names of spaces find their place on the floor themselves.
  if (!now.textBlock) delete shape.textBlock;
}

/** Makes walls along the selected lines and outlines. Shapes that have none stay as they are. */
export function convertToWalls({ t, orig }: { t?: unknown; orig?: unknown }): void {
  const master = builtinMaster('fp.wall');
  if (!master) return;
  const { doc: now, docPage } = store;
  const thickness = Number(t) > 0 && Number.isFinite(Number(t)) ? Number(t) : usualThickness(docPage);
  const { lead, isWalled } = ontoWalls(now, docPage);
  // Shapes without an outline drop out here, so they aren't deleted either, whatever was chosen
  // for the originals.
  const sources = store.selShapes
    .filter(isConvertible)
    .map(shape => ({ shape, ways: outlines(now, docPage, shape).map(lead) }))
    .filter(({ ways }) => ways.length > 0);
  // The sides of all sources are merged together, which lets two adjoining rectangles share one
  // wall. A way of n points gives n - 1 sides.
  const all = sharedSides(
    sources.flatMap(({ ways }) => ways.flatMap(way => way.slice(1).map((b, i): Segment => [way[i]!, b]))),
  );
  const sides = all.filter(side => !isWalled(...side));
  const made: string[] = [];
  const spaces: string[] = [];
  const convert = () =>
    store.exec('Convert to Walls', (doc, page) => {
      const doomed: string[] = [];
      for (const [a, b] of sides) made.push(addWall(doc, page, master, a, b, thickness));
      for (const { shape } of sources) {
        // A line can't become a space: unless originals are retained, it is deleted once its walls
        // are made.
        if (orig === 'space' && shape.kind !== 'line') {
          makeSpace(doc, page, page.shapes[shape.id]!, thickness);
          spaces.push(shape.id);
        } else if (orig !== 'retain') doomed.push(shape.id);
      }
      // Spaces go behind, so that their fill doesn't cover the walls.
      reorderShapes(page, spaces, 'back');
      deleteShapes(page, doomed);
      return made;
    });
  store.asOneStep(() => {
    if (!convert()) return;
    // Fewer sides than before means that some had walls already. The inset in makeSpace assumed
    // the new thickness, which may not fit those.
    if (sides.length < all.length) fillRooms(spaces);
    if (made.length > 0) store.showToast(`Made ${made.length} wall${made.length === 1 ? '' : 's'}.`);
    else if (all.length > 0) store.showToast('There are walls already.');
  });
}

/** Spaces between new walls and older ones, which may be thicker, take all that is clear. */
function fillRooms(spaces: readonly string[]): void {
  // Reads the store again, because the floors have to be found among the walls just made.
  const { doc, docPage } = store;
  const rooms = spaces.flatMap(id => {
    const space = docPage.shapes[id]!;
    const floor = floorAt(doc, docPage, centerOf(shapeBounds(docPage, space)));
    // A floor that lies mostly outside the space is another or a larger room; the space then keeps
    // the outline it has.
    return floor && isMostlyIn(floor.pts, outlineOf(doc, docPage, space)) ? { id, floor } : [];
  });
  if (rooms.length === 0) return;
  store.exec('Convert to Walls', (next, page) => {
    for (const { id, floor } of rooms) coverFloor(next, page, docPage, id, floor);
  });
}
