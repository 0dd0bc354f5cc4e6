import { isEqual } from '../equal.ts';
import type { DataField, Page, RichText, Shape } from '../types/index.ts';

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const isData = (value: unknown): value is DataField[] =>
  Array.isArray(value) && value.every(field => isFields(field) && typeof field.key === 'string' && 'value' in field);

/** Places and sizes are the same but for rounding. */
export const isSame = (a: unknown, b: unknown): boolean =>
  typeof a === 'number' && typeof b === 'number' ? Math.abs(a - b) < 1e-6 : isEqual(a, b);

const isText = (value: unknown): value is RichText => isFields(value) && Array.isArray(value.paras);

/** A text without what its fields show, which nobody has typed. */
const typed = (value: unknown): unknown =>
  isText(value)
    ? { paras: value.paras.map(para => ({ ...para, runs: para.runs.map(run => (run.f ? { ...run, t: '' } : run)) })) }
    : value;

/**
 * A value that came from a master and may have been changed since, after the master became another: `was` is what the
 * old master gave, `is` what the new one gives. What was changed stays, field by field, and all else follows.
 */
export function merged(own: unknown, was: unknown, is: unknown): unknown {
  if (isSame(typed(own), typed(was))) return is;
  if (isSame(typed(was), typed(is))) return own;
  const all = [own, was, is].filter(value => value !== undefined);
  if (all.every(isData)) return mergedData(own as DataField[], was as DataField[], is as DataField[]);
  if (own === undefined || !all.every(isFields)) return own;
  const [mine, before, after] = [own, was ?? {}, is ?? {}] as Fields[];
  const result: Fields = {};
  for (const key of new Set([...Object.keys(mine!), ...Object.keys(after!)])) {
    const value = merged(mine![key], before![key], after![key]);
    if (value !== undefined) result[key] = value;
  }
  return result;
}

/** Rows of shape data by their keys: those that the user has added or filled in stay. */
function mergedData(own: DataField[] = [], was: DataField[] = [], is: DataField[] = []): DataField[] {
  const names = newNames(was, is);
  const [mine, before] = [own, was].map(rows => new Map(renamed(rows, names).map(row => [row.key, row])));
  const following = is.flatMap(row => {
    const old = mine!.get(row.key);
    if (!old) return before!.has(row.key) ? [] : row;
    return merged(old, before!.get(row.key), row) as DataField;
  });
  const known = new Set(is.map(({ key }) => key));
  return [
    ...following,
    ...renamed(own, names).filter(row => !known.has(row.key) && !isEqual(row, before!.get(row.key))),
  ];
}

/** Fields under their new names; one whose name another has got now is no more. */
function renamed(rows: readonly DataField[], names: ReadonlyMap<string, string>): DataField[] {
  const taken = new Set(names.values());
  return rows
    .filter(({ key }) => names.has(key) || !taken.has(key))
    .map(row => ({ ...row, key: names.get(row.key) ?? row.key }));
}

/** Data that follows a changed master, `was` what the old one gave, with the values that it had: a new default is for new shapes. */
export function withValues(
  next: readonly DataField[] | undefined,
  own: readonly DataField[] = [],
  was: readonly DataField[] = [],
): DataField[] | undefined {
  const names = newNames(was, next ?? []);
  const values = new Map(renamed(own, names).map(({ key, value }) => [key, value]));
  return next?.map(row => ({ ...row, value: values.get(row.key) ?? row.value }));
}

/**
 * The new names of fields that the master calls otherwise now. Where they don't say what they were, they have the label that
 * they had, or stand in the same place with the same value: any value, or none where no other field can be meant. What is
 * only like a field that was deleted doesn't get its values.
 */
export function newNames(was: readonly DataField[], is: readonly DataField[]): Map<string, string> {
  const names = new Map<string, string>();
  for (const { key, was: old } of is) if (old && old !== key) names.set(old, key);
  const isIn = (rows: readonly DataField[], key: string) => rows.some(row => row.key === key);
  const isNew = (row: DataField) => row.was === undefined && !isIn(was, row.key);
  const isFree = (old: DataField) => !isIn(is, old.key) && !names.has(old.key);
  const isOnly = is.filter(isNew).length === 1 && was.filter(isFree).length === 1;
  for (const [at, row] of is.entries()) {
    if (!isNew(row)) continue;
    const free = was.filter(old => old.type === row.type && isFree(old));
    const isLike = was.length === is.length && row.value === was[at]!.value && (row.value !== '' || isOnly);
    const old = free.find(({ label }) => label === row.label) ?? free.find(each => isLike && each === was[at]);
    if (old) names.set(old.key, row.key);
  }
  return names;
}

/** A field that got its key where it was called `from`, or is new: the page of a master that is being edited notes that. */
export const renamedField = ({ masterEdit }: Page, field: DataField, from = ''): DataField =>
  masterEdit === undefined || field.key === from ? field : { ...field, was: field.was ?? from };

/** A record whose fields don't note any more what they were called. */
export function withoutOldNames<T extends Pick<Shape, 'data'>>(record: T): T {
  const isNoted = record.data?.some(({ was }) => was !== undefined);
  return isNoted ? { ...record, data: record.data!.map(({ was: _, ...field }) => field) } : record;
}
