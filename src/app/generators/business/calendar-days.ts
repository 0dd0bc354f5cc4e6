/*
 * Draws the calendars of a week and of a day. Both take their measures from the layout functions,
 * collect fills, lines and texts separately, and join them at the end, fills before lines so that
 * the grid stays visible. The rectangle for the shape's own text is the title band, which has no
 * height when the title is hidden; the band and the title then drop out by themselves.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedPath, TextItem } from '../../core/types/index.ts';
import { addDays, dayParts, todayIso } from '../../lib/days.ts';
import { asHeading, clockTime, monthName, regionDates, weekdayName } from '../../lib/region.ts';
import { fillPath, strokePath } from '../colored-paths.ts';
import { drawing, textRect } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { fittingSize } from '../text-width.ts';
import { dayViewLayout, weekLayout } from './calendar-layout.ts';
import {
  across,
  dayHeading,
  dayRow,
  down,
  grid,
  isWeekend,
  ownTitle,
  sheet,
  titleBand,
  weekend,
} from './calendar-parts.ts';
import { fmtDateAs } from './date-format.ts';

const { rect } = PATH_KIT;

/**
 * Only the end of a period names the year; the start is written without it.
 */
const periodEnd = (day: string, dayFirst: boolean) =>
  dayFirst ? `${fmtDateAs(day, 'dmmm')} ${fmtDateAs(day, 'y')}` : fmtDateAs(day, 'mmmdy');

GENERATORS.calWeek = (shape, w, h) => {
  const cal = shape.sol?.cal ?? {};
  const scale = letterScale(shape, 14);
  const { start, n, titleH, dayH, cw, top } = weekLayout(cal, w, h);
  const days = Array.from({ length: n }, (_, i) => addDays(start, i));
  const { dayFirst } = regionDates();
  // The last day always exists, because weekLayout keeps n between 1 and 14. An empty titleText
  // falls back to the period, too.
  const period = `${fmtDateAs(start, dayFirst ? 'dmmm' : 'mmmd')} – ${periodEnd(days.at(-1)!, dayFirst)}`;
  const title = ownTitle(w, titleH, cal.titleText || period, 14 * scale, 'light');
  const shades: ResolvedPath[] = [];
  const names: TextItem[] = [];
  days.forEach((day, i) => {
    const { weekday } = dayParts(day);
    const x = i * cw;
    // A weekend is shaded below the row of names only, while today is marked within that row, so
    // the two never cover each other.
    if (cal.weekends !== false && isWeekend(weekday)) shades.push(weekend(x, top, cw, h - top));
    if (day === todayIso()) shades.push(fillPath(rect(x, titleH, cw, dayH), '@accent2+60'));
    // Long names need columns wider than 1.1: seven days on a width of 7 get 1 each and so the
    // short names.
    const name = asHeading(weekdayName(weekday, cw > 1.1 ? 'long' : 'short'));
    const text = `${name} ${fmtDateAs(day, dayFirst ? 'dm' : 'md')}`;
    names.push(dayHeading({ x, y: titleH, w: cw, h: dayH }, text, scale));
  });
  // Lines stand only between days, so n days give n - 1 of them: slice(1) drops one day, and i + 1
  // skips the left edge.
  const lines = [...across(top, w), ...days.slice(1).flatMap((_, i) => down((i + 1) * cw, titleH, h))];
  const paths = [sheet(w, h), ...titleBand(w, titleH), dayRow(titleH, w, dayH), ...shades, grid(lines)];
  return drawing(paths, textRect(0, 0, w, titleH), [], [...title, ...names]);
};

/** "Friday, January 8, 2027", or "Friday, 8 January 2027". */
function longDay(day: string): string {
  const { year, month, date, weekday } = dayParts(day);
  return regionDates().dayFirst
    ? `${asHeading(weekdayName(weekday))}, ${date} ${monthName(month)} ${year}`
    : fmtDateAs(day, 'long');
}

/**
 * clockTime counts in minutes from midnight, so hour 9 goes in as 540.
 */
const hourText = (hour: number) => clockTime(hour * 60);

GENERATORS.calDay = (shape, w, h) => {
  const cal = shape.sol?.cal ?? {};
  const scale = letterScale(shape, 14);
  const { date, from, to, titleH, bandH, timeW, top, hourH } = dayViewLayout(cal, w, h);
  const title = ownTitle(w, titleH, cal.titleText || longDay(date), 14 * scale, 'light');
  // The hour "to" is where the day ends and has no row: 8 to 18 gives ten rows, the last for 17.
  const hours = Array.from({ length: to - from }, (_, i) => ({ hour: from + i, y: top + i * hourH }));
  const halves = hours.flatMap(({ y }) => across(y + hourH / 2, w, timeW));
  // The rows draw only their upper edges, so the lower edge of the last one is added at h.
  const lines = [...hours.flatMap(({ y }) => across(y, w)), ...across(h, w), ...down(timeW, titleH, h)];
  const paths = [
    sheet(w, h),
    ...titleBand(w, titleH),
    fillPath(rect(0, titleH, w, bandH), '@var+80', true, true),
    fillPath(rect(0, top, timeW, h - top), '@var+85'),
    strokePath(halves, '#d9d9d9', 0.5, 2),
    grid(lines),
  ];
  // The hours are all sized by the sample "12:00 AM" and not by their own text, which keeps them
  // equally large down the column.
  const items: TextItem[] = [
    ...title,
    {
      x: 0.04,
      y: titleH,
      w: timeW,
      h: bandH,
      text: 'All day',
      size: fittingSize('All day', 7 * scale, timeW, bandH),
      align: 'left',
      color: 'dim',
    },
    ...hours.map(
      ({ hour, y }): TextItem => ({
        x: 0.02,
        y: y + 0.01,
        w: timeW - 0.06,
        h: Math.min(0.2, hourH),
        text: hourText(hour),
        size: fittingSize('12:00 AM', 7 * scale, timeW - 0.04, hourH),
        align: 'right',
        vAlign: 'top',
        color: '#404040',
      }),
    ),
  ];
  return drawing(paths, textRect(0, 0, w, titleH), [], items);
};
