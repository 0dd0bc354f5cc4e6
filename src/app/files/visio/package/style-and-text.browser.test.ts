/*
 * Builds small Visio packages in memory, reads them back and checks the look and the text that
 * their shapes get. Most cases are tables that pair cells or marked-up text with the expected
 * style, paragraphs or colour; the others cover themes, style sheets and masters. Tests of fields
 * go further: they change the shape after the import and work out the field again, to see that it
 * follows its new value. Lengths in cells are inches and those in styles are points, so many
 * expected numbers are the cell times 72.
 */
import { expect, test } from 'vitest';
import { fieldText } from '../../../core/text/field.ts';
import type { Style } from '../../../core/types/index.ts';
import { fieldContext } from '../../../render/field-context.ts';
import { readVisioPackage } from './read-package.ts';
import {
  type Cells,
  cells,
  outline,
  readShapes,
  rectangle,
  section,
  shape,
  visioPackage,
} from './testing/visio-package.ts';

/**
 * The one shape of most tests, 2 inches wide and 1 high; tests of fields count on this width, such
 * as 50.8 mm. The text is left out rather than passed as undefined, so that a shape without text
 * differs from one with an empty text.
 */
const box = (values: Cells, more = '', text?: string, attrs = {}) =>
  rectangle(1, [2, 2, 2, 1], values, { more, attrs, ...(text !== undefined && { text }) });

/**
 * A cell that leaves its value to the theme: the formula says so, and the value holds a word
 * instead of a colour.
 */
const themed = { v: 'Themed', f: 'THEMEVAL()' };
const stops = section('FillGradient', { '#0': { GradientStopColor: 2, GradientStopPosition: 0.5 } });

// Numbers to trace: a colour of 5 is looked up as yellow, while 256 is read as the colour value
// 0x000100. A line weight of 0.013888889 inches is 1 point and a margin of 0.1 is 7.2. Shadow
// offsets change sign on the way down, from -0.1 to 7.2, and two offsets of zero give way to the 9
// points of the page. Letter style 5 is bold, 1, plus underline, 4. A negative line spacing is a
// factor, so -1.5 becomes 1.5.
test.each<[string, Cells, string, Style]>([
  ['no fill', { FillPattern: 0 }, '', { fill: { type: 'none' } }],
  [
    'colour numbers',
    { FillForegnd: 5, LineColor: 'RGB(255, 0, 128)' },
    '',
    { fill: { color: '#ffff00' }, line: { color: '#ff0080' } },
  ],
  [
    'numbers as colours',
    { FillForegnd: 256, LineColor: '#abc' },
    '',
    { fill: { color: '#000100' }, line: { color: '#000000' } },
  ],
  [
    'an old gradient',
    { FillPattern: 28, FillBkgnd: 0 },
    '',
    { fill: { gradient: { kind: 'linear', angle: 90, stops: [{}, { color: '#000000' }] as never } } },
  ],
  ['a round one', { FillPattern: 36 }, '', { fill: { gradient: { kind: 'radial' } as never } }],
  [
    'one with stops',
    { FillGradientEnabled: 1, FillGradientAngle: 0 },
    stops,
    { fill: { gradient: { angle: 180, stops: [{ pos: 0.5, color: '#ff0000' }] } as never } },
  ],
  [
    'points',
    { LineWeight: 0.013888889, BeginArrow: 50, CompoundType: 4 },
    '',
    { line: { weight: 1, beginArrow: 6, compound: 'triple' } },
  ],
  [
    'line ends by the numbers of files',
    { BeginArrow: 28, EndArrow: 16 },
    '',
    { line: { beginArrow: 33, endArrow: 14 } },
  ],
  [
    'a line end of the document’s own',
    { BeginArrow: 25, EndArrow: 254 },
    '',
    { line: { beginArrow: 34, endArrow: 13 } },
  ],
  [
    'text on a colour',
    { TextBkgnd: 3, VerticalAlign: 2, LeftMargin: 0.1 },
    '',
    { block: { background: '#ff0000', vAlign: 'bottom', marginL: 7.2 } },
  ],
  ['a shadow', { ShdwPattern: 1, ShapeShdwOffsetY: -0.1 }, '', { effects: { shadow: { type: 'outer', dy: 7.2 } } }],
  [
    'a shadow that falls as the page says',
    { ShdwPattern: 1, ShapeShdwOffsetX: 0, ShapeShdwOffsetY: 0 },
    '',
    { effects: { shadow: { dx: 9, dy: 9 } } },
  ],
  [
    'a letter format',
    {},
    section('Character', { '#0': { Style: 5, Size: 0.1389, Font: 'Themed' } }),
    { char: { bold: true, underline: true, size: 10, font: 'Calibri' } },
  ],
  [
    'line spacing',
    {},
    section('Paragraph', { '#0': { SpLine: -1.5, HorzAlign: 2 } }),
    { para: { lineSpacing: 1.5, align: 'right' } },
  ],
  ['text to the left', {}, section('Paragraph', { '#0': { HorzAlign: 8 } }), { para: { align: 'left' } }],
])('cells say how a shape looks: %s', (_, values, more, expected) => {
  // Matching is partial, so a row names just the parts of the style that it is about.
  expect(readShapes([box(values, more)]).first.style).toMatchObject(expected);
});

