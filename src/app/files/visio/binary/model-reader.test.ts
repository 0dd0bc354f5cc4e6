/*
 * Builds drawings in memory, runs them through the reader and compares the model, its warnings and
 * the package parts written from it. The helpers wrap records in a drawing with a single page and
 * pick out the shape, section or cells to look at. One sample drawing serves the checks of a whole
 * file, while narrow cases lay out just the bytes they need. The last tests turn to old, lossy,
 * oversized and damaged input, where the reader must warn, stay within bounds or throw a message
 * it knows.
 */
import { describe, expect, it } from 'vitest';
import { dibToBmp } from '../../../lib/metafile/bitmap.ts';
import type { VsdModel, VsdSheet } from './model.ts';
import { readVsdModel } from './model-reader.ts';
import { vsdxPartsFromModel } from './package-parts.ts';
import { RECORD } from './record-types.ts';
import { compoundFile } from './testing/compound.ts';
import { block, body, type Chunk, cells, drawingFile, join, shape, textBlock } from './testing/drawing-file.ts';
import { sampleDrawing } from './testing/sample-drawing.ts';

/** The cells of a sheet, a section or a row by name. */
const values = ({ cells }: Pick<VsdSheet, 'cells'>) => Object.fromEntries(cells.map(({ n, v }) => [n, v]));

/**
 * The page has 12 zero bytes of data and no page sheet, so its shapes are read with the default
 * context of `pageContents`: shadow offsets of 0.125 and -0.125, and inches.
 */
const onePage = (...shapes: ReturnType<typeof shape>[]): VsdModel =>
  readVsdModel(drawingFile([{ type: RECORD.PAGES, kids: [{ type: RECORD.PAGE, data: body(12), kids: shapes }] }]));

/** The one shape of a page that holds these records. */
const sheetOf = (...inside: Chunk[]) => onePage(shape(1, inside)).pages[0]!.shapes[0]!;

/**
 * The `!` only quiets the type checker: a missing section comes back as undefined and fails where
 * the test first uses it.
 */
const section = (sheet: VsdSheet, name: string) => sheet.sections.find(({ n }) => n === name)!;

describe('a whole drawing', () => {
  // Read once while the tests are collected and shared by the cases below, so none of them may
  // change it.
  const model = readVsdModel(sampleDrawing());
  const [page, background] = model.pages;

  it('has its colours, fonts, styles and masters', () => {
    expect(model.colors).toEqual(['#000000', '#ffffff', '#1234ab']);
    expect([...model.fonts]).toEqual([[4, 'Arial']]);
    expect(model.styles).toMatchObject([{ id: 3, name: 'Normal', lineStyle: undefined, fillStyle: 0 }]);
    expect(values(model.styles[0]!)).toMatchObject({ LineWeight: '0.01', LineColor: '#1234ab' });
    expect(model.masters).toMatchObject([{ id: 0, name: 'Master.0', shapes: [{ id: 5 }] }]);
    expect(model.warnings).toEqual([]);
  });

  it('has its pages with their names, and groups with their shapes', () => {
    expect(page).toMatchObject({ id: 1, name: 'First', background: false, backPage: 2 });
    // This page has no name in the file. Its number counts backgrounds alone, which is why it is 1
    // although the id is 2.
    expect(background).toMatchObject({ id: 2, name: 'Background-1', background: true, backPage: undefined });
    expect(page!.sheet.cells).toContainEqual({ n: 'DrawingScale', v: '2', u: 'MM' });
    expect(page!.shapes).toMatchObject([
      { id: 7, type: 'Group', children: [{ id: 8, name: 'Box <1>', master: 0, masterShape: 5 }] },
      { id: 9, begin: 8, end: 7 },
    ]);
  });

  it("shows a master's text with the fields of its own, and knows where they come from", () => {
    const box = page!.shapes[0]!.children[0]!;
    // The wording is the master's, while the field shows the name of the page that the box is on.
    expect(box.text).toBe("<cp IX='0'/>No. <fld IX='0'>First</fld>!");
    expect(section(box, 'Field').rows).toEqual([
      { ix: 0, cells: [{ n: 'Value', v: 'First', u: 'STR', f: 'PAGENAME()' }] },
    ]);
    // The model holds a bare `&` in cell values; escaping for XML happens when the parts are
    // written.
    expect(values(section(box, 'Property').rows[0]!)).toMatchObject({ Value: '50.8 mm', Label: 'Cost & size' });
  });

  it('marks where formats begin in a text', () => {
    expect(page!.shapes[1]!.text).toBe("<pp IX='0'/><cp IX='0'/>one<cp IX='1'/>&#10;two");
  });
});

