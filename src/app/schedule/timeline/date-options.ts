import { fmtDateAs, TL_DATE_FORMATS } from '../../generators/business/date-format.ts';

/** Its day is no month, so that no two forms look the same. */
const SAMPLE = '2027-01-28';

/** The forms of dates, each with the same day written in it. */
export const dateOptions = (codes: readonly string[] = TL_DATE_FORMATS): (readonly [code: string, example: string])[] =>
  codes.map(code => [code, fmtDateAs(SAMPLE, code)] as const);
