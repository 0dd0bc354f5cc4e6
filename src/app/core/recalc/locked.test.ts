/*
 * Runs edits that would make a callout, a glued shape, a list member or a container follow, and
 * checks that the shape called held, on a locked layer, keeps its place and size.
 */
import { expect, test } from 'vitest';
import { newLayer } from '../model/create.ts';
import { moveShapes } from '../pages/move.ts';
import { EditorStore, type Recipe } from '../store/store.ts';
import { box, drawing } from '../testing/drawing.ts';
import type { Page } from '../types/index.ts';

const layer = { ...newLayer('Locked'), lock: true };
const locked = { layers: [layer.id] };

/**
 * Size counts as well as position, since a container could follow its member by growing about an
 * unmoved middle.
 */
const place = ({ shapes }: Page, id: string) => {
  const { x, y, w, h } = shapes[id]!;
  return [x, y, w, h];
};

test.each<[string, Parameters<typeof drawing>[0], Recipe]>([
  [
    'a callout beside its target',
    { a: box(1, 1), held: box(1, 3, 1, 1, { ...locked, callout: { target: 'a' } }) },
    (_, page) => moveShapes(page, ['a'], 1, 1),
  ],
  [
    'a shape that is glued to another',
    { a: box(1, 1), held: box(2, 1, 1, 0.75, { ...locked, glue2d: { shape: 'a', point: 1, from: 3 } }) },
    (_, page) => moveShapes(page, ['a'], 1, 1),
  ],
  [
    'a member of a list',
    {
      list: box(3, 3, 1.2, 2, { cont: { kind: 'list', members: ['a', 'held'] } }),
      a: box(3, 2.5, 1, 0.5, { memberOf: 'list' }),
      held: box(3, 3.1, 1, 0.5, { memberOf: 'list', ...locked }),
    },
    (_, page) => Object.assign(page.shapes.a!, { h: 1 }),
  ],
  [
    'a container that follows its members',
    {
      held: box(3, 3, 3, 3, { ...locked, cont: { kind: 'container', members: ['a'], autoResize: 'fit' } }),
      a: box(3, 3, 1, 0.5, { memberOf: 'held' }),
    },
    (_, page) => Object.assign(page.shapes.a!, { w: 4 }),
  ],
])('%s stays on its locked layer', (_, shapes, recipe) => {
  const store = new EditorStore();
  // The page needs the layer itself, because held refers to it only by id. The place is read after
  // loading, so the comparison covers the edit alone.
  store.setDoc(drawing(shapes, { layers: [layer] }));
  const was = place(store.docPage, 'held');
  store.exec('Edit', recipe);
  expect(place(store.docPage, 'held')).toEqual(was);
});
