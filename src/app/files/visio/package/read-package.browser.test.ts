/*
 * Runs whole files, built in memory, through the reader and checks the document that comes out.
 * Most tests put together the parts of a package with the helpers for testing and read them
 * directly or as a zip; the last one passes a single XML text instead. Besides sizes, pictures,
 * comments, linked data and masters, they fix what happens to damaged input: which parts are
 * skipped with a warning and which failures reject the file.
 */
import { expect, test } from 'vitest';
import { newDoc } from '../../../core/model/create.ts';
import { dataUrlToBytes } from '../../../lib/data-url.ts';
import { photoTurn } from '../../../lib/pictures/photo-turn.ts';
import { UPRIGHT_CAMERA } from '../../../lib/pictures/testing/upright-camera.ts';
import { bytesOfText, writeZip } from '../../../lib/zip.ts';
import { compoundFile } from '../binary/testing/compound.ts';
import { importVisio } from '../import-visio.ts';
import { readVisioPackage } from './read-package.ts';
import { cells, outline, readShapes, rectangle, section, shape, visioPackage } from './testing/visio-package.ts';

test('pages have their size, scale, paper and layers', () => {
  // The value stays in inches and the unit only tells how it is shown, so 120 with "FT" means 10
  // feet.
  const feet = (v: number) => ({ v, u: 'FT' });
  const { doc } = readVisioPackage(
    visioPackage({
      pages: [
        { attrs: { Background: 1 } },
        {
          attrs: { BackPage: 0 },
          sheet:
            cells({
              PageWidth: feet(1320),
              PageHeight: feet(1020),
              PageScale: 1,
              DrawingScale: feet(120),
              DrawingResizeType: 1,
              LineJumpStyle: 5,
              LineJumpCode: 0,
              XRulerOrigin: 240,
              FillForegnd: '#eeffee',
            }) +
            section('Layer', {
              '#0': { Name: 'Off', Visible: 0, Color: 255 },
              // It was deleted.
              '#1': { Status: 2 },
              '#2': { Name: 'On', Color: 2 },
            }),
          shapes: [rectangle(1, [600, 900, 240, 120], { LayerMember: '1;2;7' })],
        },
        { sheet: cells({ PageWidth: { v: 11.693, u: 'MM' }, PageHeight: { v: 8.268, u: 'MM' } }) },
      ],
    }),
    'plan.vsdx',
  );
  // The background page comes first in the file but last in the document.
  const [scaled, lying, back] = doc.pages;
  // Lengths are divided by the drawing scale of 120: 1320 gives a width of 11, 1020 a height of
  // 8.5 and the ruler origin 240 gives 2. The shape's y is measured from the top, so 8.5 less 900
  // / 120 leaves 1. Of its layers "1;2;7" the first was deleted and the last doesn't exist, which
  // leaves the one named "On", now second in the list.
  expect(scaled).toMatchObject({
    w: 11,
    h: 8.5,
    backPage: back!.id,
    scale: { page: 1, drawing: 10, unit: 'ft' },
    autoSize: true,
    fill: '#eeffee',
    print: { paper: 'Letter', landscape: true },
    layout: { jumpStyle: '3', jumpOn: 'none' },
    rg: { zeroX: 2 },
    layers: [
      { name: 'Off', visible: false, color: null },
      { name: 'On', color: '#ff0000' },
    ],
    shapes: { s1: { x: 5, y: 1, w: 2, h: 1, layers: [scaled!.layers[1]!.id] } },
  });
  // The paper keeps its upright size and `landscape` tells that it lies, so w and h are the other
  // way round than in the page's cells.
  expect(lying).toMatchObject({
    units: 'mm',
    autoSize: false,
    print: { paper: 'A4', w: 8.268, h: 11.693, landscape: true },
  });
  expect(back!.bg).toBe(true);
});

