import { isRecord } from '../../lib/untrusted.ts';

/**
 * What a value must be. Gives the value itself when it is of the kind, a sound copy when only parts of it are not, and
 * nothing when none of it can be used. The places of what was left out are added to `lost`, such as "shapes.s1.text".
 */
export type Kind<T> = (value: unknown, lost: string[]) => T | undefined;

/** The kind of a record, with the kinds of its fields. */
export interface RecordKind<T> extends Kind<T> {
  fields: ReadonlyMap<string, Kind<unknown>>;
}

type NeededKey<T> = { [K in keyof T]-?: object extends Pick<T, K> ? never : K }[keyof T];
type Needed<T> = { [K in NeededKey<T>]: Kind<T[K]> };
type Optional<T> = { [K in Exclude<keyof T, NeededKey<T>>]-?: Kind<Exclude<T[K], undefined>> };

/** A text; a number that stands in its place is written out. */
export const text: Kind<string> = value =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : undefined;

/** A text by which something is found; nothing else stands in its place. */
export const name: Kind<string> = value => (typeof value === 'string' ? value : undefined);

/** A finite number; a text that is one counts as well. */
export const number: Kind<number> = value => {
  const found = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof found === 'number' && Number.isFinite(found) ? found : undefined;
};

export const positive: Kind<number> = (value, lost) => {
  const found = number(value, lost);
  return found !== undefined && found > 0 ? found : undefined;
};

/** Inches. What lies farther away than this is on no page. */
export const FARTHEST = 1e6;

/** A place or a size in inches, or in fractions of one. */
export const length: Kind<number> = (value, lost) => {
  const found = number(value, lost);
  return found !== undefined && Math.abs(found) <= FARTHEST ? found : undefined;
};

export const flag: Kind<boolean> = value => (typeof value === 'boolean' ? value : undefined);

export const nothing: Kind<null> = value => (value === null ? null : undefined);

/** One of the names given as keys. */
export function oneOf<T extends string>(names: Record<T, 1>): Kind<T> {
  return value => (typeof value === 'string' && Object.hasOwn(names, value) ? (value as T) : undefined);
}

/** The first kind that takes the value as it is, or else the first that can use it. */
export function either<A, B>(a: Kind<A>, b: Kind<B>): Kind<A | B> {
  return (value, lost) => {
    const first = a(value, []);
    if (first === value && value !== undefined) return first;
    const second = b(value, []);
    if (second === value && value !== undefined) return second;
    return first === undefined ? b(value, lost) : a(value, lost);
  };
}

/** Something that has to be there: where it is missing, or of no use, it is made. */
export function or<T>(kind: Kind<T>, make: () => T): Kind<T> {
  return (value, lost) => {
    const found = value === undefined ? undefined : kind(value, lost);
    if (found !== undefined) return found;
    if (value !== undefined && value !== null) lost.push('');
    return make();
  };
}

const none: Kind<never> = () => undefined;

/** Puts the name of a part before the places that were added in it. */
function within(name: string, lost: string[], from: number): void {
  for (let i = from; i < lost.length; i++) lost[i] = lost[i] ? `${name}.${lost[i]}` : name;
}

/** A list of such items; others are left out. */
export function list<T>(kind: Kind<T>): Kind<T[]> {
  return (value, lost) => {
    if (!Array.isArray(value)) return undefined;
    let sound: T[] | undefined;
    for (let i = 0; i < value.length; i++) {
      const from = lost.length;
      const item = kind(value[i], lost);
      if (item === undefined) lost.push('');
      if (lost.length > from) within(String(i), lost, from);
      if (item !== value[i] || item === undefined) sound ??= value.slice(0, i);
      if (item !== undefined) sound?.push(item);
    }
    return sound ?? value;
  };
}

/** A record that holds such values by any name. */
export function table<T>(kind: Kind<T>): Kind<Record<string, T>> {
  return (value, lost) => (isRecord(value) ? soundFields<Record<string, T>>(value, () => kind, lost) : undefined);
}

/** A record of records that know the name under which they stand there. */
export function byId<T extends { id: string }>(kind: Kind<T>): Kind<Record<string, T>> {
  const named = (name: string): Kind<T> => {
    return (value, lost) => kind(isRecord(value) && value.id !== name ? { ...value, id: name } : value, lost);
  };
  return (value, lost) => (isRecord(value) ? soundFields<Record<string, T>>(value, named, lost) : undefined);
}

/** The same kind for records that are asked about again and again: one that was sound is sound. */
export function remembered<T extends object>(kind: Kind<T>): Kind<T> {
  const sound = new WeakSet<object>();
  return (value, lost) => {
    if (typeof value === 'object' && value !== null && sound.has(value)) return value as T;
    const found = kind(value, lost);
    if (found) sound.add(found);
    return found;
  };
}

/** A record with fields that must be of their kind for it to be of use, and others that may be missing. */
export function record<T extends object>(needed: Needed<T>, optional: Optional<T>): RecordKind<T> {
  const needs = Object.keys(needed);
  const fields = new Map(Object.entries<Kind<unknown>>({ ...needed, ...optional }));
  const kindOf = (name: string) => fields.get(name);
  const kind: Kind<T> = (value, lost) => {
    if (!isRecord(value)) return undefined;
    const from = lost.length;
    const sound = soundFields<Record<string, unknown>>(value, kindOf, lost);
    let whole = sound;
    for (const name of needs) {
      if (whole[name] !== undefined) continue;
      const made = fields.get(name)!(undefined, lost);
      if (made === undefined) {
        lost.length = from;
        return undefined;
      }
      if (whole === value) whole = { ...whole };
      whole[name] = made;
    }
    return whole as T;
  };
  return Object.assign(kind, { fields });
}

/** The record without what is of no use in it. Fields that nobody knows stay: newer versions may. */
function soundFields<T extends object>(
  value: Record<string, unknown>,
  kindOf: (name: string) => Kind<unknown> | undefined,
  lost: string[],
): T {
  let sound = value;
  for (const name in value) {
    const old = value[name];
    if (old === undefined) continue;
    const kind = name === '__proto__' ? none : kindOf(name);
    if (!kind) continue;
    const from = lost.length;
    const next = kind(old, lost);
    if (next === undefined && old !== null) lost.push('');
    if (lost.length > from) within(name, lost, from);
    if (next === old) continue;
    if (sound === value) sound = { ...value };
    if (next === undefined) delete sound[name];
    else sound[name] = next;
  }
  return sound as T;
}

/** A list of a fixed length. */
export function tuple<T extends readonly unknown[]>(...kinds: { [I in keyof T]: Kind<T[I]> }): Kind<T> {
  return (value, lost) => {
    if (!Array.isArray(value) || value.length !== kinds.length) return undefined;
    const sound = kinds.map((kind, i) => kind(value[i], lost));
    if (sound.includes(undefined)) return undefined;
    return (sound.every((item, i) => item === value[i]) ? value : sound) as unknown as T;
  };
}

/** Plain data whose form others know. Numbers in it are finite. */
export const anything: Kind<unknown> = (value, lost) => {
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  if (Array.isArray(value)) return list(anything)(value, lost);
  if (isRecord(value)) return soundFields(value, () => anything, lost);
  return value === null || typeof value === 'string' || typeof value === 'boolean' ? value : undefined;
};

/** A record whose fields others know. */
export const open = <T extends object>(): Kind<T> => table(anything) as Kind<unknown> as Kind<T>;