const THEME = `<t:theme xmlns:t='t'><t:clrScheme name='Mine'>${[
  'AA0000',
  '00AA00',
  '0000AA',
  'AAAA00',
  '00AAAA',
  'AA00AA',
]
  .map((color, i) => `<t:accent${i + 1}><t:srgbClr val='${color}'/></t:accent${i + 1}>`)
  .join('')}</t:clrScheme></t:theme>`;

test('colours of the theme follow it, also where the file leaves them to the theme', () => {
  // The line colour comes with a value that must be recognised as a tint of the second accent: 40%
  // of the way from 00AA00 to white is 66cc66, since 170 + 0.4 × 85 = 204, or cc. The fill has no
  // usable value and must get its accent from the quick style cells.
  const values = {
    FillForegnd: themed,
    LineColor: { v: '#66cc66', f: 'THEMEVAL("x")' },
    QuickStyleFillColor: 3,
    QuickStyleFillMatrix: 4,
  };
  const text = section('Character', { '#0': { Color: themed } });
  const { first, doc } = readShapes([box(values, text)], {}, { parts: { theme: THEME } });
  expect(first.style).toMatchObject({
    fill: { type: 'solid', color: '@accent2' },
    line: { color: '@accent2+40' },
    char: { color: '@lt1' },
  });
  expect(JSON.parse(doc.theme.colors!.slice('custom:'.length))).toMatchObject({ name: 'Mine' });
  expect(doc.theme.id).not.toBe('none');
  // Theme index 0 on the page switches the theme off although the package has one, and the same
  // cells then give plain white.
  const plain = readShapes([box(values)], { sheet: '<Cell N="ThemeIndex" V="0"/>' }, { parts: { theme: THEME } });
  expect(plain.first.style!.fill).toEqual({ type: 'solid', color: '#ffffff' });
  expect(plain.doc.theme.id).toBe('none');
  // Each replace changes one occurrence, first the opening tag and then the closing one, so the
  // XML stays well formed but lacks its sixth accent. An incomplete set of colours must leave the
  // document without a theme.
  const partial = THEME.replace('accent6', 'accent7').replace('/t:accent6', '/t:accent7');
  expect(readShapes([box(values)], {}, { parts: { theme: partial } }).doc.theme).toEqual({ id: 'none', variant: 0 });
});

