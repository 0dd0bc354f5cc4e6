/*
 * Builds a flow chart with lanes and phases from a small table and follows it through rounds of
 * edits, refreshes and writing back. The tests work on the one global store: rows go in through
 * createDiagram or applyRows, the user's edits are played with store.exec, and mergedRows or
 * updateSourceData brings the diagram back into rows. Many expectations depend on that order,
 * because a refresh notes what table and diagram said at that moment, and later merges compare
 * with it. Before each test the store gets a new drawing, and after it the page is checked for
 * faults.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { groupShapes } from '../../core/pages/group.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { faults } from '../../core/testing/random.ts';
import type { Shape } from '../../core/types/index.ts';
import { deepCopy, original } from '../../core/update.ts';
import { dataValue } from '../../data/fields.ts';
import { setBridge } from '../../lib/bridge.ts';
import { readTableFile } from '../../lib/tables/read-table-file.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import { writeXlsx } from '../../lib/tables/write-xlsx.ts';
import '../../library/stencils/index.ts';
import { run } from '../../ui/commands.ts';
import '../lanes/index.ts';
import { createDiagram } from './create-diagram.ts';
import { type DataVisualizerLink, DV_COLUMNS, knownRows, linkOf, rowsOf } from './process-link.ts';
import { applyRows, whyUnusable } from './refresh.ts';
import { masterForType, newStepMaster } from './step-types.ts';
import { diagramRows, diagramSteps, mergedRows, updateSourceData } from './update-source.ts';

/**
 * The order of these names is the order of the cells in the rows below. The tests change cells by
 * number, so 0 is the id, 1 the text, 2 the next steps, 3 the labels, 4 the type, 5 the lane, 6
 * the phase and 7 the alt text.
 */
const [id, desc, next, label, type, lane, phase, alt] = DV_COLUMNS;
const LINK: DataVisualizerLink = {
  path: '/home/steps.xlsx',
  sheet: 'Map',
  map: { id, desc, next, label, type, lane, phase, alt },
  kind: 'cff',
  dir: 'tb',
};
/**
 * The header is row 0, so "a" to "d" are rows 1 to 4. The cells cover cases that several tests
 * rely on: next steps split by a semicolon, labels split by a comma, a single label that has
 * commas itself, and an empty type.
 */
const TABLE = [
  [...DV_COLUMNS],
  ['a', 'Start', 'b', '', 'Start', 'Sales', 'One', 'It starts'],
  ['b', 'In stock?', 'c; d', 'Yes,No', 'Decision', 'Store', 'One', ''],
  ['c', 'Ship', '', '', 'Database', 'Store', 'Two', ''],
  ['d', 'Order', 'c', 'when, at last, it comes', '', 'Sales', 'Two', ''],
];
/**
 * Copies each row before the change, since TABLE is shared by all tests and the callbacks edit
 * cells and splice rows in place. What a callback returns is ignored.
 */
const changed = (change: (rows: string[][]) => void) => {
  const rows = TABLE.map(row => [...row]);
  change(rows);
  return rows;
};
/**
 * A function and not a constant, because an edit puts another page into the store. A shape that
 * was fetched before an edit goes on showing its old values, which tests use to compare before and
 * after.
 */
const page = () => store.docPage;
/**
 * Takes the first shape with that id, so a copy that still has the id of its original isn't found
 * by it. For a step that was deleted the result is undefined in spite of its type, and one test
 * expects just that.
 */
const step = (key: string): Shape => Object.values(page().shapes).find(({ sol }) => sol?.dvId === key)!;
const laneOf = (key: string) => plainTextOf(page().shapes[step(key).memberOf ?? '']);
/**
 * Writes each connector as its two step ids, a colon and its label, such as "bc:Yes". Sorting
 * makes the result independent of the order of the shapes on the page. Both ends have to be shapes
 * with a "sol", so lines that end elsewhere would make this throw.
 */
const ways = () =>
  Object.values(page().shapes)
    .filter(({ conn }) => conn?.end)
    .map(
      line =>
        `${page().shapes[line.conn!.begin!.shape]!.sol!.dvId}${page().shapes[line.conn!.end!.shape]!.sol!.dvId}:${plainTextOf(line)}`,
    )
    .sort();
const refresh = (rows: string[][]) => {
  let counts: unknown;
  store.exec(
    'Refresh',
    (doc, draft) => {
      // The counts leave the callback through the outer variable, so that refresh can return them
      // after the edit is done.
      counts = applyRows(doc, draft, rowsOf({ rows }), LINK);
    },
    { arranges: true },
  );
  return counts;
};

beforeEach(() => {
  store.setDoc(drawing({}));
  store.exec('Create', (doc, draft) => createDiagram(doc, draft, rowsOf({ rows: TABLE }), LINK), { arranges: true });
  // Vitest runs a function that beforeEach returns after the test. Every test therefore ends with
  // a check of the page that is in the store then, also where the test has set a drawing of its
  // own.
  return () => expect(faults(page())).toEqual([]);
});

test('rows become steps in the lanes that they name, joined as they say', () => {
  expect(['a', 'b', 'c', 'd'].map(laneOf)).toEqual(['Sales', 'Store', 'Store', 'Sales']);
  // The labels "Yes,No" are dealt out in the order of "c; d". The row of "d" has one next step
  // only, so its label keeps its commas.
  expect(ways()).toEqual(['ab:', 'bc:Yes', 'bd:No', 'dc:when, at last, it comes']);
  expect([step('a').alt, step('c').master, page().w]).toEqual([{ desc: 'It starts' }, 'flow.database', 11]);
  expect(linkOf(page())).toEqual(LINK);
});

