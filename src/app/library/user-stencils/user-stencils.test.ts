/*
 * Runs the stencil functions against a folder that is only a map from paths to texts, with the
 * real store and task queue. Tests write to the map directly to play another window or a copied
 * file, then call the functions and look at the files, the loaded stencils and the store. Loaded
 * stencils live in module state, so each test begins by reading the emptied folder.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Bridge } from '../../../../host/bridge.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Master } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import {
  addMasterToUserStencil,
  addToMyShapes,
  describeUserMaster,
  loadUserStencils,
  newUserStencil,
  removeUserMaster,
  renameUserMaster,
  replaceUserMaster,
  userStencils,
  userStencilsLoaded,
} from './my-shapes.ts';
import { stencilMaster } from './stencil-master.ts';

let files: Map<string, string>;
let writes: number;
let restore: () => void;

/**
 * The least that the reader accepts as a master: texts for id and name, finite sizes and a
 * geometry with a text as its type.
 */
const master = (id: string, name = id): Master => ({ id, name, kind: 'shape', w: 1, h: 1, geom: { t: 'none' } });
const put = (path: string, id: string, masters: Master[], name = id) =>
  files.set(path, JSON.stringify({ id, name, masters }));
const saved = (path: string) => JSON.parse(files.get(path)!);
const names = (path: string) => saved(path).masters.map(({ name }: Master) => name);

beforeEach(async () => {
  files = new Map();
  writes = 0;
  const host: Partial<Bridge> = {
    info: async () => ({ myShapes: '/my', platform: 'linux' }) as Awaited<ReturnType<Bridge['info']>>,
    mkdir: async () => true,
    exists: async path => files.has(path),
    list: async () => [...files.keys()],
    // A missing file rejects, so that callers take the same way as for a failed read.
    readText: async path => files.get(path) ?? Promise.reject(new Error('There is no such file.')),
    writeFile: async (path, data) => {
      writes++;
      files.set(path, String(data));
      return true;
    },
  };
  restore = setBridge(host);
  store.stencils = ['basic'];
  // Replaces the stencils that the test before left in memory; the new map is still empty, so the
  // list becomes empty too.
  await loadUserStencils();
});
afterEach(() => restore());

test('stencils are read from the folder, and what is none is passed over', async () => {
  put('/my/a.ovstencil', 'st1', [master('um1')]);
  files.set('/my/bad.ovstencil', 'no JSON');
  files.set('/my/b.ovstencil', '{"masters":[{"id":5},null]}');
  await loadUserStencils();
  // The broken JSON gives no stencil at all. The file without id and name still gives one, known
  // by its path and called as its file, but neither of its two entries passes as a master.
  expect(userStencils()).toEqual([
    { id: 'user:st1', name: 'st1', path: '/my/a.ovstencil', masters: [master('um1')] },
    { id: 'user:/my/b.ovstencil', name: 'b', path: '/my/b.ovstencil', masters: [] },
  ]);
});

test('stencils whose names make the same file name get files of their own', async () => {
  // All three start together, yet run one by one: each looks for a free path after the one before
  // has written its file.
  const made = await Promise.all(['A/B', 'A:B', 'A/B'].map(newUserStencil));
  expect(made.map(stencil => stencil!.path)).toEqual([
    '/my/A_B.ovstencil',
    '/my/A_B (2).ovstencil',
    '/my/A_B (3).ovstencil',
  ]);
  expect(saved('/my/A_B (2).ovstencil').name).toBe('A:B');
});

test('a change is made in the file as another window left it', async () => {
  put('/my/a.ovstencil', 'st1', [master('um1'), master('um2')]);
  await loadUserStencils();
  // Not loaded on purpose: memory still knows two masters, and um3 is found only because each
  // change reads the file again first.
  put('/my/a.ovstencil', 'st1', [master('um1'), master('um2'), master('um3')]);
  await Promise.all([
    renameUserMaster('user:st1', 'um1', 'One'),
    removeUserMaster('user:st1', 'um2'),
    addMasterToUserStencil(master('any', 'New'), 'user:st1'),
  ]);
  expect(names('/my/a.ovstencil')).toEqual(['One', 'um3', 'New']);
  // The added master came with the id "any"; its copy has a new one that begins with "um".
  expect(userStencils()[0]!.masters.map(({ id }) => id.slice(0, 2))).toEqual(['um', 'um', 'um']);
  expect(store.toast!.text).toBe('Added New to st1.');

  // No master has this id, so the edit gives undefined and the file isn't written.
  const before = writes;
  await replaceUserMaster('user:st1', master('gone'));
  expect(writes).toBe(before);
});

