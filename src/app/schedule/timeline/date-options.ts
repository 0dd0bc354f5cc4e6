import { fmtDateAs, TL_DATE_FORMATS } from '../../generators/business/date-format.ts';
import { todayIso } from '../../lib/days.ts';

/** The forms of dates, each with today written in it. */
export const dateOptions = (codes: readonly string[] = TL_DATE_FORMATS): (readonly [code: string, example: string])[] =>
  codes.map(code => [code, fmtDateAs(todayIso(), code)] as const);
