import { PlaceIndex } from '../geometry/place-index.ts';
import { rectsIntersect } from '../geometry/rect.ts';
import type { Page, Rect } from '../types/index.ts';
import { changedSince, everyShape, noteSearch, shapesBefore } from './found-on-page.ts';
import { descendants } from './tree.ts';

export interface Place {
  id: string;
  r: Rect;
}

/** With more shapes than this in other places than the index has them, a new one is made. */
const MOST_CHANGED = 100;

/** An index, and what has changed since it was made. */
interface Places<T extends Place> {
  index: PlaceIndex<T>;
  changed: ReadonlySet<string>;
  now: readonly T[];
}

/**
 * Finds a kind of shapes by their place on plain pages; `among` gives those among some ids. An edit of a few shapes costs
 * only these.
 */
export function placesOnPage<T extends Place>(among: (page: Page, ids: Iterable<string>) => T[]) {
  const kept = new WeakMap<Page['shapes'], Places<T>>();

  const edited = (page: Page): Places<T> | undefined => {
    const shapes = shapesBefore(page);
    const known = shapes && kept.get(shapes);
    if (!known) return undefined;
    const since = new Set(changedSince({ shapes }, page) ?? []);
    for (const id of [...since]) {
      // What a group holds goes with it, and keeps its record; a group may be found by what it holds.
      for (const below of descendants(page, id)) since.add(below);
      for (let above = page.shapes[id]?.parent; above && !since.has(above); above = page.shapes[above]?.parent)
        since.add(above);
    }
    const changed = new Set([...known.changed, ...since]);
    if (changed.size > MOST_CHANGED) return undefined;
    return { ...known, changed, now: [...known.now.filter(({ id }) => !since.has(id)), ...among(page, since)] };
  };

  return (page: Page) => {
    let places = kept.get(page.shapes);
    if (!places) {
      const ids = () => everyShape(page.shapes).map(({ id }) => id);
      places = edited(page) ?? { index: new PlaceIndex(among(page, ids())), changed: new Set(), now: [] };
      kept.set(page.shapes, places);
      noteSearch(page);
    }
    const { index, changed, now } = places;
    return {
      /** What meets a rectangle; its edge counts. */
      near: (r: Rect): T[] => {
        const found = index.near(r);
        if (changed.size === 0) return found;
        return [
          ...found.filter(({ id }) => !changed.has(id)),
          ...now.filter(place => rectsIntersect(place.r, r, 1e-9)),
        ];
      },
    };
  };
}