test('Undo brings a deleted master back, in the file as another window left it, and Redo takes it away', async () => {
  store.setDoc(drawing({}));
  put('/my/a.ovstencil', 'st1', [master('um1'), master('um2'), master('um3')]);
  await loadUserStencils();
  await removeUserMaster('user:st1', 'um2');
  await renameUserMaster('user:st1', 'um1', 'One');
  await addMasterToUserStencil(master('any', 'New'), 'user:st1');
  // Undo doesn't wait for the file. Waiting for the stencils queues an empty task behind that
  // write, so the file is up to date when it ends.
  const now = async () => {
    await userStencilsLoaded();
    return names('/my/a.ovstencil');
  };
  // The newest step comes first. Adding a master leaves no step, and changes of a stencil don't
  // make the drawing dirty.
  expect([store.undoLabels(), store.dirty]).toEqual([['Rename Master', 'Delete Master'], false]);
  store.undo();
  expect(await now()).toEqual(['um1', 'um3', 'New']);
  store.undo();
  // um2 was at index 1 when it was deleted and is put back there, before um3, though New has been
  // added since.
  expect(await now()).toEqual(['um1', 'um2', 'um3', 'New']);
  store.redo();
  expect(await now()).toEqual(['um1', 'um3', 'New']);
});

test('Undo leaves a master alone that another window has changed since', async () => {
  store.setDoc(drawing({}));
  put('/my/a.ovstencil', 'st1', [master('um1')]);
  await loadUserStencils();
  await renameUserMaster('user:st1', 'um1', 'One');
  // The rename left a width of 1 and the file now has 2, so the master isn't as it was left and
  // Undo writes nothing.
  put('/my/a.ovstencil', 'st1', [{ ...master('um1', 'One'), w: 2 }]);
  store.undo();
  await userStencilsLoaded();
  expect(saved('/my/a.ovstencil').masters).toMatchObject([{ name: 'One', w: 2 }]);
  expect(store.toast!.text).toContain('"One" was changed elsewhere');
});

test('a copied stencil file is a stencil of its own', async () => {
  put('/my/a.ovstencil', 'st1', [master('um1')]);
  // Both files claim st1 and neither is called as its stencil is, so the first one read keeps the
  // id and this one is known by its path.
  put('/my/b.ovstencil', 'st1', [master('um2')]);
  await loadUserStencils();
  await addMasterToUserStencil(master('any', 'New'), 'user:st1');
  await renameUserMaster('user:/my/b.ovstencil', 'um2', 'Two');
  expect(names('/my/a.ovstencil')).toEqual(['um1', 'New']);
  expect(names('/my/b.ovstencil')).toEqual(['Two']);
  // The file gets its bare file name as id, without the folder. Reading takes such an id as none
  // of its own and goes by the path again, so the reload below finds the same stencils.
  expect(saved('/my/b.ovstencil').id).toBe('b.ovstencil');

  const known = userStencils();
  await loadUserStencils();
  expect(userStencils()).toEqual(known);
  expect([...files.keys()]).toEqual(['/my/a.ovstencil', '/my/b.ovstencil']);
});