test('what can’t be read is told, and the rest is there', () => {
  const parts = visioPackage({ pages: [{ shapes: [rectangle(1, [1, 1, 1, 1])] }, {}], masters: [{}] });
  // The text breaks off inside an element, which makes this page unreadable; the first page must
  // come through all the same.
  parts['visio/pages/page1.xml'] = bytesOfText('<PageContents><Shapes>');
  parts['visio/masters/master0.xml'] = bytesOfText('no XML');
  const { doc, warnings, incomplete } = importVisio(writeZip(parts), 'a.vsdx');
  expect(doc.pages).toHaveLength(1);
  expect(incomplete).toBe(true);
  expect(warnings).toEqual([
    'A master could not be read and was skipped.',
    'A page could not be read and was skipped.',
  ]);

  // Pages and masters can be left out one by one, but without the document part there is nothing
  // to go on from, so this throws instead of warning.
  parts['visio/document.xml'] = bytesOfText('<VisioDocument>');
  expect(() => importVisio(writeZip(parts), 'a.vsdx')).toThrow(
    'This file is not a Visio drawing that Orvandel can read.',
  );
  // A file without pages still gives a document with as many pages as a new one has.
  expect(readVisioPackage(visioPackage({ pages: [] }), '').doc.pages).toHaveLength(newDoc().pages.length);
  // Two rows of the same unknown kind give one warning, not two.
  const odd = readShapes([shape(1, {}, { more: section('Geometry#0', { 'Curl#1': {}, 'Curl#2': {} }) })]);
  expect(odd.warnings).toEqual(["Geometry row Curl isn't supported yet"]);
});

test('parts may be UTF-16, and be spelled with other capitals where they are named', () => {
  const parts = visioPackage({ pages: [{ shapes: [rectangle(1, [1, 1, 1, 1], {}, { text: '費用' })] }] });
  const text = new TextDecoder().decode(parts['visio/pages/page0.xml']);
  delete parts['visio/pages/page0.xml'];
  // Each character becomes one 16-bit unit, which is enough for the characters used here. The mark
  // in front lets the reader find out the byte order, which is that of the machine running the
  // test.
  const utf16 = Uint16Array.from(`\ufeff<?xml version="1.0" encoding="UTF-16"?>${text}`, c => c.charCodeAt(0));
  // The part is stored with capitals while the package still names it in lower case, so it is
  // found only when case is ignored.
  parts['visio/Pages/Page0.xml'] = new Uint8Array(utf16.buffer);
  const { doc, warnings } = importVisio(writeZip(parts), 'a.vsdx');
  expect(warnings).toEqual([]);
  expect(Object.values(doc.pages[0]!.shapes)[0]!.text!.paras[0]!.runs[0]!.t).toBe('費用');
});

// Five shapes cover the cases: a cropped picture, the same picture again, an object without a
// preview, a picture whose target is spelled with a backslash and "%20", and one whose file is
// missing.
test('pictures are cut as in the file, and shared', () => {
  const png = bytesOfText('png');
  const picture = "<ForeignData ForeignType='Bitmap' CompressionType='PNG'><Rel r:id='p'/></ForeignData>";
  const object = "<ForeignData ForeignType='Object'><Rel r:id='o'/></ForeignData>";
  const at = { PinX: 1, PinY: 1, Width: 1, Height: 1 };
  const options = (more: string) => ({ attrs: { Type: 'Foreign' }, more });
  const { shapes, doc, warnings } = readShapes(
    [
      shape(1, { ...at, ImgWidth: 2, ImgHeight: 1, ImgOffsetX: -0.5 }, options(picture)),
      shape(2, at, options(picture)),
      shape(3, at, options(object + outline(undefined, { NoFill: 1 }))),
      shape(4, { ...at, Brightness: 0.75, Transparency: 0.5 }, options(picture.replace("'p'", "'blank'"))),
      shape(5, { ...at, FillPattern: 0, LinePattern: 0 }, options(picture.replace("'p'", "'gone'") + outline())),
    ],
    {
      rels: {
        ...{ p: '../media/a.png', o: '../embeddings/b.bin' },
        ...{ blank: '..\\media\\a%20b.png', gone: '../media/gone.png' },
      },
    },
    { files: { 'visio/media/a.png': png, 'visio/media/a b.png': png, 'visio/embeddings/b.bin': png } },
  );
  // The picture is 2 wide and starts 0.5 left of a frame that is 1 wide. So 0.5 of 2 is hidden on
  // either side, a quarter each, and nothing at the top or bottom.
  expect(shapes[0]).toMatchObject({ kind: 'image', image: { crop: { l: 0.25, r: 0.25, t: 0, b: 0 } } });
  // The object and the missing picture become gray boxes, even where their own cells ask for no
  // fill.
  for (const i of [2, 4]) {
    expect(shapes[i]).toMatchObject({ kind: 'shape', geom: { p: 'rect' }, style: { fill: { color: '#d9d9d9' } } });
  }
  // Brightness is 0.5 in Visio when unchanged, and 0 here: 0.75 lies halfway to the brightest and
  // becomes 0.5. Transparency is taken as it is.
  expect(shapes[3]!.image).toMatchObject({ brightness: 0.5, transparency: 0.5 });
  expect(shapes[1]!.image).toEqual({ asset: shapes[0]!.image!.asset });
  const asset = { mime: 'image/png', data: 'data:image/png;base64,cG5n' };
  // Assets are shared by part and not by content: two shapes use a.png and get one asset, while "a
  // b.png" has the same bytes and still gets its own.
  expect(Object.values(doc.assets)).toEqual([asset, asset]);
  expect(warnings).toEqual([
    'Some embedded objects (OLE) have no saved picture and are shown as empty boxes.',
    'Some pictures are missing in the file; they are shown as gray boxes.',
  ]);
});

