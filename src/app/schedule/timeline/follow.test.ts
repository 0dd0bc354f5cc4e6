/*
 * Checks how timelines and their markers answer to edits: moving, stretching, turning, copying,
 * deleting and changing dates. Typically a test takes the drawing of `sample`, passes a recipe to
 * `edit`, and looks up shapes by id on the page that comes back. The bare import of `follow.ts`
 * matters, as it registers the hook that places markers after an edit and the rule that lets a
 * timeline take its markers along. Expected dates follow from the scale of `PERIOD`, where 0.1
 * inch is a day.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { textOf } from '../../core/model/rich-text.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { groupShapes } from '../../core/pages/group.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { resizeShape } from '../../core/pages/size.ts';
import { flipShapes, rotateShapes } from '../../core/pages/turn.ts';
import { type Recipe, store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { boxWithin, isUpsideDown } from '../place-in.ts';
import './follow.ts';
import { covered } from './disorder.ts';
import './load.ts';
import { markerBox } from './marker-place.ts';
import {
  addElapsedTime,
  addExpandedTimeline,
  addInterval,
  addMilestone,
  addTimeline,
  addTodayMarker,
} from './new-shapes.ts';

// Half an hour before midnight, local time, so a day taken from UTC could differ from the local
// one. The faked `setTimeout` also holds back the message that hiding markers queues.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 0, 21, 23, 30) }));
afterEach(() => void vi.useRealTimers());

/** A hundred days on ten inches: a day is a tenth of an inch. */
const PERIOD = { start: '2027-01-01', end: '2027-04-11' };

/**
 * Ids instead of shapes, because `edit` gives a page of its own on which the shapes have to be
 * looked up again.
 */
interface Sample {
  doc: Doc;
  tl: string;
  ms: string;
  iv: string;
}

/**
 * The bar is ten inches wide around x 7, so it runs from 2 to 12. The milestone on day 40 stands
 * at x 6, and the interval begins on day 60 at x 8. `record` adds to the timeline's settings or
 * overrides them.
 */
function sample(record = {}): Sample {
  const doc = drawing({}, { w: 14, h: 10 });
  const page = doc.pages[0]!;
  const timeline = addTimeline(doc, page, { ...PERIOD, ...record }, { x: 7, y: 5 }, 10);
  const milestone = addMilestone(doc, page, timeline, '2027-02-10', 'Ready');
  const interval = addInterval(doc, page, timeline, '2027-03-02', '2027-03-02', 'Fair');
  return { doc, tl: timeline.id, ms: milestone.id, iv: interval.id };
}

/** The dates of a marker without the year, and whether it stands where they are. */
function seen(page: Page, id: string): string {
  const marker = page.shapes[id]!;
  const { tl, date, start, end } = marker.sol!;
  const timeline = page.shapes[tl ?? ''];
  // Without a timeline there is no place to compare, and only the dates are returned. Otherwise
  // this fails the test by itself if the marker's box isn't where its dates belong, so calling it
  // is a check even when the result is dropped.
  if (timeline) {
    const [is, wanted] = [
      boxWithin(page, timeline, marker),
      markerBox(timeline, marker, isUpsideDown(page, timeline, marker)),
    ];
    for (const key of ['x', 'y', 'w', 'h'] as const) expect(is[key], key).toBeCloseTo(wanted[key], 5);
  }
  // Dates that a marker doesn't have are left out: a milestone gives "02-10", an interval "03-02
  // 03-13".
  return [date, start, end].flatMap(day => day?.slice(5) ?? []).join(' ');
}

const move =
  (id: string, dx: number, dy = 0): Recipe =>
  (_, page) =>
    moveShapes(page, [id], dx, dy);

/** Pulls an end of a shape by so many inches to the right. */
const pull =
  (id: string, side: 'left' | 'right', by: number): Recipe =>
  (_, page) => {
    // The centre shifts by half the pull, which keeps the opposite end in place. On the left side
    // a negative `by` makes the shape wider: -1 adds an inch and moves the centre by -0.5.
    const { x, y, w, h } = page.shapes[id]!;
    resizeShape(page, page.shapes[id]!, side === 'left' ? w - by : w + by, h, { x: x + by / 2, y });
  };

