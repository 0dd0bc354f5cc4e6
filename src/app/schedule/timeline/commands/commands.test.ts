/*
 * Runs the timeline commands by name against the real store and then reads what they left on the
 * page: records, types, heights, selection and toasts. A command selects what it adds, so most
 * tests take the id of a new marker from `store.sel` right after the run. The layout tests turn
 * shapes into parts and count crossings or disorder among them, where 0 means that everything can
 * be read. The store is shared by the tests, so each one starts with a new document and a clock
 * fixed in January 2027. The imports without names are there for their side effects.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../../core/masters/place.ts';
import { newDoc } from '../../../core/model/create.ts';
import { plainTextOf, textOf } from '../../../core/model/rich-text.ts';
import { deleteShapes } from '../../../core/pages/delete.ts';
import { store } from '../../../core/store/store.ts';
import { intervalLabels } from '../../../generators/business/timeline-labels.ts';
import { addDays } from '../../../lib/days.ts';
import { run } from '../../../ui/commands.ts';
import { disorderOf } from '../disorder.ts';
import { crossings, partsBeside, partsOn } from '../marker-parts.ts';
import { placeMarker } from '../marker-place.ts';
import '../../../library/stencils/index.ts';
import '../index.ts';

// Months count from 0 here, so the clock stands on 21 January 2027, a day that `YEAR` holds and
// 2020 does not. The toast is cleared as well, because a message left by one test could satisfy
// the next.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 0, 21) });
  store.setDoc(newDoc());
  store.toast = null;
});
afterEach(() => void vi.useRealTimers());

/**
 * Without an id this reads the first selected shape at the time of the call, so `solOf()` after an
 * add gives the record of the new marker. It throws when nothing is selected.
 */
const solOf = (id = store.sel[0]) => store.docPage.shapes[id!]!.sol!;
/**
 * Only generated geometry has a style; for other geometry, or one without a style, this gives
 * undefined.
 */
const typeOf = (id: string) => {
  const { geom } = store.docPage.shapes[id]!;
  return geom?.t === 'gen' ? geom.p?.style : undefined;
};
const YEAR = { start: '2027-01-01', end: '2027-12-31' };

test('markers need a timeline and sound dates', () => {
  run('timelineAddToday');
  expect(store.toast?.text).toBe('Add a timeline first: drag one from the Shapes window.');
  // One unsound date is enough to insert nothing: the page must still be empty afterwards.
  run('insertTimeline', { start: '2027-01-01', end: 'soon' });
  expect(store.docPage.root).toEqual([]);
  run('insertTimeline', YEAR);
  // The dates come in the wrong order and must be swapped, not refused.
  run('timelineAddInterval', { start: '2027-05-09', end: '2027-05-01', fmt: 'md' });
  expect(solOf()).toMatchObject({ start: '2027-05-01', end: '2027-05-09', fmt: 'md' });
  // The first call is taken whole. The next two bring 30 February and a style of 9, neither of
  // which may reach the record, while the empty `tickFmt` must clear the `q`. What is left is the
  // year with its later end.
  run('timelineConfigure', { end: '2028-12-31', tickFmt: 'q' });
  run('timelineConfigure', { tickFmt: '', end: '2027-02-30' });
  run('timelineConfigure', { tickFmt: '', style: 9 });
  expect(solOf(store.docPage.root[0]).timeline).toEqual({ ...YEAR, end: '2028-12-31' });
});

test('markers keep off the title above their timeline', () => {
  run('insertTimeline', YEAR);
  const [timeline] = store.docPage.root as [string];
  // The title is pinned 1.3 above the pin of the timeline and is 0.8 high, so it covers the space
  // from 1.7 to 0.9 above it. The six milestones that follow fall in the first days of July, near
  // the middle of the year and so under the title, where they would grow into it if they only
  // avoided each other.
  store.exec('Title', (_, page) => {
    const { x, y } = page.shapes[timeline]!;
    const title = { text: textOf('Our plan for the year'), style: { char: { size: 24 } }, beh: { isTextBox: true } };
    page.shapes.title = { id: 'title', kind: 'shape', name: 'Text', x, y: y - 1.3, w: 6, h: 0.8, ...title };
    page.root.push('title');
  });
  for (let i = 0; i < 6; i++) run('timelineAddMilestone', { date: `2027-07-0${i + 1}`, text: 'Something is ready' });
  const { docPage } = store;
  const host = docPage.shapes[timeline]!;
  expect(crossings(partsOn(docPage, host, docPage.root), partsBeside(docPage, host, ['title']))).toBe(0);
});

