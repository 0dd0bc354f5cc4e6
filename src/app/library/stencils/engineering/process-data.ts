import { makeDataField } from '../../../core/catalogue/master.ts';
import type { DataField } from '../../../core/types/index.ts';

/** The shape data of what has a tag in a process diagram, a fresh list for each master. */
export const pidFields = (prefix: string, tag = ''): DataField[] => [
  makeDataField('Tag', 'Tag', 'string', tag),
  makeDataField('Description', 'Description'),
  makeDataField('Material', 'Material'),
  makeDataField('Size', 'Size'),
  makeDataField('Service', 'Service'),
  makeDataField('TagPrefix', 'Tag Prefix', 'string', prefix),
];