test('the phases that rows name part the chart, and their steps stand together', () => {
  // Starts from an empty drawing each time, so that no phase of an earlier chart is counted.
  const phases = (rows: string[][]) => {
    store.setDoc(drawing({}));
    store.exec('Create', (doc, draft) => createDiagram(doc, draft, rowsOf({ rows }), LINK), { arranges: true });
    const found = Object.values(page().shapes).filter(({ sol }) => sol?.cff === 'phase');
    return found.map(separator => {
      // The bounds have their x at the left edge, while the x of a shape is its centre. A step
      // thus counts for a phase when its centre lies between the two edges.
      const { x, w } = shapeBounds(page(), separator);
      const isIn = (key: string) => step(key).x > x && step(key).x < x + w;
      return [plainTextOf(separator), ['a', 'b', 'c', 'd'].filter(isIn).join('')];
    });
  };
  const rows = (...names: string[]) =>
    changed(rows => {
      for (const [i, name] of names.entries()) rows[i + 1]![6] = name;
    });
  expect(phases(TABLE)).toEqual([
    ['One', 'ab'],
    ['Two', 'cd'],
  ]);
  // An empty phase goes on with the one of the row before: "c" takes "Two" from "b", and "d" then
  // names "One" again, which gives "ad" and "bc".
  expect(phases(rows('One', 'Two', '', 'One'))).toEqual([
    ['One', 'ad'],
    ['Two', 'bc'],
  ]);
  expect(phases(rows('', '', '', ''))).toEqual([]);
});

test('steps are as large as their text needs, new ones too, and stand clear of each other in their lanes', () => {
  const long = 'Is the customer content with the machine and with the price?';
  const rows = changed(rows => {
    rows[2]![1] = long;
  });
  store.setDoc(drawing({}));
  store.exec('Create', (doc, draft) => createDiagram(doc, draft, rowsOf({ rows }), LINK), { arranges: true });
  // The new step has a still longer text than "b", so that the size of an added step can be told
  // from that of a created one.
  refresh([...rows, ['e', `${long} And may we write the invoice now?`, '', '', 'Decision', 'Sales', '', '']]);
  const boxOf = (shape: Shape) => shapeBounds(page(), shape);
  const [start, choice, ship, added] = ['a', 'b', 'c', 'e'].map(key => boxOf(step(key)));
  // Short texts leave these two at 1 and 0.75 wide; only a text that doesn't fit makes its step
  // larger.
  expect([start!.w, ship!.w]).toEqual([1, 0.75]);
  expect(choice!.w).toBeGreaterThan(1.5);
  expect(added!.w).toBeGreaterThan(choice!.w);
  // "a" is in the first lane and "b" in the second, so they must be apart in height. "b" and "c"
  // share a lane and must be apart in width.
  expect(choice!.y).toBeGreaterThan(start!.y + start!.h);
  expect(ship!.x).toBeGreaterThan(choice!.x + choice!.w);
  for (const key of ['b', 'e']) {
    const [box, lane] = [boxOf(step(key)), boxOf(page().shapes[step(key).memberOf!]!)];
    expect(box.y).toBeGreaterThan(lane.y);
    expect(box.y + box.h).toBeLessThan(lane.y + lane.h);
  }
});

test('steps in the first lane leave room for their lines below the names of the phases', () => {
  const rows = changed(rows => {
    rows[2]![1] = 'Is the customer content with the machine and with the price?';
    // Brings the enlarged step into the first lane, the one right below the phase names, where it
    // has the least room above it.
    rows[2]![5] = 'Sales';
  });
  store.setDoc(drawing({}));
  store.exec('Create', (doc, draft) => createDiagram(doc, draft, rowsOf({ rows }), LINK), { arranges: true });
  const [names] = Object.values(page().shapes).filter(({ sol }) => sol?.cff === 'phase');
  const { y } = shapeBounds(page(), names!);
  for (const key of ['a', 'b']) expect(shapeBounds(page(), step(key)).y).toBeGreaterThan(y + 0.55);
});

test('a refresh without changes changes nothing, and what the user made stays', () => {
  // Kept to compare by identity: a refresh with nothing to do must leave the very same document,
  // not just an equal one.
  const before = store.doc;
  expect([refresh(TABLE), store.doc === before]).toEqual([{ added: 0, removed: 0, updated: 0, left: [] }, true]);
  const line = Object.values(page().shapes).find(({ sol }) => sol?.dvConn)!.id;
  store.exec('Format', (_, draft) => {
    draft.shapes[line]!.style = { line: { weight: 4 } };
    // This field belongs to no column of the table, so a refresh has to leave it on the step.
    draft.shapes[step('a').id]!.data!.push({ key: 'Own', label: 'Own', type: 'string', value: 'x' });
    moveShapes(draft, [step('a').id], 0.2, 0.1);
  });
  // Read after the move, so the check below means the place that the user gave the step, not the
  // one from its creation.
  const { x, y } = step('a');
  refresh(changed(rows => rows[1]!.splice(1, 1, 'Begin')));
  expect([plainTextOf(step('a')), step('a').data!.at(-1)!.value, step('a').x, step('a').y]).toEqual([
    'Begin',
    'x',
    x,
    y,
  ]);
  expect(page().shapes[line]!.style).toEqual({ line: { weight: 4 } });
});

