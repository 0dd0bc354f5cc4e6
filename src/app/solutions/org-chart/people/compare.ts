/*
 * Works out who was added, removed, moved or changed between two versions of a chart. `orgRecords`
 * turns a page into plain records, one for each person, and `compareOrg` works on two such lists
 * alone. It first pairs the people, then uses the pairs to find renamed fields and to tell whether
 * a manager is still the same person. Records refer to managers by their place in the list, so a
 * list must reach `compareOrg` in the order in which it was made.
 */
import type { Doc, Page } from '../../../core/types/index.ts';
import { captionOf } from '../../../data/fields.ts';
import { inShort } from '../../../data/recordsets/auto-link.ts';
import { nameOf, titleOf } from '../fields.ts';
import { managerAnywhere } from '../pages/managers-elsewhere.ts';
import { orgPeople } from '../positions.ts';
import { best } from './naming.ts';
import { numberField } from './own-number.ts';

export interface OrgRecord {
  /** What the person is found by in the other chart. */
  key: string;
  /**
   * Kept as written; the key made from a name is in lower case.
   */
  name: string;
  /** The manager's name, and place among the records. */
  manager: string;
  /**
   * Missing for somebody without a manager, and when the manager isn't among the people of this
   * page.
   */
  managerAt?: number;
  fields: Map<string, string>;
}

/** What a chart says about everybody. */
export function orgRecords(page: Page, doc: Pick<Doc, 'pages'> = { pages: [page] }): OrgRecord[] {
  const ids = orgPeople(page);
  // The records are made from `ids` in the same order, so these places fit the returned list.
  const places = new Map(ids.map((id, at) => [id, at]));
  const numbers = numberField(doc, page);
  return ids.map(id => {
    const shape = page.shapes[id]!;
    const manager = managerAnywhere(doc, page, id);
    const name = nameOf(shape);
    const fields = new Map<string, string>();
    for (const field of shape.data ?? []) {
      const value = field.value.trim();
      // Blank values are left out, so an empty field and a missing one compare as equal. The name
      // is compared on its own, and a field that repeats it would report the change twice.
      if (value && value !== name) fields.set(captionOf(field), value);
    }
    const title = titleOf(shape);
    if (title && !fields.has('Title')) fields.set('Title', title);
    // A blank number doesn't count; such a person is found by name instead.
    const number = shape.data?.find(({ key, value }) => key === numbers && value.trim())?.value;
    const managerAt = manager && places.get(manager.id);
    return {
      key: number === undefined ? name.toLowerCase() : inShort(number),
      name,
      manager: manager ? nameOf(manager) : '',
      ...(managerAt !== undefined && { managerAt }),
      fields,
    };
  });
}

/**
 * `before` is empty for somebody added, `after` for somebody removed.
 */
export interface OrgChange {
  name: string;
  before: string;
  after: string;
}

/**
 * One person can be in both `moved` and `changed`, and is in `changed` once for each field that
 * differs.
 */
export interface OrgComparison {
  added: OrgChange[];
  removed: OrgChange[];
  moved: OrgChange[];
  changed: OrgChange[];
}

const byKey = (records: readonly OrgRecord[]): Map<string, OrgRecord[]> => {
  const found = new Map<string, OrgRecord[]>();
  for (const record of records) found.set(record.key, [...(found.get(record.key) ?? []), record]);
  return found;
};

/** How much is the same in what two charts say of somebody. */
const likeness = (a: OrgRecord, b: OrgRecord): number =>
  [...a.fields].filter(([field, value]) => b.fields.get(field) === value).length +
  Number(a.manager.toLowerCase() === b.manager.toLowerCase());

