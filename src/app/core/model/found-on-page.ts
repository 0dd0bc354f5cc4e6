import type { Page, Shape } from '../types/index.ts';

type Shapes = Page['shapes'];

/** Where the shapes of a page came from. Held weakly, or no page of a long session would ever be let go. */
const origins = new WeakMap<Shapes, { before: WeakRef<Shapes>; changed: readonly Iterable<string>[] }>();

/** Notes which shapes of a page may be different since an edit, the deleted ones included. */
export function noteEdit(before: Page, page: Page, ...changed: readonly Iterable<string>[]): void {
  if (before.shapes !== page.shapes) origins.set(page.shapes, { before: new WeakRef(before.shapes), changed });
}

/** The shapes that may be different on a page since the edit that was noted there last; some twice. */
export function* changedSince(before: Pick<Page, 'shapes'>, page: Page): Iterable<string> {
  const origin = origins.get(page.shapes);
  if (origin?.before.deref() === before.shapes) for (const ids of origin.changed) yield* ids;
}

/** The shapes that a page had before the edit that was noted there last, as long as somebody keeps them. */
export const shapesBefore = (page: Page): Shapes | undefined => origins.get(page.shapes)?.before.deref();

/**
 * Keeps what a search through all shapes of a plain page found, also for the pages that edits make of it, until one
 * changes a shape so that it isn't alike. What has to be known after every edit then costs only as much as was edited.
 */
export function foundOnPage<T>(
  search: (shapes: Shapes) => T,
  isAlike: (was: Shape | undefined, now: Shape | undefined) => boolean,
): (page: Pick<Page, 'shapes'>) => T {
  const kept = new WeakMap<Shapes, { found: T }>();
  const stillFound = (shapes: Shapes) => {
    const origin = origins.get(shapes);
    const before = origin?.before.deref();
    const known = before && kept.get(before);
    if (!known) return undefined;
    for (const ids of origin!.changed) for (const id of ids) if (!isAlike(before[id], shapes[id])) return undefined;
    return known;
  };
  return ({ shapes }) => {
    let known = kept.get(shapes);
    if (!known) {
      known = stillFound(shapes) ?? { found: search(shapes) };
      kept.set(shapes, known);
    }
    return known.found;
  };
}

/** The ids of all shapes of a kind on a plain page. */
export function idsOfKind(is: (shape: Shape) => boolean): (page: Pick<Page, 'shapes'>) => readonly string[] {
  const isOne = (shape: Shape | undefined) => shape !== undefined && is(shape);
  return foundOnPage<readonly string[]>(
    shapes => Object.keys(shapes).filter(id => is(shapes[id]!)),
    (was, now) => was === now || isOne(was) === isOne(now),
  );
}
