/*
 * Returns the masters of a timeline: bars in several styles, milestones, intervals, a marker for
 * today and one for elapsed time. Dates are worked out from the current day while the list is
 * being built, so a list that is kept goes on showing the day it was made. The `sol` data tells
 * the kinds apart and carries their dates, while drawing is left to generated geometries.
 */
import { genGeom, type MasterOptions, makeMaster } from '../../../core/catalogue/master.ts';
import type { ColorRef, Master } from '../../../core/types/index.ts';
import { usualDates } from '../../../generators/business/timeline-scale.ts';
import { addDays, todayIso } from '../../../lib/days.ts';

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** Becomes an expansion of the timeline on its page when it is dropped. */
    expandMaster?: boolean;
  }
}

/**
 * The const assertion keeps the type as the literal 'solid'; as a plain string it would not fit
 * the fill's type.
 */
const solid = (color: ColorRef) => ({ type: 'solid', color }) as const;

/**
 * Spans 180 days from today. `usualDates` is spread last, so any field it shares with the ones
 * before it would win. The style number goes into the data, not into the geometry as it does for
 * milestones and intervals.
 */
const timeline = (key: string, name: string, style: number): Master =>
  makeMaster(`tl.${key}`, `${name} Timeline`, genGeom('timeline'), 8, 0.6, {
    kw: 'timeline schedule dates',
    quick: { c: 0, s: 3 },
    sol: { timeline: { start: todayIso(), end: addDays(todayIso(), 180), style, ...usualDates() } },
  });

/**
 * The key is added straight to tl.milestone, so Circle gives tl.milestoneCircle, and the style
 * number selects the drawing.
 */
const milestone = (key: string, name: string, style: number, color: ColorRef): Master =>
  makeMaster(`tl.milestone${key}`, `${name} Milestone`, genGeom('tlMilestone', { style }), 1.2, 1, {
    kw: 'timeline milestone date',
    text: 'Milestone',
    style: { fill: solid(color), char: { size: 9, color: '@dk1' } },
    sol: { kind: 'milestone', date: todayIso() },
  });

/**
 * Starts today and ends 30 days later. Here the key is all that follows tl. in the id, so it must
 * not equal a key used for a timeline bar.
 */
const interval = (key: string, name: string, style: number, options?: MasterOptions): Master =>
  makeMaster(`tl.${key}`, `${name} Interval`, genGeom('tlInterval', { style }), 1.5, 0.6, {
    kw: 'timeline interval span dates',
    text: 'Interval',
    style: { char: { size: 8, color: '@dk1' } },
    sol: { kind: 'interval', start: todayIso(), end: addDays(todayIso(), 30) },
    ...options,
  });

/**
 * Shared by the block, cylindrical and rectangular intervals; the bracket and line forms go
 * without it.
 */
const FILLED = { quick: { c: 4, s: 3 } };

/**
 * The expanded timeline covers 60 days and names no style. Its `expandMaster` flag sets it apart
 * from the ordinary bars, whose geometry and size are the same. In Elapsed Time the transparency
 * is added to a copy of the solid fill, so the helper stays free of it.
 */
export const timelines = (): Master[] => [
  timeline('block', 'Block', 0),
  timeline('arrow', 'Arrow', 1),
  timeline('cylinder', 'Cylindrical', 2),
  timeline('line', 'Line', 3),
  timeline('ruler', 'Ruler', 4),
  timeline('divided', 'Divided', 5),
  makeMaster('tl.expanded', 'Expanded Timeline', genGeom('timeline'), 8, 0.6, {
    kw: 'timeline expanded detail zoom span child',
    quick: { c: 4, s: 3 },
    sol: { timeline: { start: todayIso(), end: addDays(todayIso(), 60), ...usualDates() }, expandMaster: true },
  }),
  milestone('', 'Diamond', 0, '@accent2'),
  milestone('Circle', 'Circle', 1, '@accent4'),
  milestone('Pin', 'Pin', 2, '@accent6'),
  milestone('Line', 'Line', 3, '@accent1'),
  milestone('Triangle', 'Triangle', 4, '@accent5'),
  milestone('Square', 'Square', 5, '@accent3'),
  milestone('Flag', 'Flag', 6, '@accent2'),
  milestone('Block', 'Block Diamond', 7, '@accent1'),
  interval('interval', 'Block', 0, FILLED),
  interval('bracket', 'Bracket', 1),
  interval('halfBracket', 'Half Bracket', 2),
  interval('cylInterval', 'Cylindrical', 3, FILLED),
  interval('lineInterval', 'Line', 4),
  interval('rectInterval', 'Rectangle', 5, FILLED),
  interval('barInterval', 'Bar', 6, { quick: { c: 2, s: 3 } }),
  makeMaster('tl.today', 'Today Marker', genGeom('tlToday'), 0.2, 1.2, {
    kw: 'timeline today marker',
    text: 'Today',
    style: { char: { size: 8, color: '#d63b2f', bold: true } },
    sol: { kind: 'today' },
  }),
  makeMaster('tl.elapsed', 'Elapsed Time', genGeom('tlElapsed'), 2, 0.12, {
    kw: 'timeline elapsed time progress',
    quick: { c: 2, s: 3 },
    style: { fill: { ...solid('@accent2'), transparency: 0.25 }, char: { size: 7 } },
    sol: { kind: 'elapsed' },
  }),
];
