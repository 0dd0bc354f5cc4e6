import type { Page, Shape } from '../types/index.ts';
import { isDraft, original } from '../update.ts';

type Shapes = Record<string, Shape>;

/** Ids by name of the shapes of untouched pages. */
const namesakes = new WeakMap<Shapes, Map<string, string[]>>();

function idsByName(shapes: Shapes): Map<string, string[]> {
  let ids = namesakes.get(shapes);
  if (!ids) {
    ids = new Map();
    for (const { id, name } of Object.values(shapes)) {
      const same = ids.get(name);
      if (same) same.push(id);
      else ids.set(name, [id]);
    }
    namesakes.set(shapes, ids);
  }
  return ids;
}

function isTaken(shapes: Shapes, name: string): boolean {
  if (!isDraft(shapes)) return Object.values(shapes).some(shape => shape.name === name);
  // Reading every shape of a draft would copy the page: only those that the edit has added are read there.
  const before = original(shapes);
  if (
    idsByName(before)
      .get(name)
      ?.some(id => shapes[id]?.name === name)
  )
    return true;
  return Reflect.ownKeys(shapes).some(id => !Object.hasOwn(before, id) && shapes[id as string].name === name);
}

/** The name itself while no shape of the page has it, else with the number of the new shape's id. */
export function uniqueShapeName(page: Page, name: string, id: string): string {
  return isTaken(page.shapes, name) ? `${name}.${id.slice(1)}` : name;
}
