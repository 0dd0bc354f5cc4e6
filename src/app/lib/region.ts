/**
 * How numbers, dates, times and lengths are written where the user lives. Everything that people read or type asks here;
 * files keep neutral forms.
 */
import { once } from './once.ts';
import { rounded } from './round.ts';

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

/** Where weeks begin on Sunday or Saturday, for web engines that don't know. */
const FIRST_WEEKDAYS: readonly (readonly [weekday: 0 | 6, regions: string])[] = [
  [
    0,
    'AG AS BD BR BS BT BW BZ CA CO DM DO ET GT GU HK HN ID IL IN JM JP KE KH KR LA MH MM MO MT MX MZ NI NP PA PE PH PK PR PT PY SA SG SV TH TT TW UM US VE VI WS YE ZA ZW',
  ],
  [6, 'AF BH DJ DZ EG IQ IR JO KW LY OM QA SD SY'],
];

const usualFirstWeekday = (region = 'US'): 0 | 1 | 6 =>
  FIRST_WEEKDAYS.find(([, regions]) => regions.split(' ').includes(region))?.[0] ?? 1;

interface WeekInfo {
  /** 1 Monday to 7 Sunday. */
  firstDay: number;
}

const weekday = (firstDay: number): 0 | 1 | 6 => (firstDay === 1 || firstDay === 6 ? firstDay : 0);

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
    firstWeekday: firstDay === undefined ? usualFirstWeekday(region.maximize().region) : weekday(firstDay),
  };
}

/** How people write numbers. */
interface RegionNumbers {
  /** Stands between whole numbers and fractions. */
  decimal: string;
  /** Stands between thousands; it may be a blank. */
  group: string;
}

/** Where lengths are in feet and inches. */
const WITHOUT_METRES = new Set(['US', 'PR', 'GU', 'VI', 'AS', 'MP', 'UM', 'LR']);

/** Where people work in metres, and print on Letter. */
const WITH_LETTER = new Set('BZ CA CL CO CR DO GT HN MX NI PA PH SV VE'.split(' '));

/** Where people pay with what: countries by currency; all others are shown dollars. */
const CURRENCIES: Readonly<Record<string, string>> = {
  EUR: 'AD AT BE BG CY DE EE ES FI FR GR HR IE IT LT LU LV MC ME MT NL PT SI SK SM VA XK',
  GBP: 'GB GG IM JE',
  CHF: 'CH LI',
  ...{ PLN: 'PL', CZK: 'CZ', HUF: 'HU', RON: 'RO', SEK: 'SE', NOK: 'NO', DKK: 'DK FO GL', ISK: 'IS', UAH: 'UA' },
  ...{ RUB: 'RU', TRY: 'TR', ILS: 'IL', AED: 'AE', SAR: 'SA', EGP: 'EG', ZAR: 'ZA', NGN: 'NG', KES: 'KE', MAD: 'MA' },
  ...{ JPY: 'JP', CNY: 'CN', KRW: 'KR', INR: 'IN', IDR: 'ID', THB: 'TH', VND: 'VN', PHP: 'PH', MYR: 'MY', PKR: 'PK' },
  ...{ BRL: 'BR', ARS: 'AR', CLP: 'CL', COP: 'CO', MXN: 'MX', PEN: 'PE', AUD: 'AU', CAD: 'CA', NZD: 'NZ', SGD: 'SG' },
};

/** What takes the browser a while to find out waits until it is asked for. */
interface Region {
  /** Dates of the calendar that all drawings have, in the digits that all fields read. */
  locale: Intl.Locale;
  dates(): RegionDates;
  dateSign(): string;
  /** The clock goes twice round a day. */
  hasHalves(): boolean;
  numbers: RegionNumbers;
  units: 'us' | 'metric';
  /** The paper of those who work in metres. */
  paper: 'A4' | 'Letter';
  currency(): string;
  months(form: NameForm): readonly string[];
  weekdays(form: NameForm): readonly string[];
}

/** How long the name of a month or weekday is: the whole, some letters, or one. */
export type NameForm = 'long' | 'short' | 'narrow';

/** Names that the browser knows, from a day on, by form. */
function namesOf(locale: Intl.Locale, part: 'month' | 'weekday', days: readonly number[]) {
  const known = new Map<NameForm, string[]>();
  return (form: NameForm): readonly string[] => {
    const names =
      known.get(form) ??
      days.map(day => new Intl.DateTimeFormat(locale, { [part]: form, timeZone: 'UTC' }).format(day));
    known.set(form, names);
    return names;
  };
}

const MONTH_DAYS = Array.from({ length: 12 }, (_, month) => Date.UTC(2027, month, 15));
/** From a Sunday on. */
const WEEK_DAYS = Array.from({ length: 7 }, (_, day) => Date.UTC(2027, 0, 3 + day));

