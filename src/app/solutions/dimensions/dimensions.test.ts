import { beforeEach, expect, test } from 'vitest';
import { thinShapeAt } from '../../canvas/view/hit.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Shape } from '../../core/types/index.ts';
import type { DimensionData } from '../../library/stencils/dimensioning.ts';
import { C, enabled, run } from '../../ui/commands.ts';
import './commands.ts';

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

test('points of a baseline halve the widest gap', () => {
  for (let i = 0; i < 3; i++) run('dimAddPoint');
  expect(dimOf('base').marks).toEqual([0.5, 0.25, 0.75]);
  run('dimRemovePoint');
  expect(dimOf('base').marks).toEqual([0.5, 0.25]);
  store.select(['aligned']);
  expect(enabled('dimRemovePoint')).toBe(false);
});

test('a dimension goes to the other side and back, an ordinate stays on its own', () => {
  run('dimFlip');
  expect([dimOf('aligned').offset, dimOf('ordinate').offset]).toEqual([-0.375, 0.1]);
  run('dimFlip');
  expect(dimOf('aligned').offset).toBe(0.375);
});

test('units and precision are set, and left to the page again', () => {
  run('dimPrecision', { units: 'mm', precision: '0.0' });
  expect(dimOf('aligned')).toEqual({ kind: 'aligned', units: 'mm', precision: '0.0' });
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
  expect(thinShapeAt(doc, doc.pages[0]!, { x: 3, y: 1 })).toBe('wall');
});
