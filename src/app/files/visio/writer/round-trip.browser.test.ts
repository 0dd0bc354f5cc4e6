/*
 * Sends drawings through the Visio writer and reader and checks what comes back. Some tests
 * compare the documents themselves, after giving both sides ids that depend on place alone. Others
 * first cut the program's own rows out of the file, to see what is left for programs that don't
 * know them, and compare pixels, formulas or picture types. The tests need a browser for its
 * canvases and image decoding.
 */
import { beforeAll, expect, test } from 'vitest';
import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { masterFromShape } from '../../../core/masters/from-shape.ts';
import { placeMaster } from '../../../core/masters/place.ts';
import { keepMaster } from '../../../core/model/keep-master.ts';
import { plainTextOf, textOf } from '../../../core/model/rich-text.ts';
import { withoutLeftovers } from '../../../core/model/without-leftovers.ts';
import { renameShapes } from '../../../core/registries/references.ts';
import { box, drawing, group, line } from '../../../core/testing/drawing.ts';
import { loadFonts } from '../../../core/text/fonts.ts';
import type { CharStyle, Doc, Master, Shape, Style } from '../../../core/types/index.ts';
import { deepCopy } from '../../../core/update.ts';
import { bytesToDataUrl, dataUrlToBytes } from '../../../lib/data-url.ts';
import { UPRIGHT_CAMERA } from '../../../lib/pictures/testing/upright-camera.ts';
import { readZip, textOfBytes, writeZip } from '../../../lib/zip.ts';
import { pagePng } from '../../../render/picture-file.ts';
import { exportVsdx } from '../export-vsdx.ts';
import { exportVssx } from '../export-vssx.ts';
import { importVisio } from '../import-visio.ts';
import { visioShapeIds } from './shape-cells.ts';
import { everything } from './testing/everything.ts';

// Text is measured and drawn below, so the fonts have to be there before any test starts.
beforeAll(loadFonts);

/** The drawing with ids by place, and without what no two files have alike. */
function comparable(doc: Doc): unknown {
  // Everything below changes ids and texts in place; the caller's drawing must stay as it is,
  // since tests compare it again.
  const copy = deepCopy(doc);
  const names = new Map<string, string>();
  // Names are given out at first sight, with one counter for all kinds: the first layer is layer0,
  // and a recordset seen next is set1. Both drawings must therefore be walked in the same order to
  // get equal names.
  const name = (id: string, kind: string) => {
    if (!names.has(id)) names.set(id, `${kind}${names.size}`);
    return names.get(id)!;
  };
  for (const page of copy.pages) {
    const numbers = visioShapeIds(page);
    // No id stays no id, while an id that is not on the page turns into #undefined and so shows up
    // in the comparison.
    const shapeId = (id: string | undefined) => (id === undefined ? undefined : `#${numbers.get(id)}`);
    // With s7 as the page's second shape, Sheet.7!Width becomes Sheet#2!Width. This counts on
    // shape ids being an s and the sheet's number.
    const formulas = (fx: Record<string, string>) =>
      Object.fromEntries(
        Object.entries(fx).map(([key, f]) => [key, f.replace(/Sheet\.(\d+)/g, (_, n) => `Sheet${shapeId(`s${n}`)}`)]),
      );
    if (page.fx) page.fx = formulas(page.fx);
    page.readingOrder &&= page.readingOrder.map(id => shapeId(id)!);
    // Layers are named before guides and shapes refer to them, so their names follow the order of
    // the layers.
    for (const layer of page.layers) layer.id = name(layer.id, 'layer');
    for (const guide of page.guides) guide.layers &&= guide.layers.map(id => name(id, 'layer'));
    // Sorted by number, because recordsets get their names as the shapes that link to them come
    // by.
    page.shapes = Object.fromEntries(
      Object.values(page.shapes)
        .sort((a, b) => numbers.get(a.id)! - numbers.get(b.id)!)
        .map(shape => {
          renameShapes(shape, shapeId);
          const own: Partial<Shape> = { ...shape, id: shapeId(shape.id)! };
          if (own.parent) own.parent = shapeId(own.parent)!;
          if (own.children) own.children = own.children.map(id => shapeId(id)!);
          if (own.layers) own.layers = own.layers.map(id => name(id, 'layer'));
          if (own.fx) own.fx = formulas(own.fx);
          // The picture's data stands in for its asset id, so pictures are compared by content.
          if (own.image) own.image = { ...own.image, asset: copy.assets[own.image.asset]!.data };
          if (own.dlink) own.dlink = { ...own.dlink, rs: name(own.dlink.rs, 'set') };
          // For runs with a field only the field counts, not the text that it last showed.
          for (const { runs } of own.text?.paras ?? []) for (const run of runs) if (run.f) run.t = '';
          // Emptied rather than removed along with the link, so the number and order of links
          // still count.
          if (own.links) own.links = own.links.map(link => ({ ...link, id: '' }));
          return [own.id!, own as Shape];
        }),
    );
    page.root = page.root.map(id => shapeId(id)!);
    for (const comment of page.comments) {
      comment.id = '';
      if (comment.shape) comment.shape = shapeId(comment.shape)!;
      for (const reply of comment.replies) delete reply.id;
    }
  }
  const { id: _, nextId: __, assets, masters, ...rest } = copy;
  // Sets that a shape links to already have their name from the walk above; only the others get a
  // new one here.
  for (const set of rest.recordsets) set.id = name(set.id, 'set');
  // The writer puts the time of the export here, so it differs with each file.
  delete rest.props.modified;
  // The detour through JSON drops keys whose value is undefined, which one side may have and the
  // other lack. Numbers are rounded to five places, since conversions between units leave small
  // errors. Adding 0 turns -0 into 0: -0.000001 rounds to -0, which toEqual would not take for 0.
  return JSON.parse(
    JSON.stringify({
      ...rest,
      masters: Object.values(masters),
      pictures: Object.values(assets)
        .map(({ source = '' }) => source)
        .sort(),
    }),
    (_, value) => (typeof value === 'number' ? Math.round(value * 1e5) / 1e5 + 0 : value),
  );
}