describe('shapes', () => {
  it('that name each other as parents stay on the page, and are glued to themselves by none', () => {
    const glue = join(body(15, [0, 'u8', 0x74], [1, 'u32', 0x6000004e], [5, 'u32', 3], [9, 'u8', 0x7a]));
    glue.set([0x73, 0, 0, 0x40], 10);
    // The same record goes into shapes 3 and 4 and glues to shape 3. Shape 3 drops it as glue to
    // itself, while shape 4 keeps 3 as its `begin`.
    const misc = { type: RECORD.MISC, data: join(new Uint8Array(45), block(2, 0, glue)) };
    const [page] = onePage(
      shape(1, [], { parent: 2 }),
      shape(2, [], { parent: 1 }),
      shape(3, [misc]),
      shape(4, [misc], { parent: 4 }),
    ).pages;
    // Shapes 1 and 2 would each stand within the other, and 4 within itself. `nestShapes` puts all
    // of them on the page instead of losing them.
    expect(page!.shapes.map(({ id, begin }) => [id, begin])).toEqual([
      [1, undefined],
      [2, undefined],
      [3, undefined],
      [4, 3],
    ]);
  });

  it('keep thousands of groups within groups', () => {
    // Shape 1 names 2 as its parent, 2 names 3, and so on to 3000, whose parent 3001 does not
    // exist. The chain is three times as deep as the reader nests groups, yet each shape must
    // still be written.
    const chain = Array.from({ length: 3000 }, (_, i) => shape(i + 1, [], { parent: i + 2 }));
    const parts = vsdxPartsFromModel(onePage(...chain));
    expect(new TextDecoder().decode(parts['visio/pages/page1.xml']).match(/<Shape /g)).toHaveLength(3000);
  });

  it('have shadows, text backgrounds and locks only as far as their records say', () => {
    const fill = (x: number) => body(41, [1, 'u8', 255], [4, 'u8', 51], ...cells(23, 65, x, 0));
    const filled = (x: number) => values(sheetOf({ type: RECORD.FILL, data: fill(x) }));
    // The byte 51 of 255 gives a transparency of 0.2. A shadow offset of 0 yields to the page's
    // default of 0.125, whereas 0.5 stands and then takes its own 0 for the other direction.
    expect(filled(0)).toMatchObject({ FillForegnd: '#ff0000', FillForegndTrans: '0.2', ShapeShdwOffsetX: '0.125' });
    expect(filled(0.5)).toMatchObject({ ShapeShdwOffsetX: '0.5', ShapeShdwOffsetY: '0' });
    const block = values(sheetOf({ type: RECORD.TEXT_BLOCK, data: body(42, [37, 'u8', 255], [41, 'u8', 9]) }));
    expect(block).toMatchObject({ TextBkgnd: '0' });
    expect(block).not.toHaveProperty('TextBkgndTrans');
    // Exact equality matters here: of the two bytes, 2 and 1, just one may lead to a lock cell.
    expect(values(sheetOf({ type: RECORD.PROTECTION, data: new Uint8Array([2, 1]) }))).toEqual({ LockHeight: '1' });
  });

  it('have curves through points of their own or of a shared record, and straight lines without', () => {
    // The count of 99 is more than the record can hold. From byte 22 to its end at 54 there is
    // room for two points of 16 bytes, and the first formula below has just those: 0.25, 0.5 and
    // 0, 0.
    const shared = body(54, [0, 'u8', 0x80], [16, 'u8', 1], [18, 'u32', 99], [22, 'f64', 0.25], [30, 'f64', 0.5]);
    const tagged = join([0x62, 0, 0, 0x62, 1, 0, 0x20], body(8, [0, 'f64', 0.75]), [0x62, 2, 0, 0x81]);
    const [degree, zero] = [
      [0x62, 3, 0],
      [0x62, 0, 0],
    ];
    const knots = join([0x62, 1, 0], degree!, zero!, zero!, [0x62, 4, 0, 0x62, 5, 0, 0x62, 0, 0, 0x62, 1, 0, 0x81]);
    const line = body(29, ...cells(0, 65, 1, 2));
    // Swaps the tail of the straight line for a reference to a shared record. Id 6 exists, 7 does
    // not, and 0xfffffffe marks points that come from the master.
    const at = (id: number) => join(line.subarray(0, 19), [0x8b], body(9, [3, 'u32', id]));
    const geometry = sheetOf(
      { type: RECORD.SHAPE_DATA, id: 6, data: shared },
      {
        type: RECORD.GEOM_LIST,
        inside: [
          { type: RECORD.POLYLINE_TO, id: 1, data: at(6) },
          { type: RECORD.POLYLINE_TO, id: 2, data: at(7) },
          { type: RECORD.POLYLINE_TO, id: 3, data: join(line, block(2, 2, tagged)) },
          { type: RECORD.NURBS_TO, id: 4, data: join(body(61, ...cells(0, 65, 1, 2)), block(2, 6, knots)) },
          { type: RECORD.POLYLINE_TO, id: 5, data: at(0xfffffffe) },
          { type: RECORD.NURBS_TO, id: 6, data: body(61, [51, 'u8', 0x8a], [55, 'u32', 0xfffffffe]) },
        ],
      },
    );
    // The formula is expected in the last cell of a row, so a row without one gives undefined
    // there.
    const rows = section(geometry, 'Geometry').rows.map(({ t, cells }) => [t, cells.at(-1)?.f]);
    // The missing record 7 turns its row into a plain `LineTo`, while the rows that rely on the
    // master keep their type and merely lack a formula.
    expect(rows).toEqual([
      ['PolylineTo', 'POLYLINE(1, 0, 0.25, 0.5, 0, 0)'],
      ['LineTo', undefined],
      ['PolylineTo', 'POLYLINE(0, 1, 0.75, 2)'],
      ['NURBSTo', 'NURBS(1, 3, 0, 0, 4, 5, 0, 1)'],
      // Their points are those of the master.
      ['PolylineTo', undefined],
      ['NURBSTo', undefined],
    ]);
  });

  it('name their layers and links', () => {
    const layers = sheetOf({
      type: RECORD.LAYER_LIST,
      inside: [7, 3, 9].map(id => ({
        type: RECORD.LAYER,
        id,
        data: join(
          body(33, [0, 'i32', id === 3 ? -3 : -1], [4, 'i32', -1], [8, 'u8', 255], [13, 'u8', id === 9 ? 2 : 0]),
          textBlock(0, 'Walls'),
        ),
      })),
    });
    // The layer with -3 in place of -1 has no text to show and is named by its place, second in
    // the list, not by its id 3. The one with 2 at byte 13 has an empty `NameUniv`.
    expect(section(layers, 'Layer').rows.map(row => values(row).NameUniv)).toEqual(['Walls', 'Layer 2', '']);
    const links = sheetOf({
      type: RECORD.LINK_LIST,
      inside: [
        { type: RECORD.HYPERLINK, id: 2, data: join(body(46, [0, 'i32', -1], [4, 'i32', -3]), textBlock(1, 'a?b&c')) },
      ],
    });
    // The row takes its name from the record id, 2, though it is the only link.
    expect(section(links, 'Hyperlink').rows).toMatchObject([{ n: 'Row_2' }]);
    expect(values(section(links, 'Hyperlink').rows[0]!).Address).toBe('a?b&c');
  });
});

