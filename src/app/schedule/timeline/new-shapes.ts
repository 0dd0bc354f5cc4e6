/*
 * Builds timelines and the markers that stand on them, and adds each to a page that is being
 * changed. A marker first gets provisional measures and the id of its timeline in `sol.tl`;
 * placeMarker then reads its dates and puts it where they lie along the bar. So a timeline has to
 * be there before its markers. One that shows a period at large is placed by the bounds of its
 * parent and of the markers there.
 */
import { genGeom } from '../../core/catalogue/master.ts';
import { centerOf } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { DATE_SIZE } from '../../generators/business/timeline.ts';
import { type TimelineRecord, usualDates } from '../../generators/business/timeline-scale.ts';
import { addShape, useSolution } from '../new-shape.ts';
import { updateExpansion } from './expansion.ts';
import { placeMarker } from './marker-place.ts';
import { datesLikeThoseOf, recordOf } from './record.ts';

const BAR_H = 0.6;

/**
 * Fields of `record` win over the usual dates. On a page 8.5 wide the default width is min(9, 7) =
 * 7, which leaves 0.75 on either side.
 */
export function addTimeline(
  doc: Doc,
  page: Page,
  record: TimelineRecord,
  center: Point = { x: page.w / 2, y: page.h / 2 },
  width: number = Math.min(9, page.w - 1.5),
): Shape {
  useSolution(doc, 'timeline');
  return addShape(doc, page, {
    name: 'Timeline',
    ...center,
    w: width,
    h: BAR_H,
    geom: genGeom('timeline'),
    quick: { c: 0, s: 3 },
    style: { char: { size: DATE_SIZE } },
    sol: { timeline: { ...usualDates(), ...record } },
  });
}

export function addMilestone(doc: Doc, page: Page, timeline: Shape, date: string, text: string, type = 0): Shape {
  const shape = addShape(doc, page, {
    name: 'Milestone',
    w: 1.2,
    h: 1,
    geom: genGeom('tlMilestone', { style: type }),
    style: { fill: { type: 'solid', color: '@accent2' }, char: { size: 9, color: '@dk1' } },
    text: textOf(text),
    sol: { tl: timeline.id, kind: 'milestone', date, ...datesLikeThoseOf(timeline) },
  });
  // The shape was added without a position and gets it here from its date. The `false` makes it
  // stand upright instead of asking how it is turned on the page.
  placeMarker(page, timeline, shape, undefined, false);
  return shape;
}

/** The place in the order of a draft page below all milestones of a timeline. */
function belowMilestones(page: Page, timeline: Shape): number | undefined {
  const { root, shapes } = plain(page);
  // The order runs from back to front, so the index of the first milestone is the place below all
  // of them: with a timeline, an interval and a milestone in `root` it is 2.
  const at = root.findIndex(id => shapes[id]?.sol?.kind === 'milestone' && shapes[id].sol.tl === timeline.id);
  return at < 0 ? undefined : at;
}

/** It covers the bar, but no milestone; who adds many gives their places in the order. */
export function addInterval(
  doc: Doc,
  page: Page,
  timeline: Shape,
  start: string,
  end: string,
  text: string,
  type = 0,
  order = belowMilestones(page, timeline),
): Shape {
  const fields = {
    name: 'Interval',
    w: 1,
    h: 0.6,
    geom: genGeom('tlInterval', { style: type }),
    quick: { c: 4, s: 3 },
    style: { char: { size: 8, color: '@dk1' } },
    text: textOf(text),
    sol: { tl: timeline.id, kind: 'interval', start, end, ...datesLikeThoseOf(timeline) },
  };
  const shape = addShape(doc, page, fields, order);
  placeMarker(page, timeline, shape, undefined, false);
  return shape;
}

/**
 * It stores no date: its place follows from the current day, and a day outside the period puts it
 * at the nearer end of the bar.
 */
export function addTodayMarker(doc: Doc, page: Page, timeline: Shape): Shape {
  const shape = addShape(doc, page, {
    name: 'Today Marker',
    w: 0.2,
    h: 1.2,
    geom: genGeom('tlToday'),
    style: { char: { size: 8, color: '#d63b2f', bold: true } },
    text: textOf('Today'),
    beh: { noAutoConnect: true },
    sol: { tl: timeline.id, kind: 'today' },
  });
  placeMarker(page, timeline, shape, undefined, false);
  return shape;
}

/** Covers the part of the bar that is over; it lies directly in front of it. */
export function addElapsedTime(doc: Doc, page: Page, timeline: Shape): Shape {
  // Width and height are provisional: markerBox takes the one from the days gone by and the other
  // from the bar.
  const fields = {
    name: 'Elapsed Time',
    w: 1,
    h: 0.1,
    geom: genGeom('tlElapsed'),
    quick: { c: 2, s: 3 },
    style: { fill: { type: 'solid', color: '@accent2', transparency: 0.25 } },
    prot: { y: true, height: true },
    beh: { noAutoConnect: true },
    sol: { tl: timeline.id, kind: 'elapsed' },
  } as const;
  // A timeline at index 3 gives 4. If it isn't in `root`, -1 + 1 is 0, which turns into undefined
  // instead of meaning the very back.
  const shape = addShape(doc, page, fields, page.root.indexOf(timeline.id) + 1 || undefined);
  placeMarker(page, timeline, shape, undefined, false);
  return shape;
}

/** Shows a period of a timeline at large below it; `interval` names the marker that gives its dates. */
export function addExpandedTimeline(
  doc: Doc,
  page: Page,
  parent: Shape,
  start: string,
  end: string,
  interval?: string,
): Shape {
  // The parent's other settings carry over, but not its tick format, and the scale becomes
  // automatic below.
  const { tickFmt: _, ...record } = recordOf(parent);
  const shapes = Object.values(plain(page).shapes);
  const others = shapes.filter(({ sol }) => sol?.expandOf === parent.id).length;
  const markers = shapes.filter(({ sol }) => sol?.tl === parent.id).map(marker => shapeBounds(page, marker));
  // Without markers this is -Infinity, so that the distance from the parent's centre decides.
  const lowest = Math.max(...markers.map(({ y, h }) => y + h));
  const bounds = shapeBounds(page, parent);
  const { x, y } = centerOf(bounds);
  // With the parent's centre at 3 and its lowest marker ending at 4.2, the first goes to max(4.7,
  // 5) = 5, and a second one, with `others` at 1, to 6.7.
  const shape = addShape(doc, page, {
    name: 'Expanded Timeline',
    x,
    y: Math.max(y + 1.7, lowest + 0.8) + 1.7 * others,
    w: Math.max(2, 0.85 * parent.w),
    h: BAR_H,
    geom: genGeom('timeline'),
    quick: { c: 4, s: 3 },
    style: { char: { size: DATE_SIZE } },
    sol: {
      timeline: { ...record, start, end, scale: 'auto' },
      expandOf: parent.id,
      ...(interval !== undefined && { expandSrc: interval }),
    },
  });
  updateExpansion(page, shape);
  return shape;
}
