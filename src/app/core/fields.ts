import { isEqual } from './equal.ts';

/** The record with some fields replaced, as a new one; fields without a value are taken away. */
export function withFields<T extends object>(record: T, fields: Partial<T>): T {
  const next = { ...record, ...fields };
  for (const key in fields) if (fields[key] === undefined) delete next[key];
  return next;
}

/** The record without some of its fields: itself when it has none of them, nothing when no other is left. */
export function without<T extends object>(record: T | undefined, keys: readonly string[]): T | undefined {
  if (!record || !keys.some(key => key in record)) return record;
  const left = Object.entries(record).filter(([key]) => !keys.includes(key));
  return left.length ? (Object.fromEntries(left) as T) : undefined;
}

/** The fields in which all records agree. */
export function commonFields<T extends object>(records: readonly T[]): Partial<T> {
  const [first, ...others] = records;
  const same = Object.entries(first ?? {}).filter(([key, value]) =>
    others.every(record => isEqual(record[key as keyof T], value)),
  );
  return Object.fromEntries(same) as Partial<T>;
}
