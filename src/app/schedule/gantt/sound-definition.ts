/*
 * Checks what a shape holds as its chart definition and repairs it where it can. Small kinds, each
 * giving back a value or undefined, are combined from days, numbers and links up to tasks, columns
 * and options, and finally into the whole definition. `ganttDef` is the way in: it runs that check
 * once for each held object and shares the answer with later callers.
 */
import {
  flag,
  type Kind,
  list,
  name,
  number,
  oneOf,
  or,
  record,
  remembered,
  table,
  text,
} from '../../core/records/kind.ts';
import type { Shape } from '../../core/types/index.ts';
import { isDay, todayIso } from '../../lib/days.ts';

import {
  type BarLook,
  type DateFormat,
  type DurFormat,
  defaultCols,
  type GanttColumn,
  type GanttDef,
  type GanttLink,
  type GanttOptions,
  type GanttTask,
  type LinkType,
  type TimescaleUnit,
} from './definition.ts';

const day: Kind<string> = value => (isDay(value) ? value : undefined);
/**
 * Numbers out of range are pulled to the nearer bound, not refused: with bounds 0.05 and 20, a 50
 * becomes 20. Undefined comes only from what `number` itself turns down.
 */
const limited =
  (low: number, high: number): Kind<number> =>
  (value, lost) => {
    const found = number(value, lost);
    return found === undefined ? undefined : Math.max(low, Math.min(high, found));
  };
const whole =
  (low: number, high: number): Kind<number> =>
  (value, lost) => {
    // Rounding after the clamp stays in range only while both bounds are whole: with 0 and 6, 6.4
    // gives 6 and 2.5 gives 3.
    const found = limited(low, high)(value, lost);
    return found === undefined ? undefined : Math.round(found);
  };

/**
 * All or nothing: one bad day, or a count of 0 or 1.5, drops the three together.
 */
const givenDays: Kind<NonNullable<GanttTask['given']>> = value => {
  if (!Array.isArray(value) || value.length !== 3) return undefined;
  const [start, finish, days] = value;
  return isDay(start) && isDay(finish) && Number.isInteger(days) && days > 0 ? [start, finish, days] : undefined;
};

const linkType = oneOf<LinkType>({ FS: 1, SS: 1, FF: 1, SF: 1 });

const link: Kind<GanttLink> = (value, lost) => {
  if (!Array.isArray(value) || value.length < 2) return undefined;
  const [from, to] = [number(value[0], lost), number(value[1], lost)];
  if (from === undefined || to === undefined) return undefined;
  // Type and lag have fallbacks, so they get throwaway lists and leave nothing in the caller's
  // `lost`.
  const [type, lag] = [linkType(value[2], []), number(value[3], [])];
  // A link of three entries is never whole, so it is rebuilt with its lag: [3, 7, 'SS'] becomes
  // [3, 7, 'SS', 0].
  const isWhole = value.length === 4 || (value.length === 5 && value[4] === 'work');
  const isSound = value.length === 2 || (isWhole && type === value[2] && lag === value[3]);
  return isSound ? (value as GanttLink) : [from, to, type ?? 'FS', lag ?? 0];
};

const alone = record<NonNullable<GanttTask['alone']>>(
  { start: day, finish: day, pct: number },
  { ms: flag, late: flag, snet: day, links: list(link), taken: list(whole(0, 1e9)) },
);

/**
 * The id has no fallback, since links name tasks by id and an invented one could join the wrong
 * tasks.
 */
const task = remembered(
  record<GanttTask>(
    {
      id: whole(0, 1e9),
      name: or(text, () => ''),
      start: or(day, todayIso),
      finish: or(day, todayIso),
      pct: or(number, () => 0),
    },
    {
      level: whole(0, 100),
      ms: flag,
      late: flag,
      given: givenDays,
      res: text,
      notes: text,
      snet: day,
      u: table(text),
      alone,
    },
  ),
);

const column = record<GanttColumn>(
  { key: name, title: or(text, () => ''), w: or(limited(0.05, 20), () => 1) },
  { hidden: flag, type: oneOf({ num: 1 }) },
);

const unit = oneOf<TimescaleUnit>({ days: 1, weeks: 1, months: 1, quarters: 1, years: 1 });
const none = () => '';
const look = record<BarLook>(
  {
    start: or(name, none),
    finish: or(name, none),
    left: or(name, none),
    right: or(name, none),
    inside: or(name, none),
  },
  {},
);
/**
 * Makes a new object on each call, so `bar` and `sum` never share one.
 */
const emptyLook = (): BarLook => ({ start: '', finish: '', left: '', right: '', inside: '' });

/**
 * Each option is checked by itself, so `hourTo` may end up at or before `hourFrom`; `hoursPerDay`
 * then counts one hour.
 */
const options = record<GanttOptions>(
  {
    major: or(unit, () => 'weeks' as const),
    minor: or(unit, () => 'days' as const),
    from: or(day, todayIso),
    to: or(day, todayIso),
    unitW: or(limited(0.02, 10), () => 0.25),
    rowH: or(limited(0.05, 5), () => 0.25),
    durFmt: or(oneOf<DurFormat>({ d: 1, dh: 1, w: 1, h: 1, ed: 1 }), () => 'd' as const),
    dateFmt: or(oneOf<DateFormat>({ mdy: 1, dmy: 1, ymd: 1, mmmd: 1 }), () => 'mdy' as const),
    workDays: or(list(whole(0, 6)), () => [1, 2, 3, 4, 5]),
    hourFrom: or(whole(0, 23), () => 8),
    hourTo: or(whole(1, 24), () => 17),
    weekStart: or(whole(0, 6), () => 0),
    bar: or(look, emptyLook),
    ms: or(
      record<GanttOptions['ms']>({ shape: or(name, none), left: or(name, none), right: or(name, none) }, {}),
      () => ({
        shape: 'diamond',
        left: '',
        right: '',
      }),
    ),
    sum: or(look, emptyLook),
    links: or(oneOf({ s: 1, c: 1, none: 1 }), () => 'c' as const),
    today: or(flag, () => false),
    shade: or(flag, () => true),
  },
  { holidays: list(day) },
);

const definition = remembered(
  record<GanttDef>(
    {
      v: value => (value === 2 ? 2 : undefined),
      next: or(whole(1, 1e9), () => 1),
      tasks: or(list(task), () => []),
      links: or(list(link), () => []),
      cols: or(list(column), defaultCols),
      // Missing options become an empty record, which lets each option take its own fallback.
      opts: value => options(value ?? {}, []),
    },
    {},
  ),
);

/**
 * Null marks a definition that was refused, which tells it from one not yet asked for. Answers go
 * by object identity, so an edit has to put a new object in place.
 */
const sound = new WeakMap<object, GanttDef | null>();

/** The chart that a shape holds, made sound when it came damaged from a file; a plain record, to be copied for an edit. */
export function ganttDef(shape: Shape | undefined): GanttDef | undefined {
  const held = shape?.sol?.ganttDef;
  if (!held || shape.kind !== 'group') return undefined;
  let known = sound.get(held);
  if (known === undefined) {
    known = definition(held, []) ?? null;
    sound.set(held, known);
  }
  return known ?? undefined;
}
