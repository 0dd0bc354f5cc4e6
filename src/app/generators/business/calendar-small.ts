import { GENERATORS } from '../../core/registries/generators.ts';
import type { TextItem } from '../../core/types/index.ts';
import { DAY_NAMES, dayOf, dayParts, MONTH_NAMES, todayIso } from '../../lib/days.ts';
import { drawing, textRect } from '../drawing.ts';
import { type CalendarRecord, dayInWeek, shownMonth } from './calendar-layout.ts';
import { INK, sheet, TODAY } from './calendar-parts.ts';

const COLUMNS = [0, 1, 2, 3, 4, 5, 6];

/** Where the parts of a small month stand, and how large its letters are. */
interface Frame {
  x: number;
  /** Tops of the letters of the weekdays and of the first week. */
  letters: number;
  weeks: number;
  colW: number;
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
      text: DAY_NAMES[(weekStart + j) % 7]![0]!,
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
  const size = Math.max(4, Math.min(9, 7 * h));
  const text = `${MONTH_NAMES[month]} ${year}`;
  const title: TextItem = { x: 0, y: 0, w, h: titleH, text, size: 1.15 * size, bold: true, color: INK };
  const days = smallMonth(cal, {
    x: 0,
    letters: titleH,
    weeks: 0.29 * h,
    colW: w / 7,
    rowH: (0.71 * h) / 6,
    letterSize: 0.85 * size,
    daySize: 0.85 * size,
  });
  return drawing([sheet(w, h)], textRect(0, 0, w, titleH), undefined, [title, ...days]);
};

const TITLE_H = 0.45;

GENERATORS.calYear = ({ sol }, w, h) => {
  const cal = sol?.cal ?? {};
  const year = shownMonth({ year: cal.year ?? dayParts(todayIso()).year, month: 0 }).year;
  const columns = w > h ? 4 : 3;
  const blockW = w / columns;
  const blockH = (h - 0.5) / (12 / columns);
  const text = cal.titleText || String(year);
  const title: TextItem = { x: 0, y: 0, w, h: TITLE_H, text, size: 20, bold: true, color: INK };
  const months = MONTH_NAMES.flatMap((name, month) => {
    const x = (month % columns) * blockW;
    const y = 0.5 + Math.floor(month / columns) * blockH;
    const head: TextItem = { x, y, w: blockW, h: 0.22, text: name, size: 9, bold: true, color: INK };
    const days = smallMonth(
      { ...cal, year, month },
      {
        x: x + 0.05,
        letters: y + 0.22,
        weeks: y + 0.4,
        colW: (blockW - 0.1) / 7,
        rowH: (blockH - 0.45) / 6,
        letterSize: 6,
        daySize: 6,
      },
    );
    return [head, ...days.map(item => (item.color === TODAY ? { ...item, bold: true } : item))];
  });
  return drawing([sheet(w, h)], textRect(0, 0, w, TITLE_H), [], [title, ...months]);
};