test('the copy of a stencil file is called as its file, and the other one keeps its name', async () => {
  // The copy is read first, but the other file is called as its stencil is, which counts for more
  // than the order.
  put('/my/Parts - Copy.ovstencil', 'st1', [master('um1')], 'Parts');
  put('/my/Parts.ovstencil', 'st1', [master('um1')], 'Parts');
  await loadUserStencils();
  const called = () => userStencils().map(({ id, name }) => [id, name]);
  const copy = 'user:/my/Parts - Copy.ovstencil';
  expect(called()).toEqual([
    [copy, 'Parts - Copy'],
    ['user:st1', 'Parts'],
  ]);
  // This writes the copy's own id and name into its file, so from then on it no longer claims st1.
  await renameUserMaster(copy, 'um1', 'Two');
  const known = called();
  await loadUserStencils();
  expect(called()).toEqual(known);
});

test('shapes are added to Favorites, which then shows, or to the own stencil that shows already', async () => {
  store.setDoc(drawing({ 'Rectangle.7': box(2, 2, 3, 1) }));
  const shape = store.docPage.shapes['Rectangle.7']!;
  // The first call makes Favorites and the second, queued behind it, finds it there: one file with
  // three masters. The number at the end of "Rectangle.7" is dropped from their names.
  await Promise.all([addToMyShapes([shape]), addToMyShapes([shape, shape])]);
  expect(names('/my/Favorites.ovstencil')).toEqual(['Rectangle', 'Rectangle', 'Rectangle']);
  expect(store.activeStencil).toBe(userStencils()[0]!.id);
  expect(store.stencils).toEqual(['basic', store.activeStencil]);
  // A new stencil isn't shown by itself. Once it is the active one, it goes before Favorites.
  store.activeStencil = (await newUserStencil('Own'))!.id;
  await addToMyShapes([shape]);
  expect(names('/my/Own.ovstencil')).toEqual(['Rectangle']);
});

test('a master looks like the shape that it was made from', () => {
  store.setDoc(
    drawing({
      a: box(1, 1, 2, 2, { data: [{ key: 'k', label: 'K', type: 'string', value: 'usual' }], angle: 30 }),
      b: box(3, 1, 2, 2, 'Hello'),
      l: line([0, 0], [4, 2]),
      g: group(2, 1, 4, 2, ['a', 'b'], { angle: 90 }),
    }),
  );
  const page = store.docPage;
  expect(stencilMaster(page, page.shapes.a!).data).toMatchObject([{ key: 'k', value: 'usual' }]);
  // The ends are fractions of the width: the line runs from 0 to 4 and is 4 wide, which gives 0
  // and 1.
  expect(stencilMaster(page, page.shapes.l!, 'Line')).toMatchObject({
    name: 'Line',
    kind: 'line',
    w: 4,
    begin: { x: 0 },
    end: { x: 1 },
  });
  const { shapes, w, h } = stencilMaster(page, page.shapes.g!);
  // The size is that of the group before its turn by 90 degrees, so it isn't 2 by 4.
  expect([w, h]).toEqual([4, 2]);
  // The group itself comes first, with its two children after it in their order.
  expect(
    shapes!.map(({ children, data, text }) => [children?.length, data?.[0]?.value, plainTextOf({ text })]),
  ).toEqual([
    [2, undefined, ''],
    [undefined, 'usual', ''],
    [undefined, undefined, 'Hello'],
  ]);
});

test('without a host nothing is kept', async () => {
  // Every task now gives undefined before it touches a file.
  setBridge(undefined);
  expect(await newUserStencil('A')).toBeUndefined();
  await addToMyShapes([]);
  expect(files.size).toBe(0);
});

test('a master says what its author wrote about it, until that is undone', async () => {
  store.setDoc(drawing({}));
  put('/my/a.ovstencil', 'st1', [master('um1')]);
  await loadUserStencils();
  await describeUserMaster('user:st1', 'um1', { name: 'Pump', prompt: 'Moves water', keywords: 'centrifugal' });
  const now = async () => {
    await userStencilsLoaded();
    const { name, prompt, keywords } = userStencils()[0]!.masters[0]!;
    return [name, prompt, keywords];
  };
  expect(await now()).toEqual(['Pump', 'Moves water', 'centrifugal']);
  store.undo();
  // Undo puts the whole old master back, so prompt and keywords are gone, not left as empty texts.
  expect(await now()).toEqual([master('um1').name, undefined, undefined]);
});