test('a type that an item has not becomes its last one; dates are hidden and shown', () => {
  run('insertTimeline', YEAR);
  run('timelineAddMilestone', { date: '2027-05-01' });
  run('timelineAddInterval', { start: '2027-05-01', end: '2027-06-01' });
  // The milestone was added first, yet the interval comes before it in the page order, so this
  // order of names matters.
  const [timeline, interval, milestone] = store.docPage.root as [string, string, string];
  store.select([timeline, interval, milestone]);
  // Type 7 is valid for a milestone but too high for the others: the interval stops at its last
  // type, 6, and the timeline keeps the one it had.
  run('timelineType', 7);
  expect([solOf(timeline).timeline!.style, typeOf(interval), typeOf(milestone)]).toEqual([undefined, 6, 7]);
  // Three runs in a row give hidden, shown, hidden. The selected timeline is no marker and must
  // not disturb the toggle.
  const shows = [1, 2, 3].map(() => {
    run('timelineShowDate');
    return solOf(milestone).showDate;
  });
  expect(shows).toEqual([false, true, false]);
});

test('the selected interval is expanded, and a milestone put on each timeline that shows its day', () => {
  run('insertTimeline', YEAR);
  run('timelineAddMilestone', { date: '2027-05-05', text: 'Ready', style: 2 });
  const [milestone] = store.sel as [string];
  // With a single timeline there is no other one to copy to, whatever the date is.
  run('timelineSync');
  expect(store.toast?.text).toBe('No other timeline shows this date. Expand the timeline first.');
  run('timelineAddInterval', { start: '2027-05-01', end: '2027-06-01' });
  // The interval is still selected from its creation, so the expansion takes its dates without an
  // argument.
  run('timelineExpand');
  const [expanded] = store.sel as [string];
  expect(solOf(expanded).timeline).toMatchObject({ start: '2027-05-01', end: '2027-06-01' });
  store.select([milestone]);
  run('timelineSync');
  const [copy] = store.sel as [string];
  expect(solOf(copy)).toMatchObject({ tl: expanded, sync: milestone, date: '2027-05-05' });
  expect([plainTextOf(store.primary), typeOf(copy)]).toEqual(['Ready', 2]);
  // This time the copy is selected. Its `sync` names the first milestone, which stands on the
  // first timeline, so that timeline counts as served and no second copy is made.
  run('timelineSync');
  expect(store.toast?.text).toBe('This marker is already on every timeline that shows its date.');
});

test('milestones close together use both sides of the bar, so that no line crosses a name', () => {
  run('insertTimeline', YEAR);
  // Gives two answers about the new milestone: whether it had to become taller than 1, and whether
  // it hangs head down.
  const add = (date: string, text: string) => {
    run('timelineAddMilestone', { date, text });
    return [store.primary!.h > 1, store.primary!.flipY === true];
  };
  expect(add('2027-03-01', 'Design review')).toEqual([false, false]);
  // One week after the first, its name has no room beside the other, so it goes below the bar at
  // normal height instead of growing.
  expect(add('2027-03-08', 'Budget released')).toEqual([false, true]);
  add('2027-03-15', 'Contract signed');
  expect(add('2027-08-02', 'Beta')).toEqual([false, false]);
  const { docPage: page } = store;
  // The first id in the order is the timeline itself. Every marker is then compared with the parts
  // of all the others, its own left out by `toSpliced`.
  const parts = page.root.slice(1).map(id => partsOn(page, page.shapes[page.root[0]!]!, [id]));
  expect(parts.map((own, i) => crossings(own, parts.toSpliced(i, 1).flat()))).toEqual([0, 0, 0, 0]);
});