test('steps go to the lane that their row names now, and new ones come into it', () => {
  const rows = changed(rows => {
    rows[2]![5] = 'Sales';
    rows[3]![4] = 'Document';
    // Replaces the row of "d" by one for "e", which counts as one added and one removed. The two
    // updated steps are "b" with its new lane and "c" with its new type.
    rows.splice(4, 1, ['e', 'Pay', 'c', '', '', 'Office', '', '']);
  });
  expect(refresh(rows)).toEqual({
    added: 1,
    removed: 1,
    updated: 2,
    left: ['"b" leads to "d", which has no row.'],
  });
  expect(['a', 'b', 'c', 'e'].map(laneOf)).toEqual(['Sales', 'Sales', 'Store', 'Office']);
  expect(step('b').data!.find(({ key }) => key === 'Function')!.value).toBe('Sales');
  expect([step('c').master, ways()]).toEqual(['flow.document', ['ab:', 'bc:Yes', 'ec:']]);
});

test('the fields of a step say at once where it is now, whatever the columns are called', () => {
  const map = { ...LINK.map, lane: 'Abteilung', phase: 'Abschnitt' };
  // Replaces the two headers at 5 and 6 only; the cells below keep their places, and the map with
  // the new names goes along in the link.
  const rows = changed(([header]) => header!.splice(5, 2, map.lane, map.phase));
  store.setDoc(drawing({}));
  store.exec('Create', (doc, draft) => createDiagram(doc, draft, rowsOf({ rows }), { ...LINK, map }), {
    arranges: true,
  });
  const [a, c] = [step('a'), step('c')];
  // Puts "a" one width of "c" to the right of "c" and at its height, so into its lane and phase.
  // No refresh follows: the fields have to be right from the move alone.
  store.exec('Move', (_, draft) => moveShapes(draft, [a.id], c.x + c.w - a.x, c.y - a.y));
  expect([laneOf('a'), dataValue(step('a'), map.lane), dataValue(step('a'), map.phase)]).toEqual([
    'Store',
    'Store',
    'Two',
  ]);
});

test('steps go to the phase that their row names now, and a phase that is new is drawn', () => {
  const phases = () => {
    const found = Object.values(page().shapes).filter(({ sol }) => sol?.cff === 'phase');
    const boxes = found.map(shape => ({ name: plainTextOf(shape), box: shapeBounds(page(), shape) }));
    // Sorted from left to right, so the expectations also tell the order of the phases.
    return boxes
      .sort((a, b) => a.box.x - b.box.x)
      .map(({ name, box }) => [
        name,
        ['a', 'b', 'c', 'd'].filter(key => step(key).x > box.x && step(key).x < box.x + box.w).join(''),
      ]);
  };
  const rows = changed(rows => {
    rows[1]![6] = 'Two';
    rows[2]![6] = 'Middle';
    rows[3]![6] = 'One';
  });
  refresh(rows);
  // "One" and "Two" keep their places although the first row names "Two" now, and the new "Middle"
  // comes behind them.
  expect(phases()).toEqual([
    ['One', 'c'],
    ['Two', 'ad'],
    ['Middle', 'b'],
  ]);
  // The same rows once more must find nothing to do, or each refresh would go on moving the steps.
  const before = store.doc;
  expect([refresh(rows), store.doc === before]).toEqual([{ added: 0, removed: 0, updated: 0, left: [] }, true]);
});

test('lanes and phases that all rows call something else now keep their place under that name', () => {
  const places = () =>
    Object.values(page().shapes)
      .filter(({ sol }) => sol?.cff === 'phase' || sol?.cff === 'lane')
      .map(({ id, text }) => [id, plainTextOf({ text })]);
  const names = { Store: 'Logistics', One: 'Begin' };
  const [b, d] = [step('b'), step('d')];
  // Brings "b" from "Store" to the height of "d" in "Sales". This is a change that only the
  // diagram knows when the table renames its lanes.
  store.exec('Move', (_, draft) => moveShapes(draft, [b.id], 0, d.y - b.y));
  const before = places();
  // Renames each cell that is exactly "Store" or "One"; the cast only satisfies the type of the
  // index.
  const [header, ...rows] = TABLE.map(row => row.map(cell => names[cell as 'One'] ?? cell));
  // Sorted by what the steps are called.
  refresh([header!, ...rows.toSorted((a, b) => (a[1]! < b[1]! ? -1 : 1))]);
  // The ids are compared too, so a lane that was deleted and drawn again under the new name would
  // fail here.
  expect(places()).toEqual(before.map(([id, name]) => [id, names[name as 'One'] ?? name]));
  // The row of "b" says "Logistics", but the user moved that step to "Sales", and the renaming
  // doesn't undo it.
  expect(['a', 'b', 'c', 'd'].map(laneOf)).toEqual(['Sales', 'Sales', 'Logistics', 'Sales']);
});

test('what the diagram does not say anew is not written over what the table says now', () => {
  // These four changes are in the table alone, the new text of "d" below is in the diagram alone.
  // No cell is changed on both sides, so both must survive.
  const edited = changed(rows => {
    rows[1]![1] = 'Begin';
    rows[2]![2] = 'c; d; gone';
    rows[3]![5] = '';
    rows[4]![6] = 'Close';
  });
  store.exec('Edit', (_, draft) => {
    draft.shapes[step('d').id]!.text = textOf('Order more');
  });
  const rows = () => mergedRows({ rows: edited }, diagramSteps(page(), LINK.map), LINK.map).map(({ cells }) => cells);
  const expected = edited.map(row => [...row]);
  expected[4]![1] = 'Order more';
  // The merge comes before any refresh: cells stay where the diagram says what it said before,
  // even "gone", which has no row, and the lane that was emptied. Only the text of "d" is written.
  expect(rows()).toEqual(expected);
  refresh(edited);
  // The refresh brings "Begin" into the diagram but keeps "Order more". Merging again must give
  // the same rows, so the refresh may not take the unwritten text for something the table knows.
  expect([rows(), plainTextOf(step('d')), plainTextOf(step('a'))]).toEqual([expected, 'Order more', 'Begin']);
});

