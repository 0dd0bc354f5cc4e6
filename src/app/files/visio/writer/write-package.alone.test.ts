import { expect, test } from 'vitest';
import { parsePath } from '../../../core/geometry/path.ts';
import { newDoc } from '../../../core/model/create.ts';
import { textOf } from '../../../core/model/rich-text.ts';
import { box, drawing, group, line } from '../../../core/testing/drawing.ts';
import type { Doc, Master, Page, Shape } from '../../../core/types/index.ts';
import { stencilParts } from './stencil-package.ts';
import { packageParts, type WriteOptions } from './write-package.ts';

type Shapes = Parameters<typeof drawing>[0];

async function written(doc: Doc, options?: WriteOptions) {
  const { parts, leftOut } = await packageParts(doc, options);
  return { parts: parts as Record<string, string>, leftOut };
}

/** The element of the first page that has a number, with its text and without its members. */
async function shapeXml(shapes: Shapes, number = 1, page: Partial<Page> = {}): Promise<string> {
  const { parts } = await written(drawing(shapes, { w: 11, h: 11, ...page }));
  return parts['visio/pages/page1.xml']!.split(/(?=<Shape )/).find(text => text.startsWith(`<Shape ID='${number}'`))!;
}

test('a plain drawing has just the parts that every package has', async () => {
  const { parts } = await written(drawing({}), { kind: 'template' });
  expect(Object.keys(parts)).toEqual([
    'visio/pages/page1.xml',
    'visio/pages/pages.xml',
    'visio/pages/_rels/pages.xml.rels',
    'visio/document.xml',
    'visio/_rels/document.xml.rels',
    'visio/windows.xml',
    'docProps/core.xml',
    'docProps/app.xml',
    '_rels/.rels',
    '[Content_Types].xml',
  ]);
  expect(parts['[Content_Types].xml']).toContain('vnd.ms-visio.template.main+xml');
});

const bulleted = (texts: string[]): Shape['text'] => ({
  paras: texts.map(t => ({ s: { bullet: '#' }, runs: [{ t }] })),
});
const filled = (path: string) => ({ segs: parsePath(path), fill: true, stroke: true });
const field = (key: string) => ({ key, label: key, type: 'string' as const, value: '', ask: true });

