/*
 * Turns the people on a chart page into plain records and works out what differs between two lists
 * of such records. Records are first paired by key, with likeness deciding where several share
 * one. Each newer record without a partner counts as added and each older one left over as
 * removed, while pairs are checked for another manager and for other values. One person can
 * therefore stand under both moved and changed. Nothing here alters the pages or the records.
 */
import type { Page } from '../../core/types/index.ts';
import { captionOf } from '../../data/fields.ts';
import { nameOf, titleOf } from './fields.ts';
import { managerOf, orgPeople } from './positions.ts';

export interface OrgRecord {
  /** What the person is found by in the other chart. */
  key: string;
  name: string;
  manager: string;
  fields: Map<string, string>;
}

const isIdKey = (key: string) => /_id$/i.test(key) || key.toLowerCase() === 'id' || /employee.?id/i.test(key);

/** What a chart says about everybody. */
export function orgRecords(page: Page): OrgRecord[] {
  return orgPeople(page).map(id => {
    const shape = page.shapes[id]!;
    const manager = page.shapes[managerOf(page, id) ?? ''];
    const fields = new Map<string, string>();
    for (const field of shape.data ?? []) {
      // Blank values are left out, so a field that was emptied compares like one that is missing.
      // The name has its own place in the record and would otherwise be reported twice.
      if (field.value.trim() && field.key !== 'Name' && field.label !== 'Name')
        fields.set(captionOf(field), field.value.trim());
    }
    const title = titleOf(shape);
    if (title && !fields.has('Title')) fields.set('Title', title);
    // The first filled id field in the order of the data wins. With an id, a new name is a change
    // to the same person; without one the name is the key, so a new name gives one removed and one
    // added.
    const number = shape.data?.find(({ key, value }) => isIdKey(key) && value.trim())?.value.trim();
    const name = nameOf(shape);
    return { key: (number ?? name).toLowerCase(), name, manager: manager ? nameOf(manager) : '', fields };
  });
}

export interface OrgChange {
  name: string;
  before: string;
  after: string;
}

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
  const were = new Map<OrgRecord, OrgRecord>();
  const before = byKey(older);
  for (const [key, people] of byKey(newer)) {
    const old = before.get(key) ?? [];
    // A single candidate on each side is paired however little agrees, so likeness is counted only
    // when there is a choice.
    const pairs = people.flatMap(now =>
      old.map(was => ({ now, was, like: old.length * people.length > 1 ? likeness(now, was) : 0 })),
    );
    const taken = new Set<OrgRecord>();
    // The best pairs go first and each record is used once: if two vacancies now score 3 and 1
    // against a single older one, the first gets it and the second counts as added. Ties keep the
    // order of the lists.
    for (const { now, was } of pairs.sort((a, b) => b.like - a.like)) {
      if (were.has(now) || taken.has(was)) continue;
      were.set(now, was);
      taken.add(was);
    }
  }
  return were;
}

/** What happened to a chart between two versions. */
export function compareOrg(older: readonly OrgRecord[], newer: readonly OrgRecord[]): OrgComparison {
  const result: OrgComparison = { added: [], removed: [], moved: [], changed: [] };
  const were = whoWasWho(older, newer);
  const reports = (verb: string, manager: string) => `${verb} ${manager || '(top)'}`;
  for (const now of newer) {
    const old = were.get(now);
    const { name } = now;
    if (!old) {
      result.added.push({ name, before: '', after: reports('reports to', now.manager) });
      continue;
    }
    if (old.manager.toLowerCase() !== now.manager.toLowerCase()) {
      const [before, after] = [reports('reported to', old.manager), reports('reports to', now.manager)];
      result.moved.push({ name, before, after });
    }
    // A field that only one side has reads as empty on the other, such as "Title: " before and
    // "Title: CTO" after.
    const change = (field: string, before = '', after = '') => {
      if (before !== after) result.changed.push({ name, before: `${field}: ${before}`, after: `${field}: ${after}` });
    };
    change('Name', old.name, name);
    for (const field of new Set([...old.fields.keys(), ...now.fields.keys()])) {
      change(field, old.fields.get(field), now.fields.get(field));
    }
  }
  // Compares the record objects themselves, since namesakes share a key.
  const stayed = new Set(were.values());
  for (const record of older) {
    const { name, manager } = record;
    if (!stayed.has(record)) result.removed.push({ name, before: reports('reported to', manager), after: '' });
  }
  return result;
}
