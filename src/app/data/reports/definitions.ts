import type { ReportDef } from '../../core/types/index.ts';

/** What every shape has; any other name is one of shape data. In lists of fields angle brackets tell the two apart. */
export const REPORT_FIELDS: readonly (readonly [field: string, label: string])[] = [
  ['#text', '<Displayed Text>'],
  ['#name', '<Name>'],
  ['#master', '<Master Name>'],
  ['#page', '<Page Name>'],
  ['#id', '<ID>'],
  ['#layer', '<Layer Membership>'],
  ['#w', '<Width>'],
  ['#h', '<Height>'],
  ['#x', '<X Position>'],
  ['#y', '<Y Position>'],
  ['#angle', '<Angle>'],
];

/** Only criteria ask for it. */
export const MASTER_ID = ['#masterId', '<Master ID>'] as const;

/** Stands for a column for every field of shape data that the listed shapes have. */
export const ALL_DATA = '#data';

const LABELS = new Map([...REPORT_FIELDS, MASTER_ID, [ALL_DATA, 'shape data'] as const]);

/** A field as the readers of a report see it. */
export const fieldHeading = (field: string): string => LABELS.get(field)?.replace(/^<(.*)>$/, '$1') ?? field;

/** Whether a field is one of shape data. */
export const isDataName = (field: string): boolean => !LABELS.has(field);

const builtin = (id: string, name: string, desc: string, more: Partial<ReportDef>): ReportDef => ({
  id: `builtin.${id}`,
  name,
  desc,
  scope: 'page',
  criteria: [],
  props: [],
  title: name,
  totals: [],
  sort: [],
  ...more,
});

export const BUILTIN_REPORTS: readonly ReportDef[] = [
  builtin('inventory', 'Inventory', 'How many of each master the drawing uses.', {
    scope: 'all',
    criteria: [{ field: '#master', op: 'exists', value: '' }],
    props: ['#master'],
    groupBy: '#master',
    totals: [{ field: '#master', fn: 'count' }],
    sort: [{ by: '#master' }],
  }),
  builtin('flowchart', 'Flowchart', 'The process steps with their process number, owner, function, dates and status.', {
    scope: 'all',
    criteria: [{ field: '#masterId', op: 'starts', value: 'flow.' }],
    props: ['#text', 'Process Number', 'Owner', 'Function', 'Start Date', 'End Date', 'Status'],
    sort: [{ by: 'Process Number' }],
  }),
  builtin('attributes', 'Attributes', 'Every shape with its shape data.', { props: ['#text', '#master', ALL_DATA] }),
  builtin('size', 'Size and Position', 'Where each shape is and how big.', {
    props: ['#name', '#x', '#y', '#w', '#h', '#angle'],
    decimals: 2,
    showUnits: true,
  }),
];

export const isBuiltin = ({ id }: Pick<ReportDef, 'id'>): boolean => id.startsWith('builtin.');
