/*
 * Runs edits against a sample Gantt chart and checks the dates, columns, range and shapes that
 * come out. A recipe changes a draft page as a user would, by typing into a part, moving it,
 * resizing it or deleting it, and the tests then read the chart's definition back from the
 * resulting page. Parts are found by their key, such as c:5:dur for a cell, b:5 for a bar, h:dur
 * for a heading and l:5:6 for a link. The imports without names are needed for their side effects,
 * and the last tests also go through the shared store.
 */
import { expect, test, vi } from 'vitest';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { resizeShape } from '../../core/pages/size.ts';
import type { Recipe } from '../../core/store/store.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import { random } from '../../core/testing/random.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import './bar-form.ts';
import './columns-for-text.ts';
import './frame.ts';
import './ink-on-bars.ts';
import './sync-hook.ts';
import { addGanttChart } from './chart-shape.ts';
import type { GanttDef } from './definition.ts';
import { sampleGanttDef } from './new-chart.ts';
import { ganttDef } from './sound-definition.ts';

/** The sample project, from Monday, January 4, 2027; its timescale ends on January 30. */
function sample(change: (def: GanttDef) => unknown = () => undefined): Doc {
  // The change is made before the chart is added, because adding copies the definition and
  // schedules the copy. What the change returns is ignored, so a bare Object.assign or push will
  // do.
  const doc = drawing({});
  const def = sampleGanttDef('2027-01-04');
  change(def);
  addGanttChart(doc, doc.pages[0]!, def, { x: 0.5, y: 0.9 });
  return doc;
}

/**
 * Fails under the name of the key when a part is missing or was drawn twice, so each lookup also
 * checks that a redraw left no duplicate.
 */
function part(page: Page, key: string): Shape {
  const found = Object.values(page.shapes).filter(({ sol }) => sol?.gk === key);
  expect(found, key).toHaveLength(1);
  return found[0]!;
}
const chartOf = (page: Page) => Object.values(page.shapes).find(({ sol }) => sol?.ganttDef)!;
const defOf = (page: Page) => ganttDef(chartOf(page))!;
const hasPart = (page: Page, key: string) => Object.values(page.shapes).some(({ sol }) => sol?.gk === key);

/** The days of all subtasks and of the last milestone in January 2027. */
const days = (page: Page): string =>
  defOf(page)
    .tasks.filter(({ id }) => ![1, 4].includes(id))
    .map(({ start, finish }) => `${+start.slice(8)}-${+finish.slice(8)}`)
    .join(' ');

const type =
  (key: string, text: string): Recipe =>
  (_, page) => {
    // Sets the text of the shape and nothing in the definition; the tests rely on the edit to
    // carry it over.
    part(page, key).text = textOf(text);
  };
const drag =
  (key: string, inches: number): Recipe =>
  (_, page) =>
    moveShapes(page, [part(page, key).id], inches, 0);
/** Pulls an edge of a shape, to the right by so many inches. */
const pull =
  (key: string, side: 'left' | 'right', inches: number): Recipe =>
  (_, page) => {
    // A shape's x is its middle, so half the pull goes into x and the opposite edge stays. With x
    // 5 and w 1, pulling the left edge by 0.5 gives w 0.5 and x 5.25: the left edge goes from 4.5
    // to 5, the right one stays at 5.5.
    const { x, y, w, h, id } = part(page, key);
    resizeShape(page, page.shapes[id]!, side === 'left' ? w - inches : w + inches, h, { x: x + inches / 2, y });
  };
const remove =
  (key: string): Recipe =>
  (_, page) =>
    deleteShapes(page, [part(page, key).id]);

/**
 * The width in inches of one calendar day on the sample's timescale; weekends take up room too.
 */
const DAY = 0.25;

test('the sample stands as planned', () => {
  const page = sample().pages[0]!;
  // The pairs stand for tasks 2, 3, 5, 6, 7 and 8. The month is dropped, so 27-1 further down ends
  // on February 1.
  expect(days(page)).toBe('4-6 7-7 8-13 14-22 25-28 28-28');
  // January 14 to 22 is nine calendar days, less the weekend of the 16th and 17th.
  expect(plainTextOf(part(page, 'c:6:dur'))).toBe('7d');
});

