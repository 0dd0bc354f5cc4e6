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
      if (field.value.trim() && field.key !== 'Name' && field.label !== 'Name')
        fields.set(captionOf(field), field.value.trim());
    }
    const title = titleOf(shape);
    if (title && !fields.has('Title')) fields.set('Title', title);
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

/** What happened to a chart between two versions. */
export function compareOrg(older: readonly OrgRecord[], newer: readonly OrgRecord[]): OrgComparison {
  const result: OrgComparison = { added: [], removed: [], moved: [], changed: [] };
  const left = new Map<string, OrgRecord[]>();
  for (const record of older) left.set(record.key, [...(left.get(record.key) ?? []), record]);
  const reports = (verb: string, manager: string) => `${verb} ${manager || '(top)'}`;
  for (const now of newer) {
    // Two people of the same name are two people.
    const old = left.get(now.key)?.shift();
    const { name } = now;
    if (!old) {
      result.added.push({ name, before: '', after: reports('reports to', now.manager) });
      continue;
    }
    if (old.manager.toLowerCase() !== now.manager.toLowerCase()) {
      const [before, after] = [reports('reported to', old.manager), reports('reports to', now.manager)];
      result.moved.push({ name, before, after });
    }
    const change = (field: string, before = '', after = '') => {
      if (before !== after) result.changed.push({ name, before: `${field}: ${before}`, after: `${field}: ${after}` });
    };
    change('Name', old.name, name);
    for (const field of new Set([...old.fields.keys(), ...now.fields.keys()])) {
      change(field, old.fields.get(field), now.fields.get(field));
    }
  }
  for (const records of left.values()) {
    for (const { name, manager } of records) {
      result.removed.push({ name, before: reports('reported to', manager), after: '' });
    }
  }
  return result;
}
