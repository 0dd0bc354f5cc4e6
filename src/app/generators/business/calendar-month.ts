/*
 * Draws the calendar of one month as a grid of weeks. The measures come from monthLayout; one loop
 * over the days then gathers the numbers, the notes about hidden entries and the moons, while the
 * names and weekend shades go by columns. The fills come first, then the grid, and the moons last,
 * so that nothing covers them.
 */
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedPath, TextItem } from '../../core/types/index.ts';
import { dayOf, todayIso } from '../../lib/days.ts';
import { asHeading, monthName, weekdayName } from '../../lib/region.ts';
import { drawing, textRect } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { fittingSize } from '../text-width.ts';
import { monthLayout } from './calendar-layout.ts';
import {
  across,
  dayHeading,
  dayRow,
  down,
  grid,
  INK,
  isWeekend,
  ownTitle,
  sheet,
  TODAY,
  titleBand,
  weekend,
} from './calendar-parts.ts';
import { moonPhasePaths, moonPhases } from './moon.ts';

const COLUMNS = [0, 1, 2, 3, 4, 5, 6];

/** Says in the corner of a day that there are entries which don't show. */
function moreItem(count: number, x: number, y: number, w: number, h: number): TextItem {
  const text = `+${count} more`;
  return { x, y, w, h, text, size: fittingSize(text, 7, w, h), align: 'left', vAlign: 'top', color: 'dim' };
}

GENERATORS.calMonth = (shape, w, h) => {
  const { sol } = shape;
  const scale = letterScale(shape, 16);
  const cal = sol?.cal ?? {};
  const { year, month, ws, titleH, dayH, days, lead, rows, cw, rh, top } = monthLayout(cal, w, h);
  const title = ownTitle(w, titleH, cal.titleText || `${asHeading(monthName(month))} ${year}`, 16 * scale, 'light');
  // Turns columns into weekdays: with ws = 1 the columns hold 1 to 6 and then 0, so the weekend
  // falls into columns 5 and 6.
  const weekdays = COLUMNS.map(j => (ws + j) % 7);
  const shaded = cal.weekends === false ? [] : COLUMNS.filter(j => isWeekend(weekdays[j]!));
  const names = weekdays.map((weekday, j) => {
    const text = asHeading(weekdayName(weekday, cw > 1 ? 'long' : 'short'));
    return dayHeading({ x: j * cw, y: titleH, w: cw, h: dayH }, text, scale);
  });

  const today = todayIso();
  const numbers: TextItem[] = [];
  const moons: ResolvedPath[] = [];
  const phases = cal.moon ? moonPhases(year, month) : [];
  for (let d = 1; d <= days; d++) {
    // With lead = 3, day 10 gets cell 12, which is column 5 of the second row.
    const cell = lead + d - 1;
    const [x, y] = [(cell % 7) * cw, top + Math.floor(cell / 7) * rh];
    const day = dayOf(year, month, d);
    const isToday = day === today;
    numbers.push({
      x: x + 0.04,
      y: y + 0.02,
      w: cw - 0.08,
      h: Math.min(0.22, rh),
      text: String(d),
      size: fittingSize('00', 9 * scale, cw, rh),
      bold: isToday,
      align: 'right',
      vAlign: 'top',
      color: isToday ? TODAY : INK,
    });
    // A day without a count gives NaN here, which is not above 0, so it gets no note.
    const unseen = Number(sol?.unseen?.[day]);
    if (unseen > 0) numbers.push(moreItem(unseen, x + 0.04, y + 0.02, 0.6 * cw, Math.min(0.22, rh)));
    // Inside this loop, day is a number within the month and hides the outer day, which is a full
    // date.
    for (const { day, phase } of phases) {
      if (day !== d) continue;
      // The moon shrinks with a narrow or low cell. The 0.3 to its right is kept for the number of
      // the day.
      const k = Math.min(0.08, 0.08 * cw, 0.12 * rh);
      moons.push(...moonPhasePaths(x + cw - 0.3 - k, y + 0.04 + k, k, 2 * phase));
    }
  }
  // One line more than there are rows, and eight for seven columns, since the outer edges are
  // drawn as well.
  const lines = [
    ...Array.from({ length: rows + 1 }, (_, i) => across(top + i * rh, w)),
    ...Array.from({ length: 8 }, (_, j) => down(j * cw, titleH, h)),
  ];
  const paths = [
    sheet(w, h),
    ...titleBand(w, titleH),
    dayRow(titleH, w, dayH),
    ...shaded.map(j => weekend(j * cw, top, cw, h - top)),
    grid(lines.flat()),
    ...moons,
  ];
  return drawing(paths, textRect(0, 0, w, titleH), [], [...title, ...names, ...numbers]);
};