test('a bitmap that isn’t compressed becomes a file', () => {
  const pixels = Uint8Array.of(40, ...new Array(39).fill(0), 1, 2, 3, 0);
  const data = `<ForeignData ForeignType='Bitmap'>${btoa(String.fromCharCode(...pixels))}</ForeignData>`;
  const { first, doc } = readShapes([shape(1, {}, { attrs: { Type: 'Foreign' }, more: data })]);
  const { mime, data: address } = doc.assets[first.image!.asset]!;
  // A BMP file begins with "BM", which the data in the drawing lacks, so the file header must have
  // been put in front.
  expect([mime, atob(address.split(',')[1]!).slice(0, 2)]).toEqual(['image/bmp', 'BM']);
});

// The picture's size in the shape decides whether the turn noted in the photo holds. A frame of 1
// by 2 fits the photo once it is upright, so the turn 6 stays; one of 2 by 1 fits it as it lies,
// so the turn becomes 1.
test.each([
  ['its frame', 1, 2, 6],
  ['the photo as it lies in the file', 2, 1, 1],
])('a photo for which the camera was held upright fits %s', (_, ImgWidth, ImgHeight, turn) => {
  const photo = Uint8Array.of(0xff, 0xd8, ...UPRIGHT_CAMERA, 0xff, 0xc0, 0, 17, 8, 0, 100, 0, 200);
  const picture = "<ForeignData ForeignType='Bitmap' CompressionType='JPEG'><Rel r:id='p'/></ForeignData>";
  const { doc } = readShapes(
    [shape(1, { ImgWidth, ImgHeight }, { attrs: { Type: 'Foreign' }, more: picture })],
    { rels: { p: '../media/a.jpg' } },
    { files: { 'visio/media/a.jpg': photo } },
  );
  // The turn is read from the stored asset, since the photo's own bytes must say the right one
  // wherever it is shown later.
  expect(photoTurn(dataUrlToBytes(Object.values(doc.assets)[0]!.data)!.bytes)).toBe(turn);
});

test('an embedded object shows the picture that it keeps of itself', () => {
  const kept = new Uint8Array(43);
  kept.set([4, 0, 0, 0, 80, 78, 71, 0]);
  // These seven bytes start at 36 and end exactly at 43, the size of the array; a longer picture
  // needs a larger one.
  kept.set([3, 0, 0, 0, 112, 110, 103], 36);
  const object = "<ForeignData ForeignType='Object'><Rel r:id='o'/></ForeignData>";
  const { first, doc, warnings } = readShapes(
    [shape(1, {}, { attrs: { Type: 'Foreign' }, more: object })],
    { rels: { o: '../embeddings/a.bin' } },
    { files: { 'visio/embeddings/a.bin': compoundFile({ '\u0002OlePres000': kept }) } },
  );
  expect(doc.assets[first.image!.asset]).toEqual({ mime: 'image/png', data: 'data:image/png;base64,cG5n' });
  expect(warnings).toEqual([]);
});

