import { expect, test } from 'vitest';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { faults } from '../../core/testing/random.ts';
import type { Page } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import { templateById } from '../../library/templates/catalogue.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import { run } from '../../ui/commands.ts';
import '../lanes/index.ts';
import './index.ts';

const lanesOn = ({ shapes }: Page) =>
  Object.fromEntries(
    Object.values(shapes).flatMap(step => {
      const lane = shapes[step.memberOf ?? ''];
      return lane?.sol?.cff === 'lane' ? [[plainTextOf(step), plainTextOf(lane)]] : [];
    }),
  );

test('steps that get a page of their own bring their lanes, and the step in their place says whose it is', () => {
  store.setDoc(makeFromTemplate(templateById('cff'), 'us', 0));
  const named = (text: string) => Object.values(store.docPage.shapes).find(shape => plainTextOf(shape) === text)!;
  store.select(['Check order', 'In stock?', 'Ship order'].map(text => named(text).id));
  run('subFromSelection');
  const [here, there] = store.doc.pages as [Page, Page];
  expect(lanesOn(there)).toEqual({
    Start: 'Sales',
    'Check order': 'Sales',
    'In stock?': 'Sales',
    'Ship order': 'Fulfillment',
    End: 'Sales',
  });
  const made = named(there.name);
  expect(made.data?.find(({ key }) => key === 'Function')?.value).toBe('Sales, Fulfillment');
  expect(shapeBounds(here, made).h).toBeGreaterThan(4);
  expect([here, there].flatMap(faults)).toEqual([]);
});

test('several ways into a page of its own say which question and answer they come from', () => {
  const step = (x: number, y: number, text: string, master = 'flow.process') =>
    box(x, y, 1, 0.75, { master, text: textOf(text) });
  const flow = (from: string, to: string, text: string) =>
    line(from, to, { master: 'conn.dynamic', text: textOf(text) });
  store.setDoc(
    drawing({
      urgent: step(3, 1, 'Urgent?', 'flow.decision'),
      insured: step(7, 1, 'Insured?', 'flow.decision'),
      a: step(2, 3, 'Treat'),
      b: step(4, 3, 'Wait'),
      c: step(7, 3, 'Bill'),
      ua: flow('urgent', 'a', 'Yes'),
      ub: flow('urgent', 'b', 'No'),
      ic: flow('insured', 'c', 'Yes'),
    }),
  );
  store.select(['a', 'b', 'c']);
  run('subFromSelection');
  const { shapes } = store.doc.pages[1]!;
  const start = Object.values(shapes).find(shape => plainTextOf(shape) === 'Start')!;
  const ways = Object.values(shapes).filter(({ conn }) => conn?.begin?.shape === start.id);
  expect(ways.map(way => [plainTextOf(way), way.conn!.end!.shape])).toEqual([
    ['Urgent? Yes', 'a'],
    ['Urgent? No', 'b'],
    ['Insured? Yes', 'c'],
  ]);
  expect(start.y).toBeLessThan(shapes.a!.y - 1);
});
