/*
 * Runs the two layer dialogs in a browser against a small drawing and checks the document that
 * results. Each test shows its own drawing, works the controls by their labels and reads the store
 * after OK. Undo and the undo labels show that one OK is one step.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { newLayer } from '../../core/model/create.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import { faults } from '../../core/testing/random.ts';
import type { Layer } from '../../core/types/index.ts';
import '../../shell/families/index.ts';
import { check, dialog, field, open, press, showDrawing, type } from '../testing/dialogs.tsx';
import './index.ts';

/**
 * `id` is set after the defaults, so that the fixtures can name layers by known ids.
 */
const layer = (id: string, more: Partial<Layer> = {}): Layer => ({ ...newLayer(id), id, ...more });
const shape = (id: string) => store.docPage.shapes[id]!;

/**
 * `a` and `g` are on x alone and `b` is on x and y. `m`, the member of `g`, and the line `l` have
 * no layers.
 */
const shapes = {
  a: box(2, 2, 1, 1, { layers: ['x'] }),
  b: box(4, 2, 1, 1, { layers: ['x', 'y'] }),
  m: box(0.5, 0.5),
  g: group(6, 2, 1, 1, ['m'], { layers: ['x'] }),
  l: line('a', 'b'),
};
const guides = [{ id: 'g1', vertical: true, pos: 1, layers: ['x', 'z'] }];

test('a layer goes with all that is on it alone, also what groups hold', async () => {
  showDrawing(drawing(shapes, { layers: [layer('x', { lock: true }), layer('y'), layer('z')], guides }));
  await open('layerProperties');
  // Removes x, since the first row is current when the dialog opens.
  await press('Remove');
  await check('Remove shapes that are only on removed layers');
  await check('Remove unreferenced layers');
  await press('OK');
  // `a` and `g` were on x alone, and `m` goes with its group. `b` is still on y, and the line
  // stays although the shape at one end is gone.
  expect(Object.keys(store.docPage.shapes)).toEqual(['b', 'l']);
  expect(faults(store.docPage)).toEqual([]);
  expect([shape('b').layers, store.docPage.guides[0]!.layers]).toEqual([['y'], ['z']]);
  // Only the guide keeps z in use.
  expect(store.docPage.layers.map(({ id }) => id)).toEqual(['y', 'z']);
  store.undo();
  expect(store.docPage.layers).toHaveLength(3);
});

test('shapes outlive their layer; a new layer has a free name and a colour shines through', async () => {
  showDrawing(drawing(shapes, { layers: [layer('x', { color: '#ff0000' }), layer('Layer 2')] }));
  await open('layerProperties');
  await type('Transparency: x', '100');
  await press('New...');
  await press('New...');
  await userEvent.keyboard('Pipes');
  await press('OK');
  expect(store.docPage.layers.map(({ name }) => name)).toEqual(['x', 'Layer 2', 'Layer 3', 'Pipes']);
  expect(store.docPage.layers[0]!.transparency).toBe(1);
  await open('layerProperties');
  await type('Transparency: x', '0');
  // Row 0 is the heading, so this is the row of x.
  await dialog().getByRole('row').nth(1).click();
  await press('Remove');
  await press('OK');
  // The key itself is gone, not left as an empty list.
  expect(shape('a')).not.toHaveProperty('layers');
  await open('layerProperties');
  await press('OK');
  // Three times OK but two labels: the last one changed nothing and left no undo step.
  expect(store.undoLabels()).toEqual(['Layer Properties', 'Layer Properties']);
});

test('shapes on unlike layers keep what the user leaves alone; members go with their group', async () => {
  showDrawing(drawing(shapes, { layers: [layer('x'), layer('y'), layer('z')] }), ['a', 'b', 'g']);
  await open('assignLayer');
  // Of the three selected shapes only `b` is on y.
  await expect.element(field('y')).toBePartiallyChecked();
  await check('x');
  await check('z');
  await press('OK');
  // y was never touched, so only `b` has it. `m` takes over the layers of `g`.
  expect(['a', 'b', 'g', 'm'].map(id => shape(id).layers)).toEqual([['z'], ['y', 'z'], ['z'], ['z']]);
  await open('assignLayer');
  await press('None');
  await press('New...');
  await expect.element(field('Layer 4')).toBeChecked();
  await userEvent.keyboard('Answers');
  // The new layer starts out checked, so this takes the check off; the layer is added all the
  // same, with no shape on it.
  await check('Answers');
  await press('OK');
  expect(shape('b')).not.toHaveProperty('layers');
  expect(store.docPage.layers.map(({ name }) => name)).toEqual(['x', 'y', 'z', 'Answers']);
  expect(store.undoLabels()).toHaveLength(2);
});
