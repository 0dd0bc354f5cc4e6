/*
 * Checks the SVG that comes out of small DXF drawings built from records of group codes and
 * values. `drawn` writes the records as a file, parses it and draws it, so each test that uses it
 * covers parser and renderer together. The expectations compare exact pieces of markup, so a
 * change in rounding or in the order of attributes fails them too.
 */
import { expect, test } from 'vitest';
import { dxfSvg } from './dxf-svg.ts';
import { parseDxf } from './parse-dxf.ts';
import { hatchesAsLines } from './printed-picture.ts';
import { dxfFile, type Record } from './testing/dxf-file.ts';

const METRIC: Record[] = [['$INSUNITS', 70, 4]];
const LINE: Record = ['LINE', 10, 0, 20, 0, 11, 1000, 21, 500];

/** The elements of a drawing that shows 25.4 of its units on an inch. */
function drawn(entities: readonly Record[], tables: readonly Record[] = [], layers?: Parameters<typeof dxfSvg>[1]) {
  const svg = dxfSvg(parseDxf(dxfFile(entities, { header: METRIC, tables })), layers, 25.4);
  return { svg, elements: svg.match(/<(?:path|text) [^>]*>/g) ?? [] };
}

// At 25.4 units an inch and 96 pixels an inch, 1000 units make 3779.5 pixels, rounded to 3780. The
// path keeps the file's upward y, while the view box reaches from -500 to 0.
test('a drawing is as large as its scale says', () => {
  const { svg, elements } = drawn([LINE]);
  expect(svg).toContain('width="3780" height="1890" viewBox="0 -500 1000 500"');
  expect(elements).toEqual(['<path fill="none" stroke="#000000" stroke-width="0.25" d="M0 0L1000 500"/>']);
});

test('places far from the origin keep their precision', () => {
  const site: Record = ['LINE', 10, 3500000.25, 20, 5400000.5, 11, 3500100.5, 21, 5400050.75];
  const text: Record = ['TEXT', 10, 3500050, 20, 5400010, 40, 1, 1, 'Plot'];
  const { svg } = drawn([site, text]);
  expect(svg).toContain('viewBox="0 -50.25 100.25 50.25"');
  expect(svg).toContain('d="M0 0L100.25 50.25"');
  expect(svg).toContain('transform="translate(49.75,-9.5)"');
});

// Group 370 holds hundredths of a millimetre, so 100 gives 1, while 5 is raised to 0.13. The
// file's own pattern 2, 1, 0, 1 is doubled by group 48 and found despite the different case of its
// name. The usual one is in inches, so 0.5 becomes 12.7. For the unknown name, `d=` right after
// the width proves that no dashes are written.
test.each<[string, Record, string]>([
  ['weight', ['LINE', 11, 1, 370, 100], 'stroke-width="1"'],
  ['least weight', ['LINE', 11, 1, 370, 5], 'stroke-width="0.13"'],
  ['own dashes', ['LINE', 11, 1, 6, 'Own', 48, 2], 'stroke-dasharray="4 2 0 2"'],
  ['usual dashes', ['LINE', 11, 1, 6, 'DASHDOT'], 'stroke-dasharray="12.7 6.35 0 6.35"'],
  ['unknown dashes', ['LINE', 11, 1, 6, 'ACAD_ISO02W100'], 'stroke-width="0.25" d='],
  ['white', ['LINE', 11, 1, 62, 255], 'stroke="#000000"'],
])('a line has its %s', (_, line, expected) => {
  expect(drawn([line], [['LTYPE', 2, 'OWN', 49, 2, 49, -1, 49, 0, 49, -1]]).svg).toContain(expected);
});

// The squares at 5 and 6 overlap, and within one even-odd path their common part would be left
// empty. So the first two share a path and the third gets its own.
test('areas that overlap are no holes in each other', () => {
  const solid = (x: number): Record => ['SOLID', 10, x, 20, 0, 11, x + 3, 21, 0, 12, x, 22, 3, 13, x + 3, 23, 3];
  const { elements } = drawn([solid(0), solid(5), solid(6)]);
  expect(elements).toHaveLength(2);
  expect(elements[0]).toContain('fill="#000000" fill-rule="evenodd" d="M0 0L3 0L3 3L0 3ZM5 0');
});

// Even places in the list are x and odd ones y, hence the two offsets far from the origin. The
// printed line is as long as the area is wide: 2 / 25.4 inches, in hundredths of an inch, is
// 7.87402.
test('hatched areas are printed as lines', () => {
  const corners = [0, 0, 2, 0, 2, 1, 0, 1].map((value, i) => value + (i % 2 ? 5400000 : 3500000));
  const loop = corners.flatMap((value, i) => [i % 2 ? 20 : 10, value]);
  const { svg } = drawn([['HATCH', 2, 'LINE', 70, 0, 91, 1, 92, 2, 72, 0, 73, 1, 93, 4, ...loop, 97, 0]]);
  const printed = hatchesAsLines(svg);
  expect(printed).toContain('<clipPath id="hc0"><path clip-rule="evenodd" d="M0 0L2 0L2 1L0 1Z"/></clipPath>');
  expect(printed).toContain('<path d="M0 -4L7.87402 -4" stroke-width="1"/>');
});

// Flag 1 in group 70 freezes layer B, so at first only the red line of A shows. The choice then
// outranks the file: it hides A, thaws B and replaces even the line's own colour 3.
test('layers show as the user has chosen', () => {
  const tables: Record[] = [
    ['LAYER', 2, 'A', 62, 1],
    ['LAYER', 2, 'B', 70, 1],
  ];
  const lines: Record[] = [
    ['LINE', 8, 'A', 11, 1],
    ['LINE', 8, 'B', 11, 2, 62, 3],
  ];
  expect(drawn(lines, tables).elements).toEqual([expect.stringContaining('#ff0000')]);
  const chosen = { A: { on: false }, B: { on: true, color: '#123456' } };
  expect(drawn(lines, tables, chosen).elements).toEqual([expect.stringContaining('#123456')]);
});

test('texts have their size, however large, and their lines', () => {
  const text = (height: number): Record => ['MTEXT', 40, height, 71, 7, 1, 'a<b\\P\\Pc'];
  expect(drawn([text(2)]).svg).toContain(
    ' y="-6.6667" font-size="2.8" fill="#000000">a&lt;b<tspan x="0" dy="3.3333"> </tspan><tspan x="0" dy="3.3333">c</tspan></text>',
  );
  // The web engine has no letters of this size.
  expect(drawn([text(20_000)]).svg).toContain(' scale(280,280)" y="-238.1" font-size="100"');
});

// A normal of -1 in group 230 turns x from -600 into 600, and the text then runs to the left from
// there. Anchoring its end keeps it in that place with readable letters.
test('a mirrored text stays in its place and can be read', () => {
  const { svg } = drawn([['TEXT', 10, -600, 20, 0, 40, 1, 1, 'Mirrored', 230, -1], LINE]);
  expect(svg).toContain('<text transform="translate(600,-0.3)" y="0" font-size="1.4" text-anchor="end"');
});