test('a new milestone moves others that nobody put where they are, before its line crosses a name', () => {
  run('insertTimeline', YEAR);
  // The days are 18 or 19 apart, too close for names of this length to stand in one row.
  const days = ['02-01', '02-20', '03-10', '03-28', '04-15', '05-03'];
  const add = (day: string) => run('timelineAddMilestone', { date: `2027-${day}`, text: 'Budget is released' });
  for (const day of days) add(day);
  const { docPage: page } = store;
  const timeline = page.shapes[page.root[0]!]!;
  const parts = page.root.slice(1).map(id => partsOn(page, timeline, [id]));
  const crossed = parts.map((own, i) => crossings(own, parts.toSpliced(i, 1).flat()));
  expect(crossed).toEqual(days.map(() => 0));

  // A height changed by an edit counts as chosen by the user. The two markers added next crowd in
  // right after the first one, which must still keep its 2.2.
  const [first] = page.root.slice(1);
  store.exec('Size', (_, page) => void Object.assign(page.shapes[first!]!, { h: 2.2 }));
  for (const day of ['02-08', '02-14']) add(day);
  expect(store.docPage.shapes[first!]!.h).toBe(2.2);
});

test('the lines of a long name stand above the dates of its interval', () => {
  run('insertTimeline', YEAR);
  // Nine days of a year make a very narrow body, so the name can't stand in one line.
  run('timelineAddInterval', { start: '2027-05-01', end: '2027-05-09', text: 'Interview customers in construction' });
  const { name, dates } = intervalLabels(store.primary!, store.primary!.w, store.primary!.h, 0.5);
  expect(name!.h).toBeGreaterThan(0.2);
  // Y grows downwards, so the lower edge of the name must not pass the upper edge of the dates.
  // The small allowance is for rounding.
  expect(name!.y + name!.h).toBeLessThanOrEqual(dates!.y + 1e-9);
});

test('phases that follow each other lie on the bar, their dates all above them as soon as one has no room for its own', () => {
  // The long phase is added first and the three short ones before it in time, so it has to react
  // to neighbours that come later.
  run('insertTimeline', YEAR);
  const phases = (
    [
      ['06-01', '11-14', 'Operation'],
      ['02-01', '02-14', 'Design'],
      ['02-15', '03-01', 'Build'],
      ['03-02', '03-14', 'Test'],
    ] as const
  ).map(([start, end, text]) => {
    run('timelineAddInterval', { start: `2027-${start}`, end: `2027-${end}`, text });
    return store.sel[0]!;
  });
  // No `lift` means that a phase lies on the bar itself.
  expect(phases.map(id => solOf(id).lift)).toEqual(phases.map(() => undefined));
  // From June to November there is room for its own dates. They go out only because the short
  // phases in the same chain have none.
  expect(solOf(phases[0]).datesOut).toBe(true);
  const { docPage: page } = store;
  const parts = phases.map(id => partsOn(page, page.shapes[page.root[0]!]!, [id]));
  expect(parts.map((own, i) => crossings(own, parts.toSpliced(i, 1).flat()))).toEqual(phases.map(() => 0));
  const [operation, design] = phases as [string, string];
  // Moves the long phase from the end of the chain to its front: it now ends on 31 January, the
  // day before the design begins. It must lie on the bar there too, without touching the others.
  store.exec('Move', (_, page) => {
    Object.assign(page.shapes[operation]!.sol!, { start: '2027-01-16', end: '2027-01-31' });
  });
  // Reads the page again, since the one taken before the edit doesn't show it.
  const now = store.docPage;
  const [moved, others] = [[operation], phases.slice(1)].map(ids => partsOn(now, now.shapes[now.root[0]!]!, ids));
  expect([crossings(moved!, others!), solOf(operation).lift, solOf(design).lift]).toEqual([0, undefined, undefined]);
  store.undo();
  // After the undo, the short phases hide their dates. Nothing lacks room any longer, so the long
  // one must take its dates back in and lose the flag.
  const short = phases.slice(1);
  store.exec('Hide', (_, page) => {
    for (const id of short) page.shapes[id]!.sol!.showDate = false;
  });
  expect(solOf(phases[0]).datesOut).toBeUndefined();
});

test('no milestone stands on the dates of a phase: they leave the bodies for as long as it is there', () => {
  run('insertTimeline', YEAR);
  const phases = [
    ['01-10', '06-20'],
    ['06-21', '12-01'],
  ].map(([start, end]) => {
    run('timelineAddInterval', { start: `2027-${start}`, end: `2027-${end}`, text: 'Phase' });
    return store.sel[0]!;
  });
  // The flag is missing, not false, while the dates stand in the bodies.
  const areOut = () => phases.map(id => solOf(id).datesOut ?? false);
  // 20 June is where the first phase ends and the second is about to begin, clear of the dates in
  // the middle of both.
  run('timelineAddMilestone', { date: '2027-06-20', text: 'Half' });
  expect(areOut()).toEqual([false, false]);
  // 2 April is close to the middle of the first phase, so the line would run through its dates.
  // Both phases follow each other, so both move their dates out.
  run('timelineAddMilestone', { date: '2027-04-02', text: 'Review' });
  expect(areOut()).toEqual([true, true]);
  // The milestone is still selected. Once it is deleted, the dates must return by themselves.
  store.exec('Delete', (_, page) => deleteShapes(page, store.sel));
  expect(areOut()).toEqual([false, false]);
});