// Later tasks follow through their links, over weekends. With 1w, task 5 takes the 8th and the
// 11th to 14th, so task 6 needs seven working days from the 15th and ends on the 25th. Dragging
// bar 3 by 2.2 days lands on Saturday the 9th and becomes Monday the 11th. Without bar 6 there is
// a pair less, and task 7 follows task 5 directly.
test.each<[string, Recipe, string]>([
  ['a duration', type('c:5:dur', '1w'), '4-6 7-7 8-14 15-25 26-29 29-29'],
  ['no duration', type('c:7:dur', '0'), '4-6 7-7 8-13 14-22 22-22 22-22'],
  ['a start, which holds', type('c:5:start', '1/12'), '4-6 7-7 12-15 18-26 27-1 1-1'],
  ['nothing for a duration', type('c:6:dur', ''), '4-6 7-7 8-13 14-14 15-20 20-20'],
  ['nothing for a finish', type('c:6:finish', ' '), '4-6 7-7 8-13 14-14 15-20 20-20'],
  ['a finish on a Sunday', type('c:7:finish', 'Jan 31, 2027'), '4-6 7-7 8-13 14-22 25-29 29-29'],
  ['a drag', drag('b:3', DAY), '4-6 8-8 11-14 15-25 26-29 29-29'],
  ['a drag onto a weekend', drag('b:3', 2.2 * DAY), '4-6 11-11 12-15 18-26 27-1 1-1'],
  ['a drag before what it waits for', drag('b:3', -3 * DAY), '4-6 7-7 8-13 14-22 25-28 28-28'],
  ['a longer bar', pull('b:7', 'right', 0.9 * DAY), '4-6 7-7 8-13 14-22 25-29 29-29'],
  ['a bar that starts later', pull('b:7', 'left', 2 * DAY), '4-6 7-7 8-13 14-22 27-28 28-28'],
  ['the bar of a summary', drag('b:1', 7 * DAY), '11-13 14-14 15-20 21-29 1-4 4-4'],
  ['a bar that is gone', remove('b:6'), '4-6 7-7 8-13 14-19 19-19'],
  ['a link that is gone', remove('l:5:6'), '4-6 7-7 8-13 14-22 25-28 28-28'],
  ['a typed start of a summary, which is refused', type('c:4:start', '1/20'), '4-6 7-7 8-13 14-22 25-28 28-28'],
])('dates follow from %s', (_, recipe, expected) => {
  expect(days(edit(sample(), recipe))).toBe(expected);
});

test('a task whose start is emptied starts when its links allow, or else stays where it is', () => {
  const held = edit(sample(), type('c:5:start', '1/12'));
  // Emptying the cell lifts the hold of the typed date, so task 5 falls back from the 12th to the
  // 8th, right after task 3.
  expect(days(edit({ ...sample(), pages: [held] }, type('c:5:start', '')))).toBe('4-6 7-7 8-13 14-22 25-28 28-28');
  // Without links nothing gives task 5 an earlier day, so it has to keep the date it has.
  const free = sample(def => Object.assign(def, { links: [] }));
  expect(days(edit(free, type('c:5:start', '')))).toBe('4-6 7-7 8-13 14-22 25-28 28-28');
});

test('a summary and its subtasks are dragged together, as far as one of them', () => {
  const page = edit(sample(), (doc, draft) => {
    // The bar of summary 1 already stands for tasks 2 and 3. If its move were added to theirs,
    // task 2 would land on the 18th and not on the 11th.
    for (const key of ['b:1', 'b:2', 'b:3']) drag(key, 7 * DAY)(doc, draft);
  });
  expect(days(page)).toBe('11-13 14-14 15-20 21-29 1-4 4-4');
});