test('a refresh leaves what was changed only in the diagram, and writing leaves rows that it has never known', () => {
  const line = Object.values(page().shapes).find(({ sol }) => sol?.dvConn)!;
  const lane2 = step('c').memberOf!;
  store.exec('Edit', (_, draft) => {
    draft.shapes[lane2]!.text = textOf('Warehouse');
    // The new line is a copy of one that came from the table, with an empty "sol" so that it
    // counts as drawn by the user.
    const { conn, ...rest } = deepCopy(original(draft).shapes[line.id]!);
    const ends = { begin: { shape: step('a').id }, end: { shape: step('d').id } };
    draft.shapes.own = { ...rest, id: 'own', sol: {}, conn: { ...conn!, ...ends } };
    draft.root.push('own');
  });
  const rows = changed(rows => rows.push(['e', 'Pay', '', '', 'Process', 'Sales', 'Two', '']));
  // Passes which ids the diagram has known. By default mergedRows takes all ids as known, and the
  // row of "e", which has no step yet, would be dropped as deleted.
  const written = () =>
    mergedRows({ rows }, diagramSteps(page(), LINK.map), LINK.map, id => knownRows(page())!.has(id)).map(
      ({ cells }) => cells,
    );
  expect([written()[1]![2], written()[2]![5], written()[5]]).toEqual(['b,d', 'Warehouse', rows[5]]);
  refresh(rows);
  expect(['a', 'b', 'c', 'e'].map(laneOf)).toEqual(['Sales', 'Warehouse', 'Warehouse', 'Sales']);
  // Now the table has what was drawn by hand. The line from "a" to "d" must be found again and not
  // drawn a second time.
  refresh(written().map(row => [...row]));
  expect(ways()).toEqual(['ab:', 'ad:', 'bc:Yes', 'bd:No', 'dc:when, at last, it comes']);
});

test('what was deleted or renamed only in the diagram stays so until it is written into the table', () => {
  const phase = Object.values(page().shapes).find(shape => plainTextOf(shape) === 'Two')!.id;
  store.exec('Edit', (_, draft) => {
    draft.shapes[step('c').memberOf!]!.text = textOf('Warehouse');
    draft.shapes[phase]!.text = textOf('Close');
    deleteShapes(draft, [step('a').id]);
  });
  const rows = changed(rows => {
    // An empty phase for "d" goes on with "Two" from the row of "c", and the new row uses the old
    // names of a lane and a phase that have been renamed in the diagram.
    rows[4]![6] = '';
    rows.push(['e', 'Pay', '', '', '', 'Store', 'Two', '']);
  });
  const left = ['Left out 1 step deleted in the diagram.'];
  // The row of "a" is still there, yet its step isn't drawn again. It is reported instead, until
  // the diagram is written into the table.
  expect(refresh(rows)).toMatchObject({ added: 1, removed: 0, left });
  const names = () =>
    Object.values(page().shapes)
      .filter(({ sol }) => sol?.cff === 'phase' || sol?.cff === 'lane')
      .map(plainTextOf)
      .sort();
  // "e" names "Store" and comes into "Warehouse", so no second lane appears under the old name.
  expect([names(), step('a'), laneOf('e')]).toEqual([['Close', 'One', 'Sales', 'Warehouse'], undefined, 'Warehouse']);
  expect(refresh(rows)).toEqual({ added: 0, removed: 0, updated: 0, left });

  const written = mergedRows({ rows }, diagramSteps(page(), LINK.map), LINK.map).map(({ cells }) => cells);
  // The row of "a" goes now, since its step is gone. The others get the names that the diagram
  // uses, also "e", whose row said "Store" and "Two".
  expect(written.slice(1).map(row => [row[0], row[5], row[6]])).toEqual([
    ['b', 'Warehouse', 'One'],
    ['c', 'Warehouse', 'Close'],
    ['d', 'Sales', 'Close'],
    ['e', 'Warehouse', 'Close'],
  ]);
});

test('a way through a step that was deleted in the diagram leads on, also when its row says something new', () => {
  store.exec('Delete', (_, draft) => deleteShapes(draft, [step('d').id]));
  const rows = changed(rows => {
    // "b" leads to the new "e" with the label "Yes" and to the deleted "d" with "No". As "d" led
    // to "c", the second way goes on to there, and gives "bc:No".
    rows[2]![2] = 'e; d';
    rows.push(['e', 'Pack', 'c', '', '', 'Store', 'Two', '']);
  });
  refresh(rows);
  expect(ways()).toEqual(['ab:', 'bc:No', 'be:Yes', 'ec:']);
  expect(refresh(rows)).toMatchObject({ added: 0, removed: 0, updated: 0 });
  const written = mergedRows({ rows }, diagramSteps(page(), LINK.map), LINK.map).map(({ cells }) => cells);
  // The cell lists the steps in the order of their connectors on the page, here "c,e". The labels
  // follow that same order, so "No" stays with "c".
  expect([written.map(row => row[0]), written[2]!.slice(2, 4)]).toEqual([
    [id, 'a', 'b', 'c', 'e'],
    ['c,e', 'No,Yes'],
  ]);
});

