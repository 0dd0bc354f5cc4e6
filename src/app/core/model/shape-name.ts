import type { Page, Shape } from '../types/index.ts';
import { isDraft, original } from '../update.ts';

type Shapes = Record<string, Shape>;

/** Ids by name of the shapes of a page, or of those that an edit has added to it. */
interface NameIndex {
  ids: Map<string, string[]>;
  /** Shapes with this number and higher are not in the index yet. */
  next: number;
}

const indexes = new WeakMap<Shapes, NameIndex>();

const numberOf = (id: string) => Number(id.slice(1)) || 0;

function indexOf(shapes: Shapes, before: Shapes | undefined): NameIndex {
  let index = indexes.get(shapes);
  if (!index) {
    index = { ids: new Map(), next: 0 };
    indexes.set(shapes, index);
    for (const id of Reflect.ownKeys(shapes) as string[])
      if (!before || !Object.hasOwn(before, id)) add(index, shapes[id]);
  }
  return index;
}

function add({ ids }: NameIndex, { id, name }: Shape): void {
  const same = ids.get(name);
  if (same) same.push(id);
  else ids.set(name, [id]);
}

/** The name itself while no shape of the page has it, else with the number of the new shape's id. */
export function uniqueShapeName(page: Page, name: string, id: string): string {
  const { shapes } = page;
  const isNamesake = (other: string) => shapes[other]?.name === name;
  // Reading every shape of a draft would copy the page: only those that the edit has added are read there.
  const before = isDraft(shapes) ? original(shapes) : undefined;
  const index = indexOf(shapes, before);
  const number = numberOf(id);
  for (let k = index.next || number; k < number; k++) if (Object.hasOwn(shapes, `s${k}`)) add(index, shapes[`s${k}`]);
  index.next = number;
  const taken =
    index.ids.get(name)?.some(isNamesake) || (before && indexOf(before, undefined).ids.get(name)?.some(isNamesake));
  return taken ? `${name}.${id.slice(1)}` : name;
}
