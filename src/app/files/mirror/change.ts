import { isEqual } from '../../core/equal.ts';

/** What turns one plain value into another, as a plain value that can be sent: no larger than what differs. */
export type Change =
  /** Another value in place of the old one. */
  { to: unknown } | RecordChange | ListChange;

/** A record with other values under these names. */
interface RecordChange {
  in: Changes;
  gone?: string[];
}

/** A list whose items have names: ids, or records with an id or a key. */
interface ListChange {
  items: Changes;
  gone: string[];
  order?: string[];
}

type Changes = [name: string, change: Change][];
type Tree = Record<string, unknown>;

const isTree = (value: unknown): value is Tree =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);

/** An item's name in its list. */
const nameOf = (item: unknown): string | undefined => {
  const name = isTree(item) ? (item.id ?? item.key) : item;
  // A list of plain numbers holds amounts.
  return typeof name === 'number' && name !== item ? `${name}` : typeof name === 'string' ? name : undefined;
};

/** The items by name; undefined when one has none, or two have the same. */
function named(list: readonly unknown[]): Map<string, unknown> | undefined {
  const items = new Map<string, unknown>();
  for (const item of list) {
    const name = nameOf(item);
    if (name === undefined || items.has(name)) return undefined;
    items.set(name, item);
  }
  return items;
}

/** What differs between two values; undefined when nothing does. Parts that both share are not looked into. */
export function difference(before: unknown, after: unknown): Change | undefined {
  if (before === after) return undefined;
  if (isTree(before) && isTree(after)) {
    const inside = differences(Object.entries(before), after);
    const gone = Object.keys(before).filter(key => before[key] !== undefined && after[key] === undefined);
    for (const [key, value] of Object.entries(after))
      if (value !== undefined && before[key] === undefined) inside.push([key, { to: value }]);
    if (inside.length === 0 && gone.length === 0) return undefined;
    return { in: inside, ...(gone.length > 0 && { gone }) };
  }
  if (Array.isArray(before) && Array.isArray(after)) return listDifference(before, after);
  return isEqual(before, after) ? undefined : { to: after };
}

function differences(before: Iterable<[string, unknown]>, after: Tree): Changes {
  const found: Changes = [];
  for (const [key, value] of before) {
    if (value === undefined || value === after[key] || after[key] === undefined) continue;
    const change = difference(value, after[key]);
    if (change) found.push([key, change]);
  }
  return found;
}

function listDifference(before: readonly unknown[], after: readonly unknown[]): Change | undefined {
  const [old, now] = [named(before), named(after)];
  if (!old || !now) return isEqual(before, after) ? undefined : { to: after };
  const items: Changes = [];
  for (const [name, item] of now) {
    const change = old.has(name) ? difference(old.get(name), item) : { to: item };
    if (change) items.push([name, change]);
  }
  const gone = [...old.keys()].filter(name => !now.has(name));
  const order = [...now.keys()];
  const kept = gone.length > 0 ? [...old.keys()].filter(name => now.has(name)) : [...old.keys()];
  const isSameOrder = kept.length === order.length && kept.every((name, i) => name === order[i]);
  if (items.length === 0 && gone.length === 0 && isSameOrder) return undefined;
  return { items, gone, ...(!isSameOrder && { order }) };
}

/**
 * Makes a change to a value, which may be another one than it was found on: what only that one holds stays. Parts that
 * don't change are shared. `lost` is called when what was changed is no longer there.
 */
export function changed<T>(value: T, change: Change, lost: () => void = () => {}): T {
  if ('to' in change) return change.to as T;
  if ('in' in change) return changedRecord(value, change, lost) as T;
  return changedList(value, change, lost) as T;
}

function changedRecord(value: unknown, { in: inside, gone }: RecordChange, lost: () => void): unknown {
  if (!isTree(value)) {
    lost();
    return value;
  }
  const parts = new Map(Object.entries(value));
  for (const [name, change] of inside) {
    if (!parts.has(name) && !('to' in change)) lost();
    else parts.set(name, changed(parts.get(name), change, lost));
  }
  for (const name of gone ?? []) parts.delete(name);
  return Object.fromEntries(parts);
}

function changedList(value: unknown, { items, gone, order }: ListChange, lost: () => void): unknown {
  const found = Array.isArray(value) ? named(value) : undefined;
  if (!found) {
    lost();
    return value;
  }
  for (const [name, change] of items) {
    if (!found.has(name) && !('to' in change)) lost();
    else found.set(name, changed(found.get(name), change, lost));
  }
  for (const name of gone) found.delete(name);
  const names = order ? merged([...found.keys()], order) : [...found.keys()];
  return names.map(name => found.get(name));
}

/** The names in the wanted order; each that it doesn't know stays behind the one that it stood behind. */
function merged(names: readonly string[], order: readonly string[]): string[] {
  const known = new Set(order);
  const there = new Set(names);
  const followers = new Map<string | undefined, string[]>([[undefined, []]]);
  let before: string | undefined;
  for (const name of names) {
    if (known.has(name)) {
      before = name;
      followers.set(name, []);
    } else followers.get(before)!.push(name);
  }
  const wanted = order.filter(name => there.has(name));
  return [...followers.get(undefined)!, ...wanted.flatMap(name => [name, ...followers.get(name)!])];
}
