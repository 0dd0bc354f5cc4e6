import { makesWay } from '../../core/connectors/over-data.ts';
import { runsThrough } from '../../core/geometry/polyline.ts';
import { inflateRect, rectInside, rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isInk } from '../../core/model/ink.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { DataGraphicItem, DataGraphicPos, Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { extrasBoxes } from '../../render/extras-bounds.ts';
import { textOnPage } from '../../render/outside-texts.ts';
import { isRoom } from '../../render/plan/rooms.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { breaksWords } from './data-graphic.tsx';
import { DG_DEFAULT_POS } from './styles.ts';

const SIDES: readonly DataGraphicPos[] = [
  { h: 'farRight', v: 'top' },
  { h: 'center', v: 'below' },
  { h: 'farLeft', v: 'top' },
  { h: 'center', v: 'above' },
  // Past the corners no connector leaves a shape.
  { h: 'farRight', v: 'above' },
  { h: 'farRight', v: 'below' },
  { h: 'farLeft', v: 'above' },
  { h: 'farLeft', v: 'below' },
];
/** Beside connectors that leave in the middle. */
const HALF: readonly DataGraphicPos[] = [
  { h: 'left', v: 'below' },
  { h: 'right', v: 'below' },
  { h: 'left', v: 'above' },
  { h: 'right', v: 'above' },
];
/** On the shapes themselves, below their text and above it. */
const WITHIN: readonly [DataGraphicPos, DataGraphicPos] = [
  { h: 'center', v: 'bottom' },
  { h: 'center', v: 'top' },
];

/** Side by side in an aisle that is too narrow for two lines, below the shapes or above them. */
const ABREAST: readonly (typeof WITHIN)[] = [
  [
    { h: 'left', v: 'below' },
    { h: 'right', v: 'below' },
  ],
  [
    { h: 'left', v: 'above' },
    { h: 'right', v: 'above' },
  ],
];

/** Inches that texts may take, where as much as they want is too much. */
const ROOMS = [1.4, 1.2, 1, 0.85, 0.7, 0.55, 0.4] as const;

/** In less room most texts have small letters. */
const LEGIBLE = 0.85;

/** So many shapes tell where there is room. */
const ASKED = 60;
/** How bad it is when a connector runs over all items, while 1 is a single shape whose items are hidden. */
const STRUCK = 0.5;
/** The same for connectors that then leave elsewhere. */
const GIVES_WAY = 0.1;
/** How bad it is when words are broken, for want of room. */
const IN_PIECES = 0.6;
/** How bad it is when a wall runs behind items, which can be read there. */
const ON_WALL = 0.6;
/** How bad it is when a shape's own name is under its items. */
const OWN_TEXT = 0.3;
/** Inches between a connector and the items beside it, with their distance from the edge. */
const BESIDE_LINE = 0.08;
/** So much wider than its frame is what an item is said to cover. */
const EDGE = 0.02;
/** So much may the items of neighbours overlap: their frames, and no letters. */
const FRAMES = 0.08;
const NAME = 'asked';

const isPair = (pos: DataGraphicPos | typeof WITHIN): pos is typeof WITHIN => Array.isArray(pos);

type Leg = readonly [Point, Point];

/** What is on a page besides the items that look for a place. */
interface Surroundings {
  doc: Doc;
  page: Page;
  shapes: readonly Shape[];
  others: readonly Rect[];
  /** What is written on shapes and beside them. */
  texts: readonly { id: string; box: Rect }[];
  /** The middle lines of walls, with half their thickness. */
  walls: readonly { leg: Leg; half: number }[];
  /** Those of connectors that stay where they are, and of those that make way. */
  legs: readonly Leg[];
  loose: readonly Leg[];
}

/**
 * Items on a side of their shapes where they neither hide a neighbour nor are hidden by one, and no connector runs over
 * them if that can be; as many of them, from the
 * first, as find room there. They have no place of their own as long as the usual one is free. `page` is a plain one that
 * has the shapes with their data.
 */
export function onFreeSide(
  doc: Doc,
  page: Page,
  ids: readonly string[],
  items: readonly DataGraphicItem[],
): DataGraphicItem[] {
  const around = surroundings(doc, page, ids);
  for (let count = items.length; count > 1; count--) {
    const { items: placed, hidden } = onBestSide(around, items.slice(0, count));
    if (hidden === 0) return placed;
  }
  return onBestSide(around, items.slice(0, 1)).items;
}

/** The same for all of the items, wherever there is the most room for them. */
export const allOnFreeSide = (
  doc: Doc,
  page: Page,
  ids: readonly string[],
  items: readonly DataGraphicItem[],
): DataGraphicItem[] => onBestSide(surroundings(doc, page, ids), [...items]).items;