test('comments and linked data come with their shapes', () => {
  // The three entries differ on purpose: one is on a shape and has an author, one is on the page
  // without an author, and one names page 9, which doesn't exist and is dropped.
  const comments = `<Comments><AuthorList><AuthorEntry ID='3' Name='Ada King Byron'/></AuthorList><CommentList>
    <CommentEntry AuthorID='3' PageID='0' ShapeID='1' Date='2024-03-01T10:00:00' Done='1'>Why?</CommentEntry>
    <CommentEntry PageID='0'>Page</CommentEntry><CommentEntry PageID='9'>Gone</CommentEntry></CommentList></Comments>`;
  const column = (i: number, name: string) => `<DataColumn ColumnNameID='c${i}' Name='${name}' Label='${name}'/>`;
  // The set is joined from several parts: `r1` leads to the rows, connection 2 gives the source,
  // and the column ids c1 and c2 stand for the names "Item" and "Cost".
  const recordsets = `<DataRecordSets xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'>
    <DataRecordSet Name='Costs' ConnectionID='2'><Rel r:id='r1'/><DataColumns>${column(1, 'Item')}${column(2, 'Cost')}
    </DataColumns><RowMap PageID='0' ShapeID='1' RowID='2'/></DataRecordSet></DataRecordSets>`;
  const connections = `<DataConnections><DataConnection ID='2' ConnectionString='Provider=X;Data Source="C:\\a b.xlsx";Mode=Read'/></DataConnections>`;
  const rows = "<xml><AttributeType name='c1'/><data><row c1='Nut' c2='1'/><row c1='Bolt' c2='2'/></data></xml>";
  const rel = "<Relationships><Relationship Id='r1' Type='x/recordset' Target='rows.xml'/></Relationships>";
  const { page, doc, first } = readShapes(
    [rectangle(1, [1, 1, 1, 1], {}, { more: section('Property', { Cost: { Value: 2 } }) })],
    {},
    {
      parts: { comments, recordsets, connections },
      files: { 'visio/rows.xml': bytesOfText(rows), 'visio/_rels/recordsets.xml.rels': bytesOfText(rel) },
    },
  );
  // The date has no zone in the file and is taken as UTC. A comment without an author gets the
  // name "Author", and initials are made from the first letter of each word.
  expect(page.comments).toMatchObject([
    { shape: 's1', author: 'Ada King Byron', initials: 'AKB', date: '2024-03-01T10:00:00Z', text: 'Why?', done: true },
    { author: 'Author', initials: 'A', text: 'Page' },
  ]);
  // The source is just the path inside the connection string, without its quotes.
  expect(doc.recordsets).toMatchObject([
    {
      name: 'Costs',
      source: 'C:\\a b.xlsx',
      columns: ['Item', 'Cost'],
      rows: [{ cells: { Item: 'Nut', Cost: '1' } }, { id: 'r2', cells: { Item: 'Bolt' } }],
    },
  ]);
  // The row map names row 2, which is the second row, "Bolt". The number of comments is kept on
  // the shape itself.
  expect(first).toMatchObject({ comments: 1, dlink: { rs: doc.recordsets[0]!.id, row: 'r2' } });
});

test('a stencil’s masters hold all that their shapes have', () => {
  // The cells for begin and end make this a line rather than a box, which the kinds at the end of
  // the test rely on.
  const line = shape(
    3,
    { PinX: 1, PinY: 0.5, Width: 2, Height: 0, BeginX: 0, BeginY: 0.5, EndX: 2, EndY: 0.5 },
    {
      more: outline([
        [0, 0],
        [1, 0],
      ]),
    },
  );
  const inner = shape(4, { PinX: 1, PinY: 0.5, Width: 1, Height: 1 }, { children: [rectangle(5, [0.5, 0.5, 1, 1])] });
  const group = shape(1, { PinX: 1, PinY: 0.5, Width: 2, Height: 1 }, { children: [inner, line], text: 'Group' });
  const scale = cells({ PageScale: 1, DrawingScale: 2 });
  const { masters, kind } = readVisioPackage(
    visioPackage({
      masters: [
        { shapes: [group], attrs: { Name: 'All', Prompt: 'Drag it' }, sheet: scale },
        { attrs: { Hidden: 1 } },
        { shapes: [rectangle(1, [1, 1, 1, 1]), rectangle(2, [3, 1, 1, 1])] },
      ],
    }),
    'tools.vssx',
  );
  expect(kind).toBe('stencil');
  // Three masters go in and two come out, as the hidden one without shapes is left out. The first
  // is 2 by 1 at a drawing scale of 2, hence 1 by 0.5. The last has two loose boxes from 0.5 to
  // 3.5, which are grouped to a width of 3.
  expect(masters).toMatchObject([
    { name: 'All', prompt: 'Drag it', w: 1, h: 0.5, text: 'Group' },
    { w: 3, h: 1 },
  ]);
  // The list is flat, with a group before its members: the outer group, the inner one, the box in
  // it, then the line.
  expect(masters[0]!.shapes!.map(({ kind }) => kind)).toEqual(['group', 'group', 'shape', 'line']);
});

