import { inflateRect, rectsIntersect } from '../../geometry/rect.ts';
import { idsOfKind } from '../../model/found-on-page.ts';
import { shapeBounds } from '../../model/frame.ts';
import { isOnlyMoved } from '../../model/only-moved.ts';
import { hasText } from '../../model/rich-text.ts';
import { writingRules } from '../../registries/rules.ts';
import { slots } from '../../slots.ts';
import type { ConnEnd, Doc, Page, Point, Rect, Shape } from '../../types/index.ts';
import { gluedShapes, obstaclesNear } from './obstacles.ts';
import { routeHitsObstacle } from './ortho.ts';

/** Texts beside a shape reach so far from it, as addresses of servers do. */
export const REACH = 3;
/** A line closer than this to a name seems to underline it, in inches. */
const UNDERLINE = 0.03;
/** A text closer than this to its shape leaves no room for a line in between, in inches. */
const GAP = 0.25;

type Boxes = readonly Rect[];
type Find<T> = (doc: Doc, page: Page, shape: Shape) => T;

/** What was found beside records of shapes, and which of each shape's records was the last to be asked about. */
class Found {
  readonly of = new WeakMap<Shape, Boxes>();
  readonly last = new Map<string, Shape>();
}

const NOTHING: Boxes = [];

/**
 * What was found beside shapes, as long as neither they nor the data graphics change. A shape that only moves takes it along,
 * for laying out its texts again takes longer than all else that follows.
 */
function keptBeside(find: () => Find<Boxes | Rect | null> | undefined): Find<Boxes> {
  const kept = new WeakMap<Doc['dataGraphics'], Found>();
  return (doc, page, shape) => {
    const look = find();
    // Whether a member of a group has changed is not to be seen from the group.
    if (!look || shape.children) return NOTHING;
    const found = kept.get(doc.dataGraphics) ?? new Found();
    kept.set(doc.dataGraphics, found);
    const known = found.of.get(shape);
    if (known !== undefined) return known;
    const taken = movedAlong(found, shape);
    const beside = taken ?? [look(doc, page, shape) ?? NOTHING].flat();
    found.of.set(shape, beside);
    found.last.set(shape.id, shape);
    return beside;
  };
}

/** What was found beside a shape before it moved, where it is now. */
function movedAlong({ of, last }: Found, shape: Shape): Boxes | undefined {
  const was = last.get(shape.id);
  if (!was || shape.kind === 'line' || shape.parent !== undefined || !isOnlyMoved(was, shape)) return undefined;
  return of.get(was)?.map(box => ({ ...box, x: box.x + shape.x - was.x, y: box.y + shape.y - was.y }));
}

/** The same for what is one rectangle. */
function keptBox(find: () => Find<Rect | null> | undefined): Find<Rect | null> {
  const boxes = keptBeside(find);
  return (doc, page, shape) => boxes(doc, page, shape)[0] ?? null;
}

/** The names and data that a shape on the page shows beside itself: a connector over them would strike them out. */
export const textBeside = keptBox(() => slots.besideBounds);

/** The data alone, each part of it by itself: round these and a name, a shape has places for its connectors. */
export const dataBeside = keptBeside(() => slots.dataBoxes);

export const nameBeside = keptBox(() => slots.nameBounds);

const textOf = keptBox(() => slots.textBounds);

/** The containers with a title, but for lanes, whose names are headings of their own. */
const titled = idsOfKind(
  ({ cont, sol, hidden, text }) =>
    (cont?.kind === 'container' || cont?.kind === 'list') &&
    cont.heading !== 'none' &&
    !sol &&
    !hidden &&
    hasText({ text }),
);

/** The titles of containers in an area, but for those that an end of a connector lies on. */
function titlesInWay(doc: Doc, page: Page, own: ReadonlySet<string>, near: Rect): Rect[] {
  return titled(page).flatMap(id => {
    const container = page.shapes[id]!;
    if (own.has(id) || !rectsIntersect(shapeBounds(page, container), near)) return [];
    const title = textOf(doc, page, container);
    const isCovered = title && [...own].some(end => rectsIntersect(shapeBounds(page, page.shapes[end]!), title));
    return title && !isCovered && rectsIntersect(title, near) ? title : [];
  });
}

/**
 * Whether a connector runs over the name of one of its own shapes or underlines it. The leg that leads out of that shape or
 * into it may: where it has no other side, or begins below the name.
 */
export function strikesOwnName(doc: Doc, page: Page, { conn }: Shape, way: readonly Point[]): boolean {
  const isStruck = (end: ConnEnd | undefined, legs: readonly Point[]) => strikes(doc, page, end, legs, UNDERLINE);
  return isStruck(conn?.begin, way.slice(1)) || isStruck(conn?.end, way.slice(0, -1));
}

/** Whether a connector leaves one of its shapes through the name of that, or arrives so. */
export const leavesThroughName = (doc: Doc, page: Page, { conn }: Shape, way: readonly Point[]): boolean =>
  strikes(doc, page, conn?.begin, way.slice(0, 2), -UNDERLINE) ||
  strikes(doc, page, conn?.end, way.slice(-2), -UNDERLINE);

function strikes(doc: Doc, page: Page, end: ConnEnd | undefined, legs: readonly Point[], near: number): boolean {
  const shape = end && legs.length > 1 && page.shapes[end.shape];
  const name = shape && nameBeside(doc, page, shape);
  return Boolean(name && routeHitsObstacle(legs, [name], near));
}

/** A text with the gap between it and its shape: a connector there would part the two. */
function upTo(shape: Rect, { x, y, w, h }: Rect): Rect {
  const reach = (from: number, to: number, own: number, end: number): [number, number] => [
    from > end && from - end < GAP ? end : from,
    to < own && own - to < GAP ? own : to,
  ];
  const [left, right] = reach(x, x + w, shape.x, shape.x + shape.w);
  const [top, bottom] = reach(y, y + h, shape.y, shape.y + shape.h);
  return { x: left, y: top, w: right - left, h: bottom - top };
}

/** The texts beside other shapes and on what its own stand in, round which a connector is led. */
export function textsInWay(doc: Doc, page: Page, line: Shape, near: Rect): Rect[] {
  const own = gluedShapes(page, line);
  const beside: Rect[] = [];
  for (const { id, isHeading } of obstaclesNear(page, inflateRect(near, REACH))) {
    const shape = page.shapes[id]!;
    const text = isHeading || own.has(id) ? null : textBeside(doc, page, shape);
    const place = text && upTo(shapeBounds(page, shape), text);
    if (place && rectsIntersect(place, near)) beside.push(place);
  }
  return [...beside, ...titlesInWay(doc, page, own, near), ...writingRules.flatMap(rule => rule(page, line))];
}