/**
 * One full trip: written to a file and read from it.
 */
const again = async (doc: Doc, theme: boolean) =>
  importVisio(await exportVsdx(doc, 'drawing', { theme }), 'drawing.vsdx').doc;

// The second trip starts from what the first one gave and is still measured against the original,
// so losses that add up from trip to trip are noticed as well.
test.each([false, true])('a drawing comes back as it was, and again; its theme written too: %s', async theme => {
  // Masters that no shape uses any more stay behind.
  const doc = withoutLeftovers(everything());
  const once = await again(doc, theme);
  expect(comparable(once)).toEqual(comparable(doc));
  expect(comparable(await again(once, theme))).toEqual(comparable(doc));
});

// The built-in dimension line goes in last and is checked apart from the others, because only some
// of its properties are expected back.
test('a stencil has the masters that were put into it', async () => {
  const doc = everything();
  const masters = [...Object.values(doc.masters), builtinMaster('dim.arch.aligned')!];
  const read = importVisio(await exportVssx(masters, doc), 'mine.vssx');
  // Ids and stencils are left out, and missing keywords count as empty ones, so both sides can be
  // compared.
  const what = ({ id: _, stencil: __, keywords = '', ...master }: Master) => ({ ...master, keywords });
  expect(read.masters.slice(0, -1).map(what)).toMatchObject(masters.slice(0, -1).map(what));
  // Drawings know them by their ids.
  expect(read.masters.map(({ id }) => id)).toEqual(masters.map(({ id }) => id));
  expect(read.masters.at(-1)).toMatchObject({ kind: 'line', w: masters.at(-1)!.w, sol: { dim: { kind: 'aligned' } } });
});

/** The file as it would be without what only this program reads. */
function withoutOwnRows(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  // Only XML parts are searched. The s flag lets a row span several lines, and the lazy match ends
  // at the first closing tag, so rows in between that belong to others stay.
  const parts = Object.entries(readZip(bytes)).map(([path, part]) => {
    if (!path.endsWith('.xml')) return [path, part] as const;
    return [path, textOfBytes(part).replace(/<Row N='qv\w+'>.*?<\/Row>/gs, '')] as const;
  });
  return writeZip(Object.fromEntries(parts));
}

/**
 * Draws the first page only, and gives four bytes for each pixel: red, green, blue and alpha.
 */
