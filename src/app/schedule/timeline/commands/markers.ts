/*
 * Adds milestones, intervals, today and elapsed markers to the current timeline, expands a span of
 * it and copies markers to other timelines. The commands find their timeline first and stop when
 * there is none, so no dialog opens and no undo step is made in vain. Dated markers are created
 * first and then moved to a free place, measured against the parts that stood on the page before.
 * A copied marker stays tied to its source by a `sync` id that the whole group shares.
 */
import { copyShapes } from '../../../core/pages/copy.ts';
import { store } from '../../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { addDays, daysBetween, isDay, todayIso } from '../../../lib/days.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { def } from '../../../ui/commands.ts';
import { neededTimeline } from '../current.ts';
import { freePlaceOf, putMarker, takePlace } from '../free-place.ts';
import { partsAround } from '../marker-parts.ts';
import { placeMarker } from '../marker-place.ts';
import { addElapsedTime, addExpandedTimeline, addInterval, addMilestone, addTodayMarker } from '../new-shapes.ts';
import { captionsOn, isDated, isTimeline, recordOf, timelineParts } from '../record.ts';

/**
 * ISO days sort as text in the order of time, so comparing the strings is enough.
 */
const ordered = (a: string, b: string): [start: string, end: string] => (a <= b ? [a, b] : [b, a]);

const typeOf = (style: unknown): number => (Number.isInteger(style) ? (style as number) : 0);

/** Adds a marker to the current timeline, with the text and the form of its dates that a command was given. */
function addMarker(
  label: string,
  { fmt }: Record<string, unknown>,
  add: (doc: Doc, page: Page, timeline: Shape) => Shape,
): void {
  const timeline = neededTimeline();
  if (!timeline) return;
  // Measured on the page before the change, so the new marker can't be in its own way. Captions
  // count as obstacles too.
  const others = partsAround(store.docPage, timeline, [...timelineParts(store.docPage), ...captionsOn(store.docPage)]);
  store.exec(label, (doc, page) => {
    const marker = add(doc, page, timeline);
    // Must come before the search for a place, which works on the marker as it will be shown.
    if (typeof fmt === 'string' && fmt) marker.sol!.fmt = fmt;
    // A marker without dates of its own isn't moved, nor is one for which no place is found; it
    // stays where `add` put it.
    const place = isDated(marker) ? freePlaceOf(timeline, marker, others) : undefined;
    if (place) putMarker(page, timeline, marker, place);
    return [marker.id];
  });
}

const textOr = (text: unknown, otherwise: string): string => (typeof text === 'string' ? text : otherwise);

def('timelineAddMilestone', {
  label: 'Milestone',
  icon: 'flag',
  tip: 'Mark a day on the timeline.',
  search: 'timeline',
  run: (arg?: unknown) => {
    const timeline = neededTimeline();
    if (!timeline) return;
    // Without a record of values the dialog asks for them; it is told which timeline it is for.
    if (!isRecord(arg)) return store.openDialog('milestone', { kind: 'milestone', tl: timeline.id });
    const { date, text, style } = arg;
    if (!isDay(date)) return;
    addMarker('Add Milestone', arg, (doc, page, timeline) =>
      addMilestone(doc, page, timeline, date, textOr(text, 'Milestone'), typeOf(style)),
    );
  },
});

def('timelineAddInterval', {
  label: 'Interval',
  icon: 'moveH',
  tip: 'Mark a span of days on the timeline.',
  search: 'timeline',
  run: (arg?: unknown) => {
    const timeline = neededTimeline();
    if (!timeline) return;
    if (!isRecord(arg)) return store.openDialog('milestone', { kind: 'interval', tl: timeline.id });
    const { text, style } = arg;
    if (!isDay(arg.start) || !isDay(arg.end)) return;
    const [start, end] = ordered(arg.start, arg.end);
    addMarker('Add Interval', arg, (doc, page, timeline) =>
      addInterval(doc, page, timeline, start, end, textOr(text, 'Interval'), typeOf(style)),
    );
  },
});

/**
 * Both end days belong to the period.
 */
const reachesToday = (timeline: Shape): boolean => {
  const { start, end } = recordOf(timeline);
  return start <= todayIso() && todayIso() <= end;
};

/** The timeline for a today marker: of one that shows a part of another at large, the other, until that has its marker. */
function timelineForToday(): Shape | undefined {
  const { docPage } = store;
  const timeline = neededTimeline();
  // Undefined unless the current timeline is an expansion; the empty string stands in when there
  // is no id to look up.
  const whole = docPage.shapes[timeline?.sol?.expandOf ?? ''];
  if (!timeline || !isTimeline(whole) || !reachesToday(whole)) return timeline;
  const isMarked = timelineParts(docPage).some(id => {
    const { sol } = docPage.shapes[id]!;
    return sol?.kind === 'today' && sol.tl === whole.id;
  });
  // The expansion gets the marker only when the whole already has one and the expansion itself
  // shows today. Otherwise the whole is returned, even if it is marked already.
  return isMarked && reachesToday(timeline) ? timeline : whole;
}

