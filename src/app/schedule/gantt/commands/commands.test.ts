/*
 * Runs the chart's commands, and the canvas's ways to paste, copy and press keys, against the
 * shared `store`, and checks the tasks, links, selection and messages that come of it. Each test
 * begins with a new document that holds the sample chart. Its parts are addressed by keys such as
 * `c:6:start` for a cell and `b:6` for a bar, where the number is the id of the task. What a test
 * compares with later is copied beforehand, because the edits go on in the same store.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { addAsParts } from '../../../canvas/clipboard/copied-parts.ts';
import { pasteIntoCells } from '../../../canvas/clipboard/paste-into-cells.ts';
import { parsePayload, selectionPayload } from '../../../canvas/clipboard/payload.ts';
import { newDoc } from '../../../core/model/create.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { textOf } from '../../../core/model/rich-text.ts';
import { keyHooks } from '../../../core/registries/canvas.ts';
import { store } from '../../../core/store/store.ts';
import { line } from '../../../core/testing/drawing.ts';
import { deepCopy } from '../../../core/update.ts';
import { run } from '../../../ui/commands.ts';
import '../../../shell/edit/selection.ts';
import '../../../shell/families/move-and-copy.ts';
import '../index.ts';
import type { GanttDef, GanttTask } from '../definition.ts';
import { durDays } from '../duration.ts';
import { selectedChart } from '../selected-chart.ts';
import { ganttDef } from '../sound-definition.ts';

beforeEach(() => {
  store.setDoc(newDoc());
  run('insertGantt', { sample: true, start: '2027-01-04' });
  // Clears what the setup or an earlier test left, so that a message found later comes from the
  // test's own steps.
  store.toast = null;
});

/**
 * Reads the chart anew at each call, so an expectation sees the state after the last edit and
 * follows the selection when a second chart is inserted.
 */
const def = (): GanttDef => ganttDef(selectedChart())!;
const names = () => def().tasks.map(({ name }) => name);
/**
 * Takes the first shape on the page with that key. With two charts on one page the keys can
 * repeat, so parts are looked up before the second is inserted.
 */
const idOf = (key: string) => Object.values(store.docPage.shapes).find(({ sol }) => sol?.gk === key)!.id;
const select = (...keys: string[]) => store.select(keys.map(idOf));

test('Enter leads from the chart to the name of its first task', () => {
  store.select([selectedChart()!.id]);
  const enter = { key: 'Enter', shiftKey: false } as KeyboardEvent;
  expect([keyHooks.some(hook => hook(enter)), store.sel]).toEqual([true, [idOf('c:1:name')]]);
});

test('Delete empties a cell; on a name or a bar it removes the task, and tells what went with it', () => {
  const before = deepCopy(def());
  select('c:6:id', 'c:6:pct');
  run('delete');
  // Although its number is selected too, task 6 stays and only its percentage goes to 0. Task 4 is
  // the summary above it, and its percentage is worked out again.
  expect(def().tasks.map(({ pct }) => pct)).toEqual(
    before.tasks.map(({ id, pct }) => (id === 6 ? 0 : id === 4 ? 16 : pct)),
  );
  select('c:4:start');
  run('delete');
  // All eight tasks are still there: the start of a summary isn't its own, so Delete is refused
  // with a message.
  expect([names().length, store.toast?.text]).toEqual([8, 'A summary task takes its dates from its subtasks.']);
  select('c:4:name');
  run('delete');
  expect(names()).toEqual(['Planning', 'Gather requirements', 'Approve scope', 'Launch']);
  expect(store.toast?.text).toBe('"Build" was deleted with the 3 tasks below it.');
});

test('a bar that was cut is its task again where it is pasted; a copy of one that is there is a new task', () => {
  const before = deepCopy(def());
  const copy = (...keys: string[]) => {
    select(...keys);
    return parsePayload(JSON.stringify(selectionPayload()))!;
  };
  // Task 4 is a summary with three tasks below it, the other two are single tasks. Each round must
  // leave the chart as it found it, because the next one compares with the same `before`.
  for (const key of ['b:2', 'b:4', 'b:6']) {
    const cut = copy(key);
    run('delete');
    expect(names().length).toBeLessThan(8);
    expect(addAsParts(cut)).toBe(true);
    expect(def().tasks).toEqual(before.tasks);
    // A pasted task may add its links in another order, so both lists are sorted before they are
    // compared.
    expect(def().links.toSorted()).toEqual(before.links.toSorted());
  }
  select('b:6');
  run('duplicate');
  const [six, copied] = def().tasks.slice(5) as [GanttTask, GanttTask];
  // The copy comes right behind the original and differs only in its id, which is the chart's
  // `next` from before. It gets no links, so their number stays the same.
  expect(copied).toEqual({ ...six, id: before.next });
  expect(store.primary!.sol!.gk).toBe(`b:${before.next}`);
  expect(def().links).toHaveLength(before.links.length);
});

