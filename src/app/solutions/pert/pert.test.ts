import { beforeEach, expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { run } from '../../ui/commands.ts';
import './index.ts';

const task = (x: number, y: number, dur: string) => box(x, y, 1, 0.75, { sol: { pert: { dur } } });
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
  expect(['a', 'b', 'c', 'd'].map(figures)).toEqual(['3 0 3 0 3 0', '2 3 5 6 8 3', '4 3 7 3 7 0', '1 7 8 7 8 0']);
  expect(red()).toEqual(['ac', 'cd', 'de']);
  expect(store.toast!.text).toBe('Project length: 8. The critical path is marked in red.');
  // What has nothing to do with a task keeps its look.
  expect(store.docPage.shapes.xy!.style).toBeUndefined();

  store.exec('Longer', (_, page) => {
    page.shapes.b!.sol!.pert!.dur = '7,5';
  });
  run('pertCalculate');
  expect([red(), figures('c'), figures('b')]).toEqual([['ab'], '4 3 7 5.5 9.5 2.5', '7,5 3 10.5 3 10.5 0']);
});

test('links in a loop are told and change nothing', () => {
  store.exec('Back', (_, page) => {
    page.shapes.xy!.conn!.begin = { shape: 'd' };
    page.shapes.xy!.conn!.end = { shape: 'a' };
  });
  const { doc } = store;
  run('pertCalculate');
  expect([store.doc, store.toast!.text]).toEqual([doc, expect.stringContaining('round in a loop')]);
});
