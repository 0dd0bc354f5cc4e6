import { centerOf, lerpPoint, pointInRect, pointsBounds, rectInside } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { topAncestor } from '../../core/model/tree.ts';
import type { Direction } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { toPage, toScreen } from '../../core/view/viewport.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { shapeAt } from '../snap/shape-at.ts';
import { AUTO_CONNECT_DIRS } from '../tools/auto-connect.ts';
import { boxPlaces } from './box-places.ts';
import { linePlaces } from './line-places.ts';

/** Pixels between a shape and its arrows, and from the middle of an arrow to its sides. */
export const GAP = 14;
export const HALF = 7;

/** Pixels by which an arrow goes aside at a time, and around a handle that it leaves free. */
const STEP = 6.5;
const HANDLE_ROOM = 5;

const DIRECTIONS = Object.keys(AUTO_CONNECT_DIRS) as Direction[];

/** The box of a shape on the canvas. */
export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export function boxOnScreen(page: Page, shape: Shape): Box {
  const { x, y, w, h } = shapeBounds(page, shape);
  const a = toScreen({ x, y });
  const b = toScreen({ x: x + w, y: y + h });
  return { left: a.x, top: a.y, right: b.x, bottom: b.y };
}

/** The middles of the handles of what is selected. */
function handlesShown(page: Page): Point[] {
  const shapes = store.selShapes;
  const [first] = shapes;
  if (!first) return [];
  if (shapes.length === 1 && first.kind === 'line') {
    const { ends, legs, label } = linePlaces(page, first);
    return [ends.begin, ends.end, ...legs.map(({ at }) => at), ...(label ? [label] : [])];
  }
  const { sizes, turn, controls } = boxPlaces(page, shapes);
  return [...sizes.map(([, at]) => at), ...(turn ? [turn[1]] : []), ...controls.map(({ at }) => at)];
}

/** An arrow in canvas pixels. */
export interface Arrow {
  dir: Direction;
  /** The tip and the ends of its base. */
  corners: [tip: Point, Point, Point];
}

/** What a press at a place of the canvas is meant for, other than the shape: not the paper that lies all around that. */
function otherAt(page: Page, shape: Shape, at: Point): Shape | undefined {
  const found = shapeAt(store.doc, page, toPage(at));
  if (!found || found.kind === 'line') return found;
  const other = page.shapes[topAncestor(page, found.id)]!;
  return other === shape || rectInside(shapeBounds(page, shape), shapeBounds(page, other)) ? undefined : other;
}

/** How far what a shape shows beside itself reaches beyond it where its arrow would be. */
function reachOfNames(page: Page, shape: Shape, { left, top, right, bottom }: Box, dir: Direction): number {
  const beside = besideBounds(store.doc, page, shape);
  if (!beside) return 0;
  const [a, b] = [toScreen(beside), toScreen({ x: beside.x + beside.w, y: beside.y + beside.h })];
  const [x, y] = [(left + right) / 2, (top + bottom) / 2];
  const isThere = dir === 'up' || dir === 'down' ? a.x < x + HALF && b.x > x - HALF : a.y < y + HALF && b.y > y - HALF;
  const beyond = { up: top - a.y, down: b.y - bottom, left: left - a.x, right: b.x - right }[dir];
  return isThere ? Math.max(0, beyond) : 0;
}

/**
 * The arrows around a shape, each in the middle of its side, or beside that where it would lie on a line or a handle: these
 * are meant by a press there. One that would lie on a neighbour, or has no free place on its side, is left out, unless `all`
 * are asked for.
 */
export function arrowsAround(page: Page, shape: Shape, gap: (dir: Direction) => number, all: boolean): Arrow[] {
  const box = boxOnScreen(page, shape);
  const handles = handlesShown(page);
  const isFree = ({ corners: [tip, ...base] }: Arrow): boolean =>
    !handles.some(handle => pointInRect(pointsBounds([tip, ...base]), handle, HANDLE_ROOM)) &&
    ![tip, ...base, lerpPoint(base[0], base[1], 0.5)].some(at => otherAt(page, shape, at));
  return DIRECTIONS.flatMap(dir => {
    const away = gap(dir) + reachOfNames(page, shape, box, dir);
    const usual = arrowAt(box, dir, away, 0);
    const inWay = otherAt(page, shape, centerOf(pointsBounds(usual.corners)));
    const side = dir === 'up' || dir === 'down' ? box.right - box.left : box.bottom - box.top;
    const most = inWay && inWay.kind !== 'line' ? -1 : side / 2 + HALF;
    for (let aside = 0; aside <= most; aside += aside ? STEP : 2 * STEP) {
      for (const way of aside ? [aside, -aside] : [0]) {
        const arrow = arrowAt(box, dir, away, way);
        if (isFree(arrow)) return arrow;
      }
    }
    return all ? usual : [];
  });
}

function arrowAt({ left, top, right, bottom }: Box, dir: Direction, away: number, aside: number): Arrow {
  const out = AUTO_CONNECT_DIRS[dir];
  const along = { x: Math.abs(out.y), y: Math.abs(out.x) };
  const base = {
    x: (left + right + out.x * (right - left)) / 2 + out.x * away + along.x * aside,
    y: (top + bottom + out.y * (bottom - top)) / 2 + out.y * away + along.y * aside,
  };
  const corner = (by: number): Point => ({ x: base.x + along.x * by, y: base.y + along.y * by });
  return { dir, corners: [{ x: base.x + out.x * HALF, y: base.y + out.y * HALF }, corner(HALF), corner(-HALF)] };
}
