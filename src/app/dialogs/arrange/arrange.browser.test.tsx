/*
 * Drives the arrange dialogs in a browser as a user would: each test puts a drawing on the page,
 * opens a dialog by its command, fills in fields and presses a button. It then reads positions and
 * undo labels from the shared store. A box is given by its center, while the bounds read back
 * begin at the top left corner. Lengths in the model are inches, whatever unit the page shows.
 */
import { expect, test } from 'vitest';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import '../../shell/families/index.ts';
import { check, choose, field, open, press, select, showDrawing, type } from '../testing/dialogs.tsx';
import { layoutName } from './configure-layout.tsx';
import './index.ts';

const bounds = (id: string) => shapeBounds(store.docPage, store.docPage.shapes[id]!);
/**
 * Rounded to six decimals, so that toEqual does not trip over floating-point noise.
 */
const lefts = (...ids: string[]) => ids.map(id => Number(bounds(id).x.toFixed(6)));

test('shapes line up with the first that is no connector, both ways in one step', async () => {
  // The connector is selected first and still does not lead. Box a does: its right edge is 2 + 0.5
  // = 2.5 and its top edge 2 - 0.5 = 1.5.
  const shapes = { c: line([5, 5], [6, 6]), a: box(2, 2, 1, 1), b: box(5, 4, 2, 1), g: group(7, 6, 1, 1, []) };
  showDrawing(drawing(shapes), ['c', 'a', 'b', 'g']);
  await open('alignDialog');
  expect(document.activeElement?.closest('label')?.textContent).toBe('None');
  await choose('Right edges');
  await choose('Top edges');
  await press('OK');
  expect(['a', 'b', 'g'].map(id => [bounds(id).x + bounds(id).w, bounds(id).y])).toEqual(Array(3).fill([2.5, 1.5]));
  expect(store.undoLabels()).toEqual(['Align Shapes']);
  // With both groups left at None, OK must not add an undo step.
  await open('alignDialog');
  await press('OK');
  expect(store.undoLabels()).toHaveLength(1);
});

test('edges stand at equal steps; one choice holds for both directions', async () => {
  // The left edges begin at 1, 1.5 and 5. The outer two stay and the step is (5 - 1) / 2 = 2, so b
  // goes to 3.
  const shapes = { a: box(1.5, 1, 1), b: box(2.5, 2, 2), c: box(5.25, 3, 0.5), l: line([1, 1], [2, 2]) };
  showDrawing(drawing(shapes), ['a', 'b', 'c', 'l']);
  await open('distributeDialog');
  await choose('Distribute top edges');
  // This replaces the choice of top edges made just before, as both groups share one value.
  await choose('Distribute left edges');
  await press('OK');
  expect(lefts('a', 'b', 'c')).toEqual([1, 3, 5]);
  // Two boxes and a line count as two shapes, so OK leaves the page and the undo list as they
  // were.
  store.select(['a', 'b', 'l']);
  await open('distributeDialog');
  await press('OK');
  expect(store.undoLabels()).toEqual(['Distribute Shapes']);
});

test.each([
  ['flow', 'lr', 'flow-lr'],
  ['tree', 'tb', 'tree-tb'],
  ['compact', 'tb', 'compact'],
  ['compact', 'bt', 'compact-bt'],
  ['radial', 'lr', 'radial'],
] as const)('the layout of %s and %s', (style, direction, name) => expect(layoutName(style, direction)).toBe(name));