test.each<[string, Cells, color: string | undefined]>([
  ['the fill of the theme', {}, '@lt1'],
  ['no fill', { FillPattern: 0 }, undefined],
  ['no fill where the theme writes in its accent', { FillPattern: 0, QuickStyleVariation: 3 }, '@var'],
  ['a light fill', { FillForegnd: '#ffe699' }, undefined],
  ['a dark fill', { FillForegnd: '#203864' }, '@lt1'],
])('text that has its colour from the theme can be read on %s', (_, values, color) => {
  const text = section('Character', { '#0': { Color: themed } });
  // The values of a row come last and so override the themed fill. Rows that set the pattern to 0
  // keep the themed colour cell, which must not count as a fill then.
  const { first } = readShapes([box({ FillForegnd: themed, ...values }, text)], {}, { parts: { theme: THEME } });
  expect(first.style!.char!.color).toBe(color);
});

// The unfilled member spans 0.5 to 1.5 in the group. With its pin at 1 the filled member lies
// right behind it; at 3 it spans 2.5 to 3.5 and misses both that member and the middle of the
// group.
test.each([
  [1, '@lt1'],
  [3, undefined],
])('text without a fill of its own follows the theme where it stands on another member', (PinX, color) => {
  const text = section('Character', { '#0': { Color: themed } });
  const members = [
    rectangle(2, [PinX, 1, 1, 1], { FillForegnd: themed }),
    rectangle(3, [1, 1, 1, 1], { FillPattern: 0 }, { more: text }),
  ];
  const place = { PinX: 4, PinY: 4, Width: 2, Height: 2, FillForegnd: themed };
  const group = shape(1, place, { more: text, children: members });
  const { shapes } = readShapes([group], {}, { parts: { theme: THEME } });
  // The group's own text is checked along with that of the unfilled member. Its themed fill cell
  // must not decide the colour, or the second row would give the light one too.
  expect([shapes[0], shapes[2]].map(shape => shape!.style!.char!.color)).toEqual([color, color]);
});

test.each<Cells>([{ FillForegnd: '#eeeeff' }, { FillForegnd: themed, QuickStyleFillMatrix: 1 }])(
  'the heading of a container is light on its dark bar, whatever the container is filled with',
  fill => {
    const text = section('Character', { '#0': { Color: themed } });
    const bar = rectangle(2, [1, 1.8, 2, 0.4], { FillForegnd: '#203864' });
    // The text block has the same centre height, 1.8, and the same height, 0.4, as the bar, so the
    // heading lies on the bar and not on the fill of the group.
    const place = { PinX: 4, PinY: 4, Width: 2, Height: 2, TxtPinY: 1.8, TxtHeight: 0.4, TxtWidth: 2 };
    const more = outline() + text;
    const group = shape(1, { ...place, ...fill }, { more, children: [bar], text: 'Heading' });
    expect(readShapes([group], {}, { parts: { theme: THEME } }).first.style!.char!.color).toBe('@lt1');
  },
);

// Without a fill the shadow has to be marked as that of the line; with one the mark stays absent
// rather than false. The offset of 0.125 inches is 9 points.
test.each<[Cells, boolean | undefined]>([
  [{}, undefined],
  [{ FillPattern: 0 }, true],
])('a shape without a fill casts the shadow of its outline', (fill, ofLine) => {
  const { first } = readShapes([box({ ShdwPattern: 1, ShapeShdwType: 1, ShapeShdwOffsetX: 0.125, ...fill })]);
  expect(first.style!.effects!.shadow).toMatchObject({ type: 'outer', dx: 9 });
  expect(first.style!.effects!.shadow!.ofLine).toBe(ofLine);
});