describe('pictures', () => {
  // The type tells bitmap, metafile and object apart, and the format says how a bitmap is packed.
  // The cells before them give the picture its place and size.
  const typed = (type: number, format = 0): Chunk => ({
    type: RECORD.FOREIGN_TYPE,
    data: body(53, ...cells(0, 65, 0, 0, 1, 1), [36, 'u16', type], [49, 'u32', format]),
  });
  const emf = body(60, [0, 'u8', 1], [40, 'u32', 0x464d4520]);
  const dib = body(60, [0, 'u32', 40], [4, 'u32', 1], [8, 'u32', 1], [14, 'u16', 24]);
  // Mimics a saved picture of an object: the clipboard format, a header with the length of the
  // data in its last four bytes, then the data.
  const presentation = (format: number, data: Uint8Array) =>
    join(body(8, [0, 'u32', 0xffffffff], [4, 'u32', format]), body(32, [0, 'u32', 4], [28, 'u32', data.length]), data);

  it('are bitmaps or metafiles', () => {
    const picture = (type: number, format: number, data: Uint8Array) =>
      sheetOf(typed(type, format), { type: RECORD.FOREIGN_DATA, data }).foreign;
    // A bare bitmap lacks the file header that BMP needs, so the expected data is the converted
    // one and not the input.
    expect(picture(1, 0, dib)).toEqual({ type: 'Bitmap', compression: 'BMP', data: dibToBmp(dib) });
    // Format 4 alone decides on PNG. The bytes pass through unchanged, as the metafile used as
    // data shows.
    expect(picture(1, 4, emf)).toEqual({ type: 'Bitmap', compression: 'PNG', data: emf });
    expect(picture(0, 0, emf)).toEqual({ type: 'EnhMetaFile', compression: 'EMF', data: emf });
    // Type 4 with data that is no enhanced metafile counts as an old metafile; what its data
    // becomes is left open here.
    expect(picture(4, 0, dib)).toMatchObject({ type: 'MetaFile', compression: 'WMF' });
  });

  it('of embedded objects are the first saved one that can be shown', () => {
    // Stream 000 comes first by name, but its format 99 cannot be shown, so the picture is taken
    // from 001.
    const object = compoundFile({
      '\u0002OlePres001': presentation(14, emf),
      '\u0002OlePres000': presentation(99, dib),
    });
    const list = { type: RECORD.OLE_LIST, inside: [{ type: RECORD.OLE_DATA, id: 0, data: object }] };
    expect(sheetOf(typed(2), list).foreign).toEqual({ type: 'EnhMetaFile', compression: 'EMF', data: emf });
    // Both records are read even though they share an id, so the same trouble comes up twice and
    // must be told once.
    const empty = shape(1, [typed(2), { type: RECORD.FOREIGN_DATA, data: dib }]);
    expect(onePage(empty, { ...empty }).warnings).toEqual([
      'Some embedded objects (OLE) have no saved picture and are shown as empty boxes.',
    ]);
  });
});