test('milestones that are dropped and then named make room for each other', () => {
  run('insertTimeline', YEAR);
  const timeline = store.primary!;
  // Drops five milestones 0.45 apart, as from the stencil, and names each in a second step. The
  // room for a name is thus needed only after the marker has its place.
  const ids = [0, 0.45, 0.9, 1.35, 1.8].map((x, i) => {
    const at = { x: timeline.x - 3 + x, y: timeline.y - 0.5 };
    store.exec('Drop', (doc, page) => [placeMaster(doc, page, builtinMaster('tl.milestone')!, at.x, at.y).id]);
    const [id] = store.sel as [string];
    store.exec('Text', (_, page) => void Object.assign(page.shapes[id]!, { text: textOf(`Budget ${i} released`) }));
    return id;
  });
  const { docPage: page } = store;
  const parts = ids.map(id => partsOn(page, page.shapes[timeline.id]!, [id]));
  expect(parts.map((own, i) => crossings(own, parts.toSpliced(i, 1).flat()))).toEqual(ids.map(() => 0));
});

test('intervals added to the same days make room for each other', () => {
  run('insertTimeline', YEAR);
  const bar = store.docPage.shapes[store.docPage.root[0]!]!;
  // All four intervals share the days from 1 to 15 May: the first runs from 1 February to 15 May,
  // the last from 1 May to 15 August.
  const bodies = ['Design', 'Build', 'Sell', 'Rest'].map((text, i) => {
    run('timelineAddInterval', { start: `2027-0${i + 2}-01`, end: `2027-0${i + 5}-15`, text });
    const { y, h, flipY } = store.primary!;
    // The body isn't in the middle of the shape but a quarter of the height below it, or above it
    // when the marker is flipped. The result is its distance from the bar.
    return y - bar.y + (flipY ? -h / 4 : h / 4);
  });
  // The first one has the bar to itself and stays on it. The rest may go up or down, so they are
  // sorted before the gaps between neighbours are measured.
  expect(bodies[0]).toBeCloseTo(0);
  bodies.sort((a, b) => a - b);
  for (const [i, body] of bodies.slice(1).entries()) expect(body - bodies[i]!).toBeGreaterThan(0.25);
});

/** How much of what stands on the first timeline covers or crosses other things there. */
function disorderOnPage(): number {
  const { docPage: page } = store;
  const [timeline, ...ids] = page.root as [string, ...string[]];
  const host = page.shapes[timeline]!;
  // Each shape is a group of its own, so what is counted is disorder between shapes. The timeline
  // must be the first on the page.
  return disorderOf(
    host,
    ids.map(id => partsOn(page, host, [id])),
  );
}

test('phases and milestones can still be read when their timeline shows three times as many days', () => {
  run('insertTimeline', { start: '2027-01-01', end: '2027-04-30' });
  const [timeline] = store.sel as [string];
  for (const [start, end, text] of [
    ['01-04', '02-12', 'Preparation'],
    ['01-25', '02-26', 'Contracts'],
    ['02-15', '03-19', 'New building'],
    ['03-08', '04-09', 'Removal'],
  ])
    run('timelineAddInterval', { start: `2027-${start}`, end: `2027-${end}`, text });
  for (const [date, text] of [
    ['02-01', 'Lease signed'],
    ['02-26', 'Permit is there'],
    ['03-19', 'Roof closed'],
  ])
    run('timelineAddMilestone', { date: `2027-${date}`, text });
  // Checked before the change too, so that a failure below can only come from the longer period.
  expect(disorderOnPage()).toBe(0);
  store.select([timeline]);
  // From 120 days to 365, every span shrinks to about a third of its width while the names stay as
  // long as they were.
  run('timelineConfigure', { start: '2027-01-01', end: '2027-12-31' });
  expect(disorderOnPage()).toBe(0);
});

