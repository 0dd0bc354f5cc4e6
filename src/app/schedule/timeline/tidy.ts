import { intoBox } from '../../core/model/frame.ts';
import { isSelectable } from '../../core/pages/touch.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { daysBetween } from '../../lib/days.ts';
import { boxWithin, isUpsideDown } from '../place-in.ts';
import { disorderOf, disorderOn } from './disorder.ts';
import { bestPlace, freeInterval, nothingKnown, type Place } from './free-place.ts';
import { isRowBody, type Marks, marksOf, type Part, partsOn } from './marker-parts.ts';
import { isBracket, isInRow, markerKind } from './record.ts';

/** More markers than these are left where they are. */
const MOST = 150;

/** So many places are looked for in all, that nobody waits for it. */
const MOST_PLACED = 12_000;

interface Way {
  /** How early names of milestones go below the bar. */
  below: number;
  /** Where names of milestones may stand. */
  sides: readonly Side[];
  /** Those that are close to another one have their names on both sides of their lines. */
  areApart?: boolean;
  /** Intervals off the bar are low, with their names beside them. */
  areLow?: boolean;
  /** Intervals on the bar may leave it. */
  mayLeave?: boolean;
}

/** Names stand above their lines, or to the left or right of them. */
type Side = -1 | 1 | undefined;

const WAYS: readonly Way[] = [
  { below: 0.5, sides: [undefined] },
  { below: 0, sides: [undefined] },
  { below: 1, sides: [undefined] },
  { below: 0.5, sides: [undefined], areApart: true },
  { below: 0, sides: [undefined], areApart: true },
  { below: 0, sides: [1, undefined, -1] },
  { below: 0, sides: [-1, undefined, 1] },
];

const LOW_WAYS: readonly Way[] = [false, true].flatMap(mayLeave => [
  { below: 0.5, sides: [undefined], areLow: true, mayLeave },
  { below: 0, sides: [undefined], areLow: true, mayLeave },
  { below: 0, sides: [1, undefined, -1], areLow: true, mayLeave },
]);

/** Milestones that are closer have their lines next to each other, in inches. */
const CLOSE = 0.4;

/** How tall a milestone is at least whose name stands beside its line. */
const BESIDE_H = 0.75;

/** Finds a place for a marker beside what is taken; a milestone's name may stand on some sides. */
type Find = (taken: readonly Part[], way: Way) => Place | undefined;

interface Mover {
  id: string;
  kind: 'row' | 'lifted' | 'milestone';
  /** Where its middle is along the timeline, and how long it is drawn. */
  x: number;
  w: number;
  now: Part[];
  find: Find;
}

/** How tall a milestone is that was never given a place. */
const USUAL_H = 1;

/** Whether a marker of a page may be given another height, and stand at another one. */
const mayMove = (page: Page, marker: Shape): boolean =>
  isSelectable(page, marker) && !marker.prot?.y && !marker.prot?.height;

/** Whether a milestone stands where it was put by itself, so that it may make room for others. */
function mayMakeRoom(page: Page, timeline: Shape, { id }: Shape): boolean {
  const marker = page.shapes[id];
  if (marker?.sol?.kind !== 'milestone' || marker.sol.tl !== timeline.id || !mayMove(page, marker)) return false;
  const { h, headDown } = marker.sol.found ?? { h: USUAL_H, headDown: false };
  return marker.h === h && isUpsideDown(page, timeline, marker) === headDown;
}

/** Whether an interval stands where it does by itself. */
function isSelfPlaced(page: Page, timeline: Shape, marker: Shape): boolean {
  if (markerKind(marker) !== 'interval' || isBracket(marker) || !mayMove(page, marker)) return false;
  return Boolean(marker.sol!.lift || marker.sol!.raise) || !isUpsideDown(page, timeline, marker);
}

/** What all markers of a timeline look at. */
interface Surroundings {
  page: Page;
  timeline: Shape;
  marks: Marks;
  edges: readonly Part[];
  /** The intervals on the bar. */
  row: readonly Shape[];
}

/** How many days two intervals have in common. Those that follow each other may share one. */
function sharedDays({ sol: a }: Shape, { sol: b }: Shape): number {
  const [start, end] = [[a!.start!, b!.start!].sort()[1]!, [a!.end!, b!.end!].sort()[0]!];
  return start <= end ? daysBetween(start, end) : 0;
}

function moverOf({ page, timeline, marks, edges, row }: Surroundings, marker: Shape): Mover | undefined {
  const { id, w } = marker;
  const common = { id, w, x: boxWithin(page, timeline, marker).x + w / 2, now: partsOn(page, timeline, [id]) };
  const known = nothingKnown(timeline, marks);
  if (mayMakeRoom(page, timeline, marker)) {
    const find: Find = (taken, { below, sides }) => {
      const beside = [...edges, ...taken];
      const found = sides.map(aside =>
        bestPlace(timeline, { ...marker, h: aside ? BESIDE_H : USUAL_H }, beside, { below, aside, known }),
      );
      return found.sort((a, b) => a.crossed - b.crossed)[0]!.place;
    };
    return { ...common, kind: 'milestone', find };
  }
  if (!isSelfPlaced(page, timeline, marker)) return undefined;
  const find: Find = (taken, { areLow = false }) => freeInterval(timeline, marker, taken, { isLow: areLow, known });
  if (!isInRow(marker)) return { ...common, kind: 'lifted', find };
  const isOverOthers = row.some(other => other !== marker && sharedDays(marker, other) > 1);
  const findOnBar: Find = (taken, way) => {
    if (way.mayLeave && !isOverOthers) return find(taken, way);
    // Who puts an interval over another one wants both on the bar.
    const beside = taken.filter(part => !isRowBody(part));
    const place = find(beside, way);
    return place?.lift === undefined ? place : undefined;
  };
  return { ...common, kind: 'row', find: findOnBar };
}

