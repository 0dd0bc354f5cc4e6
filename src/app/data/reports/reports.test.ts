/*
 * Checks reports from the listing of shapes through to their table and files. Most tests build a
 * small drawing, run a definition over its first page and compare the rows as joined strings,
 * which keeps the neutral cells and drops the displayed ones. Tests of displayed text, tables and
 * files therefore call the report functions directly. The region is a setting shared by all tests
 * here, so those that change it put it back in a finally block.
 */
import { expect, test } from 'vitest';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { DataField, Doc, ReportDef, Shape } from '../../core/types/index.ts';
import { setRegion } from '../../lib/region.ts';
import { rounded } from '../../lib/round.ts';
import { readXlsx } from '../../lib/tables/read-xlsx.ts';
import '../../library/stencils/index.ts';
import { clearOfOthers, viewCenter } from '../../ui/view-area.ts';
import { BUILTIN_REPORTS } from './definitions.ts';
import { REPORT_FILES, reportXml } from './report-file.ts';
import { reportTable } from './report-table.ts';
import { runReport } from './run-report.ts';

/**
 * The type follows from the value: "9" gives a number field, while "1,5" and "12/1/2026" give
 * strings, because Number can't read them.
 */
const data = (fields: Record<string, string>): DataField[] =>
  Object.entries(fields).map(([key, value]) => ({
    key,
    label: key,
    type: Number.isNaN(Number(value)) ? 'string' : 'number',
    value,
  }));

const definition = (more: Partial<ReportDef>): ReportDef => ({
  id: 'r',
  name: 'R',
  scope: 'page',
  criteria: [],
  props: ['#name'],
  title: '',
  totals: [],
  sort: [],
  ...more,
});

/**
 * Gives the header first, then a string per row; only group, subtotal and total rows begin with
 * their kind. The first page counts as the current one, whatever the scope.
 */
const run = (doc: Doc, more: Partial<ReportDef> | undefined, selected: string[] = []) => {
  const { header, rows } = runReport(doc, definition(more ?? {}), doc.pages[0]!, selected);
  return [header, ...rows.map(({ kind, cells }) => (kind === 'row' ? cells : [kind, ...cells]))].map(row =>
    row.join('|'),
  );
};

const builtin = (name: string) => BUILTIN_REPORTS.find(report => report.name === name);

/** Ten centimetres are four metres. */
const METRIC = { units: 'mm', w: 10, h: 10 };
/**
 * One inch of page stands for one metre, so the numbers in metres equal the lengths in inches.
 */
const SCALED = { ...METRIC, scale: { page: 1, drawing: 1, unit: 'm' } };

/**
 * The cases lean on the odd values here: a comma as decimal sign, a team in small and in capital
 * letters, a turned shape of exactly 10 mm, a shape without data whose text has a line break, and
 * a connector.
 */
const doc = () =>
  drawing(
    {
      a: box(1, 1, 2, 1, { data: data({ Cost: '9', Team: 'B', Due: '12/1/2026' }) }),
      b: box(4, 1, 10 / 25.4, 1, { data: data({ Cost: '10', Team: 'A', Due: '2/1/2027' }), angle: 22.5 }),
      c: box(7, 1, 1, 1, { data: data({ Cost: '1,5', Team: 'b' }) }),
      d: box(1, 5, 1, 1, 'two \n  lines'),
      l: line('a', 'b'),
    },
    METRIC,
  );

test('lengths are in the unit and scale of their page, and sorted, compared and added up by value', () => {
  const lengths: Partial<ReportDef> = {
    props: ['#name', '#w'],
    sort: [{ by: '#w', desc: true }],
    totals: [{ field: '#w', fn: 'sum' }],
    showUnits: true,
  };
  // The widths add up as 50.8 + 25.4 + 25.4 + 10 = 111.6 mm. Equal widths, as of c and d, keep the
  // order of the page, and b has its own width in spite of its angle. The line is missing, since
  // lines are listed only when there are criteria.
  expect(run(doc(), lengths)).toEqual([
    'Name|Width',
    'a|50.8 mm',
    'c|25.4 mm',
    'd|25.4 mm',
    'b|10 mm',
    'total|Total|Total: 111.6 mm',
  ]);
  const scaled = { ...doc(), pages: [{ ...doc().pages[0]!, ...SCALED }] };
  // In inches the sum is 2 + 1 + 1 + 0.394 = 4.394, which at this scale reads 4.39 m.
  expect(run(scaled, lengths).at(-1)).toBe('total|Total|Total: 4.39 m');
});