test.each<[what: string, shapes: Shapes, number: number, cells: string[]]>([
  [
    'a level line has a box with hardly any height',
    { a: line([1, 1], [3, 1]) },
    1,
    ["N='Width' V='2'", "N='Height' V='0.000001'", "N='PinY' V='10'", "N='BeginY' V='10'"],
  ],
  ['a bow is as high as the line bulges', { a: line([1, 1], [3, 1], { arc: 0.5 }) }, 1, ["T='ArcTo'", "N='A' V='0.5'"]],
  [
    'the name of a road stands along it',
    { a: line([5, 1], [5, 5], { sol: { road: { kind: 'road', t: 0.4 } }, text: textOf('Elm Road') }) },
    1,
    ["N='TxtAngle' V='-1.570796327'", "N='TxtPinY' V='-2'"],
  ],
  [
    'a pin keeps its place in a box that grows',
    { a: box(1, 1, 2, 1, { locX: 0.25, locY: 0.25 }) },
    1,
    ["N='LocPinX' V='0.5' F='Width*0.25'", "N='LocPinY' V='0.75' F='Height*0.75'"],
  ],
  [
    'members count from the bottom of their group',
    { a: box(1, 0.5), g: group(5, 5, 4, 2, ['a']) },
    2,
    ["N='PinY' V='1.5'"],
  ],
  [
    'an area within another is filled with it, as two fills would leave a hole',
    { a: box(1, 1, 1, 1, { geom: { t: 'path', paths: ['M0 0H1V1H0Z', 'M.2 .2H.8V.8H.2Z'].map(filled) } }) },
    1,
    ["IX='0'><Cell N='NoFill' V='0'/>", "IX='1'><Cell N='NoFill' V='1'/>"],
  ],
  [
    'members are stretched with their group',
    { a: box(1, 0.5), g: group(5, 5, 4, 2, ['a']) },
    2,
    ["N='PinX' V='1' F='0.25*Sheet.1!Width'", "N='Height' V='0.75' F='0.375*Sheet.1!Height'"],
  ],
  [
    'a line goes along with what it is glued to',
    { a: box(1, 1), b: box(5, 1), l: line({ shape: 'a', point: 1 }, 'b') },
    3,
    [
      "F='PAR(PNT(Sheet.1!Connections.X2,Sheet.1!Connections.Y2))'",
      "F='_XFTRIGGER(Sheet.2!EventXFMod)'",
      "F='GUARD((BeginX+EndX)/2)'",
      "F='EndX-PinX+LocPinX'",
    ],
  ],
  [
    'numbered paragraphs have their numbers',
    { a: box(1, 1, 1, 1, { text: bulleted(['x', 'y']) }) },
    1,
    ["V='1.'", "V='2.'"],
  ],
  [
    'paragraphs in Hebrew and Arabic are read from the right, others from the left',
    { a: box(1, 1, 1, 1, { text: textOf('Plan\nשלום 12\nمرحبا') }) },
    1,
    ["<pp IX='0'/><cp IX='0'/>Plan\n<pp IX='1'/>שלום 12\n<pp IX='1'/>مرحبا", "N='Flags' V='1'"],
  ],
  [
    'letters of every script are letters, and no two rows are called alike',
    { a: box(1, 1, 1, 1, { data: ['Cost €', 'Cost $', '費用'].map(field) }) },
    1,
    ["<Row N='Cost__'>", "<Row N='Cost___2'>", "<Row N='費用'>", "N='Verify' V='1'"],
  ],
  [
    'formula fields stay formulas with their format',
    {
      a: box(1, 1, 1, 1, {
        text: { paras: [{ runs: [{ t: '', f: { type: 'formula', arg: 'Width*2', fmt: '0.00' } }] }] },
      }),
    },
    1,
    ["F='Width*2'", "N='Format' V='0.00'", "<fld IX='0'>2.00</fld>"],
  ],
  [
    'all protections have a cell',
    { a: box(1, 1, 1, 1, { prot: { begin: true, themeColors: true } }) },
    1,
    ["N='LockBegin' V='1'", "N='LockThemeColors' V='1'", "N='LockVtxEdit' V='0'"],
  ],
  [
    'members know their container, and it knows them',
    { a: box(1, 1, 1, 1, { memberOf: 'c' }), c: box(1, 1, 3, 3, { cont: { kind: 'list', members: ['a'] } }) },
    2,
    ["F='SUM(DEPENDSON(1,Sheet.1!SheetRef()))'", "V='List'"],
  ],
  [
    'what XML has no character for does no harm',
    { a: box(1, 1, 1, 1, { tip: 'a\u000bb\nc', text: textOf('<\u0001>') }) },
    1,
    ["V='ab&#10;c'", '&lt;&gt;'],
  ],
])('%s', async (_, shapes, number, cells) => {
  const xml = await shapeXml(shapes, number);
  for (const cell of cells) expect(xml).toContain(cell);
});

test('a group shows all tones of what it draws itself, below its members', async () => {
  const can = {
    geom: { t: 'preset' as const, p: 'can' },
    style: { fill: { type: 'solid' as const, color: '#336699' } },
  };
  const { parts } = await written(drawing({ a: box(1, 0.5), g: group(5, 5, 4, 2, ['a'], can) }));
  const inside = parts['visio/pages/page1.xml']!.split('<Shapes>')[2]!.split('<Shape ');
  const fills = inside.flatMap(xml => /N='FillForegnd' V='(.*?)'/.exec(xml)?.[1] ?? []);
  expect(new Set(fills).size).toBeGreaterThan(2);
  expect(inside.at(-1)).toContain("NameU='a'");
});

