import { shownData } from '../../core/cells/stored.ts';
import { typedData } from '../../core/cells/typed-data.ts';
import type { DataField } from '../../core/types/index.ts';
import { isDay } from '../../lib/days.ts';
import { typedDay } from '../../lib/read-days.ts';

/** What people read of a value in the Shape Data window, and so look for: "21,5" where commas are decimal signs. */
export const readData = ({ key, type, value }: DataField): string => shownData({ key, label: '', type, value });

/** What is kept of such a text when it was changed. */
export const keptData = (field: DataField, text: string): string =>
  (isDay(field.value) && typedDay(text)) || typedData(field, text);