function surroundings(doc: Doc, page: Page, ids: readonly string[]): Surroundings {
  const all = ids.flatMap(id => page.shapes[id] ?? []);
  const seen = all.filter(shape => takesPart(page, shape));
  const step = Math.ceil(seen.length / ASKED) || 1;
  const shapes = seen.length > 0 ? seen.filter((_, i) => i % step === 0) : all.slice(0, 1);
  const legsOf = (lines: readonly Shape[]) =>
    lines.flatMap(line => {
      const points = line.conn ? pageRoutePoints(page, line) : [];
      return points.slice(1).map((to, i): Leg => [points[i]!, to]);
    });
  // One that is held at both ends leaves there, whatever it finds on its way.
  const isLoose = (line: Shape) =>
    makesWay(line) && [line.conn?.begin, line.conn?.end].some(end => end?.point === undefined);
  const there = page.root.flatMap(id => {
    const shape = page.shapes[id];
    return shape && takesPart(page, shape) && !isScenery(shape) && !isInk(shape) ? shape : [];
  });
  return {
    doc,
    page,
    shapes,
    others: there.filter(({ kind }) => kind !== 'line').map(shape => shapeBounds(page, shape)),
    texts: there.flatMap(shape => {
      const box = textOnPage(doc, page, shape);
      return box ? { id: shape.id, box } : [];
    }),
    walls: there.filter(isWall).flatMap(wall =>
      vertexPolylines(doc, page, wall).flatMap(({ pts, closed }) =>
        pts.slice(closed ? 0 : 1).map((to, i) => ({
          leg: [pts.at(closed ? i - 1 : i)!, to] as const,
          half: wallWidthOf(wall) / 2,
        })),
      ),
    ),
    legs: legsOf(there.filter(line => !isLoose(line))),
    loose: legsOf(there.filter(isLoose)),
  };
}

