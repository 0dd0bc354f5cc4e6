/*
 * Adds three ready-made diagrams to the 'timeline' templates, each with a builder that fills in a
 * plan and hands it to one shared function. That function puts down the timeline first, since
 * milestones and intervals are added to the shape it gets back, and writes the title last. Days
 * are worked out when a builder runs, not when the module loads, so they follow the day a diagram
 * is made.
 */
import type { Point, Shape } from '../../core/types/index.ts';
import type { TimelineRecord } from '../../generators/business/timeline-scale.ts';
import { addDays, dayOf, dayParts, todayIso } from '../../lib/days.ts';
import type { StarterBuilder } from '../../library/templates/starter-builder.ts';
import { addStarters } from '../../library/templates/template.ts';
import { addInterval, addMilestone, addTimeline } from './new-shapes.ts';

interface Plan {
  title: string;
  start: string;
  end: string;
  scale: NonNullable<TimelineRecord['scale']>;
  y: number;
  milestones: readonly (readonly [day: string, name: string])[];
  intervals: readonly (readonly [start: string, end: string, name: string])[];
}

function lay(b: StarterBuilder, { title, start, end, scale, y, milestones, intervals }: Plan): Shape {
  const center: Point = { x: b.page.w / 2, y };
  const timeline = addTimeline(b.doc, b.page, { start, end, scale }, center);
  // The last argument runs 0, 1, 2 and then starts over, so neighbours in the list never get the
  // same one; reordering milestones changes what each gets.
  for (const [i, [day, name]] of milestones.entries()) addMilestone(b.doc, b.page, timeline, day, name, i % 3);
  for (const [from, to, name] of intervals) addInterval(b.doc, b.page, timeline, from, to, name);
  b.text(center.x, y - 1.75, title, 24, 6, true);
  return timeline;
}

const inDays = (days: number) => addDays(todayIso(), days);

addStarters('timeline', [
  {
    name: 'Starter diagram',
    build: b => {
      lay(b, {
        title: 'Project Timeline',
        start: inDays(0),
        end: inDays(180),
        scale: 'month',
        y: 4.25,
        milestones: [
          [inDays(20), 'Kickoff'],
          [inDays(95), 'Beta release'],
          [inDays(170), 'Launch'],
        ],
        intervals: [[inDays(30), inDays(80), 'Design']],
      });
    },
  },
  {
    name: 'Product launch',
    // Intervals meet on a shared day: Research ends on day 100, where Build starts, and Build ends
    // on day 250, where Marketing starts. One shared day is no overlap in tidy.ts.
    build: b => {
      lay(b, {
        title: 'Product Launch',
        start: inDays(0),
        end: inDays(365),
        scale: 'quarter',
        y: 4,
        milestones: [
          [inDays(95), 'Plan approved'],
          [inDays(240), 'Prototype'],
          [inDays(355), 'Launch'],
        ],
        intervals: [
          [inDays(10), inDays(100), 'Research'],
          [inDays(100), inDays(250), 'Build'],
          [inDays(250), inDays(350), 'Marketing'],
        ],
      });
      b.tip(3.2, 5.5, 'Drag a milestone along the timeline to change its date: the date shown follows.', 3.6);
      b.tip(7.8, 5.5, 'Right-click the timeline to change its dates, time scale or date format.', 3.6);
    },
  },
  {
    name: 'Year at a glance',
    build: b => {
      // Months count from 0, and day 0 is the last day of the month before: for q = 1 the interval
      // runs from 1 April (month 3) to 30 June (day 0 of month 6).
      const { year } = dayParts(todayIso());
      lay(b, {
        title: `${year} at a Glance`,
        start: dayOf(year, 0),
        end: dayOf(year, 12, 0),
        scale: 'month',
        y: 4,
        milestones: [
          [dayOf(year, 2, 15), 'Budget due'],
          [dayOf(year, 5, 30), 'Mid-year review'],
          [dayOf(year, 11, 10), 'Plan next year'],
        ],
        intervals: [0, 1, 2, 3].map(q => [dayOf(year, 3 * q), dayOf(year, 3 * q + 3, 0), `Q${q + 1}`] as const),
      });
      const tip = 'Timeline > Expand Timeline adds a detailed timeline for one stretch of time, joined to this one.';
      b.tip(b.page.w / 2, 5.5, tip, 4.6);
    },
  },
]);