test('a moved marker takes its dates from its place and keeps its length; a stretch changes the pulled end', () => {
  const { doc, ms, iv } = sample();
  // `edit` leaves `doc` as it was, so each call starts from the same sample and the moves don't
  // add up.
  const dates = (id: string, recipe: Recipe) => seen(edit(doc, recipe), id);
  // 0.52 inch is 5.2 days and gives whole days, 02-15. A move straight down changes no date, one
  // far to the right stops at the last day, and a stretched milestone keeps its date although its
  // centre shifts by 0.35.
  expect(dates(ms, move(ms, 0.52, 1))).toBe('02-15');
  expect(dates(ms, move(ms, 0, 1))).toBe('02-10');
  expect(dates(ms, move(ms, 9))).toBe('04-11');
  expect(dates(ms, pull(ms, 'left', -0.7))).toBe('02-10');

  // Moving shifts both dates, while pulling changes one: an inch to the left takes the start from
  // 03-02 back ten days to 02-20 and leaves the end. Making the shortest interval narrower can't
  // bring its end before its start.
  expect(dates(iv, move(iv, 0.3))).toBe('03-05 03-05');
  expect(dates(iv, move(iv, 9))).toBe('04-11 04-11');
  expect(dates(iv, pull(iv, 'right', 1))).toBe('03-02 03-13');
  expect(dates(iv, pull(iv, 'left', -1))).toBe('02-20 03-02');
  expect(dates(iv, pull(iv, 'right', -0.05))).toBe('03-02 03-02');
});

test('markers of another age are hidden beside their timeline, and seen again when they are brought in', () => {
  const { doc, tl, ms, iv } = sample();
  const page = edit(doc, (_, page) => {
    page.shapes[tl]!.sol!.timeline = { ...PERIOD, start: '1789-01-01', end: '1789-04-11' };
  });
  // The markers' days come long after this period, so they stand 0.4 inch beyond the right end of
  // the bar at 12.
  expect([page.shapes[ms]!.x, page.shapes[iv]!.x].map(x => Math.round(x * 10) / 10)).toEqual([12.4, 12.5]);
  const placed = { ...doc, pages: [page] };
  const back = edit(placed, (_, page) => {
    page.shapes[tl]!.sol!.timeline = PERIOD;
  });
  expect([page, back].map(({ shapes }) => [ms, iv].map(id => shapes[id]!.hidden === true))).toEqual([
    [true, true],
    [false, false],
  ]);
  // From 12.4 the milestone comes to x 3, one inch from the left end, which is day 10 or 01-11.
  // The date follows the place here, although the old one was outside the period.
  expect(seen(edit(placed, move(ms, -9.4)), ms)).toBe('01-11');
  expect(seen(edit(placed, move(iv, -9.4)), iv)).toBe('01-11 01-11');
});

test('a long interval stops at the ends of its timeline as it is', () => {
  const { doc, iv } = sample();
  // These dates are written past `edit`, so the shape still has its old width. Renaming it below
  // marks it as changed, which makes the hook place it again: 30 days are 3 inches.
  Object.assign(doc.pages[0]!.shapes[iv]!.sol!, { start: '2027-02-20', end: '2027-03-22' });
  const page = edit(doc, (_, page) => {
    page.shapes[iv]!.name = 'Long';
  });
  expect(page.shapes[iv]!.w).toBeCloseTo(3);
  const placed = { ...doc, pages: [page] };
  // Four inches would take the interval from days 50 to 80 to days 90 to 120. It stops at day 100
  // and keeps its 30 days, so it begins on day 70, 03-12.
  expect(seen(edit(placed, move(iv, 4)), iv)).toBe('03-12 04-11');
  expect(seen(edit(placed, move(iv, -9)), iv)).toBe('01-01 01-31');
});