test('steps that were taken out of the chart stay outside, and bring back no lane or phase that was deleted', () => {
  const [gone, ended] = ['Store', 'One'].map(
    name => Object.values(page().shapes).find(shape => shape.sol?.cff && plainTextOf(shape) === name)!.id,
  );
  // The same command takes away a lane here and a phase in the next call.
  run('cffDeleteLanes', { ids: [gone] });
  run('cffDeleteLanes', { ids: [ended] });
  const written = mergedRows({ rows: TABLE }, diagramSteps(page(), LINK.map), LINK.map).map(({ cells }) => [...cells]);
  // "b" and "c" stood in the deleted lane and are outside now, so both cells are emptied. "a" and
  // "d" are still in the chart, where "Two" is the phase that is left.
  expect(written.slice(1).map(row => [row[5], row[6]])).toEqual([
    ['Sales', 'Two'],
    ['', ''],
    ['', ''],
    ['Sales', 'Two'],
  ]);
  // The first table still names the deleted lane and phase, the second has empty cells, which
  // otherwise mean the lane of the step before. Neither may bring the steps back into the chart.
  for (const rows of [TABLE, written]) {
    refresh(rows.map(row => [...row]));
    expect(['a', 'b', 'c', 'd'].map(laneOf)).toEqual(['Sales', '', '', 'Sales']);
  }
});

test('rows that only go on with the phase before keep it when that row is gone or says another one', () => {
  const rows = changed(rows => {
    rows[2]![6] = '';
    rows[4]![6] = '';
  });
  store.setDoc(drawing({}));
  store.exec('Create', (doc, draft) => createDiagram(doc, draft, rowsOf({ rows }), LINK), { arranges: true });
  // Deletes just the two steps whose rows name a phase, so the rows that are left have nothing
  // before them to go on with.
  store.exec('Delete', (_, draft) => deleteShapes(draft, [step('a').id, step('c').id]));
  const written = mergedRows({ rows }, diagramSteps(page(), LINK.map), LINK.map).map(({ cells }) => cells);
  // mergedRows works out the phases from all old rows first: One, One, Two, Two. "b" then gets
  // "One" as no phase stands before it, and "d" gets "Two" as it would otherwise go on with "One".
  expect(written.slice(1).map(row => [row[0], row[6]])).toEqual([
    ['b', 'One'],
    ['d', 'Two'],
  ]);
});

test('what was changed in the fields of a step stays, and goes into the other columns of its row', () => {
  // Adds a column that no role is mapped to; the first value is its header.
  const withCost = (...costs: string[]) => TABLE.map((row, i) => [...row, costs[i]!]);
  const rows = withCost('Cost', '1', '2', '3', '4');
  // This refresh puts the costs on the steps and notes them as read, which is what later tells a
  // change by the user from one in the table.
  refresh(rows);
  store.exec('Edit', (_, draft) => {
    for (const key of ['a', 'b']) draft.shapes[step(key).id]!.data!.find(({ label }) => label === 'Cost')!.value = '9';
  });
  const now = withCost('Cost', '1', '7', '3', '5');
  const written = mergedRows({ rows: now }, diagramSteps(page(), LINK.map), LINK.map).map(({ cells }) => cells.at(-1));
  // For "a" the table still has the 1 that was read, so the 9 of the user is written. For "b" it
  // has gone from 2 to 7 meanwhile, and the newer cell wins over the 9.
  expect(written).toEqual(['Cost', '9', '7', '3', '5']);
  refresh(now);
  const costs = ['a', 'b', 'c', 'd'].map(key => step(key).data!.find(({ label }) => label === 'Cost')!.value);
  expect(costs).toEqual(['9', '7', '3', '5']);
});

test('a step that comes into another lane hides none that stands there', () => {
  const rows = changed(rows => {
    for (const row of rows.slice(1)) row[5] = 'Store';
  });
  refresh(rows);
  const boxes = ['a', 'b', 'c', 'd'].map(key => shapeBounds(page(), step(key))).sort((a, b) => a.x - b.x);
  // The entries of the shortened list count from 0, so boxes[i] is the box to the left of this
  // one.
  for (const [i, box] of boxes.slice(1).entries()) expect(box.x).toBeGreaterThan(boxes[i]!.x + boxes[i]!.w);
});

test('steps in groups are steps, and a copy of one gets a row of its own', () => {
  store.exec('Group and copy', (doc, draft) => {
    groupShapes(doc, draft, [step('a').id, step('b').id]);
    // The copy keeps the id "c". The first step that uses an id has it, and with one row for "c"
    // the second is given a free one, "P1". Its membership is taken off because it stands directly
    // on the page.
    const copy = { ...deepCopy(original(draft).shapes[step('c').id]!), id: 'copy', text: textOf('Pack') };
    delete copy.memberOf;
    draft.shapes.copy = copy;
    draft.root.push('copy');
  });
  refresh(TABLE);
  const rows = mergedRows({ rows: TABLE }, diagramSteps(page(), LINK.map), LINK.map).map(({ cells }) => cells);
  // The header and the four rows are unchanged: a step inside a group still finds its row.
  expect(rows.slice(0, 5)).toEqual(TABLE);
  expect(rows[5]!.slice(0, 2)).toEqual(['P1', 'Pack']);
});