// A bare 10 is in the page's unit, so b with its 10 mm isn't above it, and "2 in" leaves out a,
// which is exactly that wide. Shapes without a cost pass "< 2", and those without a team pass "!=
// B". Dates are read month first: 2/1/2027 is in February and so after 5 January. Text is compared
// without regard to capitals, with its line break and spaces as one space.
test.each<[field: string, op: string, value: string, names: string]>([
  ['#w', '>', '10', 'a c d l'],
  ['#w', '<', '2 in', 'b c d l'],
  ['#w', '=', '1 cm', 'b'],
  ['Cost', '>', '9', 'b'],
  ['Cost', '<', '2', 'c d l'],
  ['Cost', 'absent', '', 'd l'],
  ['Cost', '=', '1.50', 'c'],
  ['Due', '>', '2027-01-05', 'b'],
  ['Due', '=', 'Dec 1, 2026', 'a'],
  ['Team', '=', 'B', 'a c'],
  ['Team', '!=', 'B', 'b d l'],
  ['#text', 'starts', 'TWO L', 'd'],
  ['#text', 'exists', '', 'd'],
  ['#name', 'contains', 'A', 'a'],
])('shapes where %s %s "%s": %s', (field, op, value, names) => {
  // The first string is the header. The line l can appear in these cases because a criterion is
  // set.
  expect(run(doc(), { criteria: [{ field, op, value }] }).slice(1)).toEqual(names.split(' '));
});

// Sums keep units apart: 2 days and 1 day make 3 days, and the 4 h stay beside them. Minimum and
// maximum still compare days with hours, but have no answer for kilograms and metres. Empty values
// and "n/a" are passed over as long as some other value is a number.
test.each([
  ['2 days|4 h|1 day', '3 days + 4 h', '4 h', '2 days'],
  ['30 min|45 min||n/a', '75 min', '30 min', '45 min'],
  ['12 kg|1.5 kg', '13.5 kg', '1.5 kg', '12 kg'],
  ['1 kg|2 m', '1 kg + 2 m', 'different units', 'different units'],
  ['soon|late', 'no numbers', 'no numbers', 'no numbers'],
])('%s come to %s', (values, sum, min, max) => {
  const all = drawing(
    Object.fromEntries(
      values.split('|').map((value, i) => [`s${i}`, box(i, 1, 1, 1, { data: data({ Time: value }) })]),
    ),
  );
  const totals = (['sum', 'min', 'max'] as const).map(fn => ({ field: 'Time', fn }));
  // The definition has a single column, so the three totals share one cell.
  expect(run(all, { props: ['Time'], totals }).at(-1)).toBe(`total|Total: ${sum}; Minimum: ${min}; Maximum: ${max}`);
});

test('rows are grouped with subtotals; values that differ only in their capitals are groups of their own', () => {
  const report = run(doc(), {
    props: ['Cost', '#name'],
    groupBy: 'Team',
    sort: [{ by: 'Cost' }],
    totals: [
      { field: 'Cost', fn: 'sum' },
      { field: 'Cost', fn: 'max' },
      { field: '#name', fn: 'count' },
    ],
    decimals: 1,
  });
  // Shapes without a team come first, under "(none)", and b precedes B. One decimal turns 9 into
  // 9.0 but leaves "1,5" as it was typed, though it still counts as 1.5 in the sums: 0 + 10 + 1.5
  // + 9 = 20.5. A group row has one cell, whatever the number of columns.
  expect(report).toEqual([
    'Cost|Name',
    'group|Team: (none)',
    '|d',
    'subtotal|Total: 0; Maximum: 0|Count: 1',
    'group|Team: A',
    '10.0|b',
    'subtotal|Total: 10.0; Maximum: 10.0|Count: 1',
    'group|Team: b',
    '1,5|c',
    'subtotal|Total: 1.5; Maximum: 1.5|Count: 1',
    'group|Team: B',
    '9.0|a',
    'subtotal|Total: 9.0; Maximum: 9.0|Count: 1',
    'total|Total: 20.5; Maximum: 10|Count: 4',
  ]);
});