test('the tasks of a phase that was moved go on following each other, and stay where they were put', () => {
  const doc = sample(def =>
    Object.assign(def, {
      links: [
        [5, 6],
        [6, 7],
      ],
    }),
  );
  // Two ways to move the same phase, by its summary or by its three subtasks, must come to the
  // same result.
  const moves: Recipe[] = [
    drag('b:4', 7 * DAY),
    (draft, page) => {
      for (const key of ['b:5', 'b:6', 'b:7']) drag(key, 7 * DAY)(draft, page);
    },
  ];
  for (const recipe of moves) {
    const page = edit(doc, recipe);
    expect(days(page)).toBe('4-6 7-7 15-20 21-29 1-4 28-28');
    // Shortening task 5 shows what holds it: it stays on the 15th and doesn't go back to the 8th,
    // while tasks 6 and 7 move up behind it. Task 8 has no link here and stays on the 28th.
    expect(days(edit({ ...doc, pages: [page] }, type('c:5:dur', '1d')))).toBe('4-6 7-7 15-15 18-26 27-1 28-28');
  }
});

test('texts that say nothing are put back, and the user is told why', async () => {
  // The message comes by way of a timer, so the clock is faked and run by hand before the toast is
  // checked.
  vi.useFakeTimers();
  const toast = vi.spyOn(store, 'showToast').mockReturnValue();
  const tried: [string, string, string][] = [
    ['c:5:start', 'soon', 'Type a date, such as 1/5/2027.'],
    ['c:5:dur', 'long', 'Type a duration, such as 3d, 2w or 0 for a milestone.'],
    ['c:5:pct', '120', 'Type a percentage from 0 to 100.'],
    ['c:1:dur', '3d', 'A summary task takes its duration from its subtasks.'],
  ];
  for (const [key, text, why] of tried) {
    const doc = sample();
    const old = doc.pages[0]!;
    // Compares the whole shape and not just its text, so a refused entry may not leave a trace in
    // its place or style either.
    expect(part(edit(doc, type(key, text)), key)).toEqual(part(old, key));
    vi.runAllTimers();
    expect(toast).toHaveBeenLastCalledWith(why);
  }
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('headings rename, widen, move and hide their columns', () => {
  const visible = (page: Page) =>
    defOf(page)
      .cols.flatMap(({ hidden, key, w }) => (hidden ? [] : `${key} ${w}`))
      .join();
  const doc = sample();
  expect(defOf(edit(doc, type('h:name', 'Step'))).cols[1]!.title).toBe('Step');
  expect(visible(edit(doc, pull('h:name', 'right', 0.4)))).toBe(
    'id 0.35,name 2,start 0.85,finish 0.85,dur 0.7,pct 0.8',
  );
  // An inch is more than the 0.85 of the finish column but less than the 1.55 of finish and
  // duration together, so start passes one column.
  expect(visible(edit(doc, drag('h:start', 1)))).toBe('id 0.35,name 1.6,finish 0.85,start 0.85,dur 0.7,pct 0.8');
  const page = edit(doc, remove('h:dur'));
  expect(visible(page)).toBe('id 0.35,name 1.6,start 0.85,finish 0.85,pct 0.8');
  expect(hasPart(page, 'c:5:dur')).toBe(false);
  // The name column can't be hidden: its heading is drawn again after it was deleted.
  expect(hasPart(edit(doc, remove('h:name')), 'h:name')).toBe(true);
});

test('columns get wider with longer names and larger letters, not where somebody made them narrow', () => {
  const doc = sample();
  const nameW = (page: Page) => defOf(page).cols.find(({ key }) => key === 'name')!.w;
  const enlarge: Recipe = (_, page) => {
    for (const shape of Object.values(page.shapes)) {
      if (shape.sol?.gk?.startsWith('c:')) shape.style = { ...shape.style, char: { ...shape.style?.char, size: 16 } };
    }
  };
  const longName = type('c:3:name', 'Approval by the board of directors');
  const [before, typed, enlarged] = [doc.pages[0]!, edit(doc, longName), edit(doc, enlarge)];
  expect(nameW(typed)).toBeGreaterThan(nameW(before) + 0.1);
  // The timescale begins where the columns end, so bars move right by just what the column gained.
  expect(part(typed, 'b:3').x - part(before, 'b:3').x).toBeCloseTo(nameW(typed) - nameW(before), 5);
  expect(nameW(enlarged)).toBeGreaterThan(nameW(before) + 0.3);
  // A negative pull narrows the column, from 1.6 to 0.6. From then on the width counts as chosen
  // by hand, and the long name must not widen it.
  const narrow = edit(doc, pull('h:name', 'right', -1));
  expect(nameW(narrow)).toBeCloseTo(nameW(before) - 1, 5);
  expect(nameW(edit({ ...doc, pages: [narrow] }, longName))).toBeCloseTo(nameW(narrow), 5);
});

test('a wider chart shows more days, and nothing else happens', () => {
  const doc = sample();
  const { id, x, y, w, h } = chartOf(doc.pages[0]!);
  const page = edit(doc, (_, draft) => resizeShape(draft, draft.shapes[id]!, w + 1.02, h, { x: x + 0.51, y }));
  // Of the 1.02 inches four whole days are kept and the odd 0.02 is dropped. The default tolerance
  // of toBeCloseTo, 0.005, is fine enough to tell the two apart.
  expect(page.shapes[id]!.w).toBeCloseTo(w + 4 * DAY);
  expect(days(page)).toBe(days(doc.pages[0]!));
  // Checks identity, not equality: a bar that nothing affects must stay the very same object.
  expect(part(page, 'b:5')).toBe(part(doc.pages[0]!, 'b:5'));
});

test('the timescale grows at either end for tasks that an edit moved out of it, and for no others', () => {
  const twoWeeks = sample(def => Object.assign(def.opts, { from: '2027-01-03', to: '2027-01-16' }));
  const range = (page: Page) => [defOf(page).opts.from, defOf(page).opts.to];
  // Tasks 7 and 8 lie beyond January 16 from the start, yet renaming a task moves none, so the
  // range stays.
  expect(range(edit(twoWeeks, type('c:5:name', 'Sketch')))).toEqual(['2027-01-03', '2027-01-16']);
  // Task 5 now ends on Thursday the 21st, and the range grows to the Saturday of that week. Task 6
  // runs into February, but it ended outside before and doesn't stretch the range further.
  expect(range(edit(twoWeeks, type('c:5:dur', '2w')))).toEqual(['2027-01-03', '2027-01-23']);
  const page = edit(twoWeeks, drag('b:2', -3 * DAY));
  // Three days before January 4 is Friday, January 1, whose week begins on Sunday, December 27.
  expect(range(page)).toEqual(['2026-12-27', '2027-01-16']);
  expect(hasPart(page, 'b:2')).toBe(true);
});

test('what the user made of a cell or a bar stays when the chart changes', () => {
  const doc = sample();
  const page = edit(doc, (draft, target) => {
    part(target, 'b:5').style = { fill: { type: 'solid', color: '#ff0000' } };
    part(target, 'c:5:name').style!.char!.italic = true;
    // A longer task 2 pushes task 5 back, so the bar and cells under test really have to be
    // redrawn.
    type('c:2:dur', '5')(draft, target);
  });
  expect(part(page, 'b:5').style!.fill!.color).toBe('#ff0000');
  expect(part(page, 'c:5:name').style!.char).toMatchObject({ italic: true, size: 8 });
});

test('a new task is written like the rest of its chart', () => {
  const page = edit(sample(), (_, page) => {
    const chart = chartOf(page);
    // The definition is copied, changed and set as a whole, not altered in place.
    const def = deepCopy(defOf(page));
    def.tasks.push({ id: 9, name: 'Party', start: '2027-01-29', finish: '2027-01-29', pct: 0 });
    chart.style!.char = { size: 12 };
    chart.sol!.ganttDef = def;
  });
  expect(['c:9:name', 'b:9'].map(key => part(page, key).style!.char!.size)).toEqual([12, 12]);
});

test('a chart that was damaged in its file is drawn all the same', () => {
  const doc = sample();
  const chart = chartOf(doc.pages[0]!);
  const tasks = [{ id: 1, name: 'A', start: 'x' }, { id: 1 }, 7, null];
  chart.sol = {
    ganttDef: { v: 2, tasks, links: [[1], 'a', [1, 9]], opts: { unitW: 0, workDays: 3 } } as unknown as GanttDef,
  };
  // The recipe alters nothing, since the result of concat is thrown away; the chart just has to
  // survive an edit.
  const page = edit(doc, (_, draft) => void draft.shapes[chart.id]!.name.concat());
  const next = edit(doc, (_, draft) => {
    draft.shapes[chart.id]!.w += 2;
  });
  expect(page.shapes[chart.id]).toBeDefined();
  // The entries 7 and null are dropped, and the second task with id 1 gets the free id 2.
  expect(defOf(next).tasks.map(({ id }) => id)).toEqual([1, 2]);
});

test('whatever is done to its parts, a chart shows what it holds', () => {
  for (let seed = 1; seed <= 8; seed++) {
    const next = random(seed);
    // The seed makes each run repeatable, and the message of a failure names it with the step.
    const any = <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]!;
    let doc = sample(def => def.links.push([1, 6, 'FF', 1], [4, 8, 'SS', -2.5]));
    for (let step = 0; step < 12; step++) {
      const parts = Object.values(doc.pages[0]!.shapes).flatMap(({ sol }) => sol?.gk ?? []);
      const key = any(parts);
      const [kind] = key;
      // The first letter of a key tells the kind of part. Links are just removed; other parts can
      // be removed in every fourth step, so that the chart isn't used up too soon.
      const recipe = any([
        kind === 'l' ? remove(key) : type(key, any(['', '3', '2w', '1/20/27', 'Word', '50%', '0'])),
        ...(kind === 'b' || kind === 'h' ? [drag(key, 4 * next() - 2), pull(key, any(['left', 'right']), next())] : []),
        ...(step % 4 === 3 ? [remove(key)] : []),
      ]);
      const page = edit(doc, recipe);
      const fresh = drawing({});
      // A chart built afresh from the edited definition is the measure: redrawing step by step
      // must end in the same parts, in the same order. Ids are left out of the comparison, as they
      // differ.
      addGanttChart(fresh, fresh.pages[0]!, defOf(page), { x: 0.5, y: 0.9 });
      const look = (on: Page) =>
        chartOf(on).children!.map(id => {
          const { name, x, y, w, h, sol, geom, route } = on.shapes[id]!;
          return { name, x, y, w, h, sol, geom, route, text: plainTextOf(on.shapes[id]) };
        });
      expect(look(page), `seed ${seed}, step ${step}: ${key}`).toEqual(look(fresh.pages[0]!));
      // An edit gives back a page and not the counter for ids, so the counter jumps ahead to keep
      // new ids clear of those already on the page.
      doc = { ...doc, pages: [page], nextId: doc.nextId + 1000 };
    }
  }
});

test('what another program wrote into the cells of a file holds', () => {
  const doc = sample();
  const page = doc.pages[0]!;
  // These texts are set outside any edit, so the definition still holds the old name and duration
  // when the store takes the document in.
  part(page, 'c:5:name').text = textOf('Renamed elsewhere');
  part(page, 'c:5:dur').text = textOf('1w');
  store.setDoc(doc);
  expect(days(store.docPage)).toBe('4-6 7-7 8-14 15-25 26-29 29-29');
  // Typing in another cell redraws the chart, which would bring the old name back if the
  // definition hadn't taken over the new one.
  store.exec('Type', type('c:6:name', 'Next'));
  expect(plainTextOf(part(store.docPage, 'c:5:name'))).toBe('Renamed elsewhere');
  const opened = store.doc;
  store.setDoc(opened);
  // Once texts and definition agree there is nothing to take over, so the same document must come
  // back untouched.
  expect(store.doc).toBe(opened);
});

test('ink on a bar goes where its task goes', () => {
  const doc = sample();
  const { x, y } = shapeBounds(doc.pages[0]!, part(doc.pages[0]!, 'b:6'));
  const marked = edit(doc, (_, page) => {
    for (const [id, at] of [
      ['on', x + 0.2],
      ['off', x - 1],
    ] as const) {
      page.shapes[id] = box(at, y + 0.05, 0.3, 0.2, { sol: { ink: { pen: 'pen', pts: [] } } })(id, page);
      page.root.push(id);
    }
  });
  const later = edit({ ...doc, pages: [marked] }, type('c:6:start', '1/18/2027'));
  const way = shapeBounds(later, part(later, 'b:6')).x - x;
  // From the 14th to the 18th is about an inch. Without this check the next one would also pass if
  // neither bar nor ink had moved.
  expect(way).toBeGreaterThan(0.5);
  expect(later.shapes.on!.x - marked.shapes.on!.x).toBeCloseTo(way);
  expect(later.shapes.off).toBe(marked.shapes.off);
});