test('a new step stands beside its neighbours, and what is behind makes room in its phase', () => {
  const boxOf = (shape: Shape) => shapeBounds(page(), shape);
  const phases = () =>
    Object.values(page().shapes)
      .filter(({ sol }) => sol?.cff === 'phase')
      .map(boxOf);
  const [before, [one]] = [boxOf(step('c')), phases()];
  refresh(
    changed(rows => {
      // Puts "n" between "b" and "c", in the same lane but in the phase before that of "c", so
      // there has to be new room at the end of "One".
      rows[2]![2] = 'n; d';
      rows.splice(3, 0, ['n', 'Pack', 'c', '', '', 'Store', 'One', '']);
    }),
  );
  const [b, n, c] = ['b', 'n', 'c'].map(key => boxOf(step(key)));
  expect(n!.x - b!.x - b!.w).toBeLessThan(1);
  expect(n!.x + n!.w).toBeLessThan(c!.x);
  // What is behind may give way only as far as needed, not be laid out anew.
  expect(c!.x - before.x).toBeLessThan(2);
  const [first, second] = phases();
  expect(first!.w).toBeGreaterThan(one!.w);
  // The second phase moves along with the growing first one and leaves no gap.
  expect(second!.x).toBeCloseTo(first!.x + first!.w);
  expect([n!.x + n!.w < second!.x, c!.x > second!.x]).toEqual([true, true]);
});

test('a new step takes the place below the one before it when the next one stands there', () => {
  const rows = changed(rows => {
    // The chain is now "a", "n", "b", with "n" in the lane of "b".
    rows[1]![2] = 'n';
    rows.splice(2, 0, ['n', 'Pack', 'b', '', '', 'Store', 'One', '']);
  });
  const { x } = step('a');
  refresh(rows);
  // About the same x as "a" means that "n" stands below it in the other lane, so neither "a" nor
  // the width of the page has to change.
  expect(Math.abs(step('n').x - x)).toBeLessThan(0.2);
  expect(step('b').x - step('n').x).toBeGreaterThan(1);
  expect([step('a').x, page().w]).toEqual([x, 11]);
});

test.each([
  ['a', 'b', 'Sales'],
  ['a', 'b', 'Store'],
  ['b', 'd', 'Store'],
  ['b', 'd', 'Sales'],
  ['d', 'c', 'Sales'],
  ['d', 'c', ''],
])('a new step between %s and %s in "%s" hides neither, nor any other', (from, to, home) => {
  refresh(
    changed(rows => {
      const at = rows.findIndex(([key]) => key === from);
      // Only the one next step is exchanged: for "b" to "d" the cell "c; d" becomes "c; n", and
      // the new row leads on to "d".
      rows[at]![2] = rows[at]![2]!.replace(to, 'n');
      rows.splice(at + 1, 0, ['n', 'Pack', to, '', '', home, '', '']);
    }),
  );
  const steps = ['a', 'b', 'c', 'd', 'n'].map(step);
  const [boxes, lanes] = [steps.map(one => shapeBounds(page(), one)), steps.map(({ memberOf }) => memberOf)];
  // Compares each box with those after it in the list, so each pair is looked at once and none
  // with itself.
  const pairs = boxes.flatMap((box, i) => boxes.slice(i + 1).map(other => rectsIntersect(box, other, 0.1)));
  // Who names no lane means that of the step before.
  expect([pairs.some(Boolean), laneOf('n'), new Set(lanes).size]).toEqual([false, home || laneOf(from), 2]);
});

test('a step in a new lane hides none of those that stood there without a lane', () => {
  const { y } = step('b');
  let own: string[] = [];
  store.exec('Draw', (doc, draft) => {
    // Draws four shapes below the lane of "b", at places where a new lane will be laid over them.
    own = [2, 3.4, 4.8, 6.2].map(x => placeMaster(doc, draft, builtinMaster('flow.process')!, x, y + 1.6).id);
  });
  refresh(changed(rows => rows.splice(2, 0, ['n', 'Pack', '', '', '', 'New', 'One', ''])));
  const box = shapeBounds(page(), step('n'));
  const shapes = own.map(id => page().shapes[id]!);
  expect(shapes.filter(shape => rectsIntersect(shapeBounds(page(), shape), box))).toEqual([]);
  // The new lane takes these shapes in as members, so they belong to the chart from then on.
  expect([laneOf('n'), ...shapes.map(({ memberOf }) => memberOf)]).toEqual([
    'New',
    ...own.map(() => step('n').memberOf),
  ]);
});

test('a chart holds all the lines between its steps, however many lead back below the last lane', () => {
  const jumps = [3, 5, 6, 8, 7, 2, 9, 6, 5, 7];
  // Each step leads to the next one and to a second one from the list. Some of these jump ahead,
  // such as 1 to 3, and others go back, such as 6 to 2 and 10 to 7.
  const steps = jumps.map((to, i) => [`${i + 1}`, '', `${i + 2},${to}`, 'Yes,No', 'Decision', 'Store', '', '']);
  const rows = [[...DV_COLUMNS], ['0', 'Start', '1', '', '', 'Sales'], ...steps, ['11', 'End', '', '', '', 'Store']];
  const lowest = () => {
    const lines = Object.values(page().shapes).filter(({ conn }) => conn);
    const frame = Object.values(page().shapes).find(({ sol }) => sol?.cff === 'frame')!;
    const { y, h } = shapeBounds(page(), frame);
    // The room between the lowest point of all lines and the bottom edge of the chart; it would be
    // negative if a line ran out below.
    return y + h - Math.max(...lines.flatMap(line => pageRoutePoints(page(), line).map(point => point.y)));
  };
  store.setDoc(drawing({}));
  store.exec('Create', (doc, draft) => createDiagram(doc, draft, rowsOf({ rows }), LINK), { arranges: true });
  expect(lowest()).toBeGreaterThan(0.05);
});