// Each case is a function of the sample, because the ids that its recipe needs exist only once the
// sample is made.
test.each<[string, (sample: Sample) => Recipe]>([
  ['stretched', ({ tl }) => pull(tl, 'right', -4)],
  ['moved', ({ tl }) => move(tl, 1, 1)],
  [
    'turned',
    ({ tl }) =>
      (_, page) =>
        rotateShapes(page, [tl], 30),
  ],
  [
    'turned alone',
    ({ tl }) =>
      (_, page) =>
        void Object.assign(page.shapes[tl]!, { angle: 180 }),
  ],
  [
    'mirrored',
    ({ tl }) =>
      (_, page) =>
        flipShapes(page, [tl], true),
  ],
  [
    'given other dates',
    ({ tl }) =>
      (_, page) =>
        void Object.assign(page.shapes[tl]!.sol!.timeline!, { end: '2027-06-01' }),
  ],
  [
    'grouped with some',
    ({ tl, ms }) =>
      (doc, page) =>
        void groupShapes(doc, page, [tl, ms]),
  ],
])('markers keep their dates on a timeline that is %s', (_, how) => {
  const all = sample();
  const page = edit(all.doc, how(all));
  expect([all.ms, all.iv].map(id => seen(page, id))).toEqual(['02-10', '03-02 03-02']);
  const next = edit({ ...all.doc, pages: [page] }, (_, page) => {
    const marker = page.shapes[all.ms]!;
    const { angle = 0, flipX } = page.shapes[all.tl]!;
    // A twentieth of the bar's width along its own direction, which is five days of the original
    // period. On a mirrored timeline later days lie the other way, hence the sign, and the sine is
    // negated because y grows downwards while angles turn counterclockwise.
    const way = ((flipX ? -0.5 : 0.5) * page.shapes[all.tl]!.w) / 10;
    moveShapes(page, [marker.id], way * Math.cos((angle * Math.PI) / 180), -way * Math.sin((angle * Math.PI) / 180));
  });
  expect(seen(next, all.ms) > '02-12').toBe(true);
});

test('a milestone that is turned upside down hangs below the bar', () => {
  const { doc, ms, tl } = sample();
  const page = edit(doc, (_, page) => flipShapes(page, [ms], false));
  const { y, h, flipY } = page.shapes[ms]!;
  expect(flipY).toBe(true);
  // The top of the hanging milestone is 0.11 above the middle of the timeline, so it begins there
  // and reaches down across the bar.
  expect(y - h / 2).toBeCloseTo(5 - 0.11);
  const later = edit({ ...doc, pages: [page] }, pull(tl, 'right', 1));
  // Placing it anew after the stretch must keep the side and height that the flip gave it.
  expect(later.shapes[ms]!.y).toBe(y);
});

test('the line of a milestone that hangs below leaves out the date that it meets there', () => {
  const { doc, ms } = sample();
  const gapAfter = (recipe: Recipe) => {
    const page = edit(doc, (draft, page) => {
      flipShapes(page, [ms], false);
      recipe(draft, page);
    });
    return page.shapes[ms]!.sol!.gap;
  };
  // From Wednesday to Monday: the marks stand at the beginning of the weeks.
  expect(gapAfter(move(ms, -0.2))).toEqual([expect.closeTo(0.33), expect.closeTo(0.4515)]);
  // Left on its Wednesday, the line meets no date below the bar, so no gap is stored.
  expect(gapAfter(() => undefined)).toBeUndefined();
});

test('copies belong to the copied timeline, and alone they take their date from their place', () => {
  const { doc, tl, ms } = sample();
  let ids: string[] = [];
  const copied = (shapes: string[], dx: number, dy: number) =>
    edit(doc, (doc, page) => {
      // Set while the recipe runs, so `ids` may be read only after `copied` has returned.
      ids = copyShapes(doc, page, page, shapes, dx, dy);
    });
  const page = copied([tl], 0, 3);
  // Only the timeline was asked for, yet its markers are copied too. The timeline's copy comes
  // first in the list, and the markers' `tl` must name that copy, not the original.
  const [copy, ...markers] = ids.map(id => page.shapes[id]!);
  expect(markers.map(({ sol }) => sol!.tl)).toEqual([copy!.id, copy!.id]);
  expect(markers.map(({ id }) => seen(page, id)).sort()).toEqual(['02-10', '03-02 03-02']);

  const alone = copied([ms], 1, 0.3);
  // One inch to the right is ten days, from 02-10 to 02-20, and the original keeps its date.
  expect([seen(alone, ids[0]!), seen(alone, ms)]).toEqual(['02-20', '02-10']);
  expect(alone.shapes[ids[0]!]!.sol!.tl).toBe(tl);

  // The name of one that is put close beside its original doesn't lie on that one's.
  const beside = copied([ms], 0.25, 0);
  expect(covered(beside, beside.shapes[tl]!, [ms, ids[0]!]).size).toBe(0);
});