test('a crowd in a quarter of a timeline can be read, and its page needs no more paper for it', () => {
  // Steps of 29 modulo 80 scatter the starts over 80 days without repeating one. Row 1 starts 29
  // days in, on 30 January, and ends 10 days later, on 9 February. Every fourth row has no end and
  // becomes a milestone.
  const rows = Array.from({ length: 24 }, (_, i) => {
    const start = (i * 29) % 80;
    const end = i % 4 === 0 ? '' : addDays('2027-01-01', start + 3 + ((i * 7) % 12));
    return [`Move office ${i}`, addDays('2027-01-01', start), end];
  });
  run('timelineImport', [['Description', 'Start', 'End'], ...rows]);
  // The paper size after the import is the measure: the layout may not solve the crowd by
  // enlarging the page.
  const { w, h } = store.docPage;
  store.select([store.docPage.root[0]!]);
  run('timelineConfigure', { start: '2027-01-01', end: '2027-12-31' });
  expect([disorderOnPage(), store.docPage.w, store.docPage.h]).toEqual([0, w, h]);
});

test('phases and milestones that are close together make way for each other when their timeline shows more days', () => {
  // As above, but with more rows and spans of 1 to 18 days. Row 1 runs from 30 January to 7
  // February.
  const rows = Array.from({ length: 27 }, (_, i) => {
    const start = (i * 29) % 80;
    const end = i % 4 === 0 ? '' : addDays('2027-01-01', start + 1 + ((i * 7) % 18));
    return [`Move office ${i}`, addDays('2027-01-01', start), end];
  });
  run('timelineImport', [['Description', 'Start', 'End'], ...rows]);
  store.select([store.docPage.root[0]!]);
  run('timelineConfigure', { start: '2027-01-01', end: '2027-09-30' });
  expect(disorderOnPage()).toBe(0);
});

test('the line from a phase to its name below the bar leaves out a date of the timeline', () => {
  run('insertTimeline', YEAR);
  run('timelineAddInterval', { start: '2027-02-25', end: '2027-03-05', text: 'Move' });
  const [phase] = store.sel as [string];
  // Hangs the phase head down, as the last argument asks, with the given raise.
  const hang = (raise: number) =>
    store.exec('Hang', (_, page) => {
      const marker = page.shapes[phase]!;
      marker.sol!.raise = raise;
      placeMarker(page, page.shapes[page.root[0]!]!, marker, undefined, true);
    });
  hang(0.5);
  // The gap is the stretch of the line that isn't drawn, where the date of the timeline stands.
  const [from, to] = solOf(phase).gap!;
  expect(to - from).toBeGreaterThan(0.1);
  // With no raise the line needs no gap, and the old one must be gone from the record.
  hang(0);
  expect(solOf(phase).gap).toBeUndefined();
});

test('names of many milestones stand beside their lines where there is no other way to read them all', () => {
  const days = [
    3, 17, 21, 24, 60, 62, 66, 71, 90, 93, 97, 118, 121, 122, 130, 141, 160, 163, 171, 184, 185, 199, 210, 231,
  ];
  const rows = days.map((day, i) => [`Report ${i} is there`, addDays('2027-01-01', day)]);
  run('timelineImport', [['Description', 'Start'], ...rows]);
  // One shape more than there are days: the timeline. This makes sure that no row was dropped to
  // reach the zero.
  expect([store.docPage.root.length, disorderOnPage()]).toEqual([days.length + 1, 0]);
});

test('today is marked where it is shown, first on the timeline that was expanded', () => {
  run('insertTimeline', { start: '2020-01-01', end: '2020-12-31' });
  run('timelineAddToday');
  // The clock says 2027 and the timeline 2020, so there is a message and the page keeps its single
  // shape.
  expect([store.toast?.text, store.docPage.root.length]).toEqual(["The timeline doesn't show today.", 1]);
  run('timelineConfigure', YEAR);
  const [whole] = store.docPage.root;
  run('timelineExpand', { start: '2027-01-01', end: '2027-03-01' });
  const [expanded] = store.sel;
  // The expanded timeline is selected, but the whole one has no today marker yet and so gets the
  // first. The second run then puts one on the expanded timeline.
  run('timelineAddToday');
  expect(solOf().tl).toBe(whole);
  store.select([expanded!]);
  run('timelineAddToday');
  expect(solOf().tl).toBe(expanded);
});
