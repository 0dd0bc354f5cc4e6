import { isSelectable } from '../../core/pages/touch.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { isUpsideDown } from '../place-in.ts';
import { bestPlace, crossings, type Part, type Place, partsOn, placesOf } from './free-place.ts';
import { isBracket, timelineParts } from './record.ts';

/** How tall a milestone is that was never given a place. */
export const USUAL_H = 1;

/** Whether a marker of a page may be given another height, and stand at another one. */
export const mayMove = (page: Page, marker: Shape): boolean =>
  isSelectable(page, marker) && !marker.prot?.y && !marker.prot?.height;

/** Whether a milestone stands where it was put by itself, so that it may make room for others. */
export function mayMakeRoom(page: Page, timeline: Shape, { id }: Shape): boolean {
  const marker = page.shapes[id];
  if (marker?.sol?.kind !== 'milestone' || marker.sol.tl !== timeline.id || !mayMove(page, marker)) return false;
  const { h, headDown } = marker.sol.found ?? { h: USUAL_H, headDown: false };
  return marker.h === h && isUpsideDown(page, timeline, marker) === headDown;
}

/** More milestones than these are left where they are. */
const MOST = 40;

type Places = Map<string, Place>;

interface Arranged {
  places: Places;
  crossed: number;
}

/** Gives milestones their places one after the other. */
function arrange(
  markers: readonly { id: string; places: Iterable<Place> }[],
  fixed: readonly Part[],
  least: number,
): Arranged | undefined {
  const taken = [...fixed];
  const places: Places = new Map();
  let sum = 0;
  for (const { id, places: own } of markers) {
    const { place, crossed } = bestPlace(own, taken);
    sum += crossed;
    if (sum >= least) return undefined;
    places.set(id, place);
    taken.push(...place.parts);
  }
  return { places, crossed: sum };
}

/** How often the lines of some markers cross what belongs to others. */
function crossedNow(markers: readonly Part[][], fixed: readonly Part[]): number {
  const taken = [...fixed];
  let sum = 0;
  for (const parts of markers) {
    // What the user sees covered now is no better than a crossing.
    sum += crossings(parts, taken) ?? 1;
    taken.push(...parts);
  }
  return sum;
}

/**
 * The place of a new milestone on a timeline, whose page is given as it was before. Where its line or its name would cross
 * others, also new places of the milestones that nobody has put where they are, if that takes fewer crossings.
 */
export function placesWith(before: Page, timeline: Shape, milestone: Shape): Places {
  const ids = timelineParts(before).filter(id => id !== milestone.id);
  const alone = bestPlace(placesOf(timeline, milestone), partsOn(before, timeline, ids));
  const places: Places = new Map([[milestone.id, alone.place]]);
  const movable = ids.filter(id => mayMakeRoom(before, timeline, before.shapes[id]!));
  if (alone.crossed === 0 || isBracket(milestone) || movable.length === 0 || movable.length > MOST) return places;

  const fixed = partsOn(
    before,
    timeline,
    ids.filter(id => !movable.includes(id)),
  );
  const now = movable.map(id => partsOn(before, timeline, [id]));
  let best: Arranged = { places, crossed: alone.crossed + crossedNow(now, fixed) };
  const markers = [...movable.map(id => before.shapes[id]!), milestone];
  markers.sort((a, b) => (a.sol!.date ?? '').localeCompare(b.sol!.date ?? ''));
  for (const below of [0.5, 0, 1]) {
    const inOrder = markers.map(marker => ({
      id: marker.id,
      places: placesOf(timeline, { ...marker, h: USUAL_H }, below),
    }));
    const [even, odd] = [0, 1].map(rest => inOrder.filter((_, i) => i % 2 === rest));
    for (const order of [inOrder, inOrder.toReversed(), [...even!, ...odd!], [...odd!, ...even!]]) {
      best = arrange(order, fixed, best.crossed) ?? best;
      if (best.crossed === 0) return best.places;
    }
  }
  return best.places;
}