test('a layout keeps to the page that does not grow, and Apply aligns as OK does', async () => {
  // Twelve boxes linked in a chain need more height than the page has, so the layout shows whether
  // the page may grow.
  const many = Object.fromEntries(Array.from({ length: 12 }, (_, i) => [`s${i}`, box(2, 2, 1, i === 1 ? 2 : 1)]));
  const links = Object.fromEntries(Array.from({ length: 11 }, (_, i) => [`l${i}`, line(`s${i}`, `s${i + 1}`)]));
  showDrawing(drawing({ ...many, ...links }, { units: 'cm', autoSize: false }));
  const { h } = store.docPage;
  await open('layoutDialog');
  await expect.element(field('Enlarge page to fit drawing')).not.toBeChecked();
  await type('Spacing', '1 cm');
  await press('Apply');
  expect(store.docPage.h).toBe(h);
  // One centimeter is stored as 1 / 2.54 inches.
  expect(store.docPage.layout.spacing).toBeCloseTo(1 / 2.54);
  await check('Enlarge page to fit drawing');
  await press('OK');
  expect(store.docPage.autoSize).toBe(true);
  expect(store.docPage.h).toBeGreaterThan(h);
  // A single undo takes back the new height and the autoSize flag, as both belong to the step made
  // by OK.
  store.undo();
  expect(store.docPage).toMatchObject({ h, autoSize: false });
});

test('shapes of one layer stand where the dialog says', async () => {
  // The lower two share a layer but are 0.5 and 2 high, so lining up their tops and lining up
  // their bottoms give different places.
  const shapes = { top: box(4, 1), small: box(2, 4, 1, 0.5), tall: box(6, 4, 1, 2) };
  showDrawing(drawing({ ...shapes, l1: line('top', 'small'), l2: line('top', 'tall') }));
  await open('layoutDialog');
  await select('Alignment', 'Top');
  await press('Apply');
  expect(bounds('small').y).toBeCloseTo(bounds('tall').y);
  await select('Alignment', 'Bottom');
  await press('OK');
  expect(bounds('small').y + bounds('small').h).toBeCloseTo(bounds('tall').y + bounds('tall').h);
});

test('distances are those of the page, upwards and counter-clockwise', async () => {
  showDrawing(drawing({ a: box(2, 5) }, { units: 'cm' }), ['a']);
  await open('moveShapes');
  await type('Horizontal', '0');
  await type('Vertical', '2.54');
  await press('OK');
  // On the page y grows downwards, while the dialog counts upwards: 2.54 cm is 1 inch, and 5 - 1 =
  // 4.
  expect(store.primary).toMatchObject({ x: 2, y: 4 });
  await open('moveShapes');
  await choose('Angle and distance');
  await type('Distance', '5.08 cm');
  // 90 degrees points straight up. 5.08 cm is 2 inches, so the copy lands at 4 - 2 = 2 and the
  // original stays at 4.
  await type('Angle', '90');
  await check('Duplicate the shapes');
  await press('OK');
  expect(Object.values(store.docPage.shapes).map(({ x, y }) => [x, y])).toEqual([
    [2, 4],
    [2, 2],
  ]);
  // The newest step comes first.
  expect(store.undoLabels()).toEqual(['Duplicate Shapes', 'Move Shapes']);
});

test('shapes are repeated in rows and columns, and numbered until the numbers are removed', async () => {
  showDrawing(drawing({ a: box(2, 2, 1, 1, 'Desk') }), ['a']);
  await open('arrayShapes');
  await type('Columns', '2');
  await type('Space between rows', '0.5');
  await press('OK');
  // Columns keep the default gap of 0.25, so the second stands at 2 + 1 + 0.25 = 3.25; the second
  // row is at 2 + 1 + 0.5 = 3.5. The copies are added row by row.
  expect(Object.values(store.docPage.shapes).map(({ x, y }) => [x, y])).toEqual([
    [2, 2],
    [3.25, 2],
    [2, 3.5],
    [3.25, 3.5],
  ]);
  const texts = () =>
    Object.values(store.docPage.shapes).map(({ text }) => text!.paras[0]!.runs.map(({ t }) => t).join(''));
  await open('numberShapes');
  await type('Prefix text', 'No. ');
  await type('Interval', '10');
  await press('OK');
  expect(texts()).toEqual(['No. 1 Desk', 'No. 11 Desk', 'No. 21 Desk', 'No. 31 Desk']);
  // One selected shape is enough here: the numbers go from all four.
  store.select(['a']);
  await open('numberShapes');
  await press('Remove Numbers');
  expect(texts()).toEqual(Array(4).fill('Desk'));
});
