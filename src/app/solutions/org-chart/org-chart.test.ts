/*
 * Runs org charts through the shared store as a user would: a drawing is loaded, commands or edits
 * change it, and the page is read back by people's names. The imports without names register
 * commands, stencils and hooks, so the tests depend on them although nothing refers to them.
 * Charts are written as short texts, and many results are compared as lists so that one failure
 * shows several values together. Lengths are inches and y grows downwards. The store outlives each
 * test, which is why leftovers such as a toast may need clearing.
 */
import { beforeEach, expect, test } from 'vitest';
import { pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { boundsOfIds, pageRoutePoints } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { arrowHooks } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { faults } from '../../core/testing/random.ts';
import type { Shape } from '../../core/types/index.ts';
import { plain, update } from '../../core/update.ts';
import '../../library/stencils/index.ts';
import '../../shell/edit/index.ts';
import '../../shell/families/insert-text.ts';
import { autoConnect } from '../../canvas/tools/auto-connect.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { importTable } from '../../data/recordsets/import-table.ts';
import '../../data/recordsets/commands.ts';
import '../../data/recordsets/rows-to-shapes.ts';
import { run } from '../../ui/commands.ts';
import '../upkeep/index.ts';
import './index.ts';
import { inLayoutOrder } from './arranging/sibling-order.ts';
import { fieldOf, nameOf, withValue } from './fields.ts';
import type { OrgColumns } from './people/columns.ts';
import { compareOrg, orgRecords } from './people/compare.ts';
import { orgRows } from './people/exchange.ts';
import { orgFromRows } from './people/from-rows.ts';
import { makeOrgChart } from './people/make-chart.ts';
import { normalizeName, pictureKeys } from './pictures/picture-names.ts';
import { setPositionType } from './position-type.ts';
import { directReports, isOrgShape, managerOf, orgShapes } from './positions.ts';
import { connectReport } from './reporting.ts';
import { shrink } from './sizes.ts';

import { boss, chart, drag, names, overlaps, page, person, select } from './testing/charts.ts';

/**
 * x and y are the middle of a shape, so half its size is taken off to get the left and upper
 * edges. Lines are not measured.
 */
const corner = () => {
  const all = orgShapes(page()).map(id => page().shapes[id]!);
  return [Math.min(...all.map(({ x, w }) => x - w / 2)), Math.min(...all.map(({ y, h }) => y - h / 2))];
};
/**
 * Rounding to thousandths lets places be compared exactly in spite of floating-point remainders.
 */
const at = (name: string) => [person(name).x, person(name).y].map(value => Math.round(value * 1000) / 1000);
const COLUMNS: OrgColumns = { name: 0, reportsTo: 1, title: 2, id: 3 };
/**
 * The tool leaves the dropped shape selected, and several tests find the new position through the
 * selection.
 */
const drop = (master: string, x: number, y: number) => dropMaster(builtinMaster(master)!, { x, y });

// Vitest runs a function that beforeEach returns after the test, so the check sees the finished
// page. It looks at the page open at that moment, not at the others.
beforeEach(() => () => expect(faults(page())).toEqual([]));

// Bob names his manager by number with spaces around it, Cid by name in capitals. Both have to
// arrive at Ann.
test('a table becomes a chart: managers by name or number, other columns as shape data', () => {
  store.setDoc(drawing({}));
  const rows = [
    ['Name', 'Boss', 'Job', 'No.', 'E-Mail', 'Room'],
    ['Ann', 'none', 'Head', '1', 'ann@x', ''],
    ['Bob', ' 1 ', 'Cook', '2', '', '7'],
    ['Cid', 'ANN', '', '3', '', ''],
    ['', '1', 'Nobody', '4'],
    ['Dan', 'Dan', '', '5'],
    ['Eve', 'Zoe', '', '6'],
  ];
  expect(makeOrgChart('Import', rows, COLUMNS)).toBe(true);
  // Of six rows below the header five have a name. Zoe alone is told as missing: "none" and Dan's
  // own name count as no manager at all.
  expect(store.toast?.text).toBe(
    '1 row without a name was left out. The table has no row with a name for Zoe: people who report to them stand without a manager.',
  );
  const manager = (name: string) => page().shapes[managerOf(page(), person(name).id) ?? '']?.id;
  expect(
    orgRows(page())
      .slice(1)
      .map(row => row.slice(0, 4)),
  ).toEqual([
    ['Ann', 'Head', '', 'Position'],
    ['Bob', 'Cook', 'Ann', 'Position'],
    ['Cid', '', 'Ann', 'Position'],
    ['Dan', '', '', 'Position'],
    ['Eve', '', '', 'Position'],
  ]);
  expect(manager('Bob')).toBe(person('Ann').id);
  // Keys are compared here, not labels: the header "No." has become No_, and the columns given as
  // name and title have filled Name and Title under those keys.
  const data = Object.fromEntries(person('Bob').data!.map(({ key, value }) => [key, value]));
  expect(data).toMatchObject({ Name: 'Bob', Title: 'Cook', Room: '7', No_: '2', 'E-mail': '', Type: 'Position' });
  // The first card begins half an inch from the left and upper edges of the page.
  expect([corner(), overlaps(), store.doc.solutions]).toEqual([[expect.closeTo(0.5), 0.5], [], ['org']]);
});

test('columns fill the fields that positions have under a like name, also when they are linked', async () => {
  // Each header except Mobile has a like field to fill, such as Dept. for Department; Mobile has
  // to become a field of its own.
  const rows = [
    ['NAME', 'Reports to', 'Job Title', 'Dept.', 'Phone', 'E mail', 'Mobile'],
    ['Ann', '', 'Head', 'Sales', '12', 'ann@x', '34'],
  ];
  store.setDoc(drawing({}));
  store.exec('Import', (doc, page) => orgFromRows(doc, page, rows, { name: 0, reportsTo: 1, title: 2 }));
  const data = () => person('Ann').data!.map(({ label, value }) => `${label}: ${value}`);
  const filled = ['Name: Ann', 'Title: Head', 'Department: Sales', 'Telephone: 12', 'E-mail: ann@x'];
  const all = [...filled, 'Type: Position', 'Reports to: ', 'Mobile: 34'];
  // sort works in place, so this also leaves the expected list sorted. The comparison after
  // linking relies on that.
  expect(data().sort()).toEqual(all.sort());
  await importTable({ name: 'staff', rows }, { source: '', link: true });
  expect([person('Ann').dlink !== undefined, data().sort()]).toEqual([true, all]);
});

test('linked people show nothing beside their cards that these or the lines of the chart say', async () => {
  // Group Board is nobody in the table, and two vacancies share the name Open. Neither may cause
  // the manager column to be shown as extra data.
  const rows = [
    ['Name', 'Superior', 'Position', 'Room'],
    ['Ann', 'Group Board', 'Head', '1'],
    ['Bob', 'Ann', 'Lead', '2'],
    ...['Cid', 'Dan', 'Open', 'Open'].map(name => [name, 'Bob', 'Cook', '2']),
  ];
  store.setDoc(drawing({}));
  store.exec('Import', (doc, page) => orgFromRows(doc, page, rows, { name: 0, reportsTo: 1, title: 2 }));
  await importTable({ name: 'staff', rows }, { source: '', link: true });
  // An item without a field gives false here, so a stray one would fail the comparison as well.
  const shown = Object.values(store.doc.dataGraphics).flatMap(({ items }) =>
    items.map(item => 'field' in item && item.field),
  );
  expect(shown).toEqual(['Room']);
});

test('managers are found by a number also when nobody says which column holds it', () => {
  // Room is a decoy that holds values like the numbers. Taken for the number column, it would make
  // Cid the manager of Bob, because E1 is Cid's room.
  const rows = [
    ['No.', 'Name', 'Boss', 'Room'],
    ['E1', 'Ann', '', 'E2'],
    ['E2', 'Bob', 'E1', 'E2'],
    ['E3', 'Cid', 'e2', 'E1'],
  ];
  store.setDoc(drawing({}));
  store.exec('Import', (doc, page) => orgFromRows(doc, page, rows, { name: 1, reportsTo: 2 }));
  expect(['Bob', 'Cid'].map(name => managerOf(page(), person(name).id))).toEqual([person('Ann').id, person('Bob').id]);
});

// Each case lists just the places that tell its style. In h, b1 at 1.35 and b2 at 3.35 put b
// halfway at 2.35, and a stands between b and d at (2.35 + 7.35) / 2 = 4.85. For side2 any place
// will do; overlaps and the second layout are what count there.
test.each([
  ['h', { a: [4.85, 0.875], b: [2.35, 2.125], d: [7.35, 2.125], b2: [3.35, 3.375] }],
  ['hl', { a: [1.35, 0.875], b: [1.35, 2.125], d: [7.35, 2.125] }],
  ['hr', { a: [7.35, 0.875], b: [3.35, 2.125], d: [7.35, 2.125] }],
  ['stagger', { b: [2.35, 2.125], c: [5.35, 3.115], d: [7.35, 2.125] }],
  ['vr', { a: [1.35, 0.875], b: [2.5, 2.125], b1: [3.65, 3.375], d: [2.5, 6.525] }],
  ['vl', { a: [3.65, 0.875], b: [2.5, 2.125], b1: [1.35, 3.375] }],
  ['side2', { b: expect.anything() }],
  ['lr', { a: [1.35, 2.45], b: [3.55, 1.4] }],
])('layout %s', (style, places) => {
  // "b<a" reads as b reports to a; a name alone has no manager.
  chart('a', 'b<a', 'c<a', 'd<a', 'b1<b', 'b2<b');
  run('orgLayout', style);
  const found = Object.fromEntries(Object.keys(places).map(name => [name, at(name)]));
  expect([found, overlaps()]).toEqual([places, []]);
  const before = store.doc;
  run('orgRelayout');
  // toBe asks for the same object: laying out a tidy chart again must change nothing, not merely
  // give an equal document.
  expect(store.doc).toBe(before);
});

test.each(['side2', 'side3', 'vb'])('lines of different managers run apart with layout %s', style => {
  chart('a', 'b<a', 'c<a', 'd<a', 'b1<b', 'b2<b', 'b3<b1', 'b4<b1', 'c1<c', 'c2<c');
  run('orgLayout', style);
  // Each route is cut into its straight pieces, from one point to the next, and each piece
  // remembers the manager at whose card the line begins.
  const legs = Object.values(page().shapes).flatMap(({ conn, route = [] }) =>
    route.slice(1).map((to, i) => ({ manager: conn!.begin!.shape, box: pointsBounds([route[i]!, to]) })),
  );
  // Two pieces clash when they belong to different managers, run in the same direction and meet. A
  // width near zero means upright, and the two comparisons are made before === joins them.
  // Crossings are allowed since the directions differ, and so is a trunk shared by one manager's
  // lines.
  const isOn = (a: (typeof legs)[0], b: (typeof legs)[0]) =>
    a.manager !== b.manager && a.box.w < 1e-6 === b.box.w < 1e-6 && rectsIntersect(a.box, b.box, 0.04);
  expect(legs.filter(a => legs.some(b => isOn(a, b)))).toEqual([]);
});

test('no line runs where printers cut, and the chart stays there', () => {
  chart('a', ...Array.from({ length: 12 }, (_, i) => `b${i}<a`));
  run('orgLayout', 'side2');
  const left = Math.min(...Object.values(page().shapes).flatMap(({ route = [] }) => route.map(({ x }) => x)));
  // A quarter inch is to stay free at the left; the slightly lower limit allows for rounding.
  expect(left).toBeGreaterThan(0.249);
  const before = store.doc;
  run('orgRelayout');
  expect(store.doc).toBe(before);
});

test('a chart stays where it is while positions are dropped on it, the newest last', () => {
  store.setDoc(drawing({}));
  drop('org.executive', 5, 2);
  // The dropped card gets the name a, because the helpers look people up by name.
  store.exec('Name', (_, page) => {
    page.shapes[page.root[0]!]!.text = { paras: [{ runs: [{ t: 'a' }] }] };
  });
  const before = at('a');
  // The place of a is read anew for each drop, so that each lands on its card even if the chart
  // had moved.
  for (let i = 0; i < 3; i++) drop('org.position', person('a').x, person('a').y - 0.3);
  expect(at('a')).toEqual(before);
  const reports = orgShapes(page())
    .slice(1)
    .map(id => page().shapes[id]!.x);
  // The copy matters: sorting reports itself would compare the list with itself and never fail.
  expect(reports).toEqual([...reports].sort((a, b) => a - b));
  expect(store.undoLabels()[0]).toBe('Drop Position');
  // One undo takes back a whole drop: of the four positions three remain.
  store.undo();
  expect(orgShapes(page())).toHaveLength(3);
});

test('a mark on a card and a ring drawn around it by hand stay with that person when the chart grows', () => {
  store.setDoc(drawing({}));
  makeOrgChart(
    'Import',
    [
      ['Name', 'Boss'],
      ['Ann', ''],
      ['Bob', 'Ann'],
      ['Cid', 'Ann'],
    ],
    { name: 0, reportsTo: 1 },
  );
  const { x, y, w, h } = person('Cid');
  store.exec('Draw', (_, draft) => {
    const ink = { sol: { ink: { pen: 'red', pts: [] } } };
    // The star lies on Cid's card, a third of its width left of the middle. The ring reaches 0.2
    // beyond the card at either side and 0.15 above and below, so it encloses the card instead of
    // lying on it.
    for (const [id, make] of [
      ['star', box(x - w / 3, y, 0.15, 0.15)],
      ['ring', box(x, y, w + 0.4, h + 0.3, ink)],
    ] as const) {
      draft.shapes[id] = make(id, draft);
      draft.root.push(id);
    }
  });
  for (let i = 0; i < 3; i++) drop('org.position', person('Bob').x, person('Bob').y);
  // Cid has to have moved, or the offsets compared below would hold without anything having
  // followed.
  expect(person('Cid').x).not.toBeCloseTo(x);
  const { star, ring } = page().shapes;
  expect([star!.x, ring!.x]).toEqual([person('Cid').x - w / 3, person('Cid').x].map(at => expect.closeTo(at)));
});

test('a chart that grows uses the room at its left before the page gets another sheet', () => {
  store.setDoc(drawing({}, { w: 11, h: 8.5, autoSize: true }));
  drop('org.executive', 5.5, 1);
  const head = page().root[0]!;
  for (let i = 0; i < 5; i++) drop('org.position', page().shapes[head]!.x, page().shapes[head]!.y - 0.3);
  // Five cards 1.7 wide with gaps of 0.3 take 9.7. In the middle of 11 that leaves 0.65 at the
  // left, so no second sheet is needed.
  expect([page().w, corner()[0]]).toEqual([11, expect.closeTo(0.65)]);
});

test('a chart that grows downwards uses the room above it, as far as nothing else stands there', () => {
  // The parameter is the height at which a wide title stands: 8 is below the starting point of the
  // chart, 2 is above it.
  const grown = (title: number) => {
    store.setDoc(drawing({ title: box(5.5, title, 6, 0.5) }, { w: 11, h: 8.5, autoSize: true }));
    drop('org.executive', 5.5, 3);
    // The title is the first shape of the page, so the head of the chart is the second.
    const head = page().root[1]!;
    const at = ({ x, y }: Shape) => [x, y] as const;
    // Each position is dropped on the one before, which gives a chain that grows by one level a
    // time instead of a row.
    for (let i = 0, boss = head; i < 5; i++) {
      drop('org.position', ...at(page().shapes[boss]!));
      boss = store.sel[0]!;
    }
    return page().h;
  };
  // With the title at the bottom the chart can move up and the page keeps its height. With the
  // title above, the way is blocked and a second sheet is added: 2 × 8.5 = 17.
  expect([grown(8), grown(2)]).toEqual([8.5, 17]);
});

test('a duplicate is a colleague beside, with a team of its own if that was copied, too', () => {
  chart('a', 'b<a', 'c<a', 'd<c');
  // Each person reads as name<manager. The empty object stands in for a missing manager, so the
  // head reads "a<".
  const people = () =>
    inLayoutOrder(page(), orgShapes(page())).map(
      id => `${nameOf(page().shapes[id]!)}<${nameOf(page().shapes[managerOf(page(), id) ?? ''] ?? ({} as Shape))}`,
    );
  const before = store.doc;
  select('b');
  run('duplicate');
  expect([people().filter(name => name !== 'd<c'), overlaps()]).toEqual([['b<a', 'a<', 'b<a', 'c<a'], []]);
  store.undo();
  // Undo has to bring back the very same document, not just one that looks alike.
  expect(store.doc).toBe(before);
  select('c');
  run('orgSelectTeam');
  run('duplicate');
  expect([people().sort(), overlaps()]).toEqual([['a<', 'b<a', 'c<a', 'c<a', 'd<c', 'd<c'], []]);
  select('a');
  // The head has no manager whom a copy could share, so its copy becomes its own report: "a<a".
  run('duplicate');
  expect([
    people()
      .filter(name => name.startsWith('a'))
      .sort(),
    overlaps(),
  ]).toEqual([['a<', 'a<a'], []]);
});

test('letters of a chart that fits its page are as large as the cards allow, and have their size back on larger cards', () => {
  store.setDoc(drawing({}, { w: 11, h: 8.5 }));
  // P0 to P4 report to a, and the other 55 are shared out among these five by the remainder, 11
  // each. P9 thus reports to P4.
  const people = Array.from({ length: 60 }, (_, i) => [`P${i}`, i < 5 ? 'a' : `P${i % 5}`]);
  const rows = [['Name', 'Reports To'], ['a', ''], ...people];
  store.exec('Import', (doc, on) => orgFromRows(doc, on, rows, { name: 0, reportsTo: 1 }));
  // The set has one entry when all cards agree; cards without a size of their own count together
  // as undefined.
  const sizes = () => new Set(orgShapes(page()).map(id => page().shapes[id]!.style?.char?.size));
  run('orgBestFit');
  const [size] = sizes();
  const { w, h } = person('P9');
  // Scaling 10 point letters with the card's width would give 10 × w / 1.7. They must be over a
  // fifth larger than that, yet a line of 1.3 times their size still has to fit the height, at 72
  // points to the inch.
  expect([sizes().size, size! > 10 * (w / 1.7) * 1.2, 1.3 * size! < 72 * h]).toEqual([1, true, true]);
  // A second fit must start from the same basis, or the letters would drift with each run.
  run('orgBestFit');
  expect([[...sizes()], person('P9').w]).toEqual([[size], w]);
  run('orgOptions', { w: 1.7, h: 0.75 });
  expect([...sizes()]).toEqual([10]);
});

test('the lines of a chart that is made smaller by its corner leave their trunks at one height', () => {
  chart('a', 'b<a', 'c<a', 'd<a', 'e<b', 'f<b');
  store.select(page().root.filter(id => page().shapes[id]!.kind !== 'line'));
  const now = page();
  // The upper edge of a stays fixed, and heights shrink towards it as they do when a lower corner
  // is dragged.
  const corner = person('a').y - person('a').h / 2;
  store.preview((_, draft) => {
    for (const id of store.sel) {
      // Sizes come from the page before the preview, not from the draft, so halving cannot be
      // applied on top of itself.
      const { x, y, w, h } = now.shapes[id]!;
      Object.assign(draft.shapes[id]!, { x: x / 2, y: corner + (y - corner) / 2, w: w / 2, h: h / 2 });
    }
  });
  store.commitPreview('Resize');
  const turnsOf = (name: string) =>
    directReports(page(), person(name).id).map(id => {
      // The second point of a route is its first bend. Its distance below the start is kept in
      // whole ten-thousandths, so equal bends give equal numbers.
      const line = Object.values(page().shapes).find(({ conn }) => conn?.end?.shape === id)!;
      const [from, second] = pageRoutePoints(page(), line);
      return Math.round(1e4 * (second!.y - from!.y));
    });
  const heights = new Set(turnsOf('a').filter((_, at) => at !== 1));
  // The outer two lines share one height above zero, and the spacing has halved along with the
  // cards.
  expect([heights.size, [...heights][0]! > 0, page().layout.orgSpacing]).toEqual([1, true, 0.5]);
  const { root, shapes } = page();
  run('orgRelayout');
  // Besides the place of a, the order of the shapes is compared: a new layout must not restack
  // them.
  expect([overlaps(), person('a').y, root, Object.keys(shapes)]).toEqual([
    [],
    shapes[person('a').id]!.y,
    page().root,
    Object.keys(page().shapes),
  ]);
});

test('four people in a row keep off both edges of the paper, where printers leave a margin', () => {
  // A4 in inches, from 210 by 297 millimetres.
  store.setDoc(drawing({}, { w: 210 / 25.4, h: 297 / 25.4 }));
  // Padding and cutting give each row two cells: "b<a" becomes b and a, while "a" becomes a and an
  // empty manager.
  const rows = ['a', 'b<a', 'c<a', 'd<a'].map(text => [...text.split('<'), ''].slice(0, 2));
  store.exec('Import', (doc, on) => orgFromRows(doc, on, [['Name', 'Reports To'], ...rows], { name: 0, reportsTo: 1 }));
  // some stops at the first hook that handles the arrow. This adds a fourth report, which makes
  // the row as wide as the title of the test says.
  arrowHooks.some(hook => hook(person('a'), 'down'));
  const { x, w } = boundsOfIds(page(), orgShapes(page()))!;
  // Four cards of 1.7 and three gaps of 0.3 take 7.7 of the 8.27 inches, so about 0.28 is left at
  // either side. A chart that is not centred would fall below a quarter inch.
  expect(Math.min(x, page().w - x - w)).toBeGreaterThan(0.2499);
});

// The pair tells in which direction colleagues follow one another: across in h, downwards in the
// other three.
test.each([
  ['h', [1, 0]],
  ['vr', [0, 1]],
  ['side2', [0, 1]],
  ['lr', [0, 1]],
])('who is dropped between two colleagues stands there at once, in the layout %s', (style, [across, down]) => {
  chart('a', 'b<a', 'c<a', 'd<a', 'e<a', 'f<e', 'x<f');
  run('orgLayout', style);
  // Gives the direct reports of a as one word in the order of the layout, so deeper people such as
  // f never appear in it.
  const order = () =>
    inLayoutOrder(page(), directReports(page(), person('a').id), person('a').id)
      .map(id => nameOf(page().shapes[id]!))
      .join('');
  const before = order();
  const { w, h } = person('b');
  // A little beside the gap.
  const beside = [across! * (w / 2 - 0.1), down! * (h / 2 - 0.1)];
  // The offset ends 0.1 inside the edge of b's card towards the next colleague, so d takes the
  // place after b instead of reporting to b.
  drag('d', 'b', beside);
  expect([before, order(), overlaps()]).toEqual(['bcde', 'bdce', []]);
  // x comes from another team, so besides its place in the row its manager changes from f to a.
  drag('x', 'b', beside);
  expect([order(), boss('x'), overlaps()]).toEqual(['bxdce', 'a', []]);
  // The middle of the card means the person, not the gap: x leaves the row and reports to b.
  drag('x', 'b', [0, 0]);
  expect([order(), boss('x'), overlaps()]).toEqual(['bdce', 'b', []]);
});

test('a position that is dragged onto another one reports to it, with its team', () => {
  chart('a', 'b<a', 'c<a', 'd<b', 'e<d');
  const boss = (name: string) => page().shapes[managerOf(page(), person(name).id) ?? ''];
  const before = at('a');
  drag('b', 'c');
  // The report d still belongs to b, so the team has come along without being dragged itself.
  expect([boss('b')?.id, boss('d')?.id, overlaps()]).toEqual([person('c').id, person('b').id, []]);
  // The new manager and the move are one step to undo, and the head has not shifted.
  expect([at('a'), store.undoLabels()[0]]).toEqual([before, 'Move']);
  // Nobody reports to somebody below.
  const { shapes } = page();
  // By now c leads b, b leads d and d leads e. Reporting to e would close a ring, so c has to stay
  // with a.
  drag('c', 'e');
  expect(boss('c')?.id).toBe(person('a').id);
  expect(overlaps()).toEqual([]);
  store.undo();
  // The refused drag is taken back first, which gives the same shapes as before it; the next undo
  // takes back the drag of b.
  expect(page().shapes).toBe(shapes);
  store.undo();
  expect(boss('b')?.id).toBe(person('a').id);
});

test('a line that is drawn from one position to another makes the one report to the other, and to nobody else', () => {
  chart('a', 'b<a', 'c<a', 'd<b', 'e<d', 'x');
  const boss = (name: string) => page().shapes[managerOf(page(), person(name).id) ?? '']?.id;
  // Solid lines that end at a person. Dotted ones are left out because they make nobody a manager.
  const linesTo = (name: string) =>
    Object.values(page().shapes).filter(({ conn, sol }) => conn?.end?.shape === person(name).id && !sol?.orgDotted);
  const connect = (from: string, to: string, master = 'conn.dynamic') =>
    store.exec('Connector', (doc, draft) => {
      const line = placeMaster(doc, draft, builtinMaster(master)!, 0, 0);
      line.conn = { ...line.conn!, dynamic: true, begin: { shape: person(from).id }, end: { shape: person(to).id } };
      return [line.id];
    });
  const before = at('a');
  connect('c', 'b');
  // The line from a to b has to go when c takes over, or b would have two solid lines and two
  // managers.
  expect([boss('b'), linesTo('b').length, overlaps(), at('a')]).toEqual([person('c').id, 1, [], before]);
  const [line] = linesTo('b');
  // A line drawn with the ordinary connector is turned into one of the chart's own: marked as
  // such, without an arrow and glued to a point of the manager's card.
  expect([line!.sol?.orgLine, line!.style?.line?.endArrow, line!.conn!.begin!.point]).toEqual([true, 0, 2]);
  connect('c', 'x');
  // x stood alone before and now joins the row of b, since both report to c.
  expect([boss('x'), at('x')[1], at('a')]).toEqual([person('c').id, at('b')[1], before]);
  // Pulled to another manager by its end.
  store.exec('Glue', (_, draft) => {
    draft.shapes[line!.id]!.conn!.begin = { shape: person('a').id };
  });
  expect([boss('b'), linesTo('b').length]).toEqual([person('a').id, 1]);
  // A dotted line leaves the manager of e alone and is not counted among the solid ones.
  connect('x', 'e', 'org.dotted');
  expect([boss('e'), linesTo('e').length]).toEqual([person('d').id, 1]);
  // e is below b by way of d, so b cannot simply report to e. First e moves up to b's manager a,
  // then b goes under e, while d stays with b.
  connect('e', 'b');
  expect([boss('e'), boss('b'), boss('d')]).toEqual(['a', 'e', 'b'].map(name => person(name).id));
  store.undo();
  expect([boss('b'), boss('e')]).toEqual([person('a').id, person('d').id]);
});

test('a selected team can be copied with its lines', () => {
  chart('a', 'b<a', 'c<b', 'd<b');
  select('b');
  run('orgSelectTeam');
  run('duplicate');
  // The copied lead is compared with itself and gives false. Its two reports have to belong to the
  // copy, not to the original b.
  expect(store.selShapes.filter(isOrgShape).map(({ id }) => managerOf(page(), id) === store.primary!.id)).toEqual([
    false,
    true,
    true,
  ]);
});

test('people who report to each other in a ring are laid out from the first', () => {
  // Nobody in the ring of a, b and c is its head, so the layout has to choose one and must not
  // follow the managers round for ever. d is a chart of its own.
  chart('a<c', 'b<a', 'c<b', 'd');
  expect(overlaps()).toEqual([]);
  expect([at('a')[1], at('b')[1], at('c')[1]]).toEqual([0.875, 2.125, 3.375]);
});

test.each(['h', 'vr', 'side2', 'lr'])('positions change places in the order of layout %s', style => {
  chart('a', 'b<a', 'c<a', 'd<a');
  run('orgLayout', style);
  const places = ['b', 'c', 'd'].map(at);
  select('b');
  run('orgMoveRight');
  // The places stay the same and the people exchange them, so the comparison does not depend on
  // the direction of the layout.
  expect(['c', 'b', 'd'].map(at)).toEqual(places);
  run('orgMoveLeft');
  // The first step undoes the move to the right; the second finds b at the start already and must
  // change nothing.
  run('orgMoveLeft');
  expect(['b', 'c', 'd'].map(at)).toEqual(places);
});

test('a hidden team is counted, comes back, and outlives its manager', () => {
  chart('a', 'b<a', 'c<b', 'd<c', 'e<a');
  select('b');
  run('orgSubordinates');
  // collapsed holds the number of people hidden, here c and d. Neither the lookup by name nor the
  // list of positions shows them any more.
  expect([person('b').sol!.collapsed, person('c'), orgShapes(page()).length]).toEqual([2, undefined, 3]);
  // The rows still hold the hidden people: one header and five names.
  expect(orgRows(page())).toHaveLength(6);
  run('duplicate');
  // The copy hides nobody, so a count taken over from the original would be wrong.
  expect(store.primary!.sol).not.toHaveProperty('collapsed');
  store.undo();
  select('b');
  store.exec('Delete', (_, page) => deleteShapes(page, store.sel));
  // With b gone nobody is left through whom the hidden team could be opened, so it becomes visible
  // and its lead c moves to a.
  expect([managerOf(page(), person('c').id), person('d').hidden, overlaps()]).toEqual([person('a').id, undefined, []]);
  store.undo();
  run('orgSubordinates', 'show');
  expect([person('b').sol!.collapsed, person('d').sol!.hiddenBy]).toEqual([undefined, undefined]);
});

test('the team of a deleted manager reports to the next one above', () => {
  chart('a', 'b<a', 'c<b', 'd<b', 'e<d', 'f<d', 'g<a');
  // Both managers go at once. Those who reported to d cannot move to b, so the search has to climb
  // on to a.
  store.exec('Delete', (_, page) => deleteShapes(page, [person('b').id, person('d').id]));
  const bosses = ['c', 'e', 'f', 'g'].map(name => managerOf(page(), person(name).id));
  expect([new Set(bosses), overlaps()]).toEqual([new Set([person('a').id]), []]);
  store.exec('Delete', (_, page) => deleteShapes(page, [person('a').id]));
  expect(managerOf(page(), person('c').id)).toBeUndefined();
});

test('people of a column never stand in a row wider than the sheet when somebody else leads them', () => {
  // Twelve reports are enough to be far wider than the page in a single row, but they stand one
  // below another while b leads them in a column.
  const team = Array.from({ length: 12 }, (_, i) => `c${i}<b`);
  chart('a', 'b<a', 'd<a', 'e<d', 'f<a', ...team);
  store.exec('Page', (_, draft) => Object.assign(draft, { w: 11, h: 17 }));
  select('b');
  run('orgLayout', 'vr');
  store.exec('Delete', (_, draft) => deleteShapes(draft, [person('b').id]));
  const bounds = orgShapes(page()).map(id => shapeBounds(page(), page().shapes[id]!));
  // Twelve cards of 1.7 side by side would need over 20 inches. The limit of 11 holds only if they
  // stay stacked under their new manager.
  expect(Math.max(...bounds.map(({ x, w }) => x + w)) - Math.min(...bounds.map(({ x }) => x))).toBeLessThan(11);
  expect(overlaps()).toEqual([]);
});

test('charts keep their place when a manager goes, and the order of their teams in every layout', () => {
  chart('a', 'b<a', 'c<a', 'd<a', 'e<b', 'f<b');
  const _left = () => Math.min(...orgShapes(page()).map(id => shapeBounds(page(), page().shapes[id]!).x));
  const order = () => ['b', 'c', 'd'].toSorted((a, b) => person(a).x - person(b).x).join('');
  // The round ends with h because the order is read from x, which says nothing about colleagues in
  // a column.
  for (const style of ['side2', 'lr', 'h', 'side3', 'vb', 'bt', 'vr', 'h']) run('orgLayout', style);
  expect(order()).toBe('bcd');
  run('orgLayout', 'vr');
  run('orgLayout', 'h');
  const was = at('a');
  store.exec('Delete', (_, page) => deleteShapes(page, [person('b').id]));
  expect(at('a')).toEqual(was);
});

test('a dotted line is hidden with the person at either end', () => {
  chart('a', 'b<a', 'c<b', 'd<a');
  const [c, d] = [person('c').id, person('d').id];
  // c is in the team of b and d is not, so just one end of this line is hidden later.
  store.exec('Line', (doc, page) => {
    const dotted = placeMaster(doc, page, builtinMaster('org.dotted')!, 0, 0);
    dotted.conn = { ...dotted.conn!, begin: { shape: c }, end: { shape: d } };
  });
  select('b');
  run('orgSubordinates');
  const dotted = () => Object.values(page().shapes).find(({ sol }) => sol?.orgDotted)!;
  expect(dotted().hidden).toBe(true);
  // Without an argument the command switches back and forth, so the second run shows the team
  // again.
  run('orgSubordinates');
  expect(dotted().hidden).toBeUndefined();
});

test('a dotted line reaches people in columns from the side where no solid one does, unless the user glues it', () => {
  chart('a', 'b<a', 'c<a', 'd<a', 'e<a');
  run('orgLayout', 'vr');
  store.exec('Line', (doc, draft) => {
    const dotted = placeMaster(doc, draft, builtinMaster('org.dotted')!, 0, 0);
    dotted.conn = { ...dotted.conn!, begin: { shape: person('a').id }, end: { shape: person('d').id } };
  });
  const line = () => Object.values(page().shapes).find(({ sol }) => sol?.orgDotted)!;
  const sides = () => [line().conn!.begin!.point, line().conn!.end!.point];
  const found = ['vl', 'side2', 'h', 'vr'].map(style => {
    run('orgLayout', style);
    return sides();
  });
  // The two column layouts mirror each other, so the dotted line changes from point 3 to point 1.
  // In h no point is set at either end.
  expect(found).toEqual([
    [3, 3],
    [1, 1],
    [undefined, undefined],
    [1, 1],
  ]);
  store.exec('Glue', (_, draft) => {
    draft.shapes[line().id]!.conn!.end = { shape: person('d').id, point: 0 };
  });
  run('orgLayout', 'vl');
  // Once the user has glued one end, the layout leaves both alone: the end keeps 0, and the
  // beginning keeps 1 from vr, where vl gave 3 before.
  expect(sides()).toEqual([1, 0]);
});

test('the line to a position that is moved still turns where those of its colleagues do', () => {
  chart('a', 'b<a', 'c<a', 'd<a');
  // The second point of the route is the first bend of the line, so its y is the height at which
  // the line turns.
  const turn = (name: string) =>
    Object.values(page().shapes).find(({ conn }) => conn?.end?.shape === person(name).id)!.route![1]!.y;
  store.exec('Move', (_, page) => moveShapes(page, [person('d').id], -0.4, 0.5));
  expect(turn('d')).toBeCloseTo(turn('b'));
});

test('typing fills the shown fields, and the fields are shown', () => {
  chart('a', 'b<a');
  // Replaces the whole text, one paragraph for each line, and gives back the first three values of
  // the data: name, title and department.
  const type = (name: string, ...lines: string[]) => {
    const { id } = person(name);
    store.exec('Type', (_, page) => {
      page.shapes[id]!.text = { paras: lines.map(t => ({ runs: [{ t }] })) };
    });
    return page()
      .shapes[id]!.data!.slice(0, 3)
      .map(({ value }) => value);
  };
  expect(type('b', 'Bea', 'Cook')).toEqual(['Bea', 'Cook', '']);
  expect(person('Bea').text!.paras.map(({ runs }) => runs[0]!.s?.bold)).toEqual([true, undefined]);
  // A single line in place of two empties the title; the old one does not stay behind in the data.
  expect(type('Bea', 'Bea')).toEqual(['Bea', '', '']);
  run('orgOptions', { w: 2, h: 1, fields: ['Department', 'Name'], divider: true });
  // Department is listed first but is empty, so it takes no line and the card shows the name
  // alone.
  expect([person('Bea').w, person('Bea').text!.paras.map(({ runs }) => runs[0]!.t)]).toEqual([2, ['Bea']]);
  // Lines are now read by the new list, so the first is the department. The data keep their own
  // order, in which it comes third.
  expect(type('Bea', 'Kitchen', 'Bea')).toEqual(['Bea', '', 'Kitchen']);
});

test('names that another program wrote on the cards of a file are those of the people, also for their reports', () => {
  chart('Ann', 'Bob<Ann', 'Cid<Ann');
  const saved = plain(store.doc);
  // Changes texts outside the store, so the data still hold the old names, as in a file that
  // another program wrote. It has to run while the chart is open, because people are looked up on
  // the open page.
  const withTexts = (texts: Record<string, string>) =>
    update(saved, doc => {
      for (const [name, text] of Object.entries(texts)) doc.pages[0]!.shapes[person(name).id]!.text = textOf(text);
    });
  const written = withTexts({ Ann: 'Zoe', Bob: 'Ben' });
  store.setDoc(written);
  expect(names()).toEqual(['Zoe', 'Ben', 'Cid']);
  // The data of Ben named Ann; the new name of the manager has to reach them too.
  expect(fieldOf(person('Ben'), 'Reports To')).toBe('Zoe');
  store.setDoc(saved);
  // When cards and data agree, loading must not make a new document.
  expect(store.doc).toBe(saved);
});

test('who is typed over all that a card says has no title from it', () => {
  chart('Ann');
  const write = (text: string) => {
    // The first position is taken by its place in the list, since its name changes with each call.
    const [id] = orgShapes(page());
    store.exec('Text', (_, page) => void Object.assign(page.shapes[id!]!, { text: textOf(text) }));
    return ['Name', 'Title'].map(field => fieldOf(page().shapes[id!]!, field));
  };
  expect(write('Ann\nHead\nRoom 7')).toEqual(['Ann', 'Head']);
  // One line replaces three, so Head must not be left with the new person.
  expect(write('Bob')).toEqual(['Bob', '']);
});

test('options keep texts that no field knows', () => {
  store.setDoc(
    drawing({ a: box(2, 2, 1.7, 0.75, { sol: { org: 'Position' }, text: { paras: [{ runs: [{ t: 'Old one' }] }] } }) }),
  );
  run('orgOptions', { w: 2, h: 1, fields: ['Department'] });
  expect(page().shapes.a!.text!.paras[0]!.runs[0]!.t).toBe('Old one');
  // The position had no data at all. Its text is read by the fields shown before the change, where
  // the name comes first, and not by the new list, which would make it a department.
  expect(page().shapes.a!.data).toMatchObject([{ key: 'Name', value: 'Old one' }]);
});

test('best fit makes room for the chart on the page that the user gave it', () => {
  chart('a', ...[...'bcdefgh'].map(name => `${name}<a`));
  store.exec('Page', (_, page) => Object.assign(page, { w: 11, h: 8.5, autoSize: true }));
  run('orgRelayout');
  store.exec('Move', (_, page) => moveShapes(page, orgShapes(page), 0.1, 0));
  // Seven cards of 1.7 and six gaps of 0.3 need 13.7, more than one sheet of 11, so the page has
  // grown to two.
  expect(page().w).toBe(22);
  run('orgBestFit');
  // The fit goes back to the single sheet and drops the note of a base size.
  expect([page().w, page().autoBase]).toEqual([11, undefined]);
  const all = orgShapes(page()).map(id => page().shapes[id]!);
  // One digit of precision accepts up to 0.05 of difference from the half inch.
  expect(Math.min(...all.map(({ x, w }) => x - w / 2))).toBeCloseTo(0.5, 1);
  expect(Math.max(...all.map(({ x, w }) => x + w / 2))).toBeCloseTo(10.5, 1);
  const sizes = all.map(({ w }) => w);
  run('orgBestFit');
  // Fitting a chart that fits already must not shrink it again.
  expect(orgShapes(page()).map(id => page().shapes[id]!.w)).toEqual(sizes);
});

test('best fit puts teams below each other where a wide chart could not be read', () => {
  const leads = [...'bcdef'].flatMap(boss => [1, 2, 3, 4].map(i => `${boss}${i}<${boss}`));
  // The first two letters of "b1<b" are the lead's own name, so its clerks become "b11<b1" and so
  // on. With 5 departments, 20 leads and 60 clerks the company has 86 people.
  const clerks = leads.flatMap(lead => [1, 2, 3].map(i => `${lead.slice(0, 2)}${i}<${lead.slice(0, 2)}`));
  chart('a', ...[...'bcdef'].map(boss => `${boss}<a`), ...leads, ...clerks);
  store.exec('Page', (_, draft) => {
    Object.assign(draft, { w: 11, h: 8.5 });
    delete draft.autoBase;
  });
  run('orgBestFit');
  expect([person('a').w > 0.6, overlaps()]).toEqual([true, []]);
  const { w, style } = person('b');
  run('orgBestFit');
  expect(person('b').w).toBe(w);
  // Dropped on b, the new position has to take the reduced card and letters of the chart, not the
  // usual size of its master.
  drop('org.position', ...(at('b') as [number, number]));
  const [added] = store.selShapes;
  expect([added!.w, added!.style!.char!.size]).toEqual([expect.closeTo(w), style!.char!.size]);
});

test('best fit arranges a short row of departments anew before its letters become small, and Options makes them larger again', () => {
  chart('a', 'x<a', ...[...'bcdefghij'].flatMap(name => [`${name}<a`, `${name}1<${name}`]));
  select(...'bcdefghij');
  run('orgSubordinates', 'hide');
  store.exec('Page', (_, draft) => {
    Object.assign(draft, { w: 8.27, h: 11.69 });
    delete draft.autoBase;
  });
  store.exec('Type', (doc, draft) => setPositionType(doc, draft, person('x').id, 'Assistant'));
  run('orgBestFit');
  // Nine departments of 1.7 would need more than 15 inches in a row on a page 8.27 wide. The full
  // width and the unset letter size show that the row was broken up instead of shrunk.
  expect([person('b').w, person('b').style?.char?.size, overlaps()]).toEqual([1.7, undefined, []]);
  // On so small a page no arrangement is enough, so now the letters do have to shrink.
  store.exec('Page', (_, draft) => Object.assign(draft, { w: 3, h: 4 }));
  run('orgBestFit');
  // A card without a size of its own counts as 10, the usual size.
  const letters = () =>
    Object.values(page().shapes).flatMap(shape => (isOrgShape(shape) ? (shape.style?.char?.size ?? 10) : []));
  expect(Math.max(...letters())).toBeLessThan(10);
  run('orgOptions', { w: 1.7, h: 0.75 });
  expect(new Set(letters())).toEqual(new Set([10]));
});

test('best fit fills a large page with a large company, and says when its letters are too small to read', () => {
  // The store is shared, so a message from an earlier test could otherwise be taken for one of
  // this test.
  store.set('toast', null);
  // Each person leads up to six: p1 to p6 report to p0, and p7 to p1, as (7 - 1) / 6 = 1.
  const names = Array.from({ length: 300 }, (_, i) => (i ? `p${i}<p${Math.floor((i - 1) / 6)}` : 'p0'));
  chart(...names);
  const lettersOn = (w: number, h: number) => {
    store.exec('Page', (_, page) => Object.assign(page, { w, h }));
    run('orgBestFit');
    expect(overlaps()).toEqual([]);
    return person('p1').style!.char!.size!;
  };
  expect(lettersOn(33.1, 23.4)).toBeGreaterThanOrEqual(5);
  expect(store.toast?.text ?? '').not.toMatch('too large');
  // On 6 by 4 inches the letters fall below 5 points, the size at which this test expects the
  // warning to begin.
  expect(lettersOn(6, 4)).toBeLessThan(5);
  expect(store.toast?.text).toMatch(/^The chart is too large for this page/);
});

test('a company comes in with its last teams in columns, and fits on one page with a team hidden', () => {
  const teams = [...'bcdefg'].flatMap(lead => [`${lead}<a`, ...[1, 2, 3].map(i => `${lead}${i}<${lead}`)]);
  chart('a', ...teams);
  // The helper leaves the teams without a layout of their own; the columns asked for below come
  // from the import.
  expect([person('b').sol!.orgLayout, person('a').sol!.orgLayout]).toEqual([undefined, undefined]);
  store.setDoc(drawing({}, { w: 11, h: 8.5, autoSize: true }));
  const rows = ['a', ...teams].map(text => [...text.split('<'), ''].slice(0, 2));
  store.exec('Import', (doc, page) => orgFromRows(doc, page, [[], ...rows], { name: 0, reportsTo: 1 }), {
    arranges: true,
  });
  // The last teams stand in columns, so b1 and b2 share one x, while the head keeps the usual row.
  expect([person('b').sol!.orgLayout, person('a').sol!.orgLayout, at('b1')[0]]).toEqual(['vr', undefined, at('b2')[0]]);
  const [{ w }, order] = [page(), names()];
  expect(w).toBeGreaterThan(11);
  // Who is hidden needs no sheets.
  select('a');
  run('orgSubordinates');
  // With one person left the page shrinks to a single sheet; showing the team again restores both
  // the order and the width.
  expect([names(), page().w]).toEqual([['a'], 11]);
  run('orgSubordinates');
  expect([names(), page().w]).toEqual([order, w]);
  select('g');
  run('orgSubordinates');
  run('orgBestFit');
  expect([page().w, page().h, overlaps()]).toEqual([11, 8.5, []]);
  run('orgSubordinates', 'show');
  // The team of g was hidden during the fit, yet its cards must come back as small as those of the
  // others.
  expect([person('g1').w, overlaps()]).toEqual([person('b1').w, []]);
});

test('a synchronized copy keeps names in step on both pages; a copy of it goes its own way', () => {
  chart('a', 'b<a', 'c<b', 'd<b');
  const first = store.pageId;
  select('b');
  run('orgSyncCopy', { hide: true });
  expect(store.doc.pages.map(({ name }) => name)).toEqual(['Page-1', 'b']);
  const { x, y, w, h } = person('d');
  // The right and lower edges of d have to lie on the new page, so the copied team is not left
  // where it stood in the larger chart.
  expect([x + w / 2 < page().w, y + h / 2 < page().h]).toEqual([true, true]);
  expect(
    orgRows(page())
      .slice(1)
      .map(([name, , boss]) => `${name}<${boss}`),
  ).toEqual(['b<', 'c<b', 'd<b']);
  // The id is taken before the edit, since the person can no longer be found by the old name
  // afterwards.
  const rename = (from: string, to: string) => {
    const { id } = person(from);
    store.exec('Type', (_, page) => {
      page.shapes[id]!.text = { paras: [{ runs: [{ t: to }] }] };
    });
  };
  rename('c', 'Cem');
  select('Cem');
  run('duplicate');
  // The duplicate gets a name of its own. Were it still tied to Cem, this would rename Cem on both
  // pages.
  store.exec('Type', (_, page) => {
    page.shapes[store.sel[0]!]!.text = { paras: [{ runs: [{ t: 'Other' }] }] };
  });
  store.setPage(first);
  // Cem has arrived from the other page, and the duplicate appears as a further person instead of
  // overwriting Cem.
  expect(
    orgRows(page())
      .slice(1)
      .map(([name]) => name),
  ).toEqual(['a', 'b', 'Cem', 'd', 'Other']);
  select('b');
  run('orgExpand');
  // The three are Cem, d and Other, who were not shown under b here.
  expect([store.toast?.text, person('d').hidden]).toEqual(['Added 3 positions.', undefined]);
  run('orgExpand');
  expect(store.toast?.text).toBe('All the direct reports are already on this page.');
});

test('two versions of a chart are compared', () => {
  chart('a', 'b<a', 'c<a', 'd<a');
  const older = orgRecords(page());
  // A chart compared with itself must give four empty lists.
  expect(compareOrg(older, older)).toEqual({ added: [], removed: [], moved: [], changed: [] });
  // The capital B checks that managers are matched without regard to case: c is told to report to
  // b.
  chart('a', 'b<a', 'c<B', 'e<a');
  const newer = orgRecords(page()).map(record =>
    record.name === 'a' ? { ...record, fields: new Map([['Title', 'Head']]) } : record,
  );
  const { added, removed, moved, changed } = compareOrg(older, newer);
  expect([added, removed, moved]).toEqual([
    [{ name: 'e', before: '', after: 'reports to a' }],
    [{ name: 'd', before: 'reported to a', after: '' }],
    [{ name: 'c', before: 'reported to a', after: 'reports to b' }],
  ]);
  expect(changed).toContainEqual({ name: 'a', before: 'Title: ', after: 'Title: Head' });
  // Of several vacancies only the filled one is gone.
  const [before, after] = [
    ['a', 'Open<a', 'b<a', 'Open<b', 'c<b', 'Open<c'],
    ['a', 'New<a', 'b<a', 'Open<b', 'c<b', 'Open<c'],
  ].map(people => {
    chart(...people);
    // The records are taken at once, because the next chart takes the place of this one in the
    // store.
    return orgRecords(page());
  });
  // New takes the vacancy under a. The other two vacancies keep their managers b and c, so they
  // must be matched by these and not be told as moved.
  const filled = compareOrg(before!, after!);
  expect([filled.added.length, filled.removed, filled.moved, filled.changed]).toEqual([
    1,
    [{ name: 'Open', before: 'reported to a', after: '' }],
    [],
    [],
  ]);
});

test('everyone gets a picture, on every page', async () => {
  chart('Ada', 'Bo<Ada');
  store.execDoc('Copy', doc => {
    // The copy keeps the ids of its shapes and differs in the id of the page alone, so a search by
    // shape id on one page would miss it.
    doc.pages.push({ ...structuredClone(store.docPage), id: 'second' });
  });
  const dot = 'data:image/png;base64,iVBORw0KGgo=';
  await run('orgPicturesFromFiles', [{ name: 'Bo.png', mime: 'image/png', data: dot }]);
  const withPicture = store.doc.pages.map(({ shapes }) =>
    Object.values(shapes).flatMap(shape => (shape.image ? nameOf(shape) : [])),
  );
  expect(withPicture).toEqual([['Bo'], ['Bo']]);
  // Both pages refer to one stored picture instead of keeping one each.
  expect(Object.keys(store.doc.assets)).toHaveLength(1);
});

test('pictures are found by names in any order and by numbers', () => {
  chart('Maya van Lind');
  const shape = {
    ...person('Maya van Lind'),
    data: [{ key: 'Employee_ID', label: 'Employee ID', type: 'string' as const, value: 'A-7' }],
  };
  // The name is tried as written and with its last word first, then the number. Case and signs are
  // evened out, so A-7 becomes "a 7".
  expect(pictureKeys(shape, 'Employee_ID')).toEqual(['maya van lind', 'lind maya van', 'a 7']);
  // File names go through the same evening out: ending, comma, underscore and capitals disappear,
  // which lets them equal one of the keys.
  expect(['Lind, Maya_van.JPEG', 'a-7.png'].map(normalizeName)).toEqual(['lind maya van', 'a 7']);
});

test('charts of the same page keep apart, and lines between other shapes are left alone', () => {
  const org = { sol: { org: 'Position' } };
  // a and b overlap at first, 0.5 apart with a width of 1. x is no position, so the lines through
  // it do not join the two into one chart.
  store.setDoc(
    drawing({
      a: box(2, 2, 1, 1, org),
      b: box(2.5, 2, 1, 1, org),
      x: box(8, 8),
      ax: line('a', 'x'),
      xb: line('x', 'b'),
    }),
  );
  run('orgRelayout');
  expect([overlaps(), page().shapes.x!.x]).toEqual([[], 8]);
});

test('the arrows of a position add a report below it and colleagues beside it', () => {
  chart('a', 'b<a', 'c<b');
  const added = (direction: 'down' | 'right', master?: string) => {
    autoConnect(person('b').id, direction, master);
    const [shape] = store.selShapes;
    return [managerOf(page(), shape!.id), shape!.master];
  };
  // Without a master the arrow adds an ordinary position.
  expect(added('down')).toEqual([person('b').id, 'org.position']);
  // A colleague beside b reports to b's manager a, not to b.
  expect(added('right', 'org.manager')).toEqual([person('a').id, 'org.manager']);
  expect([overlaps(), store.undoLabels().slice(0, 2)]).toEqual([[], ['Add Position', 'Add Position']]);
});

test('pages show the same people with fields of their own', () => {
  chart('Ann', 'Bob<Ann', 'Cid<Bob');
  const overview = store.pageId;
  select('Bob');
  run('orgSyncCopy', {});
  store.exec('Data', (_, draft) => {
    const shape = draft.shapes[person('Bob').id]!;
    shape.data = withValue(shape.data, 'Telephone', '12');
  });
  // The list of fields belongs to the open page, here the copy; the overview goes on showing its
  // own.
  run('orgOptions', { w: 1.7, h: 0.75, fields: ['Name', 'Telephone'] });
  expect(plainTextOf(person('Bob'))).toBe('Bob\n12');
  store.setPage(overview);
  expect(plainTextOf(person('Bob'))).toBe('Bob');
  store.exec('Data', (_, draft) => {
    const shape = draft.shapes[person('Bob').id]!;
    shape.data = withValue(withValue(shape.data, 'Name', 'Rob'), 'Title', 'Head');
  });
  // The change is made on the overview, which shows the title. The copy gets the new name but
  // shows the telephone number where the title would stand.
  expect(plainTextOf(person('Rob'))).toBe('Rob\nHead');
  store.setPage(store.doc.pages[1]!.id);
  expect(plainTextOf(person('Rob'))).toBe('Rob\n12');
});

test('a team that is copied from a chart of small cards to a page of its own has cards of the usual size', () => {
  chart('a', 'b<a', 'c<b', 'd<b');
  // Unset letters count as 10 and an unset margin as 4, so a card that never had values of its own
  // equals one on which they were restored.
  const look = (name: string) => {
    const { w, h, style } = person(name);
    return [w, h, style?.char?.size ?? 10, style?.block?.marginL ?? 4].map(value => Math.round(value * 1e3) / 1e3);
  };
  const usual = look('c');
  store.exec('Smaller', (doc, draft) => shrink(doc, draft, 0.29));
  // Makes sure that the chart really became smaller, as the comparison with the usual look would
  // otherwise prove nothing.
  expect(look('c')).not.toEqual(usual);
  select('b');
  run('orgSyncCopy', { hide: true });
  expect([look('c'), page().layout.orgSpacing, overlaps()]).toEqual([usual, 1, []]);
});

test('new positions have the design of the others', () => {
  chart('a', 'b<a');
  run('orgStyle', 3);
  drop('org.manager', person('b').x, person('b').y);
  // This one lands far from everybody and has no colleagues to copy from, yet it has to take the
  // design of the page.
  drop('org.position', 30, 30);
  expect(orgShapes(page()).map(id => page().shapes[id]!.sol!.style)).toEqual([3, 3, 3, 3]);
});

test('shape data name the managers whom the chart shows, whatever happens to them', () => {
  chart('a', 'b<a', 'c<a', 'd<b', 'e<b', 'f<c');
  // Pairs each name with the manager written in the data, which can then be compared with what the
  // lines show.
  const told = () =>
    Object.fromEntries(
      orgShapes(page()).map(id => [nameOf(page().shapes[id]!), fieldOf(page().shapes[id]!, 'Reports To')]),
    );
  const first = told();
  const { x, y } = person('c');
  store.select([person('d').id]);
  // d is put exactly on c and the move is committed as a drag, which makes c its manager.
  store.preview((_, draft) => Object.assign(draft.shapes[person('d').id]!, { x, y }));
  store.commitPreview('Move', [person('d').id]);
  expect(told()).toEqual({ ...first, d: 'c' });
  store.exec('Type', (_, draft) => {
    draft.shapes[person('c').id]!.text = { paras: [{ runs: [{ t: 'Cem' }] }] };
  });
  expect(told()).toEqual({ a: '', b: 'a', Cem: 'a', d: 'Cem', e: 'b', f: 'Cem' });
  store.exec('Delete', (_, draft) => deleteShapes(draft, [person('b').id]));
  drop('org.position', person('f').x, person('f').y);
  // e has gone up from b to a, and the dropped position, still called Name, reports to f.
  expect(told()).toEqual({ a: '', Cem: 'a', d: 'Cem', e: 'a', f: 'Cem', Name: 'f' });
  store.undo();
  // The first undo took back the drop, this one takes back the deletion, so e is with b again.
  store.undo();
  expect(told().e).toBe('b');
});

test('each chart of a page names managers in its own way, and no other field follows them', () => {
  // Two columns tell the manager, one by number and one by name. Floor holds the same value as
  // Manager No for Bob and Cid, so a rule that went by equal values alone would change it too.
  const staff = [
    ['No', 'Name', 'Floor', 'Manager No', 'Manager'],
    ['1', 'Ann', '3', '', ''],
    ['2', 'Bob', '1', '1', 'Ann'],
    ['3', 'Cid', '1', '1', 'Ann'],
  ];
  const guests = [
    ['Name', 'Host'],
    ...['Xan', 'Yan<Xan', 'Zan<Xan', 'Wan<Yan', 'Van<Yan'].map(text => [...text.split('<'), ''].slice(0, 2)),
  ];
  store.setDoc(drawing({}, { w: 40, h: 40 }));
  for (const [rows, columns] of [
    [staff, { name: 1, reportsTo: 3, id: 0 }],
    [guests, { name: 0, reportsTo: 1 }],
  ] as const)
    store.exec('Import', (doc, page) => orgFromRows(doc, page, rows, columns), { arranges: true });
  store.exec('Move', (doc, page) => {
    for (const [manager, name] of [
      ['Bob', 'Cid'],
      ['Zan', 'Wan'],
    ])
      connectReport(doc, page, person(manager!).id, person(name!).id);
  });
  const own = (name: string) => person(name).data!.flatMap(({ key, value }) => (value ? `${key}: ${value}` : []));
  // Both manager columns follow to Bob, as 2 and as his name, while Floor keeps its 1.
  expect(own('Cid')).toEqual(['Name: Cid', 'Type: Position', 'No: 3', 'Floor: 1', 'Manager_No: 2', 'Manager: Bob']);
  // The second chart has its own field for managers, so Host changes and no Manager field appears.
  expect(own('Wan')).toEqual(['Name: Wan', 'Type: Position', 'Host: Zan']);
});

test('positions that are all called the same keep that name when their manager gets another', () => {
  store.setDoc(drawing({}, { w: 40, h: 40 }));
  drop('org.manager', 5, 5);
  // Dropped without being renamed, the three keep the placeholder Name, the same as their
  // manager's.
  for (const _ of [1, 2, 3]) drop('org.position', 5, 5);
  const names = () => orgShapes(page()).map(id => nameOf(page().shapes[id]!));
  const [first] = orgShapes(page());
  store.exec('Type', (_, draft) => {
    draft.shapes[first!]!.text = { paras: [{ runs: [{ t: 'Ann' }] }] };
  });
  // Renaming the head must not spread to people who merely have the same name.
  expect(names()).toEqual(['Ann', 'Name', 'Name', 'Name']);
});

test('the head of a chart may name somebody else or itself as the manager', () => {
  const rows = [['Name', 'Chef'], ...['Ann;Board', 'Bob;Ann', 'Cid;Ann', 'Dan;Bob'].map(row => row.split(';'))];
  store.setDoc(drawing({}, { w: 40, h: 40 }));
  store.exec('Import', (doc, page) => orgFromRows(doc, page, rows, { name: 0, reportsTo: 1 }), { arranges: true });
  store.exec('Move', (doc, page) => connectReport(doc, page, person('Cid').id, person('Dan').id));
  // Board is nobody in the chart, so Ann keeps it. That one mismatch must not stop Chef from
  // following the managers of the others.
  expect(['Ann', 'Dan'].map(name => fieldOf(person(name), 'Chef'))).toEqual(['Board', 'Cid']);
});

test('a field that is inserted on positions is no text that was typed there, and stays when they get other names', () => {
  chart('Ann', 'Bob<Ann');
  store.exec('Data', (_, page) => {
    for (const shape of Object.values(page.shapes).filter(isOrgShape)) {
      shape.data = withValue(withValue(shape.data, 'Title', 'Cook'), 'E-mail', `${nameOf(shape)}@x`);
    }
  });
  select('Ann', 'Bob');
  // Inserted fields refer to the key, which need not be the same as the label.
  const key = person('Ann').data!.find(({ label }) => label === 'E-mail')!.key;
  // One sample is given for both people, but each card has to show its own value.
  run('insertField', { f: { type: 'prop', arg: key }, sample: 'Ann@x' });
  const said = (name: string) => [plainTextOf(person(name)), fieldOf(person(name), 'Title')];
  expect([said('Ann'), said('Bob')]).toEqual([
    ['Ann\nCook Ann@x', 'Cook'],
    ['Bob\nCook Bob@x', 'Cook'],
  ]);
  store.exec('Name', (_, page) => {
    const shape = page.shapes[person('Bob').id]!;
    shape.data = withValue(shape.data, 'Name', 'Cid');
  });
  // The address in the data still reads Bob@x after the renaming, and the card goes on showing it.
  expect(said('Cid')).toEqual(['Cid\nCook Bob@x', 'Cook']);
  // Also one that the position shows anyway, behind its lines or in place of them.
  select('Ann', 'Cid');
  run('insertField', { f: { type: 'prop', arg: 'Name' }, sample: 'Ann' });
  expect([said('Ann')[1], said('Cid')]).toEqual(['Cook', ['Cid\nCook Bob@x Cid', 'Cook']]);
  // Both cards get a text that is nothing but the name field, with Ann written in it even on Cid's
  // card.
  store.exec('Text', (_, page) => {
    for (const id of store.sel)
      page.shapes[id]!.text = { paras: [{ runs: [{ t: 'Ann', f: { type: 'prop', arg: 'Name' } }] }] };
  });
  // What a field shows is not typed text, so Cid must not be renamed to Ann by it.
  expect(names()).toEqual(['Ann', 'Cid']);
});