test('numbers that were put before the steps stay out of the table, and on their shapes', () => {
  store.exec('Number', (_, draft) => {
    // Sets by hand what numbering leaves on a step: the number in its text and in "numbered". The
    // text of "b" is the number alone, so its own words are only in the table.
    const [a, b] = [draft.shapes[step('a').id]!, draft.shapes[step('b').id]!];
    Object.assign(a, { text: textOf('1. Start'), sol: { ...a.sol, numbered: '1.' } });
    Object.assign(b, { text: textOf('2.'), sol: { ...b.sol, numbered: '2.' } });
  });
  const rows = mergedRows({ rows: TABLE }, diagramSteps(page(), LINK.map), LINK.map);
  // For "a" the number is cut off before comparing. For "b" nothing is left, and then the cell "In
  // stock?" stays instead of being emptied.
  expect(rows.map(({ cells }) => cells[1])).toEqual(TABLE.map(row => row[1]));
  refresh(changed(rows => rows[1]!.splice(1, 1, 'Begin')));
  expect(['a', 'b'].map(key => plainTextOf(step(key)))).toEqual(['1. Begin', '2.']);
});

test('a table that has lost its ids is refused', () => {
  const why = (rows: string[][]) => whyUnusable({ name: 'Map', rows }, LINK);
  expect(why(TABLE)).toBeUndefined();
  expect(why(changed(rows => rows[0]!.splice(0, 1, 'Number')))).toMatch(/no column "Process Step ID"/);
  expect(
    why(
      changed(rows => {
        // Ids that consist of spaces count as missing.
        for (const row of rows.slice(1)) row[0] = ' ';
      }),
    ),
  ).toMatch(/No row has/);
});

test('the diagram is written into its table: other columns, wording and rows without an id stay', () => {
  store.exec('Edit', (_, draft) => {
    draft.shapes[step('b').id]!.text = textOf('In stock now?');
    // Without its id the step counts as new, and the old row of "a" as one whose step is gone.
    delete draft.shapes[step('a').id]!.sol!.dvId;
  });
  // "Cost" comes first, so each mapped column stands one further right than in TABLE. The last two
  // rows have fewer cells than the header: one without an id, and one with an id that has no step.
  const old = {
    rows: [
      ['Cost', ...DV_COLUMNS],
      ...TABLE.slice(1).map((row, i) => [String(i), ...row]),
      ['Sum', ''],
      ['9', 'z', 'gone'],
    ],
  };
  const rows = mergedRows(old, diagramSteps(page(), LINK.map), LINK.map);
  // These are the places of the rows in the old table. Row 1 was "a" and row 6 was "z", both
  // without a step, so they go; "Sum" in row 5 stays, and the new row has no origin.
  expect(rows.map(({ from }) => from)).toEqual([0, 2, 3, 4, 5, undefined]);
  // Only the text is written. "c; d" keeps its own separator because the diagram says the same as
  // before.
  expect(rows[1]!.cells).toEqual(['1', 'b', 'In stock now?', 'c; d', 'Yes,No', 'Decision', 'Store', 'One', '']);
  expect(rows[2]!.cells.slice(4, 7)).toEqual(['', 'Database', 'Store']);
  // The new step goes to the end with the first free id, and its cost is empty as no old row
  // belongs to it.
  expect(rows.at(-1)!.cells).toEqual(['', 'P1', 'Start', 'b', '', 'Start', 'Sales', 'One', 'It starts']);
  expect(diagramRows(page(), { id, desc })).toContainEqual(['P1', 'Start']);
});

// The third value is the master that a new step gets, where it differs from the one that the type
// stands for. Only "Database" needs it.
test.each([
  ['Decision', 'flow.decision'],
  ['Terminator', 'flow.startEnd'],
  ['Sub-Process', 'flow.subprocess'],
  ['Document', 'flow.document'],
  ['Database', 'flow.data', 'flow.database'],
  ['External reference', 'flow.startEnd'],
  ['', 'flow.process'],
])('type "%s"', (text, master, first = master) => {
  expect([masterForType(text), newStepMaster(text)]).toEqual([master, first]);
});

