import { typedDay } from '../../lib/read-days.ts';
import { decimalSign } from '../../lib/region.ts';
import { typedNumber, withPoints } from '../../lib/typed-number.ts';
import { formatDate, parseDateText } from '../formula/dates.ts';
import type { DataField } from '../types/index.ts';

/** Whole thousands with points, as in "1.250 €": no price has three decimals. */
const THOUSANDS = /^[^\d.,]*[1-9]\d{0,2}(?:\.\d{3})+[^\d.,]*$/;

/**
 * What is kept of a typed value: a number with a point, where people write commas. "1,250" would be read as thousands
 * by others.
 */
export function typedData({ type }: Pick<DataField, 'type'>, text: string): string {
  if ((type !== 'number' && type !== 'currency') || decimalSign() !== ',') return text;
  if ((type === 'currency' || /\p{Sc}/u.test(text)) && THOUSANDS.test(text)) return text.trim().replaceAll('.', '');
  return typedNumber(text) === null ? text : withPoints(text.trim());
}

/** A date as tables and files keep it, perhaps with its time, and nothing else. */
export const MOMENT = /^\d{4}-\d\d-\d\d(?: \d\d:\d\d)?$/;

const LEADING_WORD = /^\s*(\p{L}{2,})\.?,?\s+/u;
const WEEKDAY = /^(mon|tue|wed|thu|fri|sat|sun)/i;
const TIME = /\d{1,2}(?::\d\d.*|\s*[ap]\.?m\.?)$/i;

/** A date that was typed as people write it, perhaps with its time, as files keep it; nothing when it is none. */
function typedMoment(text: string): string | undefined {
  const [lead, word] = LEADING_WORD.exec(text) ?? [];
  // "Room 12/3" and "after 5/1" say something else.
  if (word && !WEEKDAY.test(word) && typedDay(text.slice(lead!.length))) return undefined;
  const day = typedDay(text);
  const clock = TIME.exec(text.trim())?.[0].replace(/^(\d+)\s*([ap])/i, '$1:00 $2');
  const time = parseDateText(clock ?? '');
  return day && time !== undefined ? `${day} ${formatDate(time, 'hh:nn')}` : day;
}

/** What is kept of a value that was changed as it is read. A date stays one, also in a field for texts. */
export const changedData = (field: DataField, text: string): string =>
  (MOMENT.test(field.value) && typedMoment(text)) || typedData(field, text);
