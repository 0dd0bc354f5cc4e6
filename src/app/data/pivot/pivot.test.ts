/*
 * Runs the pivot commands against the store and checks the shapes that end up on its page. Before
 * each test a new drawing gets a diagram of the same small table, broken down by Region. Commands
 * work on the selection, so a test selects nodes first or relies on what the command before left
 * selected. The helpers read the current page afresh on every call, as edits replace it.
 */
import { beforeEach, expect, test } from 'vitest';
import { worldMatrix } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { groupShapes } from '../../core/pages/group.ts';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Recordset, Shape } from '../../core/types/index.ts';
import '../../generators/index.ts';
import '../../library/stencils/index.ts';
import { run } from '../../ui/commands.ts';
import { newRecordset } from '../recordsets/recordset.ts';
import './commands.ts';
import { pivotsOn, rebuildPivotsOf } from './diagram.ts';
import { pivotDataOf } from './pivot-data.ts';
import { pathOf } from './pivot-key.ts';

/**
 * Seven rows, five regions. North adds up to 12.5 + 1000 = 1012.5 and South to 7.5, while East has
 * no number at all. Semicolons separate the cells because the numbers hold commas.
 */
const SALES = `Region;Product;Sales
North;Tea;12,5
South;Tea;7.5
North;Coffee;$1,000
South;;x
East;Tea;
item 10;Tea;1
item 9;Tea;2`;

const table = (text: string): Recordset => {
  const rows = text.split('\n').map(row => row.split(';'));
  return newRecordset({ name: 'Sales', rows }, '');
};

const page = () => store.docPage;
const top = () => pivotsOn(page())[0]!;
/**
 * The top node carries its own id in `pivotOf`, so it counts as one of the parts.
 */
const partsOf = (id = top()): Shape[] => Object.values(page().shapes).filter(({ sol }) => sol?.pivotOf === id);
const nodes = (id?: string) => partsOf(id).filter(({ sol }) => sol!.pivotRole === 'node');
/**
 * Puts the name, the count and any further lines in one string, as in 'North 2'; only the first
 * 'Count: ' is cut.
 */
const labelOf = (shape: Shape) => plainTextOf(shape).replace('Count: ', '').replaceAll('\n', ' ');
/** The nodes below the top one, from left to right. */
const shown = (id?: string) =>
  nodes(id)
    .filter(({ sol }) => sol!.pivotKey)
    .sort((a, b) => a.x - b.x || a.y - b.y)
    .map(labelOf);
/**
 * Takes the first node whose label starts with the text, so 'item 9' also finds a merged node that
 * begins with that value.
 */
const node = (label: string) => nodes().find(shape => labelOf(shape).startsWith(label))!;
const select = (...labels: string[]) => store.select(labels.map(label => node(label).id));

beforeEach(() => {
  const doc = drawing({});
  doc.recordsets.push(table(SALES));
  store.setDoc(doc);
  run('pivotInsert', doc.recordsets[0]!.id);
  // Needs no selection of its own: the insert leaves the top node selected, and that is the one
  // broken down here.
  run('pivotAddCategory', 'Region');
});

test('a node is broken down by the values of a column; numbers in them go by value', () => {
  expect(shown()).toEqual(['East 1', 'item 9 1', 'item 10 1', 'North 2', 'South 2']);
  select('North', 'South');
  run('pivotAddCategory', 'Product');
  // North has Tea and Coffee rows, South has Tea and an empty product, which gives four nodes next
  // to the five regions, nine in all.
  expect(shown().filter(label => /Tea|Coffee|blank/.test(label))).toEqual(['Coffee 1', 'Tea 1', '(blank) 1', 'Tea 1']);
  expect(store.selShapes.map(labelOf).toSorted()).toEqual(['North 2', 'South 2']);
  run('pivotRemoveCategory');
  expect(shown()).toHaveLength(5);
  store.undo();
  expect(shown()).toHaveLength(9);
});

test('totals read numbers as people write them; the same total again goes away', () => {
  run('pivotAddTotal', { col: 'Sales', fn: 'sum' });
  expect(labelOf(node('North'))).toBe('North 2 Sum of Sales: 1,012.5');
  run('pivotAddTotal', { col: 'Sales', fn: 'avg' });
  // The cell with 'x' is left out of the average too, or this would be 7.5 / 2 = 3.75.
  expect(labelOf(node('South'))).toBe('South 2 Sum of Sales: 7.5 Average of Sales: 7.5');
  expect(node('East').data!.map(({ key, value }) => [key, value])).toEqual([
    ['Region', 'East'],
    ['Count', '1'],
    ['Sum_of_Sales', '0'],
    ['Average_of_Sales', '0'],
  ]);
  run('pivotAddTotal', { col: 'Sales', fn: 'sum' });
  run('pivotAddTotal', { col: 'Sales', fn: 'avg' });
  expect(labelOf(node('North'))).toBe('North 2');
});

test('nodes are merged and taken apart, hidden, sorted and collapsed', () => {
  select('item 9', 'item 10', 'East');
  run('pivotMerge');
  expect(shown()).toEqual(['item 9, item 10, East 3', 'North 2', 'South 2']);
  run('pivotSort', 'desc');
  expect(shown()[0]).toBe('South 2');
  select('item 9');
  run('pivotUnmerge');
  expect(shown()).toHaveLength(5);
  store.select([top()]);
  run('pivotCollapse');
  expect([shown(), labelOf(page().shapes[top()]!)]).toEqual([[], 'Sales 7 ▸ Region (collapsed)']);
  run('pivotExpandAll');
  expect(shown()).toHaveLength(5);
});