/** Where the items hide the least, in as much room as they can have there. */
function onBestSide(around: Surroundings, items: DataGraphicItem[]): { items: DataGraphicItem[]; hidden: number } {
  const [first] = items;
  if (!first || around.shapes.length === 0) return { items, hidden: 0 };
  const usual: DataGraphicPos = DG_DEFAULT_POS[first.kind];
  const sides = [usual, ...SIDES.filter(({ h, v }) => h !== usual.h || v !== usual.v)];
  let [best, least, worst] = [items, Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  const look = (pos: DataGraphicPos | typeof WITHIN, room: number | undefined, wraps = true) => {
    // Without a place of its own an item may be elsewhere on some shapes, such as rooms.
    const there = items.map((item, i) => ({
      ...item,
      ...(pos !== usual && { pos: { ...(isPair(pos) ? pos[i < items.length / 2 ? 0 : 1] : pos) } }),
      ...(room !== undefined && item.kind === 'text' && { room, ...(wraps && { wraps }) }),
    }));
    const faults = faultsAt(around, there);
    if (faults >= worst) return;
    const all = faults + IN_PIECES * brokenOn(around, there);
    if (all < worst) [best, least, worst] = [there, faults, all];
  };
  const lookAbout = (room?: number, wraps = true) => {
    for (const pos of sides) if (least > 0) look(pos, room, wraps);
  };
  const rooms = items.some(({ kind }) => kind === 'text') ? ROOMS : [];
  const narrowest = Math.max(ROOMS.at(-1)!, Math.min(...around.shapes.map(({ w }) => w)));
  const lookWithin = () => {
    const [below, above] = WITHIN;
    // One that is as wide as the shape touches what stands beside it.
    const inside = narrowest - BESIDE_LINE;
    for (const room of [narrowest, inside, ...rooms.filter(room => room < inside)]) {
      if (least > 0) look(WITHIN, room);
      // What stands at the front of all desks may cover their lower half.
      if (least > 0) look([above, below], room);
      // In one line of smaller letters it leaves the shape's own text free.
      if (least > 0) look(WITHIN, room, false);
      if (least > 0) look([above, below], room, false);
    }
  };
  /** On one half of a side, while connectors leave in its middle. */
  const lookAtHalves = () => {
    const half = narrowest / 2 - BESIDE_LINE;
    if (rooms.length > 0 && half >= rooms.at(-1)!) for (const pos of HALF) if (least > 0) look(pos, half);
  };
  const lookAbreast = () => {
    const half = narrowest / 2 - BESIDE_LINE;
    // In one line each: for two there would be room on top of each other.
    if (half >= rooms.at(-1)!) for (const pos of ABREAST) if (least > 0) look(pos, half, false);
  };
  lookAbout();
  // For the sake of connectors texts have more lines, but no tiny letters: rather they stand on the shape itself.
  for (const room of rooms) if (least > (room < LEGIBLE ? STRUCK : GIVES_WAY)) lookAbout(room);
  // Beside flat shapes, such as devices in a rack, there is room for one line only.
  for (const room of rooms) if (least > STRUCK && room >= LEGIBLE) lookAbout(room, false);
  if (least > GIVES_WAY) lookAtHalves();
  if (least > GIVES_WAY) lookWithin();
  if (least > GIVES_WAY && items.length > 1 && rooms.length > 0) lookAbreast();
  return { items: best, hidden: least > STRUCK ? least : 0 };
}

/** On how many of the shapes the items have broken words. */
const brokenOn = ({ doc, page, shapes }: Surroundings, items: DataGraphicItem[]): number =>
  shapes.filter(shape => breaksWords(doc, page, shape, { id: NAME, name: NAME, items })).length;

/** What is no nearer than this to its own shape than to another may be taken for that one's, in inches. */
const NEARER = 0.02;

export function gapBetween(a: Rect, b: Rect): number {
  const x = Math.max(0, a.x - b.x - b.w, b.x - a.x - a.w);
  const y = Math.max(0, a.y - b.y - b.h, b.y - a.y - a.h);
  return Math.hypot(x, y);
}

/** Whether letters of two items of a shape lie on each other. */
const covers = (one: Rect, other: Rect): boolean => rectsIntersect(one, other, -FRAMES);

/** How many of the shapes show the items where something else is, and a little for those where a connector runs. */
function faultsAt(
  { doc, page, shapes, others, texts, walls, legs, loose }: Surroundings,
  items: DataGraphicItem[],
): number {
  const asked = { ...doc, dataGraphics: { [NAME]: { id: NAME, name: NAME, items } } };
  const shown = shapes.map(shape => {
    const own = shapeBounds(page, shape);
    // A device that shows its data on its front for now may have room beside its rack then.
    const sol = shape.sol?.rackU ? { ...shape.sol, dataAt: undefined } : shape.sol;
    const boxes = extrasBoxes(asked, page, { ...shape, sol, dg: NAME, children: undefined });
    const box = boxes.reduce<Rect | null>((all, one) => unionRect(all, one), null);
    // Beside a rack each stands level with its device.
    const isInRack = page.shapes[shape.glue2d?.shape ?? '']?.sol?.rack !== undefined;
    const isCrowded = !isRoom(shape) && boxes.some((one, i) => boxes.some((other, j) => j < i && covers(one, other)));
    return { id: shape.id, own, box, isRoom: isRoom(shape), isInRack, isCrowded };
  });
  const struckBy = (by: readonly Leg[]) =>
    shown.filter(({ box }) => box && by.some(([from, to]) => runsThrough(from, to, box))).length / shapes.length;
  const hidden = shown.map(({ id, own, box, isRoom, isInRack, isCrowded }): number => {
    if (!box) return 0;
    if (isCrowded) return 1;
    const isHit = (other: Rect) => rectsIntersect(box, other, -EDGE);
    // What surrounds a shape is no neighbour of it. What is in it is none either, but for the furniture of a room.
    const isNeighbour = (other: Rect) => !rectInside(own, other, 1e-6) && (isRoom || !rectInside(other, own, 1e-6));
    const hidesOther =
      others.some(other => isHit(other) && isNeighbour(other)) ||
      texts.some(text => text.id !== id && isHit(text.box)) ||
      shown.some(other => other.own !== own && other.box && rectsIntersect(box, other.box, -FRAMES));
    // A page that has to grow at its start moves all of the drawing.
    const isBeforePage = (own.x >= 0 && box.x < 0) || (own.y >= 0 && box.y < 0);
    const isOnWall = !isRoom && walls.some(({ leg, half }) => runsThrough(...leg, inflateRect(box, half - EDGE)));
    if (hidesOther || isBeforePage) return 1;
    const text = texts.find(text => text.id === id)?.box;
    const fromOwn = Math.min(gapBetween(box, own), text ? gapBetween(box, text) : Infinity);
    const isTaken = (other: Rect) => gapBetween(box, other) < fromOwn + NEARER && isNeighbour(other);
    // What stands on a desk is nobody else's, though others touch it.
    if (!isInRack && !rectInside(box, own, 1e-3) && others.some(isTaken)) return 1;
    if (isOnWall) return ON_WALL;
    return texts.some(text => text.id === id && isHit(text.box)) ? OWN_TEXT : 0;
  });
  return hidden.reduce((sum, part) => sum + part, 0) + STRUCK * struckBy(legs) + GIVES_WAY * struckBy(loose);
}
