/*
 * Tests what commands and edits do to dimensions, scale bars and typed text. Before each test the
 * store gets a fresh drawing with four shapes selected, and `run` acts on that selection. Results
 * are read back from the store's page, or as label text and line points from `dimGeometry`. The
 * imports without names are there for their effects alone.
 */
import { beforeEach, expect, test } from 'vitest';
import { shapeAt } from '../../canvas/snap/shape-at.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { flipShapes, rotateShapes } from '../../core/pages/turn.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import type { DimensionData } from '../../library/stencils/dimensioning.ts';
import { type DimensionLine, dimGeometry } from '../../render/dimension/dimension.ts';
import { C, enabled, run } from '../../ui/commands.ts';
import '../../library/stencils/index.ts';
import './commands.ts';
import './scale-bar.ts';
import './turned.ts';
import './typed-text.ts';

/**
 * Three inches long and level at y = 1, from which the expected lengths and places follow. A `sol`
 * in `more` would replace the dimension data whole.
 */
const dimension = (dim: DimensionData, more: Partial<Shape> = {}) => line([1, 1], [4, 1], { sol: { dim }, ...more });
const dimOf = (id: string) => store.docPage.shapes[id]!.sol!.dim!;

beforeEach(() => {
  store.setDoc(
    drawing({
      base: dimension({ kind: 'baseline' }),
      aligned: dimension({ kind: 'aligned' }, { text: textOf('about <>') }),
      ordinate: dimension({ kind: 'ordinate', offset: -1 }),
      room: box(2, 3),
    }),
  );
  store.select(['base', 'aligned', 'ordinate', 'room']);
});

// Marks are fractions of the length: 0.5 splits 0 to 1, the tie between the halves goes to the
// first as 0.25, then 0.75 halves the gap from 0.5 to 1.
test('points of a baseline halve the widest gap', () => {
  for (let i = 0; i < 3; i++) run('dimAddPoint');
  expect(dimOf('base').marks).toEqual([0.5, 0.25, 0.75]);
  run('dimRemovePoint');
  expect(dimOf('base').marks).toEqual([0.5, 0.25]);
  store.select(['aligned']);
  expect(enabled('dimRemovePoint')).toBe(false);
});

// `aligned` begins without an offset, so the first flip writes the negated default of 0.375. The
// ordinate goes from -1 to 0.1 and not to 1, so more than its sign changes.
test('a dimension goes to the other side and back, an ordinate stays on its own', () => {
  run('dimFlip');
  expect([dimOf('aligned').offset, dimOf('ordinate').offset]).toEqual([-0.375, 0.1]);
  run('dimFlip');
  expect(dimOf('aligned').offset).toBe(0.375);
});

test('units and precision are set, and left to the page again', () => {
  run('dimPrecision', { units: 'mm', precision: '0.0' });
  expect(dimOf('aligned')).toEqual({ kind: 'aligned', units: 'mm', precision: '0.0' });
  // An unknown unit must add no undo step: three runs leave two.
  run('dimPrecision', { units: 'parsec' });
  run('dimPrecision', { units: 'page', precision: '' });
  expect(dimOf('aligned')).toEqual({ kind: 'aligned' });
  expect(store.undoLabels()).toHaveLength(2);
});

test('typed text gives way to the measured one', () => {
  expect(C.dimResetText!.enabled!()).toBe(true);
  run('dimResetText');
  expect([store.docPage.shapes.aligned!.text, enabled('dimResetText')]).toEqual([undefined, false]);
});

test('a category is kept in the shape data, once and not too long', () => {
  run('assignCategory', '  Kitchen ');
  run('assignCategory', 'x'.repeat(100));
  expect(store.docPage.shapes.room!.data).toEqual([
    { key: 'Category', label: 'Category', type: 'string', value: 'x'.repeat(80) },
  ]);
  expect(store.docPage.shapes.base!.data).toBeUndefined();
});

test('a dimension leaves free what it measures', () => {
  const doc = drawing({ wall: line([1, 1], [4, 1], { sol: { wall: {} } }), d: dimension({ kind: 'aligned' }) });
  expect(shapeAt(doc, doc.pages[0]!, { x: 3, y: 1 })?.id).toBe('wall');
});

