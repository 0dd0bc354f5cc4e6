import type { Page, Shape } from '../types/index.ts';
import { isDraft, original } from '../update.ts';
import { sheetNumber } from './sheet.ts';

type Shapes = Record<string, Shape>;
type IdsByName = Map<string, string[]>;

/** Of pages that no longer change. */
const settled = new WeakMap<Shapes, IdsByName>();

/** Of pages that are being built: all their shapes, or on a draft those that the edit has added. */
const growing = new WeakMap<Shapes, { ids: IdsByName; next: number }>();

function add(ids: IdsByName, { id, name }: Shape): void {
  const same = ids.get(name);
  if (same) same.push(id);
  else ids.set(name, [id]);
}

function idsByName(shapes: Shapes, before?: Shapes): IdsByName {
  const ids: IdsByName = new Map();
  for (const id of Reflect.ownKeys(shapes) as string[])
    if (!before || !Object.hasOwn(before, id)) add(ids, shapes[id]!);
  return ids;
}

/** The name itself while no shape of the page has it, else with the number of the new shape's id. */
export function uniqueShapeName(page: Page, name: string, id: string): string {
  const { shapes } = page;
  const number = sheetNumber({ id });
  // Reading every shape of a draft would copy the page: only those that the edit has added are read there.
  const before = isDraft(shapes) ? original(shapes) : undefined;
  const old = before && (settled.get(before) ?? idsByName(before));
  if (before && old) settled.set(before, old);

  const added = growing.get(shapes) ?? { ids: idsByName(shapes, before), next: number };
  growing.set(shapes, added);
  for (; added.next < number; added.next++) {
    const since = `s${added.next}`;
    if (Object.hasOwn(shapes, since)) add(added.ids, shapes[since]!);
  }

  const isNamesake = (other: string) => shapes[other]?.name === name;
  const taken = added.ids.get(name)?.some(isNamesake) || old?.get(name)?.some(isNamesake);
  return taken ? `${name}.${id.slice(1)}` : name;
}
