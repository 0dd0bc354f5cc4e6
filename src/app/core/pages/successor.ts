import { isEqual } from '../equal.ts';
import type { Page, Shape } from '../types/index.ts';
import { deepCopy } from '../update.ts';

/** Gives a shape of a draft page fields; `now` is its record as it stands there. Touches only what differs. */
export function setFields(page: Page, now: Shape, fields: Partial<Shape>): void {
  for (const key of Object.keys(fields) as (keyof Shape)[]) {
    if (!isEqual(now[key], fields[key])) Object.assign(page.shapes[now.id]!, { [key]: fields[key] });
  }
}

/**
 * Lets a shape that was just placed on a draft page take the place of an older one, whose record is gone then. It gets
 * that one's id and place in the order, so that lines and comments stay with it.
 */
export function succeed(page: Page, { id }: Shape, old: Shape): Shape {
  const made = deepCopy(page.shapes[id]!);
  delete page.shapes[id];
  page.root.splice(page.root.lastIndexOf(id), 1);
  made.id = old.id;
  for (const key of ['layers', 'memberOf', 'comments', 'dg', 'dlink'] as const) {
    if (old[key] !== undefined) Object.assign(made, { [key]: old[key] });
  }
  page.shapes[old.id] = made;
  return page.shapes[old.id]!;
}
