import { pointDistance } from '../geometry/rect.ts';
import { axisDir } from '../routing/port.ts';
import type { ShownSides } from '../routing/route.ts';
import type { Page, Point } from '../types/index.ts';
import type { Tracks } from './tracks.ts';
import type { WorkPage } from './work-page.ts';

/** From one step of a drag to the next shapes move less than this, in inches. */
const STEP = 1;

interface Step {
  /** Where the changed shapes stood. */
  places: ReadonlyMap<string, Point>;
  /** At which sides of their shapes the connectors ran. */
  sides: ReadonlyMap<string, ShownSides>;
}

/** The last step of the drag that began with a page. */
const lastSteps = new WeakMap<Page, Step>();

function placesIn({ page, changed }: WorkPage): Map<string, Point> {
  const places = new Map<string, Point>();
  for (const id of changed) {
    const shape = page.shapes[id];
    if (shape && shape.kind !== 'line') places.set(id, { x: shape.x, y: shape.y });
  }
  return places;
}

/** At which sides the connectors ran one step of a drag before, also where it ends; nothing in another edit. */
export function sidesShown(work: WorkPage): Step['sides'] | undefined {
  const last = work.before && lastSteps.get(work.before);
  if (!last) return undefined;
  const places = placesIn(work);
  const isNear = ([id, place]: [string, Point]) => {
    const was = last.places.get(id);
    return was !== undefined && pointDistance(was, place) < STEP;
  };
  return places.size === last.places.size && [...places].every(isNear) ? last.sides : undefined;
}

/** Remembers how connectors run, for the next step. */
export function keepSides(work: WorkPage, tracks: Tracks, lines: Iterable<string>): void {
  if (!work.before || !work.isGoingOn) return;
  const sides = new Map<string, ShownSides>();
  for (const id of lines) {
    const way = tracks.wayOf(work.get(id)!);
    const [from, next, last, to] = [way[0], way[1], way.at(-2), way.at(-1)];
    if (!from || !next || !last || !to) continue;
    const begin = axisDir({ x: next.x - from.x, y: next.y - from.y });
    sides.set(id, [begin, axisDir({ x: last.x - to.x, y: last.y - to.y })]);
  }
  lastSteps.set(work.before, { places: placesIn(work), sides });
}