test('style sheets keep their hold on what a shape doesn’t say itself', () => {
  const sheet = (ID: number, name: string, parent: number, body: string) =>
    `<StyleSheet ID='${ID}' NameU='${name}' LineStyle='${parent}' FillStyle='${parent}' TextStyle='${parent}'>${body}</StyleSheet>`;
  const cell = (N: string, V: string | number) => `<Cell N='${N}' V='${V}'/>`;
  const document = `<StyleSheets>${[
    sheet(0, 'Normal', 0, cell('LineWeight', 0.05)),
    sheet(4, 'Red', 0, cell('LineColor', '#ff0000') + cell('EnableFillProps', 0)),
    sheet(5, 'Thin red', 4, cell('LineWeight', 0.01)),
  ].join('')}</StyleSheets>`;
  const shapes = [box({ LinePattern: 2 }, '', undefined, { LineStyle: 5, FillStyle: 0 })];
  const { doc, first } = readShapes(shapes, {}, { document });
  // Arrays must agree in length here, so sheet 0 yields no style of its own; its weight of 0.05
  // inches turns up in the style made from sheet 4 as 3.6 points.
  expect(doc.styles).toMatchObject([
    { id: 'vst4', name: 'Red', includes: { fill: false }, style: { line: { color: '#ff0000', weight: 3.6 } } },
    { id: 'vst5', basedOn: 'vst4' },
  ]);
  // The exact comparison shows that the red isn't repeated, as it comes from the style below. The
  // white fill is stated, because that style doesn't include fills.
  expect(doc.styles![1]!.style).toEqual({ fill: { type: 'solid', color: '#ffffff' }, line: { weight: 0.72 } });
  expect(first.styleRefs).toEqual({ line: 'vst5' });
  // Just the cell of the shape itself is kept. Copying the weight or colour here would cut the
  // shape off from later changes to the style.
  expect(first.style!.line).toEqual({ pattern: 2 });
});

/**
 * Rows that the texts of the next table pick by index. The first two letter formats differ in bold
 * alone, the tab positions stand out of order, and the field names include one beyond ASCII.
 */
const formats =
  section('Character', { '#0': { Size: 0.125 }, '#1': { Size: 0.125, Style: 1 }, '#2': { Size: 0.25 } }) +
  section('Paragraph', {
    '#0': { HorzAlign: 0 },
    '#1': { HorzAlign: 2, Bullet: 1 },
    '#2': { HorzAlign: 0, Bullet: 1, BulletStr: '2.' },
  }) +
  section('Property', { Größe: { Value: 'L' } }) +
  section('Tabs', { '#0': {}, '#1': { Position1: 1, Alignment1: 3, Position2: 0.5 } }) +
  section('Field', {
    '#0': { Value: { v: 1, f: 'PAGENUMBER()' } },
    '#1': { Value: { v: 4, f: 'Width*2' }, Format: '0.0' },
    '#2': { Value: { v: 1, f: 'Sheet.5!Width' } },
    '#3': { Value: { v: 1, f: 'Prop.Größe' } },
  });
const runs = (...list: object[]) => ({ runs: list });

// A mark for a paragraph that stands before a line break counts for the paragraph after it, and a
// line break at the very end adds no empty paragraph. The bullet '2.' becomes automatic numbering,
// '#', where it fits the second paragraph, but stays literal text in the first. A field that
// refers to another sheet is kept as mere text.
test.each<[string, string, object[]]>([
  ['only what differs', "A<cp IX='1'/>B<cp IX='0'/>C", [runs({ t: 'A' }, { t: 'B', s: { bold: true } }, { t: 'C' })]],
  ['line ends', 'A\r\nB\u2028C\n', [runs({ t: 'A' }), runs({ t: 'B' }), runs({ t: 'C' })]],
  [
    'a format for the next paragraph',
    "A<pp IX='1'/>\nB",
    [runs({ t: 'A' }), { s: { align: 'right', bullet: '•' }, ...runs({ t: 'B' }) }],
  ],
  [
    'numbers',
    "<pp IX='1'/>A\n<pp IX='2'/>B",
    [
      { s: { align: 'right', bullet: '•' }, ...runs({ t: 'A' }) },
      { s: { bullet: '#' }, ...runs({ t: 'B' }) },
    ],
  ],
  ['a number out of turn', "<pp IX='2'/>A", [{ s: { bullet: '2.' }, ...runs({ t: 'A' }) }]],
  [
    'tab stops',
    "<tp IX='1'/>A",
    [
      {
        s: {
          tabs: [
            { pos: 36, align: 'left' },
            { pos: 72, align: 'decimal' },
          ],
        },
        ...runs({ t: 'A' }),
      },
    ],
  ],
  [
    'fields',
    "<fld IX='0'>1</fld><fld IX='1'>4.0</fld><fld IX='2'>1</fld><fld IX='3'>L</fld>",
    [
      runs(
        { t: '1', f: { type: 'pageNumber' } },
        { t: '4.0', f: { type: 'formula', arg: 'Width*2', fmt: '0.0' } },
        { t: '1' },
        { t: 'L', f: { type: 'prop', arg: 'Größe' } },
      ),
    ],
  ],
])('a text says %s', (_, text, paras) => {
  // The comparison covers the whole text, so a format that only repeats the default would fail.
  expect(readShapes([box({}, formats, text)]).first.text).toEqual({ paras });
});

