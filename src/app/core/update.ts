import { create, current, isDraft, original as originalOf } from 'mutative';

export { isDraft };

/**
 * Runs a recipe on a draft of a record. Gives a new record that shares every unchanged part, or the base itself when
 * the recipe changed nothing. What the recipe returns is dropped.
 */
export function update<T extends object>(base: T, recipe: (draft: T) => unknown): T {
  return create(base, draft => {
    recipe(draft as T);
  }) as T;
}

/** Where the library keeps what belongs to a draft. */
const STATE = Symbol.for('__MUTATIVE_PROXY_DRAFT__');

/**
 * Has a draft write to `copy`, which reads like the record behind it. Otherwise a copy of all that is in that record is made as
 * soon as something is read from the draft.
 */
export function writeTo<T extends object>(draft: T, copy: T): void {
  const state = (draft as { [STATE]?: { copy?: T | null } })[STATE];
  if (state) state.copy = copy;
}

/** The plain record behind a draft, as it was before the recipe; anything else as it is. */
export function original<T>(value: T): T {
  return isDraft(value) ? (originalOf(value as object) as T) : value;
}

/** What a draft holds now as a plain record: the one behind it when nothing in it changed. Anything else as it is. */
export function plain<T>(value: T): T {
  return isDraft(value) ? (current(value as object) as T) : value;
}

/** A copy that shares nothing with the given value, which may be a draft. */
export function deepCopy<T>(value: T): T {
  return copy(plain(value)) as T;
}

function copy(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copy);
  if (value === null || typeof value !== 'object') return value;
  if (value instanceof Date) return new Date(value);
  const result: Record<string, unknown> = {};
  for (const [key, part] of Object.entries(value)) if (part !== undefined) result[key] = copy(part);
  return result;
}
