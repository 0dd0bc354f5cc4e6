import { routeHitsObstacle } from '../connectors/route/ortho.ts';
import { textBeside } from '../connectors/route/texts-in-way.ts';
import { PlaceIndex } from '../geometry/place-index.ts';
import { runsThrough } from '../geometry/polyline.ts';
import {
  centerOf,
  inflateRect,
  pointDistance,
  pointsBounds,
  rectInside,
  rectsIntersect,
  unionRect,
} from '../geometry/rect.ts';
import { keptBounds } from '../model/bounds.ts';
import { routePoints, shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { moveShapes } from '../pages/move.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { moveMessages } from './messages.ts';

/** Inches between a callout and what it lies beside. */
const GAP = 0.1;
/** A callout that has come closer than this seems to be a part of its neighbour. */
const NEAR = 0.04;
/** Inches from one place that is tried to the next, and how many of them there are on each side. */
const [STEP, STEPS] = [0.25, 12];

/** A shape, or a line with its text, by its place on a page. */
interface Standing {
  shape: Shape;
  r: Rect;
  /** Whether a callout at a place covers it, or points across it. */
  isCovered(place: Rect, pointer?: readonly [Point, Point]): boolean;
}

/**
 * Messages go where their lines run. Callouts have gone where their shapes went. Those that now cover others on a page that was laid out, or lines with their
 * texts, find a place nearby; `before` is the page as it was.
 */
export function clearCallouts(doc: Doc, page: Page, before: Page): void {
  moveMessages(page, before);
  const now = plain(page);
  const isFree = (shape: Shape) => !shape.prot?.x && !shape.prot?.y && !isOnLockedLayer(now, shape);
  const callouts = now.root.flatMap(id => {
    const shape = now.shapes[id];
    const target = now.shapes[shape?.callout?.target ?? ''];
    return shape && target && before.shapes[id] && takesPart(now, shape) && isFree(shape) ? { shape, target } : [];
  });
  if (callouts.length === 0) return;
  const movable = new Set(callouts.map(({ shape }) => shape.id));
  const [others, old] = [now, before].map(state => standingOn(doc, state, movable)) as [Standing[], Standing[]];
  const [places, oldPlaces] = [new PlaceIndex(others), new PlaceIndex(old)];
  // The page has yet to grow for what reaches beyond it.
  const all = others.reduce<Rect>((sum, { r }) => unionRect(sum, r), { x: 0, y: 0, w: now.w, h: now.h });
  const placed: Rect[] = [];
  for (const { shape, target } of callouts) {
    const wanted = shapeBounds(now, shape);
    const at = shapeBounds(now, target);
    const was = inflateRect(shapeBounds(before, before.shapes[shape.id]!), NEAR);
    // What it covered before, it was put on.
    const meant = new Set(oldPlaces.near(was).flatMap(other => (other.isCovered(was) ? other.shape.id : [])));
    const isClear = (place: Rect) => {
      const [around, pointer] = [inflateRect(place, NEAR), [centerOf(place), centerOf(at)] as const];
      const inWay = places.near(unionRect(around, pointsBounds(pointer))).filter(other => !meant.has(other.shape.id));
      return (
        !inWay.some(other => other.isCovered(around, other.shape === target ? undefined : pointer)) &&
        !placed.some(other => rectsIntersect(other, around))
      );
    };
    const place = isClear(wanted) ? wanted : (nearestClear(all, wanted, at, isClear) ?? wanted);
    placed.push(place);
    if (place !== wanted) moveShapes(page, [shape.id], place.x - wanted.x, place.y - wanted.y);
  }
}

/** What callouts may not cover on a plain page. */
function standingOn(doc: Doc, page: Page, callouts: ReadonlySet<string>): Standing[] {
  return page.root.flatMap((id): Standing | never[] => {
    const shape = page.shapes[id];
    if (!shape || shape.cont || callouts.has(id) || !takesPart(page, shape)) return [];
    const isLine = shape.kind === 'line';
    const box = isLine ? textBeside(doc, page, shape) : shapeBounds(page, shape);
    const way = isLine ? routePoints(shape) : [];
    const isCovered: Standing['isCovered'] = (place, pointer) =>
      (box !== null && (rectsIntersect(box, place) || (pointer !== undefined && runsThrough(...pointer, box)))) ||
      routeHitsObstacle(way, [place]);
    return { shape, r: unionRect(keptBounds(page, shape), box), isCovered };
  });
}

/** The clear place on the page that is nearest to the wanted one, and doesn't lie on the shape that the callout points at. */
function nearestClear(all: Rect, wanted: Rect, target: Rect, isClear: (place: Rect) => boolean): Rect | undefined {
  const { w, h } = wanted;
  const steps = Array.from({ length: 2 * STEPS + 1 }, (_, i) => (i - STEPS) * STEP);
  const corner = { x: target.x + target.w / 2 - w / 2, y: target.y + target.h / 2 - h / 2 };
  const places = steps
    .flatMap((dx): Point[] => steps.map(dy => ({ x: corner.x + dx, y: corner.y + dy })))
    .filter(at => rectInside({ ...at, w, h }, all, -GAP))
    .sort((a, b) => pointDistance(a, wanted) - pointDistance(b, wanted));
  const around = inflateRect(target, GAP);
  const found = places.find(at => {
    const place = { ...at, w, h };
    return !rectsIntersect(place, around) && isClear(inflateRect(place, GAP));
  });
  return found && { ...found, w, h };
}