test('a report lists what shows on its pages, in groups too, and none of its own cells', () => {
  const all = drawing({
    in: box(0.5, 0.5, 1, 1, 'in'),
    g: group(1, 1, 1, 1, ['in']),
    hidden: box(1, 3, 1, 1, { hidden: true }),
    legend: box(1, 5, 1, 1, { sol: { legend: 'x' } }),
  });
  const report = runReport(all, definition({}), all.pages[0]!);
  const page = edit(all, (draft, target) => void reportTable(draft, target, report, { x: 4, y: 4 }));
  // The mark is on the table's group alone; its cells are left out because their parent was.
  expect(run({ ...all, pages: [page] }, {})).toEqual(['Name', 'g', 'in']);
  expect(run(all, { scope: 'sel' }, ['g'])).toEqual(['Name', 'g', 'in']);
  // A selected group brings in what it holds, but a selected member doesn't bring in its group.
  expect(run(all, { scope: 'sel' }, ['in'])).toEqual(['Name', 'in']);
  // When all columns are data fields, a shape needs at least one of them to be listed; no shape
  // here has a cost.
  expect(run(all, { props: ['Cost'] })).toEqual(['Cost']);
  const table = page.root.at(-1)!;
  // With only an earlier table selected, the report falls back to the whole page, so it can be run
  // again straight after.
  expect(run({ ...all, pages: [page] }, { scope: 'sel' }, [table])).toEqual(['Name', 'g', 'in']);
});

test('of a chart with lanes and phases the steps are listed', () => {
  // Frames, lanes and phases are left out only while there are no criteria, as with lines.
  const part = (cff: 'frame' | 'lane' | 'phase') => box(5, 3, 8, 4, { sol: { cff } });
  const chart = drawing({ title: part('frame'), lane: part('lane'), phase: part('phase'), step: box(2, 3) });
  expect(run(chart, {})).toEqual(['Name', 'step']);
});

test('the displayed text has what its fields show', () => {
  // The second run stores no text of its own, so the area must be worked out from the shape: 2 by
  // 3 inches. The two paragraphs come out joined by a space.
  const text = { paras: [{ runs: [{ t: 'Kitchen' }] }, { runs: [{ t: '', f: { type: 'area' } }] }] };
  const rooms = drawing({ kitchen: box(2, 2, 2, 3, { text }) });
  expect(run(rooms, { props: ['#text'] })).toEqual(['Displayed Text', 'Kitchen 6.0 sq. in.']);
});

test('"Inventory" counts what there is of each master', () => {
  const desks = ['a', 'b', 'c'].map(id => [id, box(1, 1, 1, 1, { master: id === 'c' ? 'fp.sofa' : 'fp.desk' })]);
  // The only column is also the one grouped by, so each group becomes a single row with its count
  // beside it, in place of a heading, rows and a subtotal.
  expect(run(drawing(Object.fromEntries(desks)), builtin('Inventory'))).toEqual([
    'Master Name|Count',
    'Desk|2',
    'Sofa|1',
    'total|Total|3',
  ]);
});

test('background pages are left out, but not the one that is shown', () => {
  const pages = ['shown', 'decoration', 'other'].map(id => {
    // Both "shown" and "decoration" are background pages; the first is listed only because it is
    // the current page.
    return { ...drawing({ [id]: box(1, 1) }).pages[0]!, id, bg: id !== 'other' };
  });
  expect(run({ ...doc(), pages }, { scope: 'all' })).toEqual(['Name', 'shown', 'other']);
  // Who stands on an overview and in a department is one person.
  const copy = (id: string, name: string) => {
    const page = drawing({ [id]: box(1, 1, 1, 1, { name }) }).pages[0]!;
    // The shared syncId makes the two shapes one thing. Neither has more of the wanted fields than
    // the other, so the first is kept.
    return { ...page, shapes: { [id]: { ...page.shapes[id]!, sol: { syncId: 'one' } } } };
  };
  const chart = [copy('x', 'Ann'), { ...copy('y', 'Ann'), id: 'second' }];
  expect(run({ ...doc(), pages: chart }, { scope: 'all' })).toEqual(['Name', 'Ann']);
});

