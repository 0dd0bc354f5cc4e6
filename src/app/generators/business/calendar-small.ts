/*
 * Draws the small calendars: a single month as a thumbnail, and a year of twelve months. Both
 * compute a Frame for each month and leave its letters and numbers to smallMonth, which knows
 * nothing of the shape around it. There is no grid, so the places of the texts alone form the
 * columns and rows.
 */
import { GENERATORS } from '../../core/registries/generators.ts';
import type { TextItem } from '../../core/types/index.ts';
import { dayOf, todayIso } from '../../lib/days.ts';
import { asHeading, monthName, weekdayName } from '../../lib/region.ts';
import { drawing, textRect } from '../drawing.ts';
import { fittingSize } from '../text-width.ts';
import { type CalendarRecord, dayInWeek, shownMonth } from './calendar-layout.ts';
import { INK, ownTitle, sheet, TODAY } from './calendar-parts.ts';

const COLUMNS = [0, 1, 2, 3, 4, 5, 6];

/** Where the parts of a small month stand, and how large its letters are. */
interface Frame {
  /**
   * The left edge of the first column.
   */
  x: number;
  /** Tops of the letters of the weekdays and of the first week. */
  letters: number;
  weeks: number;
  colW: number;
  /**
   * Both callers divide the room by six rows, the most a month can need: with lead = 6, day 31
   * lands in cell 36, in the sixth row.
   */
  rowH: number;
  letterSize: number;
  daySize: number;
}

/** The letters of the weekdays and the days of a month, without lines. */
function smallMonth(cal: CalendarRecord, frame: Frame): TextItem[] {
  const { x, letters, weeks, colW, rowH } = frame;
  const { year, month, days, first } = shownMonth(cal);
  const { weekStart = 0 } = cal;
  const lead = dayInWeek(first, weekStart);
  const today = todayIso();
  const heads = COLUMNS.map(
    (j): TextItem => ({
      x: x + j * colW,
      y: letters,
      w: colW,
      h: weeks - letters,
      text: weekdayName((weekStart + j) % 7, 'narrow'),
      size: frame.letterSize,
      color: 'dim',
    }),
  );
  const numbers = Array.from({ length: days }, (_, i): TextItem => {
    const cell = lead + i;
    return {
      x: x + (cell % 7) * colW,
      y: weeks + Math.floor(cell / 7) * rowH,
      w: colW,
      h: rowH,
      text: String(i + 1),
      size: frame.daySize,
      color: dayOf(year, month, i + 1) === today ? TODAY : INK,
    };
  });
  return [...heads, ...numbers];
}

GENERATORS.calThumb = ({ sol }, w, h) => {
  const cal = sol?.cal ?? {};
  const { year, month } = shownMonth(cal);
  const titleH = 0.17 * h;
  // Letters grow with the height between the limits 4 and 9: a height of 1 gives 7.
  const size = Math.max(4, Math.min(9, 7 * h));
  const text = `${asHeading(monthName(month))} ${year}`;
  const title = ownTitle(w, titleH, text, 1.15 * size, INK);
  const days = smallMonth(cal, {
    x: 0,
    letters: titleH,
    weeks: 0.29 * h,
    colW: w / 7,
    rowH: (0.71 * h) / 6,
    letterSize: 0.85 * size,
    daySize: 0.85 * size,
  });
  return drawing([sheet(w, h)], textRect(0, 0, w, titleH), undefined, [...title, ...days]);
};

GENERATORS.calYear = ({ sol }, w, h) => {
  const cal = sol?.cal ?? {};
  // Month 0 is fixed here, so a month in the record has no influence on which year is shown.
  const { year } = shownMonth({ year: cal.year, month: 0 });
  const columns = w > h ? 4 : 3;
  const top = Math.min(0.5, 0.15 * h);
  const titleH = 0.9 * top;
  const blockW = w / columns;
  // A wide shape gets 4 columns and 3 rows of months, any other 3 columns and 4 rows.
  const blockH = (h - top) / (12 / columns);
  /** The lines above the days of a month take less in a small calendar. */
  const scale = Math.min(1, blockH / 1.3);
  const colW = (blockW - 0.1) / 7;
  const rowH = (blockH - 0.45 * scale) / 6;
  const size = fittingSize('00', 6, colW, rowH);
  const title = ownTitle(w, titleH, cal.titleText || String(year), 20, INK);
  const months = Array.from({ length: 12 }, (_, month) => month).flatMap(month => {
    const name = asHeading(monthName(month));
    const [x, y] = [(month % columns) * blockW, top + Math.floor(month / columns) * blockH];
    const headSize = fittingSize(name, 9, blockW, 0.22 * scale);
    const head: TextItem = { x, y, w: blockW, h: 0.22 * scale, text: name, size: headSize, bold: true, color: INK };
    // The other settings stay in the record, so weekStart holds for all twelve months.
    const days = smallMonth(
      { ...cal, year, month },
      {
        x: x + 0.05,
        letters: y + 0.22 * scale,
        weeks: y + 0.4 * scale,
        colW,
        rowH,
        letterSize: size,
        daySize: size,
      },
    );
    // Today is recognised by its color alone: if smallMonth marked it in another way, the bold
    // type would be lost here.
    return [head, ...days.map(item => (item.color === TODAY ? { ...item, bold: true } : item))];
  });
  return drawing([sheet(w, h)], textRect(0, 0, w, titleH), [], [...title, ...months]);
};
