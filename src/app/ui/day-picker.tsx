/*
 * Shows six weeks around one month in a popover beside a field. The state `at` is the day that the
 * keys move; the month shown, the first cell and the one day that Tab can reach are all derived
 * from it. Keys go through `go`, after which an effect focuses the new day, while the month
 * buttons change `at` and keep the focus themselves. The picker doesn't close itself: it calls
 * `onPick`, `onClose` or `onLeave`, and the parent takes it away.
 */
import { useId, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { addDays, DAY_NAMES, dayOf, dayParts, isDay, MONTH_NAMES, todayIso } from '../lib/days.ts';
import { regionDates } from '../lib/region.ts';
import { IconButton } from './icon-button.tsx';
import { px } from './px.ts';

export interface DayPickerProps {
  /** The chosen day, "yyyy-mm-dd". */
  day: string;
  /** The field to which it belongs. */
  under: HTMLElement;
  onPick: (day: string) => void;
  /** The user wants none. */
  onClose: () => void;
  /** The user has gone on to something else. */
  onLeave: () => void;
}

const spoken = (day: string): string => {
  const { year, month, date, weekday } = dayParts(day);
  return `${DAY_NAMES[weekday]}, ${date} ${MONTH_NAMES[month]} ${year}`;
};

/** The same date so many months later, or the last day of a shorter month. */
function addMonths(day: string, months: number): string {
  const { year, month, date } = dayParts(day);
  // Day 0 of a month is the last day of the month before, hence the extra 1. From 2027-01-30 one
  // month on, `last` is 28, and the result is 2027-02-28. `dayOf` has to carry month numbers that
  // run past either end of the year.
  const last = dayParts(dayOf(year, month + months + 1, 0)).date;
  return dayOf(year, month + months, Math.min(date, last));
}

const WEEK = [0, 1, 2, 3, 4, 5, 6];

/** A calendar of one month from which a day is chosen. */
export function DayPicker({ day, under, onPick, onClose, onLeave }: DayPickerProps) {
  const box = useRef<HTMLDivElement>(null);
  const title = useId();
  // `day` gives only the starting point; a later change of it moves the mark of the chosen day but
  // not the month shown.
  const [at, setAt] = useState(day);
  const [place, setPlace] = useState({ left: 0, top: 0 });
  const { firstWeekday } = regionDates();
  const { year, month } = dayParts(at);
  // Days since the week began, 0 to 6. The 7 keeps it from going negative: weekday 0 in a week
  // that starts on weekday 1 gives (0 - 1 + 7) % 7 = 6.
  const intoWeek = (day: string) => (dayParts(day).weekday - firstWeekday + 7) % 7;
  const first = dayOf(year, month);
  // January 2027 starts on a Friday, so with weeks from Monday the grid begins on 28 December. At
  // most 6 days come before the 1st, and 6 + 31 fit into the 42 cells.
  const from = addDays(first, -intoWeek(first));

  useLayoutEffect(() => {
    const picker = box.current!;
    // Above everything, also where the pane around the field ends.
    picker.showPopover();
    // Measured only after `showPopover`, because a hidden popover has no size. This happens once,
    // at opening.
    const field = under.getBoundingClientRect();
    const { width, height } = picker.getBoundingClientRect();
    // Below when it fits there, or when there is no room above either. A picker 300 high in a
    // window of 400 goes above a field from 350 to 380, at 350 - 300 - 2 = 48, but below one from
    // 100 to 130.
    const isBelow = field.bottom + height + 4 <= innerHeight || field.top < height + 4;
    // In a window narrower than the picker the outer `max` wins, so the left edge stays in view.
    setPlace({
      left: Math.max(4, Math.min(field.left, innerWidth - width - 4)),
      top: isBelow ? field.bottom + 2 : field.top - height - 2,
    });
    const onPress = (event: PointerEvent) => {
      if (!picker.contains(event.target as Node) && !under.contains(event.target as Node)) onLeave();
    };
    // Listens in the capture phase, so a press is seen even where a handler further in stops it.
    // Removing it needs the same `true`.
    addEventListener('pointerdown', onPress, true);
    return () => removeEventListener('pointerdown', onPress, true);
  }, []);
  const isGoing = useRef(true);
  // Must stay after the effect that shows the popover, as nothing in a hidden one can be focused.
  // `isGoing` starts true so that opening focuses the day; a month button leaves it false and
  // keeps the focus.
  useLayoutEffect(() => {
    if (isGoing.current) box.current!.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
    isGoing.current = false;
  }, [at]);
  const go = (to: string) => {
    // A step that doesn't lead to a valid day is dropped, and the focus stays where it is.
    if (!isDay(to)) return;
    isGoing.current = true;
    setAt(to);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    // Handlers on the elements around the picker don't get its keys, so Escape closes the calendar
    // alone.
    event.stopPropagation();
    if (event.key === 'Escape') {
      event.preventDefault();
      return onClose();
    }
    // On the month buttons the arrows, Home and End keep their usual meaning. Enter isn't in the
    // table below, so on a day it clicks the button.
    if (!(event.target as Element).closest('[role="grid"]')) return;
    const to = {
      ArrowLeft: () => addDays(at, -1),
      ArrowRight: () => addDays(at, 1),
      ArrowUp: () => addDays(at, -7),
      ArrowDown: () => addDays(at, 7),
      Home: () => addDays(at, -intoWeek(at)),
      End: () => addDays(at, 6 - intoWeek(at)),
      PageUp: () => addMonths(at, event.shiftKey ? -12 : -1),
      PageDown: () => addMonths(at, event.shiftKey ? 12 : 1),
    }[event.key];
    if (!to) return;
    event.preventDefault();
    go(to());
  };

  return (
    <div
      ref={box}
      class="day-picker"
      popover="manual"
      role="dialog"
      aria-label="Choose a date"
      style={{ left: px(place.left), top: px(place.top) }}
      onKeyDown={onKeyDown}
      onFocusOut={event => {
        // Null when the focus goes to no element, for example when the window loses it; the picker
        // then stays open.
        const to = event.relatedTarget as Node | null;
        if (to && !box.current?.contains(to) && !under.contains(to)) onLeave();
      }}
    >
      <div class="day-picker-month">
        <IconButton icon="chevronLeft" tip="Previous month" onClick={() => setAt(addMonths(at, -1))} />
        <span id={title} aria-live="polite">
          {MONTH_NAMES[month]} {year}
        </span>
        <IconButton icon="chevronRight" tip="Next month" onClick={() => setAt(addMonths(at, 1))} />
      </div>
      <table role="grid" aria-labelledby={title}>
        <thead>
          <tr>
            {WEEK.map(i => {
              const name = DAY_NAMES[(firstWeekday + i) % 7]!;
              return (
                <th key={name} scope="col" abbr={name}>
                  {name.slice(0, 2)}
                </th>
              );
            })}
          </tr>
        </thead>
        <tbody>
          {[0, 1, 2, 3, 4, 5].map(week => (
            <tr key={week}>
              {WEEK.map(i => {
                // Row 2, column 3 is 7 * 2 + 3 = 17 days after `from`.
                const cell = addDays(from, 7 * week + i);
                const parts = dayParts(cell);
                return (
                  <td key={cell} role="gridcell" aria-selected={cell === day}>
                    <button
                      type="button"
                      class={parts.month === month ? undefined : 'other-month'}
                      tabIndex={cell === at ? 0 : -1}
                      aria-label={spoken(cell)}
                      aria-current={cell === todayIso() ? 'date' : undefined}
                      onClick={() => onPick(cell)}
                    >
                      {parts.date}
                    </button>
                  </td>
                );
              })}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
