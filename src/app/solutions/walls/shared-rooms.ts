/*
 * After each step, compares the page with its state on top of the undo stack and shows a toast for
 * the first room whose spaces did not all share one before; nothing is remembered between steps.
 */
import { changedBetween } from '../../core/model/found-on-page.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { floorsOf } from './floors.ts';
import { nameOf } from './spaces.ts';
import { spaceIds, spacesOn } from './walled-floors.ts';

/** The spaces that share a room with others. */
const sharing = (doc: Doc, page: Page): Shape[][] =>
  floorsOf(doc, page)
    .map(floor => spacesOn(doc, page, floor))
    .filter(({ length }) => length > 1);

const isOfRooms = (shape: Shape | undefined): boolean => isWall(shape) || (shape !== undefined && isSpace(shape));

const called = (space: Shape): string => {
  const name = nameOf(space).replace(/\s+/g, ' ').trim();
  return name ? `“${name}”` : 'one without a name';
};

/** Names that have come into one room are told: together they no longer say how large it is. */
store.afterStep.push(() => {
  const { doc, docPage: page } = store;
  const old = store.undoStack.at(-1)?.doc;
  const before = old?.pages.find(({ id }) => id === page.id);
  if (!old || !before || spaceIds(page).length < 2) return;
  const changed = [...(changedBetween(before, page) ?? [])];
  // Looks in both states, since a deleted wall is found only in the old page and a new one only in
  // the current page.
  if (!changed.some(id => isOfRooms(before.shapes[id]) || isOfRooms(page.shapes[id]))) return;
  const known = sharing(old, before).map(spaces => new Set(spaces.map(({ id }) => id)));
  // A group is known when one earlier group held all its members: going from A, B, C to A, B stays
  // silent, while A, B joined by C is told.
  const fresh = sharing(doc, page).find(spaces => !known.some(ids => spaces.every(({ id }) => ids.has(id))));
  if (!fresh) return;
  const names = fresh.map(called);
  const all = `${names.slice(0, -1).join(', ')} and ${names.at(-1)}`;
  store.showToast(
    `${fresh.length} names are in one room: ${all}. Delete all but one, and that one gets the whole room.`,
  );
});
