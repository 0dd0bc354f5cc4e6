/*
 * Registers the commands that insert a timeline and change one. Called without a usable record
 * they open the timeline dialog, whose OK button runs the same command again with a complete
 * record, and only that second call edits the page through store.exec.
 */
import { withFields } from '../../../core/fields.ts';
import { store } from '../../../core/store/store.ts';
import type { TimelineRecord } from '../../../generators/business/timeline-scale.ts';
import { isDay } from '../../../lib/days.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { def } from '../../../ui/commands.ts';
import { clearOfOthers, viewCenter } from '../../../ui/view-area.ts';
import { type Checks, knownFields } from '../../known-fields.ts';
import { currentTimeline } from '../current.ts';
import { addTimeline } from '../new-shapes.ts';
import { recordOf, setTimeline } from '../record.ts';

/**
 * One check for each field a caller may set, since the argument of a command arrives as unknown.
 * The lists compare strictly, so a weekStart of '1' as a string fails where the number 1 passes.
 */
const FIELDS: Checks<TimelineRecord> = {
  start: isDay,
  end: isDay,
  scale: value => ['auto', 'day', 'week', 'month', 'quarter', 'year'].includes(value as string),
  weekStart: value => [0, 1, 6].includes(value as number),
  style: value => [0, 1, 2, 3, 4, 5].includes(value as number),
  showEnds: value => typeof value === 'boolean',
  endFmt: value => typeof value === 'string',
  showTicks: value => typeof value === 'boolean',
  showTickDates: value => typeof value === 'boolean',
  tickFmt: value => typeof value === 'string',
  autoUpdate: value => typeof value === 'boolean',
  showToday: value => typeof value === 'boolean',
};

def('insertTimeline', {
  label: 'Timeline',
  icon: 'timeline',
  tip: 'Insert a timeline for milestones and intervals.',
  run: (arg?: unknown) => {
    if (arg === undefined) return store.openDialog('timeline');
    // A new timeline has no earlier record to take a missing day from, so both are required.
    if (!isRecord(arg) || !isDay(arg.start) || !isDay(arg.end)) return;
    const record = withFields({ start: arg.start, end: arg.end }, knownFields(FIELDS, arg));
    store.exec('Insert Timeline', (doc, page) =>
      clearOfOthers(page, [addTimeline(doc, page, record, viewCenter()).id]),
    );
  },
});

def('timelineConfigure', {
  label: 'Configure Timeline',
  icon: 'settings',
  tip: 'Dates, time scale, type and date formats of the selected timeline.',
  run: (arg?: unknown) => {
    const timeline = currentTimeline();
    // Without an id the dialog offers to insert a timeline instead.
    if (!timeline) return store.openDialog('timeline');
    if (!isRecord(arg)) return store.openDialog('timeline', { id: timeline.id });
    // A day left out is fine, because the record of the timeline supplies it; a day that is
    // present but invalid stops the whole command before anything is changed.
    const isWrong = (day: unknown) => day !== undefined && !isDay(day);
    if (isWrong(arg.start) || isWrong(arg.end)) return;
    const record = withFields(recordOf(timeline), knownFields(FIELDS, arg));
    store.exec('Configure Timeline', (_, page) => setTimeline(page, timeline, record));
  },
});