test('dimensions that are turned or mirrored measure the same on the same side', () => {
  const dims = (...kinds: DimensionData[]) =>
    drawing(Object.fromEntries(kinds.map((dim, i) => [`d${i}`, dimension(dim)]))).pages[0]!;
  // Gives the first point of the dimension line with the label, so that a wrong side shows even
  // where the length is right. Unturned, `level` would give (1, 0.5).
  const after = (dim: DimensionData, change: (page: Page) => void) => {
    const page = dims(dim);
    change(page);
    const line = page.shapes.d0 as DimensionLine;
    const { lines, labels } = dimGeometry(page, line, 0.1);
    const [p] = lines.find(({ role }) => role === 'dim')!.pts;
    return [labels.at(-1)!.text, rounded(p!.x, 3), rounded(p!.y, 3)];
  };
  const turn = (degrees: number) => (page: Page) => rotateShapes(page, ['d0'], degrees, { x: 0, y: 0 });
  const mirror = (horizontal: boolean) => (page: Page) => flipShapes(page, ['d0'], horizontal);
  const level: DimensionData = { kind: 'horizontal', offset: 0.5 };
  expect([90, 180, -90].map(degrees => after(level, turn(degrees)))).toEqual([
    ['3"', 0.5, -1],
    ['3"', -1, -0.5],
    ['3"', -0.5, 1],
  ]);
  // Left horizontal, it would measure 3 × cos 30°, about 2.6 inches, so it has to measure along
  // the turned line instead.
  expect(after(level, turn(30))[0]).toBe('3"');
  expect(after(level, mirror(false))).toEqual(['3"', 1, 1.5]);
  expect(after({ kind: 'aligned', offset: 0.5 }, mirror(true))).toEqual(['3"', 4, 0.5]);
  expect(after({ kind: 'baseline', offset: 0.5 }, turn(90))).toEqual(['3"', 0.5, -1]);
});

test.each([
  [{ page: 0.25, drawing: 1, unit: 'ft' }, 'Feet', 8],
  [{ page: 1 / 2.54, drawing: 0.5, unit: 'm' }, 'Meters', 2],
  [{ page: 1 / 2.54, drawing: 2, unit: 'm' }, 'Meters', 10],
])('a new scale bar counts in the unit of its page, in round numbers: %o', (scale, unit, length) => {
  const doc = drawing({});
  store.setDoc({ ...doc, pages: [{ ...doc.pages[0]!, scale }] });
  dropMaster(builtinMaster('ann.scaleBar')!, { x: 4, y: 4 });
  const bar = store.primary!;
  // Turns page inches into units of the drawing: 2 inches at 0.25 inch to the foot are 2 / 0.25 ×
  // 1 = 8 feet.
  expect([plainTextOf(bar), rounded((bar.w / scale.page) * scale.drawing, 6)]).toEqual([unit, length]);
  expect(store.undoLabels()).toHaveLength(1);
});

// Text is carried on where its number is the length measured at the time of typing. 125 isn't that
// length, 1120 only ends in its digits, and a plain word beside the number keeps the text as
// typed.
test.each([
  ['120 mm ±0.2', '140 mm ±0.2'],
  ['2x 120 mm', '2x 140 mm'],
  ['120 ±0.2', '140 ±0.2'],
  ['120 H7', '140 H7'],
  ['120 mm', '140 mm'],
  ['125 mm ±0.2', '125 mm ±0.2'],
  ['1120 mm', '1120 mm'],
  ['120 holes', '120 holes'],
  ['see note 120', 'see note 120'],
])('of what is typed on a dimension, what was measured is measured on: %s', (typed, expected) => {
  const dim: DimensionData = { kind: 'aligned', style: 'eng', units: 'mm' };
  store.setDoc(drawing({ dim: line([1, 1], [1 + 120 / 25.4, 1], { sol: { dim } }) }));
  store.exec('Edit Text', (_, page) => void Object.assign(page.shapes.dim!, { text: textOf(typed) }));
  const says = () => dimGeometry(store.docPage, store.docPage.shapes.dim as DimensionLine, 0.1).labels[0]!.text;
  expect(says()).toBe(typed);
  // The end moves in an edit of its own, so the length is still 120 mm when the text is typed.
  store.exec('Move End', (_, page) => {
    const end = { x: 1 + 140 / 25.4, y: 1 };
    Object.assign(page.shapes.dim!, { end, route: [{ x: 1, y: 1 }, end] });
  });
  expect(says()).toBe(expected);
});