async function pixels(doc: Doc): Promise<ImageData> {
  const picture = await createImageBitmap(new Blob([await pagePng(doc, doc.pages[0]!, 72)]));
  const surface = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
  surface.drawImage(picture, 0, 0);
  return surface.getImageData(0, 0, picture.width, picture.height);
}

// Compares pictures rather than documents, as much that the own rows hold can't come back without
// them.
test('without rows of its own a drawing still looks the same', async () => {
  const doc = everything();
  const { styled, text } = doc.pages[0]!.shapes;
  // Sketched lines differ from shape to shape, and readers drop empty lines at the end of a text.
  delete styled!.style!.effects!.sketch;
  // Takes off the empty line at the end, in the original too, so both pictures start from the same
  // text.
  text!.text!.paras.pop();
  const read = importVisio(withoutOwnRows(await exportVsdx(doc, 'drawing', { fileName: 'Drawing1' })), '').doc;
  const [was, is] = await Promise.all([pixels(doc), pixels(read)]);
  let different = 0;
  // Steps from pixel to pixel; alpha is left out of the sum.
  for (let i = 0; i < was.data.length; i += 4) {
    const difference = [0, 1, 2].reduce((sum, c) => sum + Math.abs(was.data[i + c]! - is.data[i + c]!), 0);
    // The limit lets through slight differences at smoothed edges: 30 in each of three colours
    // make 90 and pass, 31 make 93 and count.
    if (difference > 90) different++;
  }
  // Of 100,000 pixels fewer than 300 may differ.
  expect(different / (was.width * was.height)).toBeLessThan(0.003);
});

// Lines that vanished into the plate would change how much white the picture has, so that is what
// is measured.
test('the lines of an icon stand out from its plate in other programs, too', async () => {
  const style: Style = { fill: { type: 'solid', color: '#00aa55' }, line: { color: '#4475ca' } };
  // Without a geometry of its own the box gets its form from the master.
  const doc = drawing({ icon: box(4, 4, 4, 4, { master: 'ico.Baby', geom: undefined, style }) });
  const [was, is] = await Promise.all([doc, importVisio(withoutOwnRows(await exportVsdx(doc)), '').doc].map(pixels));
  // Counts bytes of 255, not pixels, and alpha is among them; that does no harm to a ratio of two
  // pictures of the same size.
  const white = ({ data }: ImageData) => data.reduce((sum, value) => sum + (value === 255 ? 1 : 0), 0);
  // Three digits mean that the ratio may be off by less than 0.0005.
  expect(white(is!) / white(was!)).toBeCloseTo(1, 3);
});

// The front page is empty and has a theme; the shapes stand on the page behind it, which has none.
// What the picture shows is thus the background in the colours of the front page.
test('a background page keeps the colours that it has behind its page, and goes on following these', async () => {
  // Says outright that there is no rounding and no shadow, which must not be lost as if nothing
  // were set.
  const sharp: Style = { line: { rounding: 0 }, effects: { shadow: { type: 'none' } } };
  const doc = drawing({ title: box(4, 1, 6, 1, { quick: { c: 1, s: 4 } }), sharp: box(4, 3, 6, 1, { style: sharp }) });
  const [back] = doc.pages;
  const front = { ...drawing({}).pages[0]!, id: 'front', backPage: back!.id, theme: { id: 'meadow', variant: 0 } };
  doc.pages = [front, { ...back!, name: 'Behind', bg: true }];
  const bytes = await exportVsdx(doc);
  // Without the own rows the colours must already stand in the file; every byte has to be equal
  // here.
  const seen = await pixels(importVisio(withoutOwnRows(bytes), '').doc);
  expect(seen.data).toEqual((await pixels(doc)).data);
  const read = importVisio(bytes).doc.pages[1]!;
  // With the own rows the page has no theme again and the title no style, so neither is fixed to
  // the colours written for others. The explicit style stays.
  expect([read.theme, ...Object.values(read.shapes).map(({ style }) => style)]).toEqual([undefined, undefined, sharp]);
});

