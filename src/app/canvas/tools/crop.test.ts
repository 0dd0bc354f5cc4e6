import { expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { box as boxOf, dragHandle, open } from './testing/mouse.ts';

test('the crop tool moves the sides of a picture, which stays where it is', () => {
  open(drawing({ photo: box(3, 3, 4, 2, { kind: 'image', image: { asset: 'a' } }) }));
  store.select(['photo']);
  store.setTool('crop');
  const crop = () => store.docPage.shapes.photo!.image!.crop;

  // Its box goes from 1,2 to 5,4.
  dragHandle('se', [
    [5, 4],
    [4, 3.5],
  ]);
  expect([boxOf('photo'), crop()]).toEqual([[2.5, 2.75, 3, 1.5], { l: 0, t: 0, r: 0.25, b: 0.25 }]);
  dragHandle('w', [
    [1, 3],
    [2, 3],
  ]);
  expect([boxOf('photo'), crop()]).toEqual([[3, 2.75, 2, 1.5], { l: 0.25, t: 0, r: 0.25, b: 0.25 }]);
  expect(store.undoLabel).toBe('Crop');

  // There is nothing beyond the picture's own edge.
  dragHandle('w', [
    [2, 3],
    [0.2, 3],
  ]);
  expect([boxOf('photo'), crop()]).toEqual([[2.5, 2.75, 3, 1.5], { l: 0, t: 0, r: 0.25, b: 0.25 }]);
});
