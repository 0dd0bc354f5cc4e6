/*
 * Checks placing, changing and converting a CAD drawing on the store itself, without any dialog.
 * Before each test a small plan is read and put between two boxes, on a page that already has a
 * layer called Walls. The tests then call `changeCad` or `convertCad` and look at the order of
 * shapes, the layers, the assets and the toast. Most compare lengths with a tolerance, because
 * metres are turned into inches on the way.
 */
import { beforeEach, expect, test } from 'vitest';
import { newLayer } from '../../core/model/create.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { faults } from '../../core/testing/random.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { cadDrawing, cadOf, placeCad, readCad } from '../../exchange/dxf/cad-picture.ts';
import { dxfFile, type Record } from '../../exchange/dxf/testing/dxf-file.ts';
import { changeCad } from './change-cad.ts';
import { convertCad } from './convert-cad.ts';

/** A plan of 4 by 2 metres: a wall, a door of two lines, a notice and a frozen line. */
const PLAN = dxfFile(
  [
    ['LINE', 8, 'WALLS', 10, 0, 20, 0, 11, 4, 21, 2],
    ['INSERT', 8, 'DOORS', 2, 'DOOR', 10, 1, 20, 1],
    ['TEXT', 8, 'NOTES', 10, 2, 20, 1, 40, 0.1, 1, 'Room'],
    ['LINE', 8, 'FROZEN', 10, 0, 20, 0, 11, 1, 21, 1],
  ] as Record[],
  {
    header: [['$INSUNITS', 70, 6]],
    tables: [['LAYER', 2, 'FROZEN', 70, 1]],
    blocks: {
      DOOR: [
        ['LINE', 11, 1, 21, 0],
        ['LINE', 11, 0, 21, 1],
      ] as Record[],
    },
  },
);

let id: string;
/**
 * Read anew at each call, since an edit can replace the shape in the store.
 */
const picture = (): Shape => store.docPage.shapes[id]!;
const model = () => cadDrawing(store.doc, picture())!;
const names = (page: Page) => page.root.map(each => page.shapes[each]!.name);

beforeEach(() => {
  store.setDoc(drawing({ under: box(1, 1), over: box(2, 2) }, { w: 11, h: 8.5, layers: [newLayer('Walls')] }));
  store.exec('Insert', (doc, page) => {
    // One inch on the page stands for 2.54 m, which is 100 inches, hence the ratio of 100 below.
    page.scale = { page: 1, drawing: 2.54, unit: 'm' };
    const { model, source, name } = readCad(new TextEncoder().encode(PLAN), 'plan.dxf');
    id = placeCad(doc, page, model, source, name, { x: 5, y: 4 }).id;
    // The plan lies between two boxes, so that a test can tell whether its shapes land at the same
    // depth.
    page.root = ['under', id, 'over'];
    return [id];
  });
  // A toast left by an earlier test would otherwise be taken for the outcome of this one.
  store.toast = null;
});

test('a plan comes in at the scale of its page', () => {
  const { w, h, sol, alt } = picture();
  expect([w, h]).toEqual([expect.closeTo(4 / 2.54, 9), expect.closeTo(2 / 2.54, 9)]);
  expect([sol!.cad, alt]).toEqual([{ file: 'plan.dxf', unit: 'm', ratio: 100 }, { title: 'CAD drawing: plan.dxf' }]);
});

test('the shapes of a plan take its place, on its layers', async () => {
  const before = shapeBounds(store.docPage, picture());
  await convertCad(id);
  const page = store.docPage;
  // The two lines of the door come as one group named after their block, and the frozen line is
  // left out.
  expect(names(page)).toEqual(['under', 'Line', 'DOOR', 'Text', 'over']);
  // The layer WALLS goes onto the page's own Walls, whatever the case of the letters, so only two
  // layers are added.
  expect(page.layers.map(({ name }) => name)).toEqual(['Walls', 'DOORS', 'NOTES']);
  const [wall, door] = store.selShapes as [Shape, Shape];
  expect(wall.layers).toEqual([page.layers[0]!.id]);
  expect(door.children).toHaveLength(2);
  // In the drawing y grows upwards and on the page downwards, so the wall's start at 0, 0 is the
  // lower left corner of the picture.
  expect(wall.begin).toEqual({ x: expect.closeTo(before.x, 9), y: expect.closeTo(before.y + before.h, 9) });
  expect(wall.end).toEqual({ x: expect.closeTo(before.x + before.w, 9), y: expect.closeTo(before.y, 9) });
  expect([faults(page), store.doc.assets]).toEqual([[], {}]);
  expect(store.toast?.text).toBe('Converted the CAD drawing into 3 shapes on its layers.');
  store.undo();
  // Undo brings back the picture with its file data. The five are the wall, two door lines, the
  // text and the frozen line, which counts here too.
  expect(model().prims).toHaveLength(5);
});

test('chosen layers are converted although they are frozen', async () => {
  await convertCad(id, { only: ['FROZEN'], del: false });
  // With `del` false the picture stays, and the new shape comes directly above it.
  expect(names(store.docPage)).toEqual(['under', 'CAD Drawing', 'Line', 'over']);
  expect(store.toast?.text).toBe('Converted the CAD drawing into 1 shape on 1 layer.');
});