test('a drawing that is one XML text says the same', () => {
  const field = (name: string, value: string) => `<Prop NameU='${name}'><Value Unit='STR'>${value}</Value></Prop>`;
  // The last line returns to 0, 0, so the figure is closed without a mark for it.
  const geom = (ix: number, noFill: number) =>
    `<Geom IX='${ix}'><NoFill>${noFill}</NoFill><MoveTo IX='1'><X>0</X><Y>0</Y></MoveTo><LineTo IX='2'><X>1</X><Y>0</Y></LineTo>
     <LineTo IX='3'><X>0</X><Y>1</Y></LineTo><LineTo IX='4'><X>0</X><Y>0</Y></LineTo></Geom>`;
  const text = `\ufeff<VisioDocument xmlns='http://schemas.microsoft.com/visio/2003/core'>
    <FaceNames><FaceName ID='4' Name='Arial'/></FaceNames>
    <Masters><Master ID='2' NameU='Tool'><Shapes><Shape ID='5'><XForm><Width>2</Width><Height>1</Height></XForm>${geom(0, 0)}</Shape></Shapes></Master></Masters>
    <Pages><Page ID='0' NameU='One'><PageSheet><PageProps><PageWidth Unit='MM'>11</PageWidth></PageProps>
      <Layer IX='0'><Name>A</Name></Layer><Layer IX='1'><Name>B</Name></Layer></PageSheet>
      <Shapes><Shape ID='1' Type='Shape'><XForm><PinX>2</PinX><PinY>3</PinY><Width>1</Width><Height>1</Height></XForm>
        <Char IX='0'><Font>4</Font><Size>0.1667</Size></Char><Char IX='1'><Style>1</Style><Font>4</Font><Size>0.1667</Size></Char>
        <Para IX='0'><HorzAlign>0</HorzAlign></Para><Tabs IX='0'><Tab IX='0'><Position>1</Position><Alignment>1</Alignment></Tab></Tabs>
        ${geom(0, 0)}${geom(1, 1)}${field('Cost', '5')}${field('Name', 'Nut')}
        <LayerMem><LayerMember>1</LayerMember></LayerMem><Text>a<cp IX='1'/>b</Text></Shape></Shapes></Page></Pages></VisioDocument>`;
  // The bytes are no zip, so the reader has to tell the format from the content. The name decides
  // that it is a stencil, though it has a page as well.
  const { doc, masters, kind } = importVisio(bytesOfText(text), 'tools.vsx');
  const [page] = doc.pages;
  expect(page).toMatchObject({ name: 'One', units: 'mm', layers: [{ name: 'A' }, { name: 'B' }] });
  // The y of 8 is the page height of 11 less 3. A size of 0.1667 inches times 72 is 12 points, and
  // a tab at 1 inch is at 72. The second run keeps just what differs from the first, bold. Layer
  // member 1 counts from 0 and so means the second layer, "B".
  expect(page!.shapes.s1).toMatchObject({
    x: 2,
    y: 8,
    geom: { paths: [{ fill: true }, { fill: false }] },
    data: [
      { key: 'Cost', value: '5' },
      { key: 'Name', value: 'Nut' },
    ],
    style: { char: { font: 'Arial', size: 12 }, para: { align: 'left' } },
    layers: [page!.layers[1]!.id],
    text: {
      paras: [{ runs: [{ t: 'a' }, { t: 'b', s: { bold: true } }], s: { tabs: [{ pos: 72, align: 'center' }] } }],
    },
  });
  expect(kind).toBe('stencil');
  expect(masters).toMatchObject([{ name: 'Tool', w: 2, h: 1 }]);
  // This is well-formed XML with another root element, so it is refused for what it holds and not
  // for its syntax.
  expect(() => importVisio(bytesOfText('<svg/>'))).toThrow('This file is not a Visio XML drawing.');
});