test('markers of a group keep the same dates, also when the first is gone; a copy leaves it', () => {
  const { doc, tl, ms } = sample();
  const page = doc.pages[0]!;
  const others = [0, 1].map(i => {
    const child = addExpandedTimeline(doc, page, page.shapes[tl]!, '2027-02-01', '2027-03-01');
    const marker = addMilestone(doc, page, child, '2027-02-10', `Copy ${i}`);
    // `sync` names the marker whose dates are shared. A new date for one of the group is written
    // to all that have the same id there, and to the marker with that id.
    marker.sol!.sync = ms;
    return marker.id;
  });
  const dates = (on: Page, ids: string[]) => ids.map(id => seen(on, id));
  expect(dates(edit(doc, move(ms, 0.5)), [ms, ...others])).toEqual(['02-15', '02-15', '02-15']);

  // With the first one gone, one of the others takes over its role and the rest refer to it, so
  // that moving one still moves both.
  const left = edit(doc, (_, page) => deleteShapes(page, [ms]));
  const next = edit({ ...doc, pages: [left] }, move(others[0]!, 1));
  const [date] = dates(next, others);
  // The expanded timeline has another scale, so the test asks only that the date has changed and
  // is shared, not which day it is.
  expect(date).not.toBe('02-10');
  expect(dates(next, others)).toEqual([date, date]);

  let copy = '';
  const more = edit(doc, (doc, page) => {
    [copy = ''] = copyShapes(doc, page, page, [others[0]!], 0.6, 0);
  });
  expect(dates(more, [ms, others[0]!])).toEqual(['02-10', '02-10']);
  expect(seen(more, copy)).not.toBe('02-10');
});

test('an expanded interval gives its timeline its dates, and guide lines lead to them', () => {
  const { doc, tl, iv } = sample();
  const page = doc.pages[0]!;
  // The last argument ties the new timeline to the interval, so that later changes of the
  // interval's dates become its period.
  const child = addExpandedTimeline(doc, page, page.shapes[tl]!, '2027-03-02', '2027-03-02', iv).id;
  const after = edit(doc, pull(iv, 'right', 1));
  const { w, sol } = after.shapes[child]!;
  expect(sol!.timeline).toMatchObject({ start: '2027-03-02', end: '2027-03-13', scale: 'auto' });
  // The eleven days on the parent, whose left edge lies so far from the one of its child.
  const left = (10 - w) / 2;
  // On the parent, 03-02 is 6 inches from the left end and 03-13 is 7.1. Subtracting `left` turns
  // both into the child's coordinates, and y is negative because the parent lies above.
  expect(sol!.expand).toEqual({ x0: 6 - left, x1: 7.1 - left, y0: -1.26, y1: -1.26 });
  const gone = edit({ ...doc, pages: [after] }, (_, page) => deleteShapes(page, [tl]));
  expect(gone.shapes[child]!.sol!.expand).toBeUndefined();
});

test('without automatic dates a marker stays where it is put until its timeline changes', () => {
  const { doc, tl, ms } = sample({ autoUpdate: false });
  const page = edit(doc, move(ms, 1, 0.5));
  // The marker stays at x 7, where 02-20 would be, but keeps 02-10. Only the move of the timeline
  // in the next step puts it back to its date.
  expect([page.shapes[ms]!.x, page.shapes[ms]!.sol!.date]).toEqual([7, '2027-02-10']);
  expect(seen(edit({ ...doc, pages: [page] }, move(tl, 0, 1)), ms)).toBe('02-10');
});

test('a marker that has lost its timeline joins the one next to which it is put', () => {
  const { doc, tl, ms } = sample();
  const page = edit(doc, (_, page) => deleteShapes(page, [tl]));
  expect(page.shapes[ms]!.sol).toEqual({ kind: 'milestone', date: '2027-02-10' });
  // `addTimeline` writes straight into the page that it gets, so it gets a copy with its own
  // `shapes` object.
  const pages = [{ ...page, shapes: { ...page.shapes } }];
  const next = { ...doc, pages };
  addTimeline(next, pages[0]!, PERIOD, { x: 7, y: 8 }, 10);
  // Moved up by 3, the marker is too far from the new timeline at y 8 to join it. Moved down by 2
  // and right by 1 it joins, and its place at x 7 replaces its old date with 02-20.
  expect(edit(next, move(ms, 0, -3)).shapes[ms]!.sol!.tl).toBeUndefined();
  expect(seen(edit(next, move(ms, 1, 2)), ms)).toBe('02-20');
});

test('a milestone that is dropped close to another one hangs below the bar, so that both can be read', () => {
  const { doc, ms } = sample();
  const drop =
    (x: number): Recipe =>
    (_, page) => {
      // Without a date or a `tl` it counts as newly dropped, so it joins the nearest timeline and
      // is dated by its place.
      const loose = { ...page.shapes[ms]!, id: 'loose', x, sol: { kind: 'milestone' } };
      page.shapes.loose = loose;
      page.root.push('loose');
    };
  // Three days beside the other milestone is too close, so the new one goes below the bar; thirty
  // days away it stays above.
  const hangs = [0.3, 3].map(dx => {
    const page = edit(doc, drop(doc.pages[0]!.shapes[ms]!.x + dx));
    seen(page, 'loose');
    return page.shapes.loose!.flipY === true;
  });
  expect(hangs).toEqual([true, false]);
});