test('a plan that is protected from deletion stays below its shapes, and the user hears of it', async () => {
  store.exec('Protect', (_, page) => {
    page.shapes[id]!.prot = { delete: true };
  });
  await convertCad(id);
  expect(names(store.docPage).slice(0, 3)).toEqual(['under', 'CAD Drawing', 'Line']);
  // Deletion was asked for by default but the protection held, which is what the added sentence
  // reports.
  expect(store.toast?.text).toMatch(/on its layers\. The CAD drawing .* stays below them\.$/);
});

test('a plan whose picture is older than its extents keeps its scale', async () => {
  store.exec('Age', (doc, page) => {
    const asset = doc.assets[page.shapes[id]!.image!.asset]!;
    // The picture now claims to cover 8 by 4 units while the model still covers 4 by 2. The wall,
    // 4 units long, must therefore take up half of the picture's width.
    const svg = atob(asset.data.split(',')[1]!).replace(/viewBox="\S+ \S+ \S+ \S+"/, 'viewBox="0 -4 8 4"');
    asset.data = `data:image/svg+xml;base64,${btoa(svg)}`;
  });
  const { w } = picture();
  await convertCad(id);
  const [wall] = store.selShapes as [Shape];
  expect(wall.end!.x - wall.begin!.x).toBeCloseTo(w / 2, 9);
});

test('a plan of which nothing is converted stays', async () => {
  const { doc } = store;
  await convertCad(id, { only: [] });
  // The same object, not just an equal one: a conversion that makes nothing leaves no edit behind.
  expect(store.doc).toBe(doc);
  expect(store.toast?.text).toBe(
    'Nothing on those layers could be turned into shapes. The CAD drawing is still there.',
  );
});

test('a plan that is turned and cropped becomes a group that looks the same', async () => {
  store.exec('Turn', (_, page) => {
    const shape = page.shapes[id]!;
    // Half the width together with a left crop of 0.5 shows the right half of the plan at an
    // unchanged scale.
    Object.assign(shape, { angle: 90, w: shape.w / 2 });
    shape.image!.crop = { l: 0.5, t: 0, r: 0, b: 0 };
  });
  const { x, y, w, h } = picture();
  await convertCad(id);
  const page = store.docPage;
  const [group] = store.selShapes as [Shape];
  expect(names(page)).toEqual(['under', 'CAD Drawing', 'over']);
  expect(group).toMatchObject({ kind: 'group', x, y, w, h, angle: 90 });
  // Children are placed within the group's own frame. The whole plan is 2w wide and its left half
  // is cropped, so the wall starts at 0 - 0.5 * 2w = -w.
  expect(page.shapes[group.children![0]!]!.begin).toEqual({ x: expect.closeTo(-w, 9), y: expect.closeTo(h, 9) });
  expect(faults(page)).toEqual([]);
});

test('other units make the plan larger, and its picture is made again', () => {
  const { w, image } = picture();
  const cad = cadOf(picture())!;
  changeCad(id, model(), { ...cad, unit: 'ft', layers: { WALLS: { on: false } } });
  // The 4 units are now read as feet, and a foot is 0.3048 m, so the width is multiplied by that.
  expect(picture().w).toBeCloseTo(w * 0.3048, 9);
  // The old picture's asset must be gone once nothing uses it.
  expect(Object.keys(store.doc.assets)).toEqual([picture().image!.asset]);
  expect(picture().image).not.toEqual(image);
  const { doc } = store;
  changeCad(id, model(), { ...cadOf(picture())!, lockSize: false });
  // A lock set to false counts the same as one that was never set, so nothing changes and the
  // document stays the same object.
  expect(store.doc).toBe(doc);
});

test('the plan is locked and unlocked, and protection from elsewhere stays', () => {
  store.exec('Protect', (_, page) => {
    page.shapes[id]!.prot = { rotate: true };
  });
  const cad = cadOf(picture())!;
  changeCad(id, model(), { ...cad, lockSize: true, lockDelete: true });
  expect(picture().prot).toEqual({
    rotate: true,
    width: true,
    height: true,
    aspect: true,
    x: true,
    y: true,
    delete: true,
  });
  // `cad` holds no size lock, so this lifts the five size and position protections but leaves
  // `rotate`, which was not set here.
  changeCad(id, model(), { ...cad, lockDelete: true });
  expect(picture().prot).toEqual({ rotate: true, delete: true });
});

test('damaged settings are read as far as they are sound', () => {
  const cad = { file: 3, unit: 'x', ratio: -1, layers: { A: null, B: { on: false, color: 'url(x)' } } };
  // A name that is no text becomes text, a ratio below zero falls back to 1, an empty layer choice
  // means shown, and an unusable color is dropped.
  expect(cadOf({ ...picture(), sol: { cad: cad as never } })).toEqual({
    file: '3',
    unit: 'x',
    ratio: 1,
    layers: { A: { on: true }, B: { on: false } },
  });
  expect(cadOf({ ...picture(), sol: { cad: 7 as never } })).toBeUndefined();
});
