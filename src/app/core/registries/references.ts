import type { Page, Shape } from '../types/index.ts';

/** A place in the record of a shape where the id of another one stands. Groups and their members are no references. */
export interface Reference {
  /** Such as "sol.inWall.id"; "*" is every item of a list or record. */
  at: string;
  /** What goes together with an id that names nothing any more, such as "sol.inWall"; the id alone when missing. */
  ends?: string;
  /** A copy on the same page goes on naming a shape that was not copied with it. Else the reference ends. */
  stays?: boolean;
}

interface Place extends Reference {
  steps: readonly string[];
  /** How many of the steps lead to what goes. */
  depth: number;
}

const places: Place[] = [];

/**
 * Makes copies, pasted and deleted shapes and the file writers follow ids that a diagram type keeps in its shapes. Call
 * it beside the declaration of the field.
 */
export function addReference(reference: Reference): void {
  const steps = reference.at.split('.');
  places.push({ ...reference, steps, depth: reference.ends?.split('.').length ?? steps.length });
}

for (const end of ['conn.begin', 'conn.end', 'oneD.begin', 'oneD.end', 'glue2d']) {
  addReference({ at: `${end}.shape`, ends: end });
}
addReference({ at: 'controls.*.glue.shape', ends: 'controls.*.glue', stays: true });
addReference({ at: 'callout.target', stays: true });
addReference({ at: 'cont.members.*' });
addReference({ at: 'memberOf' });

interface Found {
  id: string;
  path: readonly string[];
  place: Place;
}

function search(value: unknown, place: Place, path: readonly string[], into: Found[]): void {
  const step = place.steps[path.length];
  if (step === undefined) {
    if (typeof value === 'string') into.push({ id: value, path, place });
    return;
  }
  if (value === null || typeof value !== 'object') return;
  const keys = step === '*' ? Object.keys(value) : Object.hasOwn(value, step) ? [step] : [];
  for (const key of keys) search(value[key as keyof typeof value], place, [...path, key], into);
}

function referencesOf(shape: Shape): Found[] {
  const found: Found[] = [];
  for (const place of places) if (place.steps[0]! in shape) search(shape, place, [], found);
  return found;
}

/** Ids of all shapes that a record names, those in its group aside. */
export const namedShapes = (shape: Shape): string[] => referencesOf(shape).map(({ id }) => id);

type Part = Record<string, unknown>;

const partAt = (record: object, path: readonly string[]): Part | undefined =>
  path.reduce<Part | undefined>((part, key) => part?.[key] as Part | undefined, record as Part);

/**
 * Makes a shape name others, or nothing where the function gives nothing. `target` is the record to change, which may be
 * a draft; only what differs is touched there. Gives the fields of the shape that changed.
 */
export function renameShapes(
  shape: Shape,
  nameFor: (id: string, reference: Reference) => string | undefined,
  target: () => Shape = () => shape,
): Set<string> {
  const changed = new Set<string>();
  // From the end, since items that go move those behind them.
  for (const { id, path, place } of referencesOf(shape).reverse()) {
    const name = nameFor(id, place);
    if (name === id) continue;
    changed.add(path[0]!);
    const gone = name === undefined ? path.slice(0, place.depth) : path;
    const holder = partAt(target(), gone.slice(0, -1));
    const key = gone.at(-1)!;
    if (!holder) continue;
    if (name !== undefined) holder[key] = name;
    else if (Array.isArray(holder)) holder.splice(Number(key), 1);
    else delete holder[key];
  }
  return changed;
}

/**
 * Ends what shapes of a draft page say about others that are gone; `now` is the page as plain records. Gives the fields
 * that changed, by shape.
 */
export function endReferences(page: Page, now: Page, gone: ReadonlySet<string>): Map<string, Set<string>> {
  const ended = new Map<string, Set<string>>();
  const stillThere = (id: string) => (gone.has(id) ? undefined : id);
  for (const id in now.shapes) {
    const fields = renameShapes(now.shapes[id]!, stillThere, () => page.shapes[id]!);
    if (fields.size > 0) ended.set(id, fields);
  }
  return ended;
}