test('a copy from another timeline keeps its date, and stands there', () => {
  const { doc, tl, ms } = sample();
  const page = edit(doc, (_, page) => {
    const sol = { kind: 'milestone', date: '2027-03-20' };
    // It is put an inch left of 02-10, where its place would say 01-31. Its own date has to win,
    // and it moves to that instead.
    page.shapes.copy = { ...page.shapes[ms]!, id: 'copy', x: page.shapes[ms]!.x - 1, sol };
    page.root.push('copy');
  });
  expect([page.shapes.copy!.sol!.tl, seen(page, 'copy')]).toEqual([tl, '03-20']);
});

test('a dropped interval or elapsed time hides no milestone', () => {
  const { doc, ms, iv } = sample();
  const dropped = (kind: string) => {
    const page = edit(doc, (_, page) => {
      page.shapes.loose = { ...page.shapes[iv]!, id: 'loose', x: page.shapes[ms]!.x, sol: { kind } };
      page.root.push('loose');
    });
    // A lower index in `root` lies further back. A new interval goes behind the milestone but not
    // behind the other interval, and an elapsed time goes behind both.
    return [ms, iv].map(id => page.root.indexOf('loose') < page.root.indexOf(id));
  };
  expect([dropped('interval'), dropped('elapsed')]).toEqual([
    [true, false],
    [true, true],
  ]);
});

test('intervals that are dragged over each other stay on the bar, and their names part', () => {
  const doc = drawing({}, { w: 14, h: 10 });
  const [first] = doc.pages;
  const timeline = addTimeline(doc, first!, PERIOD, { x: 7, y: 5 }, 10);
  addInterval(doc, first!, timeline, '2027-01-05', '2027-01-25', 'Design');
  const { id } = addInterval(doc, first!, timeline, '2027-02-10', '2027-03-02', 'Build');
  // The second interval moves from days 40 to 60 to days 17 to 37, so it overlaps the first, which
  // ends on day 24.
  const near = edit(doc, move(id, -2.3));
  const longer = edit({ ...doc, pages: [near] }, (_, page) =>
    Object.assign(page.shapes[timeline.id]!.sol!.timeline!, { end: '2027-12-31' }),
  );
  for (const page of [near, longer]) {
    // Nothing may be covered, neither after the drag nor when the longer period squeezes both
    // intervals. An undefined `lift` means that they made room without leaving the bar.
    expect(covered(page, page.shapes[timeline.id]!, Object.keys(page.shapes)).size).toBe(0);
    expect(page.shapes[id]!.sol!.lift).toBeUndefined();
  }
});

test('the markers of today stand at the local day on which a drawing is opened', () => {
  const { doc, tl } = sample();
  const page = doc.pages[0]!;
  const [today, elapsed] = [addTodayMarker, addElapsedTime].map(add => add(doc, page, page.shapes[tl]!).id);
  const places = (shapes: Record<string, Shape>) => [shapes[today!]!.x, shapes[elapsed!]!.w].map(x => +x.toFixed(4));
  // 01-21 is day 20, so the marker stands at x 4 and the elapsed time is 2 inches wide. On 02-10,
  // day 40, these become 6 and 4.
  expect(places(page.shapes)).toEqual([4, 2]);
  vi.setSystemTime(new Date(2027, 1, 10, 0, 30));
  store.setDoc(doc);
  expect(places(store.docPage.shapes)).toEqual([6, 4]);
  // Bringing the markers up to date on opening must not leave a step that the user could undo.
  expect(store.canUndo).toBe(false);
});

test('a timeline of an older drawing says how large its dates are, unless somebody chose a size or wrote on it', () => {
  const doc = drawing({}, { w: 14, h: 10 });
  const page = doc.pages[0]!;
  const looks: Partial<Shape>[] = [{}, { style: { char: { size: 14 } } }, { text: textOf('Plan') }];
  const ids = looks.map(look => {
    // Dropping `style` imitates a timeline saved without a letter size; `look` then adds what a
    // user may have chosen.
    const { style: _, ...old } = addTimeline(doc, page, PERIOD);
    page.shapes[old.id] = { ...old, ...look };
    return old.id;
  });
  store.setDoc(doc);
  expect(ids.map(id => store.docPage.shapes[id]!.style?.char?.size)).toEqual([7, 14, undefined]);
});