test('a task that was cut lands at the one that is selected then, with its links', () => {
  const before = deepCopy(def());
  select('c:6:id');
  const cut = parsePayload(JSON.stringify(selectionPayload()))!;
  run('delete');
  // With task 6 gone a link runs straight from 5 to 7. The paste at the end has to bring back
  // exactly the links from before the cut.
  expect([names().includes('Develop'), def().links.some(([from, to]) => from === 5 && to === 7)]).toEqual([
    false,
    true,
  ]);
  select('c:2:name');
  expect(addAsParts(cut)).toBe(true);
  expect(names().slice(0, 3)).toEqual(['Planning', 'Develop', names()[2]]);
  expect(def().links.toSorted()).toEqual(before.links.toSorted());
});

test('the number of a task that is cut and pasted into the row of another takes the task there', () => {
  select('c:6:id');
  const cut = parsePayload(JSON.stringify(selectionPayload({ isCut: true })))!;
  // Taking the text out of the number cell is enough to remove the task.
  store.exec('Cut', (_, page) => void delete page.shapes[store.sel[0]!]!.text);
  expect(names()).not.toContain('Develop');
  select('c:2:name');
  // The cells decline this paste although it has a plain text, which leaves it to `addAsParts` to
  // insert the task.
  expect(pasteIntoCells({ shapes: cut, text: '6' })).toBe(false);
  expect(addAsParts(cut)).toBe(true);
  expect(names().slice(0, 3)).toEqual(['Planning', 'Develop', 'Gather requirements']);
});

test('Indent gives a task that was outdented its own dates and links again', () => {
  const before = deepCopy(def());
  select('c:6:name');
  run('ganttOutdent');
  // The finish has to change here, or the comparison after Indent would prove nothing.
  expect(def().tasks[5]!.finish).not.toBe(before.tasks[5]!.finish);
  run('ganttIndent');
  expect(def().tasks).toEqual(before.tasks);
  expect(def().links.toSorted()).toEqual(before.links.toSorted());
});

test('a bar that is copied to another day or into another chart is a new task of the same length there', () => {
  select('b:6');
  run('moveShapes', { dx: 0.75, copies: 1 });
  const [six, copied] = def().tasks.slice(5) as [GanttTask, GanttTask];
  // Thursday 14 to Friday 22 January is seven working days. From Monday 18 the same seven end on
  // Tuesday 26, because the weekend between them doesn't count.
  expect([six.start, six.finish, copied.start, copied.finish]).toEqual([
    '2027-01-14',
    '2027-01-22',
    '2027-01-18',
    '2027-01-26',
  ]);
  select('b:6');
  const held = parsePayload(JSON.stringify(selectionPayload()))!;
  const first = selectedChart()!.id;
  run('insertGantt', { sample: false, start: '2027-01-04' });
  expect(selectedChart()!.id).not.toBe(first);
  // This chart has a shorter week than the first, so the copy must keep its seven working days and
  // not its dates.
  run('ganttWorkingTime', { workDays: [1, 2, 3, 4] });
  const { length } = def().tasks;
  expect(addAsParts(held)).toBe(true);
  expect(def().tasks).toHaveLength(length + 1);
  expect(durDays(def().opts, def().tasks.at(-1)!)).toBe(7);
  expect(def().links).toEqual([]);
  run('insertGantt', { start: '2028-03-06' });
  expect(addAsParts(held)).toBe(true);
  // The held bar is from January 2027, before this chart begins, so it is moved to the chart's
  // first day. Seven working days from Monday 6 March end on Tuesday 14 March.
  expect(def().tasks.at(-1)).toMatchObject({ start: '2028-03-06', finish: '2028-03-14' });
  expect(store.toast?.text).toContain('starts on 3/6/2028');
});

