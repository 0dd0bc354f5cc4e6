import type { Page, Shape } from '../../core/types/index.ts';
import { boxWithin, isUpsideDown } from '../place-in.ts';
import {
  bestPlace,
  disorderOf,
  freeInterval,
  isRowBody,
  type Part,
  type Place,
  partsOn,
  placesOf,
} from './free-place.ts';
import { mayMakeRoom, mayMove, USUAL_H } from './make-room.ts';
import { isBracket, isInRow, markerKind } from './record.ts';

/** More markers than these are left where they are. */
const MOST = 60;

/** So many places are looked for in all, that nobody waits for it. */
const MOST_PLACED = 500;

/** How tall an interval on the bar is at first. */
const INTERVAL_H = 0.6;

interface Way {
  /** How early names of milestones go below the bar. */
  below: number;
  /** Names of milestones next to each other stand on both sides of their lines. */
  areApart?: boolean;
}

const WAYS: readonly Way[] = [
  { below: 0.5 },
  { below: 0 },
  { below: 1 },
  { below: 0.5, areApart: true },
  { below: 0, areApart: true },
];

/** Milestones that are closer have their lines next to each other, in inches. */
const CLOSE = 0.4;

type Side = -1 | 1 | undefined;

/** Finds a place for a marker beside what is taken, `side` being that of a milestone's name. */
type Find = (taken: readonly Part[], below: number, side: Side) => Place | undefined;

interface Mover {
  id: string;
  kind: 'row' | 'lifted' | 'milestone';
  /** Where its middle is along the timeline, and how long it is drawn. */
  x: number;
  w: number;
  now: Part[];
  find: Find;
}

/** Whether an interval stands where it does by itself. */
function isSelfPlaced(page: Page, timeline: Shape, marker: Shape): boolean {
  if (markerKind(marker) !== 'interval' || isBracket(marker) || !mayMove(page, marker)) return false;
  return Boolean(marker.sol!.lift || marker.sol!.raise) || !isUpsideDown(page, timeline, marker);
}

function moverOf(page: Page, timeline: Shape, marker: Shape): Mover | undefined {
  const { id, w } = marker;
  const common = { id, w, x: boxWithin(page, timeline, marker).x + w / 2, now: partsOn(page, timeline, [id]) };
  if (mayMakeRoom(page, timeline, marker)) {
    const places = new Map<string, Iterable<Place>>();
    const find: Find = (taken, below, side) => {
      const key = `${below} ${side}`;
      if (!places.has(key)) places.set(key, placesOf(timeline, { ...marker, h: USUAL_H }, below, side));
      return bestPlace(places.get(key)!, taken).place;
    };
    return { ...common, kind: 'milestone', find };
  }
  if (!isSelfPlaced(page, timeline, marker)) return undefined;
  const made = new Map<string, Place>();
  // Who puts an interval over another one wants both on the bar.
  if (isInRow(marker)) {
    const find: Find = taken => {
      const beside = taken.filter(part => !isRowBody(part));
      const place = freeInterval(timeline, marker, beside, made);
      return place?.lift === undefined ? place : undefined;
    };
    return { ...common, kind: 'row', find };
  }
  const find: Find = taken => freeInterval(timeline, { ...marker, h: INTERVAL_H }, taken, made);
  return { ...common, kind: 'lifted', find };
}

const evenFirst = <T>(items: readonly T[]): T[] => [
  ...items.filter((_, i) => i % 2 === 0),
  ...items.filter((_, i) => i % 2 === 1),
];

/** Orders in which markers may look for their places. */
function* ordersOf(movers: readonly Mover[]): Generator<Mover[]> {
  const of = (kind: Mover['kind']) => movers.filter(mover => mover.kind === kind).sort((a, b) => a.x - b.x);
  const [row, days] = [of('row'), of('milestone')];
  const lifted = of('lifted').sort((a, b) => b.w - a.w);
  for (const milestones of [days, days.toReversed(), evenFirst(days)]) {
    yield [...row, ...milestones, ...lifted];
    yield [...milestones, ...row, ...lifted];
    yield [...row, ...lifted, ...milestones];
  }
}

/** On which sides of their lines the names of milestones stand that are next to each other. */
function sidesOf(movers: readonly Mover[]): Map<string, Side> {
  const days = movers.filter(({ kind }) => kind === 'milestone').sort((a, b) => a.x - b.x);
  const isClose = (a: Mover | undefined, b: Mover | undefined) => Boolean(a && b && b.x - a.x < CLOSE);
  return new Map(
    days.map((mover, i): [string, Side] => {
      const [hasLeft, hasRight] = [isClose(days[i - 1], mover), isClose(mover, days[i + 1])];
      return [mover.id, hasLeft === hasRight ? undefined : hasLeft ? 1 : -1];
    }),
  );
}

/**
 * New places for the markers of a timeline that nobody has put where they are, at which less covers or crosses each other
 * than now; nothing when there are none.
 */
export function tidyPlaces(page: Page, timeline: Shape, ids: readonly string[]): Map<string, Place> | undefined {
  const movers = ids.flatMap(id => moverOf(page, timeline, page.shapes[id]!) ?? []);
  if (movers.length < 2 || movers.length > MOST) return undefined;
  const moving = new Set(movers.map(({ id }) => id));
  const fixed = ids.filter(id => !moving.has(id)).map(id => partsOn(page, timeline, [id]));
  let least = disorderOf(timeline, [...fixed, ...movers.map(({ now }) => now)]);
  let best: Map<string, Place> | undefined;
  const sides = sidesOf(movers);
  let left = MOST_PLACED;
  for (const { below, areApart } of WAYS) {
    for (const order of ordersOf(movers)) {
      left -= movers.length;
      if (left < 0) return best;
      const places = new Map<string, Place>();
      const parts = [...fixed];
      const taken = fixed.flat();
      for (const { id, now, find } of order) {
        const place = find(taken, below, areApart ? sides.get(id) : undefined);
        if (place) places.set(id, place);
        parts.push(place?.parts ?? now);
        taken.push(...parts.at(-1)!);
      }
      const disorder = disorderOf(timeline, parts);
      if (disorder >= least) continue;
      [least, best] = [disorder, places];
      if (least === 0) return best;
    }
  }
  return best;
}
