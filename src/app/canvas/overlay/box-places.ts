import { apply } from '../../core/geometry/matrix.ts';
import { lerpPoint, pointDistance, rectInside, unionRect, unitVector } from '../../core/geometry/rect.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { cornerPoints, shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { turnsAny } from '../../core/pages/turn.ts';
import { store } from '../../core/store/store.ts';
import { geomOf, shapeGeometry } from '../../core/style/geometry.ts';
import type { Page, Point, Protection, Shape } from '../../core/types/index.ts';
import { toPage, toScreen } from '../../core/view/viewport.ts';
import { shapeAt } from '../snap/shape-at.ts';
import { HANDLE_SIZE } from './handle.tsx';
import { type Frame, outset } from './outset.ts';

/** Sides shorter than this have no handle in their middle. */
const SHORT_SIDE = 24;
/** How far the handles of a short side stand outside it. */
const OUTSIDE = HANDLE_SIZE;
/** What a handle covers about its middle. */
const COVERED = [
  [0, 0],
  [0, HANDLE_SIZE / 2 + 1],
  [0, -HANDLE_SIZE / 2 - 1],
] as const;
/** From the top side to the handle that turns. */
const ROTATION_ARM = 22;
/** Between the middles of two handles that can both be taken. */
const APART = 9;
/** Pixels by which a handle may stand outside its place to leave another one free, the nearest first. */
const OUTWARDS = [0, 10, 15, -10];

/** Where the handles around the selection stand, in canvas pixels. */
export interface BoxPlaces {
  center: Point;
  /** Those that change its size, by the sides that they pull. */
  sizes: [name: string, at: Point][];
  /** The middle of the top side, and the handle above it that turns. */
  turn?: [top: Point, at: Point];
  /** Those that adjust the outline of a single shape. */
  controls: { i: number; at: Point }[];
}

/** The corners of the selection on the page. */
export const selectionCorners = (page: Page, shapes: readonly Shape[]): Point[] =>
  shapes.length === 1 ? cornerPoints(page, shapes[0]!) : boxCorners(page, shapes);

function boxCorners(page: Page, shapes: readonly Shape[]): Point[] {
  const { x, y, w, h } = shapes.map(shape => keptBounds(page, shape)).reduce((all, box) => unionRect(all, box));
  return [
    { x, y },
    { x: x + w, y },
    { x: x + w, y: y + h },
    { x, y: y + h },
  ];
}

export function boxPlaces(page: Page, shapes: readonly Shape[], corners = selectionCorners(page, shapes)): BoxPlaces {
  const single = shapes.length === 1 ? shapes[0]! : undefined;
  const own = corners.map(toScreen) as unknown as Frame;
  const frame = roomy(own);
  // Between others, such as in a stack, the handles of a flat shape stand at its ends.
  const isTaken = (at: Point) =>
    pointDistance(frame[0], own[0]) > 1 &&
    COVERED.some(([x, y]) => isOnNeighbour(page, shapes, { x: at.x + x, y: at.y + y }));
  const isFixed = shapes.every(({ beh, prot }) => beh?.noResize || (prot?.width && prot.height));
  const controls = single && single.kind !== 'group' ? controlPlaces(page, single) : [];
  const center = lerpPoint(frame[0], frame[2], 0.5);
  const sizes = isFixed ? [] : sizePlaces(frame, besideEnds(own), isTaken, single?.prot);
  const turn = turnPlace(frame);
  return {
    center,
    sizes: sizes.map(([name, at]) => [name, offControls(at, center, controls)]),
    ...(turnsAny(page, shapes) && !isTaken(turn[1]) && { turn }),
    controls,
  };
}

/** A frame around what is so small on the screen that its handles would leave nothing to take hold of. */
function roomy(frame: Frame): Frame {
  const [nw, ne, , sw] = frame;
  const room = (side: number) => (side < SHORT_SIDE ? OUTSIDE : 0);
  const [dx, dy] = [room(pointDistance(nw, ne)), room(pointDistance(nw, sw))];
  return dx || dy ? outset(frame, dx, dy) : frame;
}