test('a device that has its row on two pages counts once, with what is known of it; a kind of thing counts each time', () => {
  const page = (id: string, rows: string[], fields: Record<string, string>) => {
    const linked = (row: string, i: number) =>
      box(1 + i, 1, 1, 1, { name: `${id}${i}`, data: data({ ...fields, Load: '400' }), dlink: { rs: 't', row } });
    return { ...drawing(Object.fromEntries(rows.map((row, i) => [`${id}${i}`, linked(row, i)]))).pages[0]!, id };
  };
  // r1 and r2 stand once on each page, so each is one device, and the rack's shape wins because it
  // has Units and Load where the other has only Load. r3 stands twice on the rack, which makes it
  // a kind of thing everywhere, also on the last page. That leaves five rows of 400, or 2000.
  const pages = [page('net', ['r1', 'r2'], {}), page('rack', ['r1', 'r2', 'r3', 'r3'], { Units: '2' })];
  const totals = [{ field: 'Load', fn: 'sum' as const }];
  const report = { scope: 'all' as const, props: ['#name', 'Units', 'Load'], totals };
  expect(run({ ...doc(), pages: [...pages, page('more', ['r3'], {})] }, report).slice(1)).toEqual([
    'rack0|2|400',
    'rack1|2|400',
    'rack2|2|400',
    'rack3|2|400',
    'more0||400',
    'total|Total||Total: 2000',
  ]);
});

test('"Attributes" has a column for every field of shape data', () => {
  // Field columns follow the two fixed ones in the order in which the shapes first have them.
  expect(run(doc(), builtin('Attributes')).slice(0, 2)).toEqual([
    'Displayed Text|Master Name|Cost|Team|Due',
    '||9|B|12/1/2026',
  ]);
});

test('"Attributes" lists each value once when shapes call a field otherwise', () => {
  const shape = (x: number, fields: Record<string, string>) => box(x, 1, 1, 1, { data: data(fields) });
  const named = { a: shape(1, { Phone: '1' }), b: shape(3, { Telephone: '2' }) };
  const rows = (more: Parameters<typeof drawing>[0]) =>
    run(drawing({ ...named, ...more }), { ...builtin('Attributes'), props: ['#data'] });
  // The Phone column also reads the Telephone of a shape without a Phone, so no second column is
  // needed. Once a shape has both, Phone takes its 4 and the 3 would be lost without a column of
  // its own.
  expect(rows({})).toEqual(['Phone', '1', '2']);
  expect(rows({ c: shape(5, { Telephone: '3', Phone: '4' }) })[0]).toBe('Phone|Telephone');
});

test('rows of a table are as high as their longest text, and follow each other', () => {
  const long = 'a text that goes on and on '.repeat(5);
  const report = { title: 'T', header: ['A', 'B'], rows: [{ kind: 'row' as const, cells: [long, '1'] }] };
  const all = drawing({});
  const page = edit(all, (draft, target) => void reportTable(draft, target, report, { x: 4, y: 4 }));
  const cells = Object.values(page.shapes).filter(({ name }) => name === 'Report Cell');
  // A cell's y is its centre, so half the height to either side gives its top and bottom. The
  // cells come as title, two headers, then the row, which puts the long text at index 3.
  const spans = cells.map(({ y, h }: Shape) => [rounded(y - h / 2, 6), rounded(y + h / 2, 6)]);
  // A row of one line is 0.22 inches high, so more than 0.4 shows that the text was wrapped and
  // measured.
  expect(spans[3]![1]! - spans[3]![0]!).toBeGreaterThan(0.4);
  expect(spans[4]).toEqual(spans[3]);
  expect([spans[1]![0], spans[3]![0]]).toEqual([spans[0]![1], spans[1]![1]]);
});

// Shape a sits at the middle of the page, where a table would first go. With its title and header,
// the longer one has 62 rows of 0.22 inches, about 13.6, and so is higher than the 8.5 inch page.
test.each([2, 60])('a table of %i rows hides nothing of the drawing', count => {
  store.setDoc(drawing({ a: box(5.5, 4.25, 2, 1), b: box(9, 7) }, { w: 11, h: 8.5, autoSize: true }));
  const rows = Array.from({ length: count }, (_, i) => ({ kind: 'row' as const, cells: [`Row ${i}`] }));
  store.exec('Report', (doc, page) => {
    const id = reportTable(doc, page, { title: 'R', header: ['Name'], rows }, viewCenter());
    clearOfOthers(page, [id]);
    // The returned ids become the selection, by which the table is found again below.
    return [id];
  });
  const { docPage, sel } = store;
  const boundsOf = (id: string) => shapeBounds(docPage, docPage.shapes[id]!);
  const table = boundsOf(sel[0]!);
  expect(['a', 'b'].filter(id => rectsIntersect(boundsOf(id), table))).toEqual([]);
  // Left, top and right edges are checked, but not the bottom, which a long table may pass.
  expect([table.x, table.y, docPage.w - table.x - table.w].every(room => room >= 0)).toBe(true);
});