test('milestones whose names come to lie on each other part, but not those that the user has put there', () => {
  const { doc, tl, ms } = sample();
  const page = edit(doc, (doc, page) => {
    addMilestone(doc, page, page.shapes[tl]!, '2027-03-20', 'Released');
  });
  const now = { ...doc, pages: [page] };
  const isHidden = (page: Page) => covered(page, page.shapes[tl]!, Object.keys(page.shapes)).size > 0;
  // Two ways to bring the names together: a date only two days from the other milestone, or a
  // period so long that the 38 days between them shrink from 3.8 inches to about 0.26.
  const near = edit(now, (_, page) => void Object.assign(page.shapes[ms]!.sol!, { date: '2027-03-18' }));
  const longer = edit(now, (_, page) => void Object.assign(page.shapes[tl]!.sol!.timeline!, { end: '2030-12-31' }));
  const { y, h, flipY } = page.shapes[ms]!;
  // Puts the milestone back by hand to the height it had before it made room. This overlap is the
  // user's choice and has to stay, hence the final `true` below.
  const back = edit({ ...doc, pages: [near] }, (_, page) => void Object.assign(page.shapes[ms]!, { y, h, flipY }));
  const again = edit({ ...doc, pages: [longer] }, move(ms, 0.1));
  expect([page, near, longer, again, back].map(isHidden)).toEqual([false, false, false, false, true]);
});

test('the name of a milestone stays at its line when the timeline is flipped', () => {
  const { doc, tl, ms } = sample();
  const tall = edit(doc, (_, page) => {
    // A tall milestone with its text at the bottom, next to the bar. Once it hangs, the bar is at
    // its other end, so the alignment has to change to the top.
    Object.assign(page.shapes[ms]!, { h: 2, style: { block: { vAlign: 'bottom' } } });
    page.shapes[ms]!.sol!.found = { h: 2, headDown: false };
  });
  const flipped = edit({ ...doc, pages: [tall] }, (_, page) => flipShapes(page, [tl], false));
  expect(flipped.shapes[ms]).toMatchObject({ flipY: true, style: { block: { vAlign: 'top' } } });
});

test('the days at the ends stand below the bar where the paper ends beside it', () => {
  const { doc, tl } = sample();
  const isBelow = (w: number) =>
    edit(doc, (_, page) => void Object.assign(page.shapes[tl]!, { w })).shapes[tl]!.sol!.endsBelow;
  // Around x 7 on paper 14 wide, a bar of 12 leaves an inch on each side and one of 13.5 only a
  // quarter, too little for the days. At 15 the bar itself leaves the paper, and moving them below
  // wouldn't help.
  expect([12, 13.5, 15].map(isBelow)).toEqual([undefined, true, undefined]);
  const onPaper = (w: number) => edit(doc, (_, page) => void Object.assign(page, { w })).shapes[tl]!.sol!.endsBelow;
  // Here the paper changes instead: the bar ends at 12, so a width of 13 leaves room beside it and
  // 12.1 doesn't. No timeline or marker is edited, so the new size alone must set this off.
  expect([13, 12.1].map(onPaper)).toEqual([undefined, true]);
});

test('the days at the ends stand below the bar where a marker goes on beyond it', () => {
  const { doc, tl, iv } = sample();
  const isBelow = (end: string) =>
    edit(doc, (_, page) => void Object.assign(page.shapes[iv]!.sol!, { end })).shapes[tl]!.sol!.endsBelow;
  // An interval that ends on the last day of the period doesn't count as going beyond it; one that
  // ends three weeks later does.
  expect(['2027-04-11', '2027-05-02'].map(isBelow)).toEqual([undefined, true]);
});

test('markers keep off what belongs to a timeline above theirs', () => {
  const { doc, tl } = sample();
  let sent = '';
  const page = edit(doc, (doc, page) => {
    const child = addExpandedTimeline(doc, page, page.shapes[tl]!, '2027-02-01', '2027-03-01');
    // Only 0.8 inch below its parent, the expanded timeline has too little room above its bar, so
    // the new milestone must hang down.
    child.y = page.shapes[tl]!.y + 0.8;
    sent = addMilestone(doc, page, child, '2027-02-14', 'Sent').id;
  });
  expect(page.shapes[sent]!.flipY).toBe(true);
});