test('a diagram that is collapsed again stands where it stood', () => {
  const place = () => {
    const { x, y } = page().shapes[top()]!;
    return [x, y].map(at => Math.round(at * 1e4) / 1e4);
  };
  store.select([top()]);
  run('pivotCollapse');
  store.exec('', (_, draft) => void Object.assign(draft.shapes[top()]!, { x: 1, y: 1 }));
  run('pivotExpandAll');
  const open = place();
  expect(open[0]).toBeGreaterThan(1);
  store.select([top()]);
  run('pivotCollapse');
  const collapsed = place();
  run('pivotExpandAll');
  store.select([top()]);
  run('pivotCollapse');
  // If collapsing did not take the push back, the top node would stay where the open diagram had
  // put it.
  expect([place(), collapsed[0]! < open[0]!]).toEqual([collapsed, true]);
});

test('a breakdown changes places with the one above it', () => {
  select('North');
  run('pivotAddCategory', 'Product');
  run('pivotPromote');
  const { breaks } = pivotDataOf(page().shapes[top()])!;
  expect(breaks['']).toEqual({ col: 'Product' });
  // The key of the top node has no steps and drops out. The others cover each product in the
  // table, also the empty one that only South has, though just North was broken down by Product.
  expect(Object.keys(breaks).flatMap(pathOf)).toEqual(['Tea', 'Coffee', ''].map(value => ['Product', [value]]));
  expect(Object.values(breaks).slice(1)).toEqual(Array(3).fill({ col: 'Region' }));
});

test('nodes that stay keep their ids, and only what changed is touched', () => {
  const north = node('North');
  store.exec('', (_, draft) => {
    draft.comments.push({ id: 'c', shape: north.id, author: '', initials: '', date: '', text: '', replies: [] });
  });
  select('South');
  run('pivotAddCategory', 'Product');
  expect(node('North').id).toBe(north.id);
  expect(page().comments).toHaveLength(1);
  const now = page();
  run('pivotRelayout');
  // `toBe` compares identity: an edit that changes nothing must give back the very same page
  // object.
  expect(page()).toBe(now);
});

test('a copy is a diagram of its own; a node copied alone is an ordinary shape', () => {
  const original = top();
  const count = partsOf().length;
  const ids = partsOf().map(({ id }) => id);
  store.exec('', (doc, draft) => copyShapes(doc, page(), draft, ids, 0, 5));
  const copy = pivotsOn(page()).find(id => id !== original)!;
  store.select([copy]);
  run('pivotRemoveCategory');
  expect([partsOf(original).length, shown(copy)]).toEqual([count, []]);

  const alone = node('North');
  store.exec('', (doc, draft) => copyShapes(doc, page(), draft, [alone.id], 5, 0));
  // A node copied without its top node must not keep the link, or the original would count it as a
  // part.
  expect(store.selShapes[0]!.sol!.pivotOf).toBeUndefined();
  expect(partsOf(original)).toHaveLength(count);
});

test('a diagram in a group grows there', () => {
  const at = () => worldMatrix(page(), node('North')).slice(4);
  const before = at();
  store.exec('', (doc, draft) => [
    groupShapes(
      doc,
      draft,
      partsOf().map(({ id }) => id),
    ),
  ]);
  const [group] = store.sel;
  store.select([node('South').id]);
  run('pivotAddCategory', 'Product');
  expect(partsOf().filter(({ parent }) => parent !== group)).toEqual([]);
  expect(page().root).toEqual([group]);
  expect(nodes()).toHaveLength(8);
  // Only the second coordinate is compared, as a wider tree may move its nodes sideways.
  expect(at()[1]).toBeCloseTo(before[1]!);
  const { w, h } = page().shapes[group!]!;
  for (const { x, y, kind } of partsOf()) {
    // Within a group, places count from its corner, so each pin has to lie between zero and the
    // group's size.
    if (kind !== 'line') expect([x, y, w - x, h - y].every(space => space > 0)).toBe(true);
  }
});

test('a diagram follows its table; without that it says so', () => {
  const old = store.doc.recordsets[0]!;
  const fresh = { ...table('Region;Sales\nNorth;1\nWest;1'), id: old.id };
  const changed = edit(store.doc, draft => rebuildPivotsOf(draft, store.doc, new Map([[old.id, fresh]])));
  const labels = Object.values(changed.shapes).flatMap(shape =>
    shape.sol?.pivotRole === 'node' ? labelOf(shape) : [],
  );
  expect(labels).toEqual(['Sales 2', 'North 1', 'West 1']);
  store.execDoc('', doc => {
    doc.recordsets = [];
  });
  run('pivotRelayout');
  // Only the top node is left, with the message in place of its label.
  expect(partsOf().map(plainTextOf)).toEqual(['The data for this PivotDiagram is missing.']);
});

test.each(['tb', 'bt', 'lr', 'rl'])('the nodes lie on the page and apart from each other: %s', dir => {
  select('South', 'North');
  run('pivotAddCategory', 'Product');
  run('pivotDirection', dir);
  const boxes = partsOf().filter(({ kind }) => kind !== 'line');
  for (const a of boxes) {
    expect(a.x - a.w / 2).toBeGreaterThanOrEqual(0);
    expect(a.y - a.h / 2).toBeGreaterThanOrEqual(0);
    for (const b of boxes) {
      // Middles that differ by at least half of both sizes along one axis are enough; touching
      // edges pass.
      const isApart = Math.abs(a.x - b.x) >= (a.w + b.w) / 2 || Math.abs(a.y - b.y) >= (a.h + b.h) / 2;
      expect(a === b || isApart, `${labelOf(a)} and ${labelOf(b)}`).toBe(true);
    }
  }
});
