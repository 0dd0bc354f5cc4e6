import type { Page, Shape } from '../types/index.ts';
import { layersOf } from './laid-over.ts';
import { isOnlyMoved } from './only-moved.ts';

type Shapes = Page['shapes'];

interface Origin {
  /** Held weakly, or no page of a long session would ever be let go. */
  before: WeakRef<Shapes>;
  changed: Iterable<string>;
  /** Those that are not only elsewhere, once somebody has asked. */
  remade?: readonly string[];
}

/** The shapes of pages that somebody has searched: from then on the answers are kept for them. */
const searched = new WeakSet<Shapes>();

export const noteSearch = ({ shapes }: Pick<Page, 'shapes'>): void => void searched.add(shapes);

export const isSearched = ({ shapes }: Pick<Page, 'shapes'>): boolean => searched.has(shapes);

const lists = new WeakMap<Shapes, readonly Shape[]>();

/** All shapes of a plain page, in its order. Dozens of searches ask, and it is slow to go through a record of thousands. */
export function everyShape(shapes: Shapes): readonly Shape[] {
  let list = lists.get(shapes);
  if (!list) {
    list = listed(shapes);
    lists.set(shapes, list);
    searched.add(shapes);
  }
  return list;
}

function listed(shapes: Shapes): readonly Shape[] {
  const { below } = layersOf(shapes);
  if (below !== shapes) return everyShape(below).map(({ id }) => shapes[id]!);
  const all: Shape[] = [];
  for (const id in shapes) all.push(shapes[id]!);
  return all;
}

/** Where the shapes of a page came from. */
const origins = new WeakMap<Shapes, Origin>();

/** Notes which shapes of a page may be different since an edit, the deleted ones included. */
export function noteEdit(before: Pick<Page, 'shapes'>, page: Pick<Page, 'shapes'>, changed: Iterable<string>): void {
  if (before.shapes !== page.shapes) origins.set(page.shapes, { before: new WeakRef(before.shapes), changed });
}

/** Searches a page for the shapes that are different since an edit, in its order, and notes them. */
export function searchEdit(before: Pick<Page, 'shapes'>, page: Pick<Page, 'shapes'>): readonly string[] {
  const [old, shapes] = [before.shapes, page.shapes];
  const found: string[] = [];
  let kept = 0;
  for (const shape of everyShape(old)) {
    const now = shapes[shape.id];
    if (now) kept++;
    if (now !== shape) found.push(shape.id);
  }
  const all = everyShape(shapes);
  if (kept < all.length) for (const { id } of all) if (!old[id]) found.push(id);
  noteEdit(before, page, found);
  return found;
}

/** Notes that a page has the same shapes as another one, in a record of its own. */
export function noteSame({ shapes }: Pick<Page, 'shapes'>, page: Pick<Page, 'shapes'>): void {
  const origin = origins.get(shapes);
  if (origin) origins.set(page.shapes, origin);
}

/** The shapes that may be different on a page since the edit that was noted there last; nothing when that was another. */
export function changedSince(before: Pick<Page, 'shapes'>, page: Pick<Page, 'shapes'>): Iterable<string> | undefined {
  const origin = origins.get(page.shapes);
  return origin?.before.deref() === before.shapes ? origin.changed : undefined;
}

/** The same without those that only moved: thousands may have, and dozens of searches ask. */
export function remadeSince(
  before: Pick<Page, 'shapes'>,
  { shapes }: Pick<Page, 'shapes'>,
): readonly string[] | undefined {
  const origin = origins.get(shapes);
  if (!origin || origin.before.deref() !== before.shapes) return undefined;
  origin.remade ??= [...origin.changed].filter(id => !isOnlyMoved(before.shapes[id], shapes[id]));
  return origin.remade;
}

/** The shapes that a page had before the edit that was noted there last, as long as somebody keeps them. */
export const shapesBefore = (page: Pick<Page, 'shapes'>): Shapes | undefined =>
  origins.get(page.shapes)?.before.deref();

/** The shapes that may differ between two states of a page, if one was made from the other or both from a third. */
export function changedBetween(one: Pick<Page, 'shapes'>, other: Pick<Page, 'shapes'>): Iterable<string> | undefined {
  if (one.shapes === other.shapes) return [];
  const shapes = shapesBefore(one);
  const toOther = shapes && changedSince({ shapes }, other);
  const byThird = toOther && new Set([...changedSince({ shapes }, one)!, ...toOther]);
  return changedSince(one, other) ?? changedSince(other, one) ?? byThird;
}

/**
 * Keeps what a search through all shapes of a plain page found, also for the pages that edits make of it, until one
 * changes a shape so that it isn't alike. What has to be known after every edit then costs only as much as was edited.
 * Where shapes are must not count: see `placesOnPage`.
 */
export function foundOnPage<T>(
  search: (shapes: Shapes) => T,
  isAlike: (was: Shape | undefined, now: Shape | undefined) => boolean,
): (page: Pick<Page, 'shapes'>) => T {
  const kept = new WeakMap<Shapes, { found: T }>();
  /** The shapes before the last edit when all are alike there, else these. Each step of a drag comes from the same. */
  const alike = (shapes: Shapes): Shapes => {
    const before = origins.get(shapes)?.before.deref();
    if (!before) return shapes;
    const remade = remadeSince({ shapes: before }, { shapes })!;
    return remade.every(id => isAlike(before[id], shapes[id])) ? before : shapes;
  };
  return ({ shapes }) => {
    const last = kept.get(shapes);
    if (last) return last.found;
    searched.add(shapes);
    const asked = [shapes];
    // Back to an edit after which somebody asked.
    for (let last = shapes; !kept.has(last); asked.push(last)) {
      const before = alike(last);
      if (before === last) break;
      last = before;
    }
    const known = kept.get(asked.at(-1)!) ?? { found: search(asked.at(-1)!) };
    for (const each of asked) kept.set(each, known);
    return known.found;
  };
}

/** The ids of all shapes of a kind on a plain page. */
export function idsOfKind(is: (shape: Shape) => boolean): (page: Pick<Page, 'shapes'>) => readonly string[] {
  const isOne = (shape: Shape | undefined) => shape !== undefined && is(shape);
  return foundOnPage<readonly string[]>(
    shapes =>
      everyShape(shapes)
        .filter(shape => is(shape))
        .map(({ id }) => id),
    (was, now) => was === now || isOne(was) === isOne(now),
  );
}

/** The ids of all shapes of a plain page, in its order. */
export const idsOn = foundOnPage<readonly string[]>(
  shapes => Object.keys(shapes),
  (was, now) => (was === undefined) === (now === undefined),
);