test('lines of a stencil lie on pages of their own size', async () => {
  const master: Master = {
    id: 'm',
    name: 'Leader',
    kind: 'line',
    geom: { t: 'none' },
    w: 2,
    h: 1,
    begin: { x: 0, y: 0.5 },
    end: { x: 1, y: -0.5 },
  };
  const { parts } = await stencilParts([master, { ...master, id: 'n', h: 0 }], newDoc());
  const sizes = String(parts['visio/masters/masters.xml']).matchAll(/N='PageHeight' V='([^']*)'/g);
  expect([...sizes].map(([, height]) => height)).toEqual(['1', '0.25']);
  expect(parts['visio/masters/master1.xml']).toMatch(/N='BeginY' V='0'.*N='EndY' V='1'/);
});

test('diagram records name shapes by their numbers, and nothing else that looks like one', async () => {
  const sol = { inWall: { id: 's7', at: 1 }, column: 's7' } as unknown as Shape['sol'];
  const xml = await shapeXml({ s9: box(1, 1, 1, 1, { sol }), s7: box(3, 3) });
  expect(xml.replaceAll('&quot;', '"')).toContain('{"inWall":{"id":{"$ref":2},"at":1},"column":"s7"}');
});

test('shapes leave to their style sheets what those say', async () => {
  const doc = drawing({ a: box(1, 1, 1, 1, { styleRefs: { line: 'thick' }, style: { line: { color: '#123456' } } }) });
  doc.styles = [
    { id: 'thick', name: 'Thick', includes: { line: true }, style: { line: { weight: 4, color: '#ff0000' } } },
  ];
  const { parts } = await written(doc);
  const [, sheet] = /<StyleSheet ID='4'[^>]*>(.*?)<\/StyleSheet>/.exec(parts['visio/document.xml']!)!;
  expect(sheet).toContain("N='LineWeight' V='0.055555556'");
  expect(sheet).not.toContain('LinePattern');
  expect(parts['visio/pages/page1.xml']).not.toContain('LineWeight');
  expect(parts['visio/pages/page1.xml']).toContain("N='LineColor' V='#123456'");
});

test('what is too long for a row is left out and told', async () => {
  const sol = { notes: 'x'.repeat(70_000) } as unknown as Shape['sol'];
  const { parts, leftOut } = await written(drawing({ Long: box(1, 1, 1, 1, { sol }), other: box(3, 3) }));
  expect(leftOut).toEqual(['Long']);
  expect(parts['visio/pages/page1.xml']).not.toContain('qvSol');
});

test('colours of a theme stay tied to it when it is written too', async () => {
  const fill = (color: string) => box(1, 1, 1, 1, { style: { fill: { type: 'solid', color } } });
  const doc = drawing({ a: fill('@accent2'), b: fill('@accent1+40') });
  const { parts } = await written(doc, { theme: true });
  const page = parts['visio/pages/page1.xml']!;
  expect(page.match(/F='THEMEVAL\(&quot;FillColor&quot;\)'/g)).toHaveLength(1);
  expect(page).toContain("N='QuickStyleFillColor' V='3'");
  expect(parts['visio/theme/theme1.xml']).toContain('<a:accent2>');
  expect(parts['visio/_rels/document.xml.rels']).toContain('theme/theme1.xml');
});

test('fields tell lengths and areas by the drawing scale, once', async () => {
  const said = (type: 'width' | 'area') => ({ runs: [{ t: '', f: { type } }] });
  const hall = box(3, 3, 4, 2, { text: { paras: [said('width'), said('area')] } });
  const scale = { page: 1 / 2.54, drawing: 0.5, unit: 'm' } as const;
  const xml = await shapeXml({ hall }, 1, { scale, units: 'm' });
  const text = /<Text>.*<\/Text>/s.exec(xml)![0].replace(/<[^>]*>/g, '');
  expect(text.trim().split('\n')).toEqual(['5.08 m', '12.90 m²']);
});
