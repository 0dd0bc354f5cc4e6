/*
 * Runs the PERT commands on a small network and checks dates, critical links, stacking order and
 * messages. Each test starts from the same undated drawing, so dates appear once `pertCalculate`
 * has run, and later edits then exercise the hook that follows them.
 */
import { beforeEach, expect, test } from 'vitest';
import { deleteShapes } from '../../core/pages/delete.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { run } from '../../ui/commands.ts';
import './index.ts';

const task = (x: number, y: number, dur: string) => box(x, y, 1, 0.75, { sol: { pert: { dur } } });
/**
 * A box without dates gives its duration and five blanks, as in '2     '.
 */
const figures = (id: string) => {
  const { dur, es, ef, ls, lf, slack } = store.docPage.shapes[id]!.sol!.pert!;
  return [dur, es, ef, ls, lf, slack].join(' ');
};
const red = () =>
  Object.values(store.docPage.shapes)
    .filter(({ style }) => style?.line?.color === '#d63b2f')
    .map(({ id }) => id);

beforeEach(() => {
  store.setDoc(
    drawing({
      a: task(1, 2, '3'),
      b: task(4, 1, '2'),
      c: task(4, 3, '4'),
      d: task(7, 3, '1'),
      end: box(9, 3),
      x: box(1, 6),
      y: box(4, 6),
      ab: line('a', 'b'),
      ac: line('a', 'c'),
      cd: line('c', 'd'),
      de: line('d', 'end'),
      xy: line('x', 'y'),
    }),
  );
});

test('dates, slack and the critical path follow from durations and links', () => {
  run('pertCalculate');
  // Task b could end at 5, but nothing waits for it, so it may end with the project at 8: slack 3.
  // The chain a, c, d takes 3 + 4 + 1 = 8 and has none.
  expect(['a', 'b', 'c', 'd'].map(figures)).toEqual(['3 0 3 0 3 0', '2 3 5 6 8 3', '4 3 7 3 7 0', '1 7 8 7 8 0']);
  // The plain box `end` counts as a task of duration 0, which makes `de` critical too.
  expect(red()).toEqual(['ac', 'cd', 'de']);
  expect(store.toast!.text).toBe('Project length: 8. The critical path is marked in red.');
  // What has nothing to do with a task keeps its look.
  expect(store.docPage.shapes.xy!.style).toBeUndefined();

  store.exec('Longer', (_, page) => {
    page.shapes.b!.sol!.pert!.dur = '7,5';
  });
  // The comma is read as a decimal mark: b now ends at 3 + 7.5 = 10.5. Task c must end by 9.5,
  // before d, and gains a slack of 2.5. No command was run for this.
  expect([red(), figures('c'), figures('b')]).toEqual([['ab'], '4 3 7 5.5 9.5 2.5', '7,5 3 10.5 3 10.5 0']);
});

test('durations may have a unit, and what can not be read is said', () => {
  store.exec('Units', (_, page) => {
    for (const [id, dur] of Object.entries({ a: '3 days', b: '2d', c: 'soon' })) page.shapes[id]!.sol!.pert!.dur = dur;
  });
  run('pertCalculate');
  // With c taken as 0, b sets the length: 3 + 2 = 5.
  expect(['a', 'b', 'c'].map(figures)).toEqual(['3 days 0 3 0 3 0', '2d 3 5 3 5 0', 'soon 3 3 4 4 1']);
  expect(store.toast!.text).toMatch(/^Project length: 5\..* counts as 0: "soon"\.$/);
});

test('the critical path lies on the other links, where it may share its way with them', () => {
  store.exec('Longer', (_, page) => {
    page.shapes.b!.sol!.pert!.dur = '9';
  });
  run('pertCalculate');
  // `ab` moves to the last of the four places held by links. `xy` joins no task, so it keeps its
  // own place behind them.
  expect([red(), store.docPage.root.slice(-5)]).toEqual([['ab'], ['ac', 'cd', 'de', 'ab', 'xy']]);
});

test('once calculated, dates and the critical path follow each edit', () => {
  store.exec('Shorter', (_, page) => {
    page.shapes.a!.sol!.pert!.dur = '1';
  });
  // Nothing was calculated yet, so the edit writes no dates.
  expect(figures('b')).toBe('2     ');
  run('pertCalculate');
  store.exec('Delete', (_, page) => deleteShapes(page, ['c']));
  // With c gone, d still starts at 1, when a ends, and b sets the length: 1 + 2 = 3.
  expect([figures('d'), red()]).toEqual(['1 1 2 2 3 1', ['ab']]);
  store.exec('Link', (_, page) => {
    page.shapes.xy!.conn!.begin = { shape: 'b' };
    page.shapes.xy!.conn!.end = { shape: 'd' };
  });
  // Now d waits for b: it runs from 3 to 4 and ends the project, so the whole chain is critical.
  expect([figures('d'), red()]).toEqual(['1 3 4 3 4 0', ['ab', 'de', 'xy']]);
  // What somebody typed in place of the dates stays.
  store.exec('Type', (_, page) => {
    page.shapes.d!.sol!.pert!.es = '9 May';
  });
  store.exec('Longer', (_, page) => {
    page.shapes.a!.sol!.pert!.dur = '5';
  });
  // The typed date makes the page count as not calculated, so the longer a moves nothing.
  expect(figures('d')).toBe('1 9 May 4 3 4 0');
});

test('links in a loop are told and change nothing', () => {
  store.exec('Back', (_, page) => {
    page.shapes.xy!.conn!.begin = { shape: 'd' };
    page.shapes.xy!.conn!.end = { shape: 'a' };
  });
  const { doc } = store;
  run('pertCalculate');
  // The links a to c, c to d and d to a form the loop.
  expect([store.doc, store.toast!.text]).toEqual([doc, expect.stringContaining('round in a loop')]);
});
