/*
 * Checks the figure dialogs by their data rather than their screens: cells that become chart
 * tables, rows that become a fishbone, and units of time. Other tests run the generators and look
 * at the texts and places of what is drawn. Those that change a figure first put a fresh drawing
 * in the shared store, so they do not depend on each other's order.
 */
import { expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { withFields } from '../../core/fields.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { runGenerator } from '../../core/presets/generator.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { Shape } from '../../core/types/index.ts';
import '../../generators/index.ts';
import { type Chart, chartOf } from '../../generators/business/chart/record.ts';
import type { QualityHouse } from '../../generators/business/quality-matrix.ts';
import { keyRowsOf } from '../../generators/keys.ts';
import '../../library/stencils/index.ts';
import { asType, hasNames, tableFromCells, withCells, withPasted } from './chart-table.ts';
import { setKeyEntry } from './color-key.tsx';
import { fishboneOf } from './fishbone.tsx';
import './ladder-length.ts';
import { inUnit } from './value-stream.tsx';

test('pasted values fill the table of a chart from one cell on, and it grows with them', () => {
  const chart = { categories: ['A', 'B'], series: [{ name: 'S', color: '#ff0000', values: [1, 2] }] };
  // Row 0 and column 0 of the grid hold the names, so row 2 and column 1 mean the second value of
  // the first series. The block reaches one row and one column past the table, which adds 'Item 3'
  // and 'Series 2'. The 'x' becomes a gap, but its text is kept in `unread`.
  expect(
    withCells(
      chart,
      [
        ['7', '8'],
        ['x', '9'],
      ],
      2,
      1,
    ),
  ).toEqual({
    categories: ['A', 'B', 'Item 3'],
    series: [
      { name: 'S', color: '#ff0000', values: [1, 7, null], unread: ['', '', 'x'] },
      { name: 'Series 2', values: [null, 8, 9] },
    ],
  });
  // Column 0 overwrites category names and leaves the size alone.
  expect(withCells(chart, [['Mon'], ['Tue']], 1, 0).categories).toEqual(['Mon', 'Tue']);
  // An empty corner or words across the top make a row of names. Years are the hard case: 2024 and
  // 2025 above 58.9 are names, but 2001 and 2002 above 1999 and 2003 are values.
  expect(
    [
      [
        ['', '2024'],
        ['A', '1'],
      ],
      [
        ['A', '1'],
        ['B', '2'],
      ],
      [
        ['Month', 'East'],
        ['May', '3'],
      ],
      [
        ['Country', '2024', '2025'],
        ['Italy', '58.9', '58.8'],
      ],
      [
        ['Italy', '2001', '2002'],
        ['France', '1999', '2003'],
      ],
    ].map(hasNames),
  ).toEqual([true, false, true, true, false]);
});

test('names with values take the place of all sample data, and have no name lost', () => {
  const cells = [
    ['Apples', '5'],
    ['Pears', '7'],
  ];
  const fruit = { categories: ['Apples', 'Pears'], series: [{ name: 'Series 1', values: [5, 7] }] };
  // The paste begins at the first category, below the series names.
  const pasted = (chart: Chart) => withPasted(chart, { cells, row: 1, column: 0 });
  const sample = chartOf(builtinMaster('chart.column')!.sol!.chart);
  // toMatchObject wants lists of equal length, so a leftover series or category of the sample
  // would fail here. objectContaining lets the series have further fields, such as a color.
  expect(withFields(sample, pasted(sample))).toMatchObject({
    ...fruit,
    series: [expect.objectContaining(fruit.series[0]!)],
  });
  // Without a row of names, the first row is data and the series gets a made-up name.
  expect(tableFromCells(cells, { series: [] })).toEqual(fruit);
  // Data of the user's own are only overwritten where cells land: 'C' keeps its 3, and the series
  // keeps its name.
  const own: Chart = { categories: ['A', 'B', 'C'], series: [{ name: 'Mine', values: [1, 2, 3] }] };
  expect(pasted(own)).toMatchObject({
    categories: ['Apples', 'Pears', 'C'],
    series: [{ name: 'Mine', values: [5, 7, 3] }],
  });
});

test('copied cells become series and categories; colours stay in their places', () => {
  // The blank second row is skipped, the empty head becomes 'Series 2', and a decimal comma and a
  // currency sign are both read.
  const rows = [
    ['', 'Sales', ''],
    [' ', ''],
    ['North ', '1,5', '$1,200.50'],
    ['South', 'n/a', '12 %'],
  ];
  // Color and line setting pass to the series in the same place, while the old name gives way to
  // 'Sales'. 'n/a' becomes a gap.
  expect(tableFromCells(rows, { series: [{ name: 'Old', values: [], color: '#ff0000', asLine: false }] })).toEqual({
    categories: ['North', 'South'],
    series: [
      { name: 'Sales', values: [1.5, null], color: '#ff0000', asLine: false },
      { name: 'Series 2', values: [1200.5, 12] },
    ],
  });
  // In a column of percentages 45% is read as 0.45 and brings the format along, unlike the '12 %'
  // above, which stood beside an amount and stayed 12. The empty cell does not prevent this.
  const shares = tableFromCells(
    [
      ['', 'Share'],
      ['North', '45%'],
      ['South', ''],
    ],
    { series: [] },
  );
  expect(shares).toEqual({
    categories: ['North', 'South'],
    series: [{ name: 'Share', values: [0.45, null] }],
    numFmt: '0%',
  });
  // Amounts in their place are no percentages.
  const cells = (value: string) => [
    ['', 'A'],
    ['North', value],
  ];
  // Merges the table into a chart that shows percentages, as the dialog does.
  const formatAfter = (value: string) =>
    withFields({ numFmt: '0%' }, tableFromCells(cells(value), { series: [], numFmt: '0%' })!);
  // 1,200.5 clears the old format, while 0.4 can still be a share and keeps it.
  expect([formatAfter('1,200.5').numFmt, formatAfter('0.4').numFmt]).toEqual([undefined, '0%']);
  // A currency format needs the sign on each amount: '$1' next to a bare '2' gives none. Decimals
  // in the cells bring decimals into the format.
  const money = (...amounts: string[]) =>
    tableFromCells([['', 'S'], ...amounts.map(amount => ['a', amount])], { series: [] })?.numFmt;
  expect([money('1,200 €', '3 €'), money('£2.50', '£3.20'), money('$1', '2')]).toEqual([
    '#,##0 €',
    '£#,##0.00',
    undefined,
  ]);
  // A single row or a single column is no table. The dialog relies on this undefined to show its
  // message.
  expect(tableFromCells([['a', 'b']], { series: [] })).toBeUndefined();
  expect(tableFromCells([['a'], ['b']], { series: [] })).toBeUndefined();
});

test('a fishbone keeps what has a name or causes', () => {
  // The first row has spaces and a blank line to trim, the second has causes but no name, and the
  // third is blank throughout and must vanish.
  const rows = [
    { name: ' People ', causes: 'Training\n\n Shifts ' },
    { name: '', causes: 'Heat' },
    { name: ' ', causes: '\n' },
  ];
  expect(fishboneOf(' ', rows)).toEqual({
    effect: 'Effect',
    categories: [
      { name: 'People', causes: ['Training', 'Shifts'] },
      { name: 'Category', causes: ['Heat'] },
    ],
  });
});

test('each column of a SIPOC table has its own text', () => {
  // The empty third entry must not move the later ones to the left.
  const sipoc = ['Mill', 'Paper', '', 'Book\nMap', 'Reader'];
  const shape: Shape = { id: 's1', kind: 'shape', name: '', x: 0, y: 0, w: 6, h: 2.5, sol: { sipoc } };
  const items = runGenerator('sipoc', shape, 6, 2.5, {}).extra!.items;
  // The shape is 6 wide with 5 columns of 1.2 each. An item at x = 4.2 gives 4.2 * 5 / 6 = 3.5, so
  // column 3.
  const columnOf = (text: string) => Math.floor((items.find(item => item.text === text)!.x * 5) / 6);
  expect(sipoc.filter(Boolean).map(columnOf)).toEqual([0, 1, 3, 4]);
});

test('a House of Quality shows what it was filled in with, and samples until then', () => {
  const textsOf = (hoq?: QualityHouse) => {
    const shape: Shape = { id: 's1', kind: 'shape', name: '', x: 0, y: 0, w: 4, h: 3.4, sol: hoq ? { hoq } : {} };
    return runGenerator('hoq', shape, 4, 3.4, {}).extra!.items.map(({ text }) => text);
  };
  // Looks for a few samples only, whereas the filled house below is compared as a whole, so that
  // any sample left over would fail.
  expect(textsOf()).toEqual(expect.arrayContaining(['Need 1', 'H6', '△']));
  const filled = textsOf({ needs: ['Light'], weights: ['5'], measures: ['Mass in kg'], relations: ['○'] });
  expect(filled).toEqual(['Customer Needs', 'Wt.', 'Mass in kg', 'Light', '5', '○']);
});

test('an entry of a colour key gets another name and colour, and the others keep theirs', () => {
  const key = builtinMaster('legend.colors')!;
  store.setDoc(drawing({}));
  store.exec('', (doc, page) => void placeMaster(doc, page, key, 3, 3));
  // The drawing was empty, so the first root shape is the key just placed.
  const id = store.docPage.root[0]!;
  setKeyEntry(id, 1, { label: 'Due | late', color: '#ff0000' });
  // The second edit must build on the first, so both are checked together. The '|' in 'Due | late'
  // has become '/'.
  setKeyEntry(id, 0, { label: 'Paid', color: '@accent1' });
  const rows = keyRowsOf(store.docPage.shapes[id]!);
  expect(rows.slice(0, 3)).toEqual([
    { label: 'Paid', color: '@accent1' },
    { label: 'Due / late', color: '#ff0000' },
    { label: 'Category 3', color: '@accent3' },
  ]);
});

// Both widths have their center at x = 5, so the ladder of 8 begins at 5 - 4 = 1.
test.each([8, 5])('the times of a value stream %i inches long stay under their processes when one is added', w => {
  const timeline = builtinMaster('vsm.timeline')!;
  store.setDoc(
    drawing({ a: (id, page) => ({ ...box(5, 2, w, 1)(id, page), geom: timeline.geom!, sol: timeline.sol! }) }),
  );
  const times = () => {
    const shape = store.docPage.shapes.a!;
    const items = runGenerator('vsmTimeline', shape, shape.w, shape.h, {}).extra!.items;
    // Item places count from the left edge of the shape, and its x is the center. Page positions
    // are compared because a wider shape has another center.
    return items.slice(0, 6).map(({ x }) => shape.x - shape.w / 2 + x);
  };
  const before = times();
  // Only the data gain a step here; the width has to follow by itself.
  store.exec('Add', (_, page) => void page.shapes.a!.sol!.vsmTimeline!.steps.push({ wait: 1, proc: 30 }));
  expect(times()).toEqual(before.map(x => expect.closeTo(x)));
  expect(store.docPage.shapes.a!.w).toBeGreaterThan(w + 1);
});

test('the title of an axis goes along with what it names when columns become bars', () => {
  const chart = { ...chartOf(), xTitle: 'Country', yTitle: 'Euros' };
  // A change between upright types returns no titles, so they stay as they are.
  expect(asType(chart, 'line')).toEqual({ type: 'line' });
  const bars = { ...chart, ...asType(chart, 'bar') };
  expect([bars.xTitle, bars.yTitle]).toEqual(['Euros', 'Country']);
  // Going to bars and back must restore both titles, so the swap has to undo itself.
  expect({ ...bars, ...asType(bars, 'column') }).toEqual({ ...chart, type: 'column' });
});

// 12 min is 12 / 60 = 0.2 hr, and 1.5 weeks of 7 days are 10.5 days. 'shifts' has no known length,
// so its number comes back unchanged.
test.each([
  [12, 'min', 'hr', 0.2],
  [0.2, 'hr', 'min', 12],
  [30, 'sec', 'hr', 0.00833333333333],
  [1.5, 'weeks', 'days', 10.5],
  [3, 'shifts', 'days', 3],
])('%f %s of a value stream are as long in %s', (time, from, to, expected) => {
  // toBe allows no tolerance, so the result must be rounded: 30 / 3600 is expected with 12
  // significant digits.
  expect(inUnit(time, from, to)).toBe(expected);
});
