import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { inShort } from '../../../data/recordsets/auto-link.ts';
import { pagesOfCharts } from '../pages/moving-people.ts';
import { orgPeople } from '../positions.ts';
import { ORG_ROLES } from './columns.ts';
import { ownValues } from './staff.ts';

/** Numbers that go with somebody to another post. */
const PERSONAL = /(employee|staff|person(al|nel)?|worker|badge|user).{0,3}(id|no|nr|number|code)/i;
const NUMBER = /(^|[^a-z])(id|no|nr|number|code)[^a-z]*$/i;
/** What else has such names. */
const OTHERS = /phone|mobile|fax|\btel|extension|account|room|desk|cost/i;
const MANAGER = ORG_ROLES.find(({ role }) => role === 'reportsTo')!.header;

/** Whether a field is called as one that says who somebody is, whatever the post. */
export const isPersonal = (name: string): boolean => PERSONAL.test(name) && !MANAGER.test(name);

/** Which of some fields or columns says who people are: known by its name, and that hardly anybody shares a value. */
export function ownNumber<T>(names: readonly (readonly [field: T, name: string])[], valuesOf: (field: T) => string[]) {
  const isOwn = (field: T) => {
    const values = valuesOf(field);
    return ownValues(values).size * 2 > values.length;
  };
  const called = names.filter(([, name]) => NUMBER.test(name) && !MANAGER.test(name) && !OTHERS.test(name));
  const personal = names.filter(([, name]) => isPersonal(name));
  return [...personal, ...called].find(([field]) => isOwn(field))?.[0];
}

const said = ({ data }: Shape, key: string): string => inShort(data?.find(field => field.key === key)?.value);

/**
 * The field that says who somebody is in the chart of a plain page, by its key: as it was when the chart was made, else by what
 * it is called. Nothing where only names tell people apart.
 */
export function numberField({ pages }: Pick<Doc, 'pages'>, page: Page): string | undefined {
  const chart = pagesOfCharts(pages).get(page.id);
  const shown = pages.filter(({ id }) => id === page.id || chart?.has(id));
  const people = shown.flatMap(one => orgPeople(one).map(id => one.shapes[id]!));
  const told = shown.flatMap(({ layout }) => (typeof layout.orgNumber === 'string' ? layout.orgNumber : []));
  const known = told.find(key => people.some(shape => said(shape, key)));
  if (known !== undefined) return known;
  const names = new Map(people.flatMap(({ data = [] }) => data.map(({ key, label }) => [key, label || key] as const)));
  // Copies on other pages are the same people.
  const each = [...new Map(people.map(shape => [shape.sol!.syncId ?? shape.id, shape])).values()];
  return ownNumber([...names], key => each.map(shape => said(shape, key)));
}
