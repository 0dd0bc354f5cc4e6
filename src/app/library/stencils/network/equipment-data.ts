import { makeDataField } from '../../../core/catalogue/master.ts';
import type { DataField } from '../../../core/types/index.ts';

const LABELS = [
  'Manufacturer',
  'Product Number',
  'Asset Number',
  'Serial Number',
  'Location',
  'Building',
  'Room',
  'Network Name',
  'IP Address',
  'Subnet Mask',
  'MAC Address',
  'Operating System',
  'Administrator',
];

/** The shape data of network equipment, a fresh list for each master. */
export const equipmentData = (): DataField[] => LABELS.map(label => makeDataField(label.replaceAll(' ', ''), label));