test('a start that a link does not allow is refused with a word', () => {
  // `type` runs the pending timers before it reads the start and the message, which takes a fake
  // clock.
  vi.useFakeTimers();
  const { start } = def().tasks[5]!;
  const type = (text: string) => {
    store.toast = null;
    store.exec('Text', (_, page) => void Object.assign(page.shapes[idOf('c:6:start')]!, { text: textOf(text) }));
    vi.runOnlyPendingTimers();
    return [def().tasks[5]!.start, (store.toast as { text: string } | null)?.text];
  };
  expect(type('1/6/2027')).toEqual([start, '"Develop" starts on 1/14/2027: a link doesn\'t let it start earlier.']);
  expect(type('1/20/2027')).toEqual(['2027-01-20', undefined]);
  vi.useRealTimers();
});

test('rows of a spreadsheet fill the cells from the selected one on, and make tasks below the last', () => {
  store.exec('Paste', (_, page) => {
    // The first row fills task 7: the third field, its finish, is empty, so 2d from 25 January
    // gives 26 January. The second row overwrites the last task, and the third makes a new one.
    // The quoted line break doesn't begin another row, and only the first line of that text
    // becomes the name.
    page.shapes[idOf('c:7:name')]!.text = textOf('Try\t1/25/2027\t\t2d\nShip\t2/1/2027\n"Two\nlines"');
  });
  expect(names().slice(5)).toEqual(['Develop', 'Try', 'Ship', 'Two']);
  expect(def().tasks[6]).toMatchObject({ start: '2027-01-25', finish: '2027-01-26' });
});

// Point 1 is the finish of a bar and point 0 its start. From finish to start, or with no point at
// all, the link is the plain pair; from start to start it carries its type and a lag of 0.
test.each([
  [1, 0, [5, 7]],
  [0, 0, [5, 7, 'SS', 0]],
  [undefined, undefined, [5, 7]],
])('a connector from end %s of a bar to end %s of another becomes a link', async (begin, end, link) => {
  const [a, b] = [idOf('b:5'), idOf('b:7')];
  store.exec('Connector', (_, page) => {
    const drawn = line(a, b)('new', page);
    page.shapes.new = {
      ...drawn,
      id: 'new',
      conn: { ...drawn.conn!, begin: { shape: a, point: begin }, end: { shape: b, point: end } },
    };
    page.root.push('new');
  });
  // The connector is replaced in a microtask after the edit, so one has to pass before the page is
  // looked at.
  await Promise.resolve();
  expect(store.docPage.shapes.new).toBeUndefined();
  expect(def().links).toContainEqual(link);
  // A single undo takes the link away and must not bring the drawn connector back.
  store.undo();
  expect(def().links).toHaveLength(5);
  expect(store.docPage.shapes.new).toBeUndefined();
});

test('a connector that would close a loop is taken back for good, and a message says why', async () => {
  const [from, to] = def().links[0]!;
  store.exec('Connector', (_, page) => {
    // Drawn against the direction of an existing link, which makes the loop.
    page.shapes.new = { ...line(idOf(`b:${to}`), idOf(`b:${from}`))('new', page), id: 'new' };
    page.root.push('new');
  });
  await Promise.resolve();
  expect(store.docPage.shapes.new).toBeUndefined();
  expect(store.toast?.text).toContain('would close a loop');
  expect(store.canRedo).toBe(false);
});

test('a chart that is dropped at the edge of the page stays in sight while it gets its tasks', () => {
  store.setDoc(newDoc());
  const { scroll } = store;
  store.exec('Drop', (_, page) => {
    page.shapes.new = { id: 'new', kind: 'shape', name: '', x: 1, y: 3, w: 9, h: 2 };
    page.root.push('new');
  });
  // Makes sure that the drop really reached over the edge; otherwise the checks below would show
  // nothing.
  expect(store.docPage.autoBase?.x).toBeGreaterThan(0);
  run('insertGantt', { replace: 'new', tasks: 2, start: '2027-01-04', finish: '2027-01-08' });
  expect(shapeBounds(store.docPage, selectedChart()!).x).toBeLessThan(1);
  // Only the insertion is left to undo, since the drop that it replaced was taken back.
  expect([store.scroll, store.undoLabels()]).toEqual([scroll, ['Insert Gantt Chart']]);
});