// The dollar text yields a picture with grouping and two decimals, so 20 becomes $20.00. In 'EUR
// 1.234,50' the comma stands for decimals, no picture gives that text back, and the field holds on
// to it until the value changes; then it shows a bare 20. Capitals are reached through UPPER. In
// the last row nothing that the formula depends on changes, so the old text must stay.
test.each([
  ['$1,234.50', 'Prop.Cost', '$20.00'],
  ['EUR 1.234,50', 'Prop.Cost', '20'],
  ['28.02.2024', 'Prop.Due', '01.03.2024'],
  ['BETON', 'Prop.Stuff', 'HOLZ'],
  ['50.8 mm', 'Width', '101.6 mm'],
  ['7.62 cm', 'Width*1.5', '15.24 cm'],
  ['3 of 7', 'PAGENUMBER()&" of "&PAGECOUNT()', '3 of 7'],
])('the field that shows %s does so until its value changes', (text, formula, changed) => {
  const fields = section('Field', { '#0': { Value: { v: 0, f: formula }, Format: { v: '', f: 'FIELDPICTURE(37)' } } });
  const data = section('Property', {
    Cost: { Value: 1234.5, Type: 2 },
    Due: { Value: { v: '2024-02-28T00:00:00', u: 'DATE' }, Type: 5 },
    Stuff: { Value: 'Beton' },
  });
  const { doc, page, first } = readShapes([box({}, fields + data, `<fld IX='0'>${text}</fld>`)]);
  // Works out the field from a new context at each call, so that it sees the changes made to the
  // shape in between.
  const shown = () => fieldText(first.text!.paras[0]!.runs[0]!.f!, fieldContext(doc, page, '')(first));
  expect(shown()).toBe(text);
  first.w = 4;
  // The new values follow the order of the property rows above: cost, date, material.
  for (const [i, value] of ['20', '3/1/2024', 'Holz'].entries()) first.data![i]!.value = value;
  expect(shown()).toBe(changed);
});

// At a width of 2 m and a height of 0.5 m the area is 1 m² and the outline 5 m; twice the width
// gives 2 m² and 9 m. The comma in '2,00 m' is taken for a grouping mark, so no picture fits and
// the text is held until the change, after which the decimals are gone.
test.each([
  ['2.00 m', 'Width', '4.00 m'],
  ['2.00', 'Width', '4.00'],
  ['2,00 m', 'Width', '4 m'],
  ['1.00 m²', 'Width*Height', '2.00 m²'],
  ['5 m', '2*(Width+Height)', '9 m'],
])('the field that shows %s on a plan at 1:50 tells the real size, also once it changes', (text, formula, changed) => {
  const fields = section('Field', { '#0': { Value: { v: 0, f: formula } } });
  const sheet = cells({ PageWidth: 500, PageHeight: 500, PageScale: 1, DrawingScale: { v: 50, u: 'M' } });
  // Real sizes in inches, the unit of the cells: 2 m and 0.5 m. The scale of 1:50 must be taken
  // into account for the texts to come out in metres.
  const [Width, Height] = [2 / 0.0254, 0.5 / 0.0254];
  const { doc, page, first } = readShapes([box({ Width, Height }, fields, `<fld IX='0'>${text}</fld>`)], { sheet });
  const shown = () => fieldText(first.text!.paras[0]!.runs[0]!.f!, fieldContext(doc, page, '')(first));
  expect(shown()).toBe(text);
  first.w *= 2;
  expect(shown()).toBe(changed);
});

