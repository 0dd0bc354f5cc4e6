import type { Page, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { crossings, isRowBody, type Marks, marksOf, type Part, partsIn } from './marker-parts.ts';
import { markerBox, placeMarker } from './marker-place.ts';
import { isBracket, markerKind } from './record.ts';
import { crossingsAlong, partsAfter, STEP, type WayOut } from './way-out.ts';

/** Where a marker can stand, and what it takes up there. */
export interface Place {
  h: number;
  /** How far off the middle of the timeline it begins; on the bar when absent. */
  lift?: number;
  /** How far above an interval its name begins; right above it when absent. */
  raise?: number;
  /** Its name stands to the left of its line or body, or to the right, -1 or 1. */
  aside?: number;
  headDown: boolean;
  parts: readonly Part[];
}

type Off = Pick<Place, 'lift' | 'raise' | 'aside'>;

/** What was worked out for a marker, for who looks for its place again and again. */
export interface Known {
  marks: Marks;
  ways: Map<string, WayOut>;
}

export const nothingKnown = (timeline: Shape, marks = marksOf(timeline)): Known => ({ marks, ways: new Map() });

/** Where intervals off the bar begin. */
const NEAREST = 0.18;
const FURTHEST = 6;
const stepsTo = (from: number, to: number): number => Math.max(1, Math.floor((to - from) / STEP + 1e-6) + 1);

/** So much further above the bar a name goes before it stands below it, in inches. */
const BELOW = 0.5;

/** A way that a marker can take from the bar. */
interface Try {
  headDown: boolean;
  aside?: number;
  way: WayOut;
  /** It is tried so many steps after others. */
  later?: number;
}

interface Found<T> {
  on: T;
  step: number;
  crossed: number;
}

/** The nearest place on some ways at which no texts are covered and the fewest lines cross others. */
function nearest<T extends Try>(
  tries: readonly T[],
  others: readonly Part[],
  marks: Marks,
  steps: number,
): Found<T> | undefined {
  const counts = tries.map(({ way }) => crossingsAlong(way, others, marks, steps));
  let best: Found<T> | undefined;
  for (let step = 0; step < steps && best?.crossed !== 0; step++) {
    for (const [i, on] of tries.entries()) {
      const own = step - (on.later ?? 0);
      const crossed = counts[i]![own] ?? Infinity;
      if (crossed < (best?.crossed ?? Infinity)) best = { on, step: own, crossed };
    }
  }
  return best;
}

interface MilestoneWish {
  /** How much further above the bar its name goes before it stands below. */
  below?: number;
  /** Its name stands to the left of its line, or to the right. */
  aside?: -1 | 1;
  known?: Known;
}

/**
 * The nearest place of a milestone or bracket at which no texts are covered and the fewest lines cross others, as little taller
 * than it is as that takes; as it is if there is none.
 */
export function bestPlace(
  timeline: Shape,
  milestone: Shape,
  others: readonly Part[],
  { below = BELOW, aside, known = nothingKnown(timeline) }: MilestoneWish = {},
): { place: Place; crossed: number } {
  const { h } = milestone;
  const { aside: _, ...sol } = milestone.sol!;
  const side = aside && !isBracket(milestone) && { aside };
  const partsAt = (h: number, headDown: boolean): Part[] => {
    const marker = { ...placed(milestone, h, headDown), sol: { ...sol, ...side } };
    return partsIn(timeline, marker, markerBox(timeline, marker, headDown), headDown);
  };
  const tryOf = (headDown: boolean): Try => {
    const way = kept(known, `${h} ${headDown} ${aside}`, () => ({
      first: partsAt(h, headDown),
      further: partsAt(h + 1, headDown),
    }));
    return { headDown, way, ...(headDown && { later: Math.round(below / STEP) }) };
  };
  const tries = isBracket(milestone) ? [tryOf(false)] : [tryOf(false), tryOf(true)];
  const found = nearest(tries, others, known.marks, stepsTo(h, FURTHEST));
  const { on, step, crossed } = found ?? { on: tries[0]!, step: 0, crossed: Infinity };
  const place = { h: rounded(h + step * STEP, 4), headDown: on.headDown, ...side, parts: partsAfter(on.way, step) };
  return { place, crossed };
}

function kept({ ways }: Known, key: string, make: () => WayOut): WayOut {
  const way = ways.get(key) ?? make();
  ways.set(key, way);
  return way;
}

/** How tall an interval is: on the bar, off it, and with its name beside it. */
const [ROW_H, LIFTED_H, ASIDE_H] = [0.6, 0.5, 0.32];

/** How far beyond the ends of a timeline the name of an interval may reach. */
const OUTSIDE = 0.9;

/** Names of intervals on the bar that have no room right above them stand so far away. */
const [LOWEST, HIGHEST] = [0.1, 1.2];

interface IntervalWish {
  /** Off the bar it is low, with its name beside it; as the others there are when absent. */
  isLow?: boolean;
  known?: Known;
}

/** What an interval takes up with a height, so far off the bar or its name so far above it, and an inch further on. */
type WayOf = (h: number, headDown: boolean, off?: Off) => WayOut;

/** The place of a new interval: on the bar, or above or below it as near as others leave room; nothing when none is free. */
export function freeInterval(
  timeline: Shape,
  interval: Shape,
  others: readonly Part[],
  { isLow = others.some(({ isAside }) => isAside), known = nothingKnown(timeline) }: IntervalWish = {},
): Place | undefined {
  if (isBracket(interval)) return bestPlace(timeline, interval, others).place;
  const { lift: wasOff, raise: _, aside: __, ...sol } = interval.sol!;
  const wayOf: WayOf = (h, headDown, off = {}) =>
    kept(known, `${h} ${headDown} ${off.lift} ${off.raise} ${off.aside}`, () => {
      const partsAt = (off: Off) => {
        const marker = { ...interval, h, sol: { ...sol, ...off } };
        return partsIn(timeline, marker, markerBox(timeline, marker, headDown), headDown);
      };
      const further = off.lift ? { lift: off.lift + 1 } : off.raise ? { raise: off.raise + 1 } : {};
      return { first: partsAt(off), further: partsAt({ ...off, ...further }) };
    });
  const h = wasOff ? ROW_H : interval.h;
  const { first: parts } = wayOf(h, false);
  if (crossings(parts, others) === 0) return { h, headDown: false, parts };
  // Short ones that follow each other stay together on the bar, with their names at several heights.
  const hasRoom = crossings(parts.filter(isRowBody), others.filter(isRowBody)) === 0;
  return (hasRoom ? raised(h, wayOf, others, known) : undefined) ?? lifted(timeline, h, isLow, wayOf, others, known);
}

/** The place of an interval on the bar whose name stands further away. */
function raised(h: number, wayOf: WayOf, others: readonly Part[], { marks }: Known): Place | undefined {
  const tries = [false, true].map((headDown): Try => {
    const way = wayOf(h, headDown, { raise: LOWEST });
    return { headDown, way, ...(headDown && { later: Math.round(BELOW / STEP) }) };
  });
  const found = nearest(tries, others, marks, stepsTo(LOWEST, HIGHEST));
  if (found?.crossed !== 0) return undefined;
  const { on, step } = found;
  const raise = rounded(LOWEST + step * STEP, 4);
  return { h, headDown: on.headDown, raise, parts: partsAfter(on.way, step) };
}

/** The place of an interval off the bar. */
function lifted(
  timeline: Shape,
  rowH: number,
  isLow: boolean,
  wayOf: WayOf,
  others: readonly Part[],
  { marks }: Known,
): Place | undefined {
  const h = Math.min(rowH, isLow ? ASIDE_H : LIFTED_H);
  const tries = [false, true].flatMap(headDown =>
    (isLow ? [{ aside: 1 }, { aside: -1 }] : [{}]).map(
      (side): Try => ({ headDown, ...side, way: wayOf(h, headDown, { lift: NEAREST, ...side }) }),
    ),
  );
  // Beyond the end of its timeline a name may leave the paper.
  const isWithin = ({ way }: Try) => way.first.every(({ from, to }) => from > -OUTSIDE && to < timeline.w + OUTSIDE);
  const better = tries.filter(isWithin);
  const found = nearest(better.length > 0 ? better : tries, others, marks, stepsTo(NEAREST, FURTHEST));
  if (found?.crossed !== 0) return undefined;
  const { headDown, aside, way } = found.on;
  const lift = rounded(NEAREST + found.step * STEP, 4);
  return { h, headDown, lift, ...(aside && { aside }), parts: partsAfter(way, found.step) };
}

/** The place of a new marker beside what others take up. */
export const freePlaceOf = (timeline: Shape, marker: Shape, others: readonly Part[]): Place | undefined =>
  markerKind(marker) === 'milestone'
    ? bestPlace(timeline, marker, others).place
    : freeInterval(timeline, marker, others);

/** A marker with a height. The name of a milestone or a bracket stays at its line, however tall that is. */
function placed(marker: Shape, h: number, headDown: boolean): Shape {
  if (markerKind(marker) === 'interval' && !isBracket(marker)) return { ...marker, h };
  const vAlign = headDown ? 'top' : 'bottom';
  return { ...marker, h, style: { ...marker.style, block: { ...marker.style?.block, vAlign } } };
}

/** Gives a marker of a draft page a place; whoever calls puts it there. */
export function takePlace(marker: Shape, { h, lift, raise, aside, headDown }: Place): void {
  const { style } = placed(marker, h, headDown);
  marker.h = h;
  if (style !== marker.style) marker.style = style;
  if (markerKind(marker) === 'milestone') marker.sol!.found = { h, headDown };
  if (lift !== undefined) marker.sol!.lift = lift;
  else delete marker.sol!.lift;
  if (raise !== undefined) marker.sol!.raise = raise;
  else delete marker.sol!.raise;
  if (aside !== undefined) marker.sol!.aside = aside;
  else delete marker.sol!.aside;
}

/** The same, and puts the marker there. */
export function putMarker(page: Page, timeline: Shape, marker: Shape, place: Place): void {
  takePlace(marker, place);
  placeMarker(page, timeline, marker, undefined, place.headDown);
}
