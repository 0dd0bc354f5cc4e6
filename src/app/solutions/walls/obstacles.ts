import { apply } from '../../core/geometry/matrix.ts';
import { pointInPolygon, runsThrough } from '../../core/geometry/polyline.ts';
import { centerOf, clamp, inflateRect, pointDistance, pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import { parentMatrix, shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { isInk } from '../../core/model/ink.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { geomOf, outlinePolylines } from '../../core/style/geometry.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { type DimensionLine, dimGeometry, isDimension } from '../../render/dimension/dimension.ts';
import { dimensionSize } from '../../render/dimension/dimension-view.tsx';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { textOnPage } from '../../render/outside-texts.ts';
import { isRoom } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { isOpening } from './openings.ts';

/** Furniture, and doors with what they pass as they open. */
export const isObstacle = (page: Page, shape: Shape): boolean =>
  shape.kind !== 'line' &&
  !isRoom(shape) &&
  !isWall(shape) &&
  (!isOpening(shape) || shape.sol?.opening === 'door') &&
  !shape.cont &&
  !isInk(shape) &&
  takesPart(page, shape);

/** What no name should lie on. */
export interface Obstacle {
  /** The shape that it belongs to. */
  of?: string;
  box: Rect;
  /** Its outlines on the page, where it doesn't fill its box: there is free floor beside an L-shaped desk. */
  figure?: () => readonly Point[][];
  /** Of a door that only covers what it passes as it opens. */
  swing?: { hinge: Point; r: number };
  isDimension?: boolean;
  /** What a shape shows of its data. */
  isData?: boolean;
  /** The name of a piece of furniture that stands beside it. */
  isName?: boolean;
}

function dataOf(doc: Doc, page: Page, shape: Shape): Obstacle[] {
  const box = takesPart(page, shape) && extrasBounds(doc, page, { ...shape, children: undefined });
  return box ? [{ of: shape.id, box, isData: true }] : [];
}

const isBox = (doc: Doc, shape: Shape): boolean => {
  const geom = geomOf(doc, shape);
  return shape.children === undefined && geom.t === 'preset' && geom.p === 'rect' && (shape.angle ?? 0) % 90 === 0;
};

/** The outlines of a shape, or of all in a group. */
function outlinesOf(doc: Doc, page: Page, shape: Shape): Point[][] {
  if (!shape.children) return shape.kind === 'line' ? [] : outlinePolylines(doc, page, shape);
  return shape.children.flatMap(id => (page.shapes[id] ? outlinesOf(doc, page, page.shapes[id]) : []));
}

/** A piece of furniture or a door, without its texts. */
export function obstacleOf(doc: Doc, page: Page, shape: Shape): Obstacle {
  const { w, h, sol } = shape;
  const box = shapeBounds(page, shape);
  const isSingle = sol?.opening === 'door' && Math.abs(w - h) < 1e-3;
  if (isSingle) return { box, swing: { hinge: apply(worldMatrix(page, shape), { x: 0, y: h }), r: w } };
  if (isBox(doc, shape)) return { box };
  let found: Point[][] | undefined;
  const figure = () => {
    found ??= outlinesOf(doc, page, shape);
    return found;
  };
  return { box, figure };
}

const isMet = (pts: readonly Point[], name: Rect): boolean =>
  pts.some((p, i) => runsThrough(p, pts[(i + 1) % pts.length]!, name)) || pointInPolygon(pts, centerOf(name));

export function isOn({ box, swing, figure }: Obstacle, name: Rect): boolean {
  if (!rectsIntersect(box, name)) return false;
  if (figure) return figure().some(pts => isMet(pts, name));
  if (!swing) return true;
  const { hinge, r } = swing;
  const nearest = { x: clamp(hinge.x, name.x, name.x + name.w), y: clamp(hinge.y, name.y, name.y + name.h) };
  return pointDistance(hinge, nearest) < r;
}

/** The lines of a dimension with their numbers, but for those that lean: there is much room beside them in their box. */
function obstaclesOfDimension(doc: Doc, page: Page, line: DimensionLine): Obstacle[] {
  const size = dimensionSize(effectiveStyle(doc, line, themeOf(doc, page)).char);
  const M = parentMatrix(page, line);
  return dimGeometry(page, line, size).lines.flatMap(({ pts, role }) => {
    const box = pointsBounds(pts.map(p => apply(M, p)));
    const isStraight = role === 'dim' && Math.min(box.w, box.h) < 1e-3;
    return isStraight ? [{ box: inflateRect(box, 1.2 * size), isDimension: true }] : [];
  });
}

/** What stands on a floor and in its groups; a group without rooms, such as a desk with its chair, stands there as one. */
export function obstaclesOn(doc: Doc, page: Page, ids: readonly string[]): Obstacle[] {
  return ids.flatMap(id => {
    const shape = page.shapes[id];
    if (!shape) return [];
    if (shape.children && holdsRoom(page, shape)) return obstaclesOn(doc, page, shape.children);
    if (isDimension(shape)) return takesPart(page, shape) ? obstaclesOfDimension(doc, page, shape) : [];
    const data = shape.dg ? dataOf(doc, page, shape) : [];
    return [...(isObstacle(page, shape) ? [obstacleOf(doc, page, shape)] : []), ...data, ...namesOf(doc, page, shape)];
  });
}

/** The names of furniture that may stand beside its figure, also of what is in a group. */
function namesOf(doc: Doc, page: Page, shape: Shape): Obstacle[] {
  const within = (shape.children ?? []).flatMap(id => (page.shapes[id] ? namesOf(doc, page, page.shapes[id]) : []));
  const isApart = shape.sol?.nameAt !== undefined || (hasText(shape) && !isBox(doc, shape));
  if (!isApart || shape.kind === 'line' || isRoom(shape) || !takesPart(page, shape)) return within;
  const name = textOnPage(doc, page, shape);
  return name ? [...within, { box: name, isName: true }] : within;
}

const holdsRoom = (page: Page, { children = [] }: Shape): boolean =>
  children.some(id => page.shapes[id] && (isRoom(page.shapes[id]) || holdsRoom(page, page.shapes[id])));
