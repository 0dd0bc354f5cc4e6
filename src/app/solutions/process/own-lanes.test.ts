/*
 * Turns selected steps of charts with lanes, of plain flowcharts and of pools into pages of their
 * own, and looks at both pages afterwards. Each test puts a drawing in the shared store, selects
 * steps by id and runs `subFromSelection`; the first page then holds the step that stands for
 * them, and the second one what was moved. Texts rather than ids are compared where the command or
 * the template makes the shapes.
 */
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

/**
 * Shapes whose container isn't a lane are left out. A lane within another one counts as a member
 * too, so nested pools show up as `Sales: 'Firm'` beside their steps.
 */
const lanesOn = ({ shapes }: Page) =>
  Object.fromEntries(
    Object.values(shapes).flatMap(step => {
      const lane = shapes[step.memberOf ?? ''];
      return lane?.sol?.cff === 'lane' ? [[plainTextOf(step), plainTextOf(lane)]] : [];
    }),
  );

test('steps that get a page of their own bring their lanes, and the step in their place says whose it is', () => {
  store.setDoc(makeFromTemplate(templateById('cff'), 'us', 0));
  // The page is read anew at each call, so the same helper finds the template's steps before the
  // command and the new step after it.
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
  // The step reaches over both lanes, as nothing that stayed behind is in its way; otherwise it
  // would keep its height and get their names in its text.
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
  // The two questions are outside of the new page, so their texts are put before the answers:
  // `Urgent?` and `Yes` become `Urgent? Yes`. Without them, two of the three ways would just say
  // `Yes`.
  expect(ways.map(way => [plainTextOf(way), way.conn!.end!.shape])).toEqual([
    ['Urgent? Yes', 'a'],
    ['Urgent? No', 'b'],
    ['Insured? Yes', 'c'],
  ]);
  expect(start.y).toBeLessThan(shapes.a!.y - 1);
});

test('steps of a pool with lanes are in these on their own page, too', () => {
  const pool = (x: number, y: number, w: number, h: number, name: string, members: string[], more = {}) =>
    box(x, y, w, h, {
      master: 'bpmn.pool',
      sol: { cff: 'lane', dir: 'h' },
      cont: { kind: 'swimlane', members, heading: 'left' },
      text: textOf(name),
      ...more,
    });
  const task = (x: number, y: number, name: string, memberOf: string) =>
    box(x, y, 1, 0.75, { master: 'bpmn.task', text: textOf(name), memberOf });
  store.setDoc(
    drawing({
      firm: pool(5, 3, 8, 4, 'Firm', ['sales', 'store']),
      sales: pool(5.2, 2, 7.6, 2, 'Sales', ['a', 'b'], { memberOf: 'firm' }),
      store: pool(5.2, 4, 7.6, 2, 'Store', ['c'], { memberOf: 'firm' }),
      a: task(3, 2, 'Sell', 'sales'),
      b: task(5, 2, 'Order', 'sales'),
      c: task(7, 4, 'Pack', 'store'),
      ab: line('a', 'b', { master: 'conn.dynamic' }),
      bc: line('b', 'c', { master: 'conn.dynamic' }),
    }),
  );
  store.select(['b', 'c']);
  run('subFromSelection');
  const [here, there] = store.doc.pages as [Page, Page];
  expect(lanesOn(there)).toMatchObject({ Sales: 'Firm', Store: 'Firm', Order: 'Sales', Pack: 'Store' });
  // Only the lanes that directly hold the moved steps are named, not `Firm` around them.
  expect(plainTextOf(store.primary!)).toContain('Sales, Store');
  expect([here, there].flatMap(faults)).toEqual([]);
});