// The same file is read twice: with the own rows the JPEG comes back, without them a PNG is what
// the page shows.
test('a photo for which the camera was held upright is upright in programs that don’t turn it, too', async () => {
  const canvas = document.createElement('canvas');
  // A JPEG starts with a marker of two bytes. The camera's data goes right behind it: byte 0, byte
  // 1, the insertion, then the rest from byte 2 on.
  const [start, ...rest] = dataUrlToBytes(canvas.toDataURL('image/jpeg'))!.bytes;
  const photo = Uint8Array.of(start!, rest[0]!, ...UPRIGHT_CAMERA, ...rest.slice(1));
  const doc = drawing({ a: box(1, 2, 1, 2, { kind: 'image', image: { asset: 'p' } }) });
  doc.assets.p = { mime: 'image/jpeg', data: bytesToDataUrl(photo, 'image/jpeg') };
  const file = await exportVsdx(doc);
  const shown = (bytes: Uint8Array) => Object.values(importVisio(bytes, 'a.vsdx').doc.assets).map(({ mime }) => mime);
  expect([shown(file), shown(withoutOwnRows(file))]).toEqual([['image/jpeg'], ['image/png']]);
});

// The second case has no angle at all, and the reader must not add one.
test.each([90, undefined])('a text keeps its place and turn (%s) on a shape that keeps texts upright', async turn => {
  const textBlock = { x: 0.3, y: -2.75, w: 0.4, h: 2.5, ...(turn && { angle: turn }) };
  // Three turns of the shape, since keeping text upright depends on the angle; the same text block
  // has to come back from each.
  const shapes = [0, 90, 180].map(angle => box(3, 3, 1, 0.4, { beh: { upright: true }, angle, textBlock }));
  const doc = drawing({ s1: shapes[0]!, s2: shapes[1]!, s3: shapes[2]! });
  const read = Object.values((await again(doc, false)).pages[0]!.shapes);
  for (const shape of read) expect(shape.textBlock).toEqual(textBlock);
});

// Plays the other program by changing one value in the page's XML; the card's text must follow the
// data, not the text saved with it.
test('a card says what another program wrote into its data', async () => {
  const data = ['Name', 'Title'].map(key => ({ key, label: key, type: 'string' as const, value: `Old ${key}` }));
  const card = box(2, 2, 2, 1, { sol: { org: 'Position' }, data, text: textOf('Old Name\nOld Title') });
  const parts = Object.entries(readZip(await exportVsdx(drawing({ a: card })))).map(([path, part]) => {
    const isPage = path.endsWith('page1.xml');
    // Replaces the first match only, and leaves Title alone, so the second line shows that the
    // rest of the card is kept.
    return [path, isPage ? textOfBytes(part).replace("V='Old Name'", "V='Zoe'") : part] as const;
  });
  const [read] = Object.values(importVisio(writeZip(Object.fromEntries(parts)), '').doc.pages[0]!.shapes);
  expect([plainTextOf(read), read!.data![0]!.value]).toEqual(['Zoe\nOld Title', 'Zoe']);
});

// The writer numbers a group before its members: s3 gets 1, s1 gets 2 and s2 gets 3. Sheet.2 in
// the formulas means s2, so it has to change, while the macro's name must not.
test('events and actions go on naming the same shapes and macros, whatever their numbers', async () => {
  const events = { dblClick: 'SETF(GetRef(Sheet.2!Width),"3 in")', drop: 'RUNMACRO("Fat")' };
  const actions = [{ name: 'Row_1', menu: 'Grow', action: 'SETF(GetRef(Sheet.2!Height),Sheet.1!Height)' }];
  const doc = drawing({
    s1: box(1, 1, 1, 1, { events, actions }),
    s2: box(4, 1),
    s3: group(2.5, 1, 4, 1, ['s1', 's2']),
  });
  const read = importVisio(await exportVsdx(doc), 'a.vsdx').doc;
  // The group comes first and is skipped.
  const [, first, second] = Object.values(read.pages[0]!.shapes);
  const [one, two] = [first, second].map(shape => `Sheet.${shape!.id.slice(1)}!`);
  // Makes sure that the number did change; otherwise the checks below would pass without any
  // renaming.
  expect(two).not.toBe('Sheet.2!');
  expect(first).toMatchObject({
    events: { dblClick: `SETF(GetRef(${two}Width),"3 in")`, drop: 'RUNMACRO("Fat")' },
    actions: [{ action: `SETF(GetRef(${two}Height),${one}Height)` }],
  });
});