test('the columns of a report are sound names in XML', () => {
  const header = ['<PinX>', '-a b', '2nd', '.x', '½', '', 'Größe'];
  const report = { title: 'A "b" & c', header, rows: [{ kind: 'row' as const, cells: header }] };
  const xml = reportXml(report, new Date(0));
  expect(xml).toContain('<Report title="A &quot;b&quot; &amp; c" generated="1970-01-01T00:00:00.000Z">');
  // The pattern takes opening tags without attributes, so Report, Row and closing tags don't
  // match. Angle brackets are dropped from a name, other characters that aren't allowed become
  // "_", and a name that can't begin as it does gets "_" in front: "-a b" becomes "_-a_b". The
  // cells hold the same labels, so an unescaped "<PinX>" would show up as one more name.
  expect([...xml.matchAll(/<([^/<>\s]+)>/g)].map(([, name]) => name)).toEqual([
    'PinX',
    '_-a_b',
    '_2nd',
    '_.x',
    '_',
    'Field',
    'Größe',
  ]);
  expect(REPORT_FILES.html.write(report)).toContain('<td>&lt;PinX&gt;</td>');
});

test('totals read like the values above them', () => {
  setRegion('de-DE');
  try {
    // Reads the displayed form of the last row, which the run helper leaves out.
    const shown = (fields: Partial<DataField>, ...values: string[]) => {
      const shapes = values.map((value, i) => {
        return [
          `s${i}`,
          box(1, 1, 1, 1, { data: [{ key: 'Price', label: 'Price', type: 'number', value, ...fields }] }),
        ];
      });
      const totals = [{ field: 'Price', fn: 'sum' as const }];
      const all = drawing(Object.fromEntries(shapes));
      return runReport(all, definition({ props: ['Price'], totals }), all.pages[0]!)
        .rows.at(-1)!
        .shown!.join();
    };
    // The three cases take their look from a number format, from the typed text with its currency
    // sign, and from plain numbers, which get only the decimal comma.
    expect(shown({ format: '#,##0.00 "€"' }, '350', '1412.5')).toBe('Total: 1.762,50 €');
    expect(shown({ type: 'string' }, '350,00 €', '412,50 €')).toBe('Total: 762,50 €');
    expect(shown({}, '350', '412.5')).toBe('Total: 762,5');
  } finally {
    // Without this, a failed expectation would leave German number forms to the tests that follow.
    setRegion('en-US');
  }
});

test('numbers are found as they are written here, and a workbook has them, and days, to calculate with', async () => {
  setRegion('de-DE');
  try {
    const day = { key: 'Bought', label: 'Bought', type: 'date' as const, value: '2024-03-05' };
    const doc = drawing({ a: box(1, 1, 1, 1, { data: [...data({ Area: '16.67' }), day] }) });
    const report = runReport(
      doc,
      definition({ props: ['Area', 'Bought'], totals: [{ field: 'Area', fn: 'sum' }] }),
      doc.pages[0]!,
      [],
    );
    const [sheet] = await readXlsx(await REPORT_FILES.xlsx.write(report));
    // The total is a caption with a number, not a plain number, so the workbook gets it as people
    // read it, with a comma. The area and the day go in their neutral forms, although the report
    // shows the day as 5.3.2024.
    expect(JSON.stringify(sheet)).toContain('Total: 16,67');
    expect(JSON.stringify(sheet)).toContain('16.67');
    expect(JSON.stringify(report)).toContain('5.3.2024');
    expect(JSON.stringify(sheet)).toContain('2024-03-05');
    // What is asked for, too.
    const found = (op: 'contains' | 'starts' | '>', value: string) =>
      run(doc, { criteria: [{ field: 'Area', op, value }] }).length - 1;
    // The stored 16.67 is searched as 16,67, so parts typed with a comma are found; the
    // comparisons read 16,5 and 16,7 as numbers below and above it. The one taken off the length
    // is the header.
    expect([found('contains', '6,67'), found('starts', '16,6'), found('>', '16,5'), found('>', '16,7')]).toEqual([
      1, 1, 1, 0,
    ]);
  } finally {
    setRegion('en-US');
  }
});
