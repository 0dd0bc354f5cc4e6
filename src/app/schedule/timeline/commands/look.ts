/*
 * Changes how the selected timelines, milestones and intervals look: their type, the form of their
 * dates and whether markers show a date. Each command checks its argument and then edits the
 * selected shapes that fit in one go. A timeline keeps its type in its record, whereas a marker
 * keeps it as the style of its generated geometry, so the two are read and written by different
 * routes.
 */
import { genGeom } from '../../../core/catalogue/master.ts';
import { store } from '../../../core/store/store.ts';
import { geomOf } from '../../../core/style/master.ts';
import type { Doc, Shape } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { editSelected, someSelected } from '../../../solutions/edit-selected.ts';
import { def } from '../../../ui/commands.ts';
import { hasType } from '../current.ts';
import {
  INTERVAL_TYPES,
  isTimeline,
  isTimelineMarker,
  MILESTONE_TYPES,
  setTimeline,
  TIMELINE_TYPES,
} from '../record.ts';

/** The type that an item of a timeline shows. */
export function typeOfItem(shape: Shape): number {
  // A missing style, or geometry that isn't generated, gives type 0.
  const geom = geomOf(store.doc, shape);
  return Number((isTimeline(shape) ? shape.sol.timeline.style : geom.t === 'gen' && geom.p?.style) || 0);
}

/** Gives a marker of a draft document a type. */
export function setMarkerType(doc: Doc, shape: Shape, type: number): void {
  const geom = geomOf(doc, shape);
  if (geom.t !== 'gen') return;
  // The lists differ in length, so a type beyond the end becomes the last one of that kind.
  const most = (shape.sol!.kind === 'interval' ? INTERVAL_TYPES : MILESTONE_TYPES).length - 1;
  shape.geom = genGeom(geom.g, { ...geom.p, style: Math.min(type, most) });
}

/**
 * The list of milestones sets the limit for the command; the shorter lists are dealt with per
 * shape.
 */
const MOST = MILESTONE_TYPES.length - 1;

def('timelineType', {
  label: 'Type',
  icon: 'timeline',
  search: 'timeline milestone interval',
  needs: 'choice',
  enabled: () => someSelected(hasType),
  run: (type?: unknown) => {
    if (typeof type !== 'number' || !Number.isInteger(type) || type < 0 || type > MOST) return;
    editSelected('Change Type', hasType, (shape, _page, doc) => {
      const { timeline } = shape.sol!;
      // Unlike a marker, a timeline ignores a type that it doesn't have and keeps its own.
      if (!timeline) setMarkerType(doc, shape, type);
      else if (type < TIMELINE_TYPES.length) timeline.style = type;
    });
  },
});

def('timelineDateFormat', {
  label: 'Date Format',
  icon: 'calendar',
  needs: 'argument',
  enabled: () => someSelected(hasType),
  run: (format?: unknown) => {
    if (typeof format !== 'string' || !/^[a-z]{1,6}$/.test(format)) return;
    editSelected('Date Format', hasType, ({ id, sol }, page) => {
      // `setTimeline` gets the plain record of the shape, not the draft, and a whole new timeline
      // record.
      if (sol!.timeline) setTimeline(page, plain(page).shapes[id]!, { ...sol!.timeline, endFmt: format });
      else sol!.fmt = format;
    });
  },
});

/**
 * A date is shown unless it was hidden explicitly, so a missing value counts as shown.
 */
const showsDate = ({ sol }: Shape): boolean => sol?.showDate !== false;

def('timelineShowDate', {
  label: 'Show Date',
  icon: 'calendar',
  search: 'timeline milestone interval',
  enabled: () => someSelected(isTimelineMarker),
  checked: () => store.selShapes.some(shape => isTimelineMarker(shape) && showsDate(shape)),
  run: () => {
    const first = store.selShapes.find(isTimelineMarker);
    if (!first) return;
    // The first marker decides for all, so a mixed selection ends up alike.
    const showDate = !showsDate(first);
    editSelected('Show Date', isTimelineMarker, ({ sol }) => {
      sol!.showDate = showDate;
    });
  },
});