def('timelineAddToday', {
  label: 'Today Marker',
  icon: 'calendarClock',
  tip: "Mark today's date on the timeline. It moves to the new date whenever the drawing opens.",
  run: () => {
    const timeline = timelineForToday();
    if (!timeline) return;
    if (reachesToday(timeline)) store.exec('Today Marker', (doc, page) => [addTodayMarker(doc, page, timeline).id]);
    else store.showToast("The timeline doesn't show today.");
  },
});

def('timelineAddElapsed', {
  label: 'Elapsed Time',
  icon: 'calendarRange',
  tip: 'Shade the part of the timeline from its start to today.',
  run: () => addMarker('Elapsed Time', {}, addElapsedTime),
});

/** The days to show at large: the given ones, those of the selected interval, or the middle third. */
function spanToExpand(timeline: Shape, arg: unknown): { start: string; end: string; interval?: string } | undefined {
  // Given days come first, in either order, and leave out the interval, so the expansion isn't
  // tied to one.
  if (isRecord(arg) && isDay(arg.start) && isDay(arg.end)) {
    const [start, end] = ordered(arg.start, arg.end);
    return { start, end };
  }
  const { id, sol } = store.primary ?? {};
  // The interval must belong to this very timeline; one from another timeline would bring days
  // that may lie outside it.
  if (sol?.kind === 'interval' && sol.tl === timeline.id && isDay(sol.start) && isDay(sol.end)) {
    return { start: sol.start, end: sol.end, interval: id };
  }
  // An argument that was given but can't be used must not fall back to the middle third.
  if (arg !== undefined) return undefined;
  const { start, end } = recordOf(timeline);
  // With 364 days between start and end, a third is 121.33, so the span runs from day 121 to day
  // 243 after the start.
  const third = daysBetween(start, end) / 3;
  return { start: addDays(start, Math.round(third)), end: addDays(start, Math.round(2 * third)) };
}

def('timelineExpand', {
  label: 'Expand Timeline',
  icon: 'expand',
  tip: 'Show a span of the timeline in detail on a timeline below it. Select an interval to expand its dates.',
  run: (arg?: unknown) => {
    const timeline = neededTimeline();
    const span = timeline && spanToExpand(timeline, arg);
    if (!span) return;
    store.exec('Expand Timeline', (doc, page) => [
      addExpandedTimeline(doc, page, timeline, span.start, span.end, span.interval).id,
    ]);
  },
});

def('timelineSync', {
  label: 'Synchronize',
  icon: 'sync',
  tip: 'Put a copy of the selected milestone or interval on an expanded timeline; the two keep the same date.',
  search: 'timeline',
  enabled: () => isDated(store.primary),
  run: () => {
    const { docPage, primary: marker } = store;
    if (!isDated(marker)) return;
    // A marker that isn't a copy has no `sync`, so its own id names the group. A copy passes on
    // the id it has, which keeps copies of copies in the same group.
    const { tl, date, start, kind, sync: group = marker.id } = marker.sol!;
    // For an interval only the start must be in view; its end may lie beyond the other timeline.
    const day = kind === 'interval' ? start : date;
    const parts = timelineParts(docPage).map(id => docPage.shapes[id]!);
    const showing = parts.filter(shape => {
      if (!isTimeline(shape) || shape.id === tl || !isDay(day)) return false;
      const period = recordOf(shape);
      return period.start <= day && day <= period.end;
    });
    // The source is recognised by its id and the copies by their `sync`, so both checks are
    // needed.
    const holds = (timeline: Shape) =>
      parts.some(({ id, sol }) => sol?.tl === timeline.id && (id === group || sol.sync === group));
    // One copy per run, on the first timeline that lacks it. Running the command again serves the
    // next one.
    const target = showing.find(timeline => !holds(timeline));
    if (!target) {
      store.showToast(
        showing.length > 0
          ? 'This marker is already on every timeline that shows its date.'
          : 'No other timeline shows this date. Expand the timeline first.',
      );
      return;
    }
    store.exec('Synchronize', (doc, page) => {
      const ids = copyShapes(doc, docPage, page, [marker.id]);
      const copy = page.shapes[ids[0]!]!;
      // A new record replaces the copied one: it names the new timeline and joins the group, so
      // the next run finds it.
      copy.sol = { ...copy.sol, tl: target.id, sync: group };
      // Only intervals look for a free place here; a milestone goes straight to `placeMarker`.
      const place =
        kind === 'interval'
          ? freePlaceOf(target, copy, partsAround(docPage, target, timelineParts(docPage)))
          : undefined;
      if (place) takePlace(copy, place);
      // Runs last, because it needs the new `tl`, and the taken place for an interval.
      placeMarker(page, target, copy, undefined, place?.headDown);
      return ids;
    });
  },
});