test('what a file says of a source is looked through', () => {
  const of = (dv: unknown) => linkOf({ ...page(), dv });
  // Refused are a missing link, a path that isn't text, and a map without the column for the text.
  expect([of(undefined), of({ path: 1, map: {} }), of({ path: 'x', map: { id: 'a' } })]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  // Parts that don't fit are dropped or replaced one by one: "next" isn't text, "more" is no role,
  // and an unknown kind becomes "flow".
  expect(of({ path: 'x', map: { id: 'a', desc: 'b', next: 3, more: 'c' }, kind: 'z' })).toEqual({
    path: 'x',
    sheet: '',
    map: { id: 'a', desc: 'b' },
    kind: 'flow',
    dir: 'tb',
  });
});

test('the workbook is only replaced as it was when it was read', async () => {
  const bytes = await writeXlsx(TABLE, 'Map');
  let mtime = 1;
  const writeFile = vi.fn(async (..._: unknown[]) => true as const);
  // The answer 0 to the message is the first button, "Write", so the update goes on without a
  // user.
  const restore = setBridge({
    ...{ writeFile, readFile: async () => bytes, exists: async () => true, message: async () => 0 },
    stat: async () => ({ size: bytes.length, mtime }),
    copyFile: async () => {
      // The file seems to change while its backup is being made, that is after it was read.
      mtime++;
      return true;
    },
  });
  await updateSourceData();
  restore();
  // The fourth argument has to be the state from before the reading. With a state taken after the
  // backup, mtime would be 2 and the change in between would go unnoticed.
  expect(writeFile.mock.calls[0]?.[3]).toEqual({ size: bytes.length, mtime: 1 });
});

test('a line that was drawn and written into the workbook goes when its row leads elsewhere', async () => {
  store.exec('Connect', (doc, draft) => {
    const line = placeMaster(doc, draft, builtinMaster('conn.dynamic')!, 0, 0);
    Object.assign(line.conn!, { begin: { shape: step('a').id }, end: { shape: step('d').id } });
  });
  // Stands for the workbook on disk: writeFile replaces it, so the rows read further down are
  // those that the update wrote.
  let file = await writeXlsx(TABLE, 'Map');
  const restore = setBridge({
    ...{ readFile: async () => file, exists: async () => true, message: async () => 0, copyFile: async () => true },
    ...{ stat: async () => ({ size: file.length, mtime: 1 }) },
    writeFile: async (_: unknown, bytes: Uint8Array<ArrayBuffer>) => {
      file = bytes;
      return true;
    },
  });
  await updateSourceData();
  restore();
  const [{ rows }] = (await readTableFile('steps.xlsx', file)) as [TableSheet];
  // The update writes the field of the step along with the cell, so both name the drawn connector.
  expect([rows[1]![2], dataValue(step('a'), next)]).toEqual(['b,d', 'b,d']);
  refresh([...rows.map((row, i) => (i === 1 ? row.with(2, 'b,n') : [...row])), ['n', 'Pack', 'd', '', '', 'Sales']]);
  // The line to "d" was drawn by hand, but since the update it belongs to the row of "a". When
  // that row names "n" instead, the line goes.
  expect(ways().filter(way => way.startsWith('a') || way.startsWith('n'))).toEqual(['ab:', 'an:', 'nd:']);
});

test('the last phase reaches to the end of its chart, also when that gets more room behind its last step', () => {
  const ends = () =>
    ['phase', 'frame'].map(kind => {
      const parts = Object.values(page().shapes).filter(({ sol }) => sol?.cff === kind);
      // The x of a shape is its centre, so half the width is added to get its right edge.
      return Math.max(...parts.map(part => part.x + part.w / 2));
    });
  const last = step('c').x > step('d').x ? step('c') : step('d');
  // Moves the last step to 0.05 before the right edge of the frame. The new step "e" then can't
  // push it on without making the chart longer.
  const by = ends()[1]! - last.x - last.w / 2 - 0.05;
  store.exec('Move', (_, draft) => moveShapes(draft, [last.id], by, 0));
  refresh(
    changed(rows => {
      rows[1]![2] = 'e';
      rows.splice(2, 0, ['e', 'Greet', 'b', '', '', 'Sales', 'One', '']);
    }),
  );
  const [phase, frame] = ends();
  expect(phase).toBeCloseTo(frame!);
});

test('phases hold their steps when rows come into a chart that has free room at its end', () => {
  const rows = Array.from({ length: 8 }, (_, i) => {
    const next = i < 7 ? `s${i + 1}` : '';
    // Shifting i right by one halves it, so two steps share a phase: "s0" and "s1" are in "Phase
    // 0", "s6" and "s7" in "Phase 3".
    return [`s${i}`, `Step ${i}`, next, '', 'Process', i % 3 ? 'Sales' : 'Store', `Phase ${i >> 1}`, ''];
  });
  store.setDoc(drawing({}));
  const table = [[...DV_COLUMNS], ...rows];
  store.exec('Create', (doc, draft) => createDiagram(doc, draft, rowsOf({ rows: table }), LINK), { arranges: true });
  const check = () => {
    const phases = Object.values(page().shapes).filter(({ sol }) => sol?.cff === 'phase');
    const boxes = phases.map(phase => shapeBounds(page(), phase)).sort((a, b) => a.x - b.x);
    for (const [i, box] of boxes.slice(1).entries()) expect(box.x).toBeCloseTo(boxes[i]!.x + boxes[i]!.w);
    for (const [key, , , , , , name] of table.slice(1)) {
      const [box, phase] = [step(key!), phases.find(phase => plainTextOf(phase) === name)!];
      // Both x are centres, so a step lies within its phase when they differ by less than half of
      // what the phase is wider. The small addition allows for rounding.
      expect([dataValue(step(key!), 'Phase'), Math.abs(box.x - phase.x) < (phase.w - box.w) / 2 + 1e-6]).toEqual([
        name,
        true,
      ]);
    }
  };
  // Takes out "s6" and "s7", the only steps of "Phase 3", which leaves free room at the end. The
  // next cell of "s5" is emptied as it led to "s6".
  table.splice(7, 2);
  table[6]![2] = '';
  refresh(table);
  check();
  // The places count the rows added before: 2 is between "s0" and "s1", 5 between "s2" and "s3",
  // and 8 between "s4" and "s5".
  for (const [at, phase] of [
    [2, 'Phase 0'],
    [5, 'Phase 1'],
    [8, 'Phase 2'],
  ] as const) {
    // The id of the row at this place is read before the splice moves it on, so the new step leads
    // to the one that it pushes back.
    table.splice(at, 0, [`n${at}`, 'New', table[at]?.[0] ?? '', '', 'Process', 'Sales', phase, '']);
    table[at - 1]![2] = `n${at}`;
    refresh(table);
    // Checked after each insertion, because a later one could hide that a step was outside its
    // phase for a while.
    check();
  }
});