describe('package parts', () => {
  const read = (model: VsdModel, path: string) => new TextDecoder().decode(vsdxPartsFromModel(model)[path]);

  it('leave out masters when there are none, and keep the pages', () => {
    // Even with no records at all the package needs its list of pages, which is then empty.
    const model = readVsdModel(drawingFile([]));
    expect(Object.keys(vsdxPartsFromModel(model)).filter(path => path.includes('master'))).toEqual([]);
    expect(read(model, 'visio/_rels/document.xml.rels')).toMatch(/<Relationship Id='rId2'[^>]*\/pages'/);
    expect(read(model, 'visio/pages/pages.xml')).toMatch(/<Pages [^>]*><\/Pages>$/);
  });

  it('name a master once in a group, and only parts that it has', () => {
    const model = readVsdModel(sampleDrawing());
    const [group] = model.pages[0]!.shapes;
    // Changes the model by hand to a state the sample does not have: the group uses master 0 but
    // names a shape 77 that this master lacks.
    group!.master = 0;
    group!.masterShape = 77;
    const page = read(model, 'visio/pages/page1.xml');
    // `MasterShape` is missing because 77 does not exist. Box 8 in turn leaves out its `Master`,
    // which is the one of the group around it, and names just shape 5.
    expect(page).toContain("<Shape ID='7' Type='Group' Master='0'>");
    expect(page).toContain("<Shape ID='8' Type='Shape' Name='Box &lt;1&gt;' NameU='Box &lt;1&gt;' MasterShape='5'>");
    expect(page).toMatch(/<Connect FromSheet='9' FromCell='BeginX'.*ToSheet='8'.*FromCell='EndX'.*ToSheet='7'/);
  });
});

it('reads the records of old files, which are shorter', () => {
  // Lays out the 12-byte header of a record, which is type, id, level and length of data, followed
  // by the data. The level alone says which record it belongs to.
  const chunk = (type: number, id: number, level: number, data: Uint8Array | number[] = []) =>
    join(body(12, [0, 'u16', type], [2, 'u16', id], [4, 'u8', level], [8, 'u32', data.length]), data);
  // A list of one format of 20 bytes, with the table that ends it.
  const format = body(20, [0, 'u16', 9], [2, 'u16', 4], [4, 'u8', 2], [5, 'u8', 0x12], [12, 'f64', 0.25]);
  const formats = join(format, [RECORD.CHAR_IX, 0, 0, 0], [1, 0, 20, 0]);
  // The first local text, shown as a field with three bytes behind its mark.
  const field = join(body(14, [3, 'u8', 231], [4, 'i16', 0]), [RECORD.TEXT_FIELD, 0, 0, 0], [1, 0, 14, 0]);
  // Levels 0 to 4 nest these flat records: the page lies below the list of pages, the shape below
  // the page, and its line, texts and formats below the shape. The -1 values at bytes 6, 8 and 12
  // of the shape stand for no id, while the 2 at byte 10 is its line style.
  const records = join(
    chunk(RECORD.FONT_IX, 4, 0, [0, 0, 0, 0, 84, 97, 104, 111, 109, 97, 0]),
    chunk(RECORD.PAGES, 0, 0),
    chunk(RECORD.PAGE, 0, 1, [0xff, 0xff]),
    chunk(RECORD.SHAPE, 3, 2, body(16, [6, 'i16', -1], [8, 'i16', -1], [10, 'i16', 2], [12, 'i16', -1])),
    chunk(RECORD.LINE, 0, 3, body(24, ...cells(0, 65, 0.01), [9, 'u8', 3], [22, 'u8', 13])),
    chunk(RECORD.CHAR_LIST, 0, 3, formats),
    chunk(RECORD.NAME_LIST, 0, 3),
    chunk(RECORD.NAME, 0, 4, [57, 0]),
    chunk(RECORD.FIELD_LIST, 0, 3, field),
    chunk(RECORD.TEXT, 0, 3, [0, 0, 0, 0, 0, 0, 0, 0, 0x93, 0x1e, 0, 0, 0, 0x94, 0]),
  );
  // The signature has 20 bytes, so the head is 64 bytes long. The pointer below relies on that, as
  // it places the records at 64.
  const head = join(new TextEncoder().encode('Visio (TM) Drawing\r\n'), new Uint8Array(44));
  head[26] = 5;
  head.set(body(16, [0, 'u16', 20], [2, 'u16', 0xd1], [8, 'u32', 64], [12, 'u32', records.length]), 36);

  const { pages, warnings } = readVsdModel(compoundFile({ VisioDocument: join(head, records) }));
  const [line] = pages[0]!.shapes;
  expect(warnings).toEqual([]);
  expect(pages).toMatchObject([{ name: 'Page-1', background: false, backPage: undefined }]);
  // The quotes are bytes 0x93 and 0x94 of the Windows code page, and the field between them shows
  // the local text 9.
  expect(line).toMatchObject({ id: 3, master: undefined, lineStyle: 2, text: "<cp IX='0'/>“<fld IX='0'>9</fld>”" });
  expect(values(line!)).toMatchObject({ LineWeight: '0.01', LineColor: '#00ff00', EndArrow: '13' });
  // The format names font 4, which is the id of the font record and not a place in a list.
  expect(values(section(line!, 'Character').rows[0]!)).toMatchObject({ Font: 'Tahoma', Style: '2', Size: '0.25' });
});

// The container itself is sound here; it just has no stream called `VisioDocument`.
it('says what is no drawing', () => {
  expect(() => readVsdModel(compoundFile({ Other: new Uint8Array(9) }))).toThrow(
    'This file is not a Visio drawing: it has no Visio document inside.',
  );
});

// The first case has a page sheet below a record that is not a page, and `readPages` reports the
// lost page. The second has neither sheet nor shapes, so the closing check in `readVsdModel`
// speaks up. Exactly one warning also proves that the two checks do not both fire.
it.each([
  ['a page that is taken for something else', { type: RECORD.FONT_LIST, kids: [{ type: RECORD.PAGE_SHEET }] }],
  ['an empty page without its sheet', { type: RECORD.PAGE, data: body(12), kids: [{ type: RECORD.NAMEIDX }] }],
])('tells of %s', (_, lost) => {
  const { warnings } = readVsdModel(drawingFile([{ type: RECORD.PAGES, kids: [lost] }]));
  expect(warnings).toHaveLength(1);
});

it('does not let a small file repeat a long text without end', () => {
  // A thousand properties that all show this name would come to 2,000,000 times 1000, or two
  // thousand million characters, from a file of about 2 MB.
  const name = { type: RECORD.NAME, id: 0, data: new Uint8Array(2_000_000).fill(65) };
  const data = Array.from({ length: 1000 }, (_, id) => ({
    type: RECORD.CUST_PROP,
    id,
    data: body(36, [0, 'u8', 231]),
  }));
  const sheet = sheetOf({ type: RECORD.NAME_LIST, inside: [name] }, { type: RECORD.CUST_LIST, inside: data });
  const texts = section(sheet, 'Property').rows.flatMap(row => row.cells.map(({ v }) => v.length));
  // Checks just the upper bound; how many of the properties keep their text is left open.
  expect(texts.reduce((size, length) => size + length)).toBeLessThan(200_000_000);
});

it('answers for damaged files, or says what is wrong, and soon', () => {
  // With a fixed seed each run makes the same damage, so a failure can be repeated. The product
  // stays below 2 to the power of 53 and is therefore exact.
  let seed = 11;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const object = compoundFile({ '\u0002OlePres000': new Uint8Array(80) });
  const whole = sampleDrawing({ Object: object });
  // Errors meant for the user begin like this. Others, such as a TypeError from reading past the
  // data, fail the test.
  const known = /^(This file|This is not an OLE|Unsupported compound|The Visio document stream|Visio file version)/;
  for (let round = 0; round < 2000; round++) {
    // Every fourth round also cuts the file at a random length. `slice` copies, so the damage of
    // one round does not reach the next.
    const bytes = whole.slice(0, round % 4 ? whole.length : random(whole.length));
    // Changes 1 to 12 bytes, as the loop runs down to 0 inclusive. For an empty file the `|| 1`
    // avoids a remainder by zero, and the write has no effect.
    for (let change = random(12); change >= 0; change--) bytes[random(bytes.length || 1)] = random(256);
    try {
      // Writing the parts belongs to the test, since a model that was read from damaged bytes must
      // not break the writer either.
      vsdxPartsFromModel(readVsdModel(bytes));
    } catch (error) {
      expect((error as Error).message).toMatch(known);
    }
  }
});