/** Whether a handle outside the selection would lie on a shape beside it, which then could not be taken hold of. */
function isOnNeighbour(page: Page, shapes: readonly Shape[], at: Point): boolean {
  const there = shapeAt(store.renderDoc, page, toPage(at), { takes: ({ kind }) => kind !== 'line' });
  const own = shapes.map(shape => shapeBounds(page, shape));
  // What lies under the whole selection is no neighbour of it.
  return (
    there !== undefined &&
    !shapes.some(({ id }) => id === there.id) &&
    !own.every(box => rectInside(box, shapeBounds(page, there), 0.01))
  );
}

/** The corners of a small shape beside its short sides, as far as two have room there. */
function besideEnds([nw, ne, se, sw]: Frame): Frame {
  const sides = [pointDistance(nw, ne), pointDistance(nw, sw)];
  const [dx, dy] = sides.map(side => (side < SHORT_SIDE ? Math.max(0, (HANDLE_SIZE + 2 - side) / 2) : OUTSIDE));
  return outset([nw, ne, se, sw], dx!, dy!);
}

/**
 * On a flat shape that keeps its height only the ends do something; the same for a narrow one that keeps its width. `ends`
 * are where the corners stand when others lie at those of the frame.
 */
function sizePlaces(
  frame: Frame,
  ends: Frame,
  isTaken: (at: Point) => boolean,
  fixed: Protection = {},
): BoxPlaces['sizes'] {
  const [nw, ne, se, sw] = frame;
  const [nwEnd, neEnd, seEnd, swEnd] = frame.some(isTaken) ? ends : frame;
  const isNarrow = pointDistance(nw, ne) < SHORT_SIDE;
  const isFlat = pointDistance(nw, sw) < SHORT_SIDE;
  const hasEndsOnly = (isFlat && fixed.height) || (isNarrow && fixed.width);
  const hasTop = hasEndsOnly ? fixed.width : !isNarrow;
  const hasSides = hasEndsOnly ? fixed.height : !isFlat;
  const places: [string, Point, boolean | undefined][] = [
    ['nw', nwEnd, !hasEndsOnly],
    ['n', lerpPoint(nw, ne, 0.5), hasTop],
    ['ne', neEnd, !hasEndsOnly],
    ['e', lerpPoint(ne, se, 0.5), hasSides],
    ['se', seEnd, !hasEndsOnly],
    ['s', lerpPoint(sw, se, 0.5), hasTop],
    ['sw', swEnd, !hasEndsOnly],
    ['w', lerpPoint(nw, sw, 0.5), hasSides],
  ];
  return places.flatMap(([name, at, isShown]) => (isShown && (name.length > 1 || !isTaken(at)) ? [[name, at]] : []));
}

/** A place for a handle of the frame that leaves those which adjust the outline free. */
function offControls(at: Point, center: Point, controls: BoxPlaces['controls']): Point {
  if (controls.length === 0) return at;
  const out = unitVector({ x: at.x - center.x, y: at.y - center.y });
  const places = OUTWARDS.map(by => ({ x: at.x + out.x * by, y: at.y + out.y * by }));
  return places.find(place => controls.every(control => pointDistance(control.at, place) > APART)) ?? at;
}

function turnPlace([nw, ne, se, sw]: Frame): [top: Point, at: Point] {
  const top = lerpPoint(nw, ne, 0.5);
  const bottom = lerpPoint(sw, se, 0.5);
  const length = pointDistance(top, bottom);
  const up = length ? { x: (top.x - bottom.x) / length, y: (top.y - bottom.y) / length } : { x: 0, y: -1 };
  return [top, { x: top.x + up.x * ROTATION_ARM, y: top.y + up.y * ROTATION_ARM }];
}

function controlPlaces(page: Page, shape: Shape): BoxPlaces['controls'] {
  const doc = store.renderDoc;
  if (!shape.controls && geomOf(doc, shape).t !== 'preset') return [];
  const toPage = worldMatrix(page, shape);
  return shapeGeometry(doc, shape).handles.map(({ i, pos }) => ({ i, at: toScreen(apply(toPage, pos)) }));
}