function regionOf(name: string): Region {
  const locale = new Intl.Locale(new Intl.Locale(name).baseName, { calendar: 'gregory', numberingSystem: 'latn' });
  const parts = new Intl.NumberFormat(locale).formatToParts(1234567.5);
  const sign = (type: string) => parts.find(part => part.type === type)?.value;
  const country = locale.maximize().region ?? '';
  return {
    locale,
    dates: once(() => datesIn(name)),
    hasHalves: once(() => new Intl.DateTimeFormat(locale, { hour: 'numeric' }).resolvedOptions().hour12 === true),
    dateSign: once(() => /[-/.]/.exec(new Intl.DateTimeFormat(locale).format())?.[0] ?? '/'),
    numbers: { decimal: sign('decimal') ?? '.', group: sign('group') ?? '' },
    units: WITHOUT_METRES.has(country) ? 'us' : 'metric',
    paper: WITH_LETTER.has(country) ? 'Letter' : 'A4',
    months: namesOf(locale, 'month', MONTH_DAYS),
    weekdays: namesOf(locale, 'weekday', WEEK_DAYS),
    currency: once(() => {
      const [currency = 'USD'] = Object.entries(CURRENCIES).find(([, all]) => all.split(' ').includes(country)) ?? [];
      const style = { style: 'currency', currency, currencyDisplay: 'narrowSymbol', maximumFractionDigits: 0 } as const;
      return new Intl.NumberFormat(locale, style).format(1).replace('1', '#').replace(/\s/g, ' ');
    }),
  };
}

let known: Region | undefined;

/** Tells which region the system names; web engines only know the language of their windows. */
export function setRegion(locale: string): void {
  if (!locale) return;
  try {
    known = regionOf(locale);
  } catch {
    // It is no locale; that of the window stays.
  }
}

const region = (): Region => {
  known ??= regionOf(new Intl.DateTimeFormat().resolvedOptions().locale);
  return known;
};

/** What holds where the user lives. */
export const regionDates = (): RegionDates => region().dates();

/** The units of those who haven't chosen any. */
export const usualUnits = (): 'us' | 'metric' => region().units;

/** The paper of a new drawing in these units. */
export const usualPaper = (units: 'us' | 'metric'): 'A4' | 'Letter' => (units === 'us' ? 'Letter' : region().paper);

/** The language of those who live there, such as "cs". */
export const regionLanguage = (): string => region().locale.language;

/** The sign between whole numbers and fractions. */
export const decimalSign = (): string => region().numbers.decimal;

/** The sign between thousands; it may be a blank. */
export const groupSign = (): string => region().numbers.group;

/** How an amount of money is written, "#" for the amount: "$#" or "# €". */
export const currencyForm = (): string => region().currency();

/** A number that was written with a point, as the user writes it. */
export const withDecimalSign = (number: string): string => number.replace('.', decimalSign());

/** A number with so many decimals at most, as fields show it. */
export const numberText = (value: number, decimals: number): string =>
  withDecimalSign(String(rounded(value, decimals)));

/** A number with exactly so many decimals, or from some to some. */
export const longNumberText = (value: number, decimals: number, most = decimals, useGrouping = true): string =>
  value.toLocaleString(region().locale, {
    minimumFractionDigits: decimals,
    maximumFractionDigits: most,
    useGrouping,
  });

/** What a month is called, from 0, January. */
export const monthName = (month: number, form: NameForm = 'long'): string => region().months(form)[month]!;

/** What a weekday is called, from 0, Sunday. */
export const weekdayName = (weekday: number, form: NameForm = 'long'): string => region().weekdays(form)[weekday]!;

/** Words as they begin a heading: many languages write months and weekdays small. */
export const asHeading = (words: string): string =>
  words.charAt(0).toLocaleUpperCase(region().locale.language) + words.slice(1);

/** A date; its numbers alone, unless the options say otherwise. */
export const dateText = (date: Date, options?: Intl.DateTimeFormatOptions): string =>
  date.toLocaleDateString(region().locale, options);

/** A time of day without seconds. */
export const timeText = (date: Date): string =>
  date.toLocaleTimeString(region().locale, { hour: 'numeric', minute: '2-digit' });

/** A time of day with its seconds. */
export const exactTimeText = (date: Date): string => date.toLocaleTimeString(region().locale);

/** Whether clocks go twice round a day, so that "2:30" alone says too little. */
export const hasHalfDays = (): boolean => region().hasHalves();

/** So many minutes after midnight, as calendars show it: "2:30 PM" or "14:30". */
export function clockTime(minutes: number): string {
  const hour = Math.floor(minutes / 60) % 24;
  const rest = String(minutes % 60).padStart(2, '0');
  return region().hasHalves() ? `${((hour + 11) % 12) + 1}:${rest} ${hour < 12 ? 'AM' : 'PM'}` : `${hour}:${rest}`;
}

/** A date with its time. */
export const momentText = (date: Date, options?: Intl.DateTimeFormatOptions): string =>
  date.toLocaleString(region().locale, options);

/** The sign between the numbers of a date. */
const dateSign = (): string => region().dateSign();

/** The sign between the numbers of a date that begins with its day. */
export const dayFirstSign = (): string => (region().dates().order === 'dmy' ? dateSign() : '/');

/** A day, "yyyy-mm-dd", as date fields show it: "02/08/2027", "08.02.2027" or "2027-02-08". */
export function dayText(day: string): string {
  const [year, month, date] = day.split('-') as [string, string, string];
  const parts = { ymd: [year, month, date], mdy: [month, date, year], dmy: [date, month, year] };
  return parts[region().dates().order].join(dateSign());
}