// The field stands on the second page and names a shape there. Numbers start anew on each page, so
// looking it up among the first page's shapes would miss.
test('texts follow the shapes of their own page', async () => {
  const note = { paras: [{ runs: [{ t: '2 in', f: { type: 'formula', arg: 'Sheet.7!Width' } }] }] };
  const doc = drawing({ s1: box(2, 2), s2: box(4, 4) });
  doc.pages.push({ ...drawing({ s7: box(2, 2, 2, 1), s8: box(4, 4, 2, 1, { text: note }) }).pages[0]!, id: 'p2' });
  const page = (await again(doc, false)).pages[1]!;
  // The ids may be new, so the shapes are found by their order on the page.
  const [read, text] = page.root.map(id => page.shapes[id]!);
  expect(text!.text!.paras[0]!.runs[0]!.f!.arg).toBe(`Sheet.${read!.id.slice(1)}!Width`);
});

// The edit is a width of 2; falling back on the built-in master of the same id would lose it.
test('a built-in master that was edited is still what its stencil gives in the drawing', async () => {
  const doc = drawing({ s1: box(2, 2, 1, 1, { master: 'basic.circle', geom: undefined }) });
  const circle = builtinMaster('basic.circle')!;
  doc.masters[circle.id] = { ...circle, w: 2, edited: true };
  expect((await again(doc, false)).masters[circle.id]).toMatchObject({ w: 2, edited: true });
});

// The masters are made from shapes, placed, and looked up again after a trip through a file. Every
// property that came back changed would make a shape look like a new master.
test('shapes of a stencil are known again: renamed ones, lines, gradients and added connection points as well', async () => {
  const stops = [
    { pos: 0, color: '#112233' },
    { pos: 1, color: '#ffffff' },
  ];
  const gradient = { kind: 'linear' as const, angle: 90, stops };
  const doc = drawing({
    s1: box(1, 1, 2, 1, { conns: [{ x: 1, y: 0.2, dir: null }] }),
    s2: box(2, 3, 1, 1, { style: { fill: { type: 'gradient', color: '#445566', gradient } } }),
    s3: group(2, 2, 3, 3, ['s1', 's2']),
    s4: line([5, 2], [7, 3], { style: { line: { weight: 4 } } }),
  });
  const page = doc.pages[0]!;
  const masters = ['s3', 's4'].map(id => ({
    id: `um${id}`,
    name: `Renamed ${id}`,
    ...masterFromShape(doc, page, page.shapes[id]!),
  }));
  // Puts each master into the drawing, so that the file carries it.
  for (const master of masters) placeMaster(doc, page, master, 5, 5);
  const back = await again(doc, true);
  // The answer has to be the ids that the masters already have; another id would mean a second
  // copy in the drawing.
  expect(masters.map(master => keepMaster(back, master))).toEqual(['ums3', 'ums4']);
});

// Two shapes have a formula for their colour, one conditional and one plain; the third has the
// same colour without any. It must come back without a formula, though the file has to refer to
// the theme there as well.
test('colors that a formula takes from the theme go on following it', async () => {
  const formulas = ['IF(Width>1 in,THEMEVAL("AccentColor2"),RGB(1,2,3))', 'THEMEVAL("AccentColor2")'];
  const style = { fill: { type: 'solid', color: '@accent2' } } as const;
  // Centres at 2 and 5, with the third box at 8, so that the shapes stand side by side.
  const shapes = formulas.map((FillForegnd, i) => box(2 + 3 * i, 2, 2, 1, { fx: { FillForegnd }, style }));
  const doc = drawing({ s1: shapes[0]!, s2: shapes[1]!, s3: box(8, 2, 2, 1, { style }) });
  const back = Object.values((await again(doc, true)).pages[0]!.shapes);
  expect(back.map(({ fx }) => fx?.FillForegnd)).toEqual([...formulas, undefined]);
});