const evenFirst = <T>(items: readonly T[]): T[] => [
  ...items.filter((_, i) => i % 2 === 0),
  ...items.filter((_, i) => i % 2 === 1),
];

const endsFirst = <T>(items: readonly T[]): T[] =>
  items.map((_, i) => (i % 2 === 0 ? items[i / 2]! : items.at(-(i + 1) / 2)!));

/** Orders in which markers may look for their places. */
function* ordersOf(movers: readonly Mover[], areLow?: boolean): Generator<Mover[]> {
  const of = (kind: Mover['kind']) => movers.filter(mover => mover.kind === kind).sort((a, b) => a.x - b.x);
  const [row, days] = [of('row'), of('milestone')];
  // Low ones come one below the other by their days.
  const lifted = areLow ? of('lifted').reverse() : of('lifted').sort((a, b) => b.w - a.w);
  for (const milestones of [days, days.toReversed(), evenFirst(days), endsFirst(days)]) {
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

/** What lies beyond the paper at the ends of a timeline: no name goes there that has another place. */
function edgesOf(page: Page, timeline: Shape): Part[] {
  const xs = [0, page.w].flatMap(x => [0, page.h].map(y => intoBox(page, timeline, { x, y }).x));
  const all = { from: -Infinity, to: Infinity, bottom: -Infinity, top: Infinity, is: 'line' } as const;
  return [
    { ...all, to: Math.min(...xs) },
    { ...all, from: Math.max(...xs) },
  ];
}

/**
 * New places for the markers of a timeline that nobody has put where they are, at which less covers or crosses each other,
 * or what is `beside` them, than now; nothing when there are none.
 */
export function tidyPlaces(
  page: Page,
  timeline: Shape,
  ids: readonly string[],
  beside: readonly Part[] = [],
): Map<string, Place> | undefined {
  const edges = [...edgesOf(page, timeline), ...beside];
  const row = ids.flatMap(id => (isInRow(page.shapes[id]) ? page.shapes[id]! : []));
  const surroundings = { page, timeline, marks: marksOf(timeline), edges, row };
  const movers = ids.flatMap(id => moverOf(surroundings, page.shapes[id]!) ?? []);
  if (movers.length === 0 || movers.length > MOST) return undefined;
  const moving = new Set(movers.map(({ id }) => id));
  const fixed = ids.filter(id => !moving.has(id)).map(id => partsOn(page, timeline, [id]));
  const disorder = disorderOn(timeline);
  const given = disorderOf(timeline, [edges, ...fixed]);
  const apart = sidesOf(movers);
  let least = disorderOf(timeline, [edges, ...fixed, ...movers.map(({ now }) => now)]);
  let best: Map<string, Place> | undefined;
  let left = MOST_PLACED;
  const arrange = (order: readonly Mover[], way: Way): void => {
    const places = new Map<string, Place>();
    const taken = fixed.flat();
    let sum = given;
    for (const { id, now, find } of order) {
      left--;
      const place = find(taken, way.areApart ? { ...way, sides: [apart.get(id)] } : way);
      if (place) places.set(id, place);
      const parts = place?.parts ?? now;
      sum += disorder(parts, [...edges, ...taken]);
      if (sum >= least) return;
      taken.push(...parts);
    }
    [least, best] = [sum, places];
  };
  const areLow = movers.some(({ now }) => now.some(({ isAside }) => isAside));
  for (const way of areLow ? LOW_WAYS : [...WAYS, ...LOW_WAYS]) {
    for (const order of ordersOf(movers, way.areLow)) {
      if (least > 0 && left > 0) arrange(order, way);
    }
  }
  if (least === 0) return best;
  const mended = mend(movers, best ?? new Map(), [...edges, ...fixed.flat()], disorder);
  return mended.size > 0 ? mended : undefined;
}

/** Each marker that still covers or crosses others is asked so often whether it has a better place beside all of them. */
const ROUNDS = 3;

/** So many places are looked for then. */
const MOST_MENDED = 1000;

/** The same places, but for the markers that have better ones now that all others have theirs. */
function mend(
  movers: readonly Mover[],
  places: ReadonlyMap<string, Place>,
  fixed: readonly Part[],
  disorder: ReturnType<typeof disorderOn>,
): Map<string, Place> {
  const mended = new Map(places);
  const partsOf = ({ id, now }: Mover) => mended.get(id)?.parts ?? now;
  const areLow = movers.some(mover => partsOf(mover).some(({ isAside }) => isAside));
  const ways = areLow ? LOW_WAYS : [...WAYS, ...LOW_WAYS];
  let left = MOST_MENDED;
  for (let round = 0, isBetter = true; round < ROUNDS && isBetter; round++) {
    isBetter = false;
    for (const mover of movers) {
      const others = movers.flatMap(other => (other === mover ? [] : partsOf(other)));
      const around = [...fixed, ...others];
      let least = disorder(partsOf(mover), around);
      for (const way of ways) {
        if (least === 0 || left-- <= 0) break;
        const place = mover.find(around, way);
        const next = place ? disorder(place.parts, around) : least;
        if (next >= least) continue;
        least = next;
        mended.set(mover.id, place!);
        isBetter = true;
      }
    }
  }
  return mended;
}
