import type { DataType } from '../../core/types/index.ts';

export const SHAPE_DATA_TYPES: readonly (readonly [type: DataType, label: string])[] = [
  ['string', 'String'],
  ['number', 'Number'],
  ['list', 'Fixed List'],
  ['varlist', 'Variable List'],
  ['bool', 'Boolean'],
  ['currency', 'Currency'],
  ['date', 'Date'],
  ['duration', 'Duration'],
];

/** What the user calls a type. */
export const typeLabel = (type: DataType): string => SHAPE_DATA_TYPES.find(([id]) => id === type)?.[1] ?? type;