// Covers formulas that refer to the document, to the shape itself, to a named action and to a
// section of the geometry, all compared as text.
test('formulas stay, also those that no cell of the file holds', async () => {
  const fx = {
    Width: 'TheDoc!User.Size',
    HideText: 'Width>3 in',
    LockMoveX: 'Width>3 in',
    Comment: '"Wide: "&(Width>3 in)',
    'Actions.Grow.Checked': 'Width>3 in',
    TxtAngle: '-Angle',
    'Geometry1.NoFill': 'Width>3 in',
  };
  const actions = [{ name: 'Grow', menu: 'Grow', action: 'SETF(GetRef(Width),4 in)' }];
  // The box comes first on the page and has number 1 in the file, too, so this reference may stay
  // as it is.
  const needle = { Width: 'Sheet.1!Width' };
  const shapes = { s1: box(4, 4, 2, 1, { fx, actions }), s2: line([2, 6], [4, 6], { fx: needle }) };
  const file = await exportVsdx({ ...drawing(shapes), user: { Size: '2 in' } }, 'drawing', { theme: true });
  const back = Object.values(importVisio(file, 'drawing.vsdx').doc.pages[0]!.shapes);
  expect(back.map(shape => shape.fx)).toEqual([fx, needle]);
});

// The sizes 12.23 and 0.2 would not survive rounding to half points, the smaller one least of all.
// The last paragraph runs from right to left and must come back with the same letters.
test('letters keep sizes that are no half points, dashes below them and colors of the theme', async () => {
  const style = { char: { size: 12.23, color: '@accent2' } };
  const marked: CharStyle = { underline: 'dashed', highlight: '#ffff00' };
  const text = {
    paras: [
      {
        runs: [
          { t: 'Plan ', s: marked },
          { t: 'A', s: { size: 0.2 } },
        ],
      },
      { runs: [{ t: 'שלום' }] },
    ],
  };
  const back = await again(drawing({ s1: box(2, 2, 2, 1, { style, text }) }), true);
  expect(Object.values(back.pages[0]!.shapes)[0]).toMatchObject({ style, text });
});

// The text is too big for the diamond, whose room is smaller than its box. The file has to hold
// the reduced sizes for others, and the original one for the way back.
test('letters that give way to their outline are as small in the file, and come back in their own size', async () => {
  const text = { paras: [{ runs: [{ t: 'Is the ' }, { t: 'application', s: { bold: true } }, { t: ' complete?' }] }] };
  const doc = drawing({ a: box(2, 2, 1, 0.75, { text, geom: { t: 'preset', p: 'flowChartDecision' } }) });
  const file = await exportVsdx(doc);
  const page = textOfBytes(readZip(file)['visio/pages/page1.xml']!);
  // The cells are in inches, 72 points each: 0.125 gives 9.
  const sizes = [...page.matchAll(/N='Size' V='([\d.]+)'/g)].map(([, size]) => Math.round(72 * Number(size)));
  // The count is checked as well, because every() is true for an empty list.
  expect([sizes.length > 0, sizes.every(size => size < 12)]).toEqual([true, true]);
  expect(comparable(importVisio(file, '').doc)).toEqual(comparable(doc));
});

// The numbers fit together: Total is 3*2 = 6, and the width is 6*1 in + 0.5 in = 6.5 in, as the
// box has it. The formulas must survive without the own rows.
test('numbers of pages and documents stand where other programs find and change them', async () => {
  const fx = { Width: 'ThePage!User.Total*1 in+TheDoc!User.Gap' };
  const doc: Doc = { ...drawing({ s1: box(4, 4, 6.5, 1, { fx }) }), user: { Gap: '0.5 in' } };
  Object.assign(doc.pages[0]!, { user: { Size: '3', Total: '6' }, fx: { 'User.Total': 'User.Size*2' } });
  const files = readZip(await exportVsdx(doc, 'drawing', { theme: true }));
  // Another program knows nothing of what this one keeps for itself.
  const changed = Object.entries(files).map(([name, bytes]) => {
    // Pictures and other binary parts must not pass through text, which could spoil their bytes.
    const text = /\.xml$/.test(name) ? textOfBytes(bytes) : undefined;
    const plain = text?.replaceAll(/<Row N='qv\w+'>.*?<\/Row>/gs, '');
    return [name, plain === undefined ? bytes : new TextEncoder().encode(plain)] as const;
  });
  const back = importVisio(await writeZip(Object.fromEntries(changed)), 'drawing.vsdx').doc;
  const [page] = back.pages;
  // The user cells come back with their values, and Total with its formula besides.
  expect([back.user, page!.user, page!.fx]).toEqual([{ Gap: '0.5 in' }, doc.pages[0]!.user, doc.pages[0]!.fx]);
  expect(Object.values(page!.shapes)[0]!.fx).toEqual(fx);
});