// The master shows Holz while its shapes hold Beton. A shape that takes over the text must keep
// the plain property field; pinning the field to the master's text would make it show a foreign
// value.
test('a shape with the text of its master shows its own values', () => {
  const parts = (Value: string) => section('Property', { Stuff: { Value } });
  const field = section('Field', { '#0': { Value: { v: 0, f: 'Prop.Stuff' } } });
  const master = box({}, field + parts('Holz'), "<fld IX='0'>Holz</fld>");
  const own = section('Field', { '#0': { Value: { v: 'Beton', f: 'Inh' } } });
  const { shapes } = readShapes(
    [
      shape(1, {}, { attrs: { Master: 0 }, more: parts('Beton') }),
      shape(2, {}, { attrs: { Master: 0 }, more: parts('Beton') + own, text: "<fld IX='0'>Beton</fld>" }),
    ],
    {},
    { masters: [{ shapes: [master] }] },
  );
  for (const { text } of shapes) expect(text!.paras[0]!.runs[0]!.f).toEqual({ type: 'prop', arg: 'Stuff' });
});

// The same themed background gives a line the light colour of the theme, but leaves a box with
// none.
test('themes put the texts of lines on the colour of the page', () => {
  const ends = { TextBkgnd: themed, BeginX: 1, BeginY: 1, EndX: 3, EndY: 1 };
  const { shapes } = readShapes([shape(1, ends), box({ TextBkgnd: themed })]);
  expect(shapes.map(({ style }) => style!.block!.background)).toEqual(['@lt1', null]);
});

test('a format says only what differs from the first one', () => {
  const chars = section('Character', {
    '#0': { Style: 1, Color: 2, Size: 0.25, Font: 'Arial' },
    '#1': { Style: 0 },
    '#2': { Style: 3 },
  });
  const paras = section('Paragraph', { '#0': { HorzAlign: 2, SpBefore: 0.125 }, '#1': { IndLeft: 0.5 } });
  const text = "A<cp IX='1'/>B<cp IX='2'/>C\n<pp IX='1'/>D";
  const [first, second] = readShapes([box({}, chars + paras, text)]).first.text!.paras;
  // Style 0 has to say that bold is off, as the first format turns it on. Style 3 is bold and
  // italic, of which italic alone is new.
  expect(first!.runs.map(({ s }) => s)).toEqual([undefined, { bold: false }, { italic: true }]);
  // The alignment and the space before come from the first format and aren't repeated; 0.5 inches
  // are 36 points.
  expect(second!.s).toEqual({ indentLeft: 36 });
});

test('loops among style sheets end', () => {
  const sheet = (ID: number, other: number) =>
    `<StyleSheet ID='${ID}' NameU='S${ID}' LineStyle='${other}' FillStyle='${other}' TextStyle='${other}'/>`;
  // Sheets 7 and 8 name each other as parent. The loop must be cut at one of them, so 7 ends up
  // without a base and 8 keeps 7 as its own.
  const document = `<StyleSheets>${sheet(7, 8)}${sheet(8, 7)}</StyleSheets>`;
  const { doc } = readVisioPackage(visioPackage({ document }), '');
  expect(doc.styles!.map(({ basedOn }) => basedOn)).toEqual([undefined, 'vst7']);
});