/** Who was who: of namesakes and vacancies, those who have the most in common. */
function whoWasWho(older: readonly OrgRecord[], newer: readonly OrgRecord[]): Map<OrgRecord, OrgRecord> {
  // Leads from the newer record to the older one; the objects themselves are the keys, since
  // namesakes share a `key`.
  const were = new Map<OrgRecord, OrgRecord>();
  const before = byKey(older);
  for (const [key, people] of byKey(newer)) {
    const old = before.get(key) ?? [];
    const pairs = people.flatMap(now =>
      old.map(was => ({ now, was, like: old.length * people.length > 1 ? likeness(now, was) : 0 })),
    );
    const taken = new Set<OrgRecord>();
    // The likeliest pairs are settled first. If A is like x by 3 and y by 2, and B like x by 2 and
    // y by 0, A gets x and B is left with y. With more people than partners under a key, the rest
    // stay unpaired and count as added or removed.
    for (const { now, was } of pairs.sort((a, b) => b.like - a.like)) {
      if (were.has(now) || taken.has(was)) continue;
      were.set(now, was);
      taken.add(was);
    }
  }
  return were;
}

type Were = ReadonlyMap<OrgRecord, OrgRecord>;

/** Fields that are called otherwise in the newer chart, by their old names: most people say the same in them. */
function renamedFields(were: Were): ReadonlyMap<string, string> {
  const pairs = [...were];
  const namesOf = (records: readonly OrgRecord[]) => new Set(records.flatMap(({ fields }) => [...fields.keys()]));
  const [newer, older] = [namesOf(pairs.map(([now]) => now)), namesOf(pairs.map(([, was]) => was))];
  // Just names that no paired older record has can be the new name of a field.
  const fresh = [...newer].filter(field => !older.has(field));
  const renamed = new Map<string, string>();
  for (const field of older) {
    if (newer.has(field)) continue;
    const filled = pairs.filter(([, was]) => was.fields.has(field));
    const same = (other: string) =>
      filled.filter(([now, was]) => now.fields.get(other) === was.fields.get(field)).length;
    // A new name that is already given is not offered again, so two old fields never end up under
    // one name.
    const next = best(
      fresh.filter(other => ![...renamed.values()].includes(other)),
      same,
      filled.length,
    );
    if (next !== undefined) renamed.set(field, next);
  }
  return renamed;
}

/** What happened to a chart between two versions. */
export function compareOrg(older: readonly OrgRecord[], newer: readonly OrgRecord[]): OrgComparison {
  const result: OrgComparison = { added: [], removed: [], moved: [], changed: [] };
  const were = whoWasWho(older, newer);
  const renamed = renamedFields(were);
  const reports = (verb: string, manager: string) => `${verb} ${manager || '(top)'}`;
  // Who has another name is the same manager.
  const hasStayed = (was: OrgRecord, now: OrgRecord) => {
    // A missing place becomes -1, which finds no record; place 0 is a real one and must not be
    // treated as missing.
    const [old, manager] = [older[was.managerAt ?? -1], newer[now.managerAt ?? -1]];
    return was.manager.toLowerCase() === now.manager.toLowerCase() || (old && manager && were.get(manager) === old);
  };
  for (const now of newer) {
    const old = were.get(now);
    const { name } = now;
    if (!old) {
      result.added.push({ name, before: '', after: reports('reports to', now.manager) });
      continue;
    }
    // Being moved doesn't end the turn: the name and fields of the same person are still compared
    // below.
    if (!hasStayed(old, now)) {
      const [before, after] = [reports('reported to', old.manager), reports('reports to', now.manager)];
      result.moved.push({ name, before, after });
    }
    const change = (field: string, before = '', after = '') => {
      if (before !== after) result.changed.push({ name, before: `${field}: ${before}`, after: `${field}: ${after}` });
    };
    // Differs when people were paired by number, or when just the case changed: "ann lee" and "Ann
    // Lee" share a key.
    change('Name', old.name, name);
    // The old values are put under the new field names. If "Phone" became "Telephone", the same
    // number in both is no change.
    const fields = new Map([...old.fields].map(([field, value]) => [renamed.get(field) ?? field, value]));
    for (const field of new Set([...fields.keys(), ...now.fields.keys()])) {
      change(field, fields.get(field), now.fields.get(field));
    }
  }
  // Older records that found a partner; the others are gone from the newer chart.
  const stayed = new Set(were.values());
  for (const record of older) {
    const { name, manager } = record;
    if (!stayed.has(record)) result.removed.push({ name, before: reports('reported to', manager), after: '' });
  }
  return result;
}
