import { DATA_TYPES } from '../../../core/cells/stored.ts';
import type { DataType } from '../../../core/types/index.ts';
import { dateText } from '../binary/dates.ts';
import { VSD_UNIT_NAMES } from '../binary/units.ts';
import { dataValueText } from '../binary/value-text.ts';
import type { VisioCell } from './raw-shape.ts';

/** Unit codes by the names that cells carry; durations, percents and money beside lengths and angles. */
const UNIT_CODES = new Map<string, number>([
  ...[...VSD_UNIT_NAMES].map(([code, name]) => [name, code] as const),
  ['PER', 33],
  ['DATE', 40],
  ['EW', 43],
  ['ED', 44],
  ['EH', 45],
  ['EM', 46],
  ['ES', 47],
  ['DP', 63],
  ['DL', 64],
  ['DA', 80],
  ['CY', 111],
]);

const DATE = /^(\d{4})-(\d\d)-(\d\d)T(\d\d):(\d\d)(?::\d\d(?:\.\d+)?)?Z?$/;
const NUMBER = /^-?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;

/** What a value of shape data shows: in its own unit, and a date as a date. */
export function dataText(cell: VisioCell | undefined, type: DataType, drawingUnit: string): string {
  const value = cell?.v ?? '';
  const unitName = (cell?.u ?? '').toUpperCase();
  const date = type === 'date' || unitName === 'DATE' ? DATE.exec(value) : null;
  if (date) {
    const [, year, month, day, hour, minute] = date.map(Number) as [number, number, number, number, number, number];
    return dateText(new Date(Date.UTC(year, month - 1, day, hour, minute)), hour || minute ? 211 : 200);
  }
  const code = UNIT_CODES.get(unitName);
  const isPlain = code === undefined && type !== 'bool' && type !== 'date';
  if (isPlain || !NUMBER.test(value)) return value;
  const unit = UNIT_CODES.get(drawingUnit.toUpperCase());
  return dataValueText(Number(value), code ?? 0, DATA_TYPES.indexOf(type), unit);
}
