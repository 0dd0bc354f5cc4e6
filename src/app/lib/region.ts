/** In which order people write the parts of a date. */
export type DateOrder = 'mdy' | 'dmy' | 'ymd';

/** How people write dates and begin their weeks. */
export interface RegionDates {
  order: DateOrder;
  /** Whether the day comes first where there is no year. */
  dayFirst: boolean;
  /** 0 Sunday, 1 Monday or 6 Saturday. */
  firstWeekday: 0 | 1 | 6;
}

interface WeekInfo {
  /** 1 Monday to 7 Sunday. */
  firstDay: number;
}

export function datesIn(locale: string): RegionDates {
  const orderOf = (options?: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat(locale, options)
      .formatToParts()
      .flatMap(({ type }) => (['year', 'month', 'day'].includes(type) ? type[0]! : []))
      .join('');
  const order = orderOf();
  // Older web engines have a field in place of the function.
  const region = new Intl.Locale(locale) as Intl.Locale & { getWeekInfo?: () => WeekInfo; weekInfo?: WeekInfo };
  const firstDay = (region.getWeekInfo?.() ?? region.weekInfo)?.firstDay;
  return {
    order: order === 'dmy' || order === 'ymd' ? order : 'mdy',
    dayFirst: orderOf({ day: 'numeric', month: 'numeric' }) === 'dm',
    firstWeekday: firstDay === 1 || firstDay === 6 ? firstDay : 0,
  };
}

let known: RegionDates | undefined;

/** Tells which region the system names; web engines only know the language of their windows. */
export function setRegion(locale: string): void {
  if (locale) known = datesIn(locale);
}

/** What holds where the user lives. */
export const regionDates = (): RegionDates => {
  known ??= datesIn(new Intl.DateTimeFormat().resolvedOptions().locale);
  return known;
};
