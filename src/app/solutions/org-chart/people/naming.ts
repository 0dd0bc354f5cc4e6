import type { Page, Shape } from '../../../core/types/index.ts';
import { inShort } from '../../../data/recordsets/auto-link.ts';
import { nameOf } from '../fields.ts';
import { managerOf } from '../positions.ts';
import { ORG_ROLES } from './columns.ts';
import { ownValues } from './staff.ts';

/** How the people of a chart name their managers in their shape data, by the keys of fields. */
export interface Naming {
  /** Holds what names the manager. */
  reportsTo: string;
  /** Holds the same in the manager's own data. */
  id: string;
}

/** The best of several by a count; nothing when less than half of all speaks for it. */
export function best<T>(options: readonly T[], count: (option: T) => number, all: number): T | undefined {
  const counts = options.map(count);
  const most = Math.max(0, ...counts);
  return most * 2 > all ? options[counts.indexOf(most)] : undefined;
}

/** Stands for the name that a position shows, whatever field holds it. */
export const NAME = 'Name';
const REPORTS_TO = /^reports?[\W_]*to$/i;
const MANAGER = ORG_ROLES.find(({ role }) => role === 'reportsTo')!.header;

const valuesOf = (shape: Shape): Readonly<Record<string, string>> => ({
  ...Object.fromEntries((shape.data ?? []).map(({ key, value }) => [key, inShort(value)])),
  [NAME]: inShort(nameOf(shape)),
});

/**
 * Finds out how some people of a plain page do, from those of them who report to somebody; where nobody does yet, the name
 * of a field tells. Tables often hold both the manager's number and name. Other fields may be left out.
 */
export function namingsOf(page: Page, ids: readonly string[], among?: ReadonlySet<string>): Naming[] {
  const people = new Map(ids.map(id => [id, valuesOf(page.shapes[id]!)]));
  const reports = [...people].flatMap(([id, person]) => {
    const manager = people.get(managerOf(page, id) ?? '');
    return manager ? [{ person, manager }] : [];
  });
  const all = [...people.values()];
  const fields = [...new Set(all.flatMap(one => Object.keys(one)))].filter(
    field => field === NAME || (among?.has(field) ?? true),
  );
  if (reports.length === 0) {
    const reportsTo = fields.find(field => REPORTS_TO.test(field));
    return reportsTo === undefined ? [] : [{ reportsTo, id: NAME }];
  }
  const own = new Map(
    fields.map(field => {
      const values = all.map(one => one[field] ?? '');
      return [field, field === NAME ? new Set(values) : ownValues(values)];
    }),
  );
  const found = (options: readonly string[]) =>
    options.flatMap(reportsTo => {
      const agree = (id: string) =>
        reports.filter(
          ({ person: { [reportsTo]: told }, manager }) => told && told === manager[id] && own.get(id)!.has(told),
        ).length;
      const id = best(fields, agree, reports.length);
      return id === undefined ? [] : [{ reportsTo, id }];
    });
  const named = found(fields.filter(field => MANAGER.test(field)));
  if (named.length > 0) return named;
  // A floor or a level may happen to be the manager's number, but then the head of the chart has such a number, too.
  const heads = [...people].flatMap(([id, person]) => (managerOf(page, id) ? [] : [person]));
  const mayTell = (field: string) => field !== NAME && heads.every(head => !/^[^\p{L}]+$/u.test(head[field] ?? ''));
  return found(fields.filter(mayTell)).slice(0, 1);
}

/** What names the manager of a position; empty when it has none. */
export function managerName(page: Page, { id: field }: Naming, id: string): string {
  const manager = page.shapes[managerOf(page, id) ?? ''];
  return manager ? manager.data?.find(({ key }) => key === field)?.value.trim() || nameOf(manager) : '';
}

/** Whether the data of a position name the manager whom the chart shows. */
export const tellsManager = (page: Page, naming: Naming, id: string): boolean =>
  inShort(page.shapes[id]?.data?.find(({ key }) => key === naming.reportsTo)?.value) ===
  inShort(managerName(page, naming, id));
