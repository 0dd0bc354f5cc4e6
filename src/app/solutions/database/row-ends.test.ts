/*
 * Checks how relationship lines attach to the rows of database tables, and how the SQL output
 * deals with tables and lines it cannot use as drawn. The tests build a small document with
 * `drawing`, then either pass a change through `edit` and read the connection point numbers at
 * both ends, or query the page with `pageScript`, `findGlueTarget` or `connPoints`. Importing
 * `row-ends.ts` for its side effects registers the glue rule, the point rule and the recalculation
 * hook; without that import, lines would not be led to rows.
 */
import { expect, test } from 'vitest';
import { findGlueTarget } from '../../canvas/snap/glue-target.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { connPoints } from '../../core/style/geometry.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import '../../generators/business/db-table.ts';
import '../../library/stencils/index.ts';
import { editTable } from './lost-keys.ts';
import { pageScript } from './page-sql.ts';
import './row-ends.ts';

/**
 * `x` is the centre and the width is 2, so `table(2, …)` spans 1 to 3. Every table starts at y 2,
 * so two of them stand beside each other until a test moves one.
 */
const table = (x: number, name: string, cols: { name: string; key: string }[]) =>
  box(x, 2, 2, 1, { geom: { t: 'gen', g: 'dbTable' }, sol: { table: { name, cols } } });

/** Places of the ends of the relationship. */
const ends = ({ shapes }: Pick<Page, 'shapes'>) => [shapes.has!.conn!.begin!.point, shapes.has!.conn!.end!.point];

test('a relationship that joins two tables leads to its columns, and changes sides with the tables', () => {
  const id = { name: 'id', key: 'PK' };
  const doc = drawing({
    customer: table(2, 'customer', [id]),
    order: table(6, 'order', [id, { name: 'customer_id', key: 'FK' }]),
  });
  const joined = edit(doc, (_, page) => {
    // No point is given, so both ends hold to the table as a whole; only such open ends are led to
    // a row by the hook.
    page.shapes.has = line('customer', 'order', { master: 'db.oneToMany' })('has', page);
    page.root.push('has');
  });
  // Behind the four sides come the rows on the left, then those on the right.
  expect(ends(joined)).toEqual([5, 5]);
  const now = { ...doc, pages: [joined] };
  // A row's point is 4 + row on the left, and the column count more on the right. The customer,
  // now at x 10, uses its left side: 4 + 0 = 4. The order uses its right: 4 + 1 + 2 = 7.
  expect(ends(edit(now, (_, page) => moveShapes(page, ['customer'], 8, 0)))).toEqual([4, 7]);
  // At x 6 the customer stands below the order, and stacked tables both use their right side: 4 +
  // 0 + 1 = 5 and 4 + 1 + 2 = 7.
  expect(ends(edit(now, (_, page) => moveShapes(page, ['customer'], 4, 3)))).toEqual([5, 7]);
  const left = edit(now, (_, page) => {
    delete page.shapes.customer;
    page.root = page.root.filter(id => id !== 'customer');
  });
  expect(left.shapes.has!.conn!.begin).toBeUndefined();
});

test('relationships that are copied with their tables end where they did', () => {
  const id = { name: 'id', key: 'PK' };
  const doc = drawing({
    customer: table(2, 'customer', [id]),
    order: table(6, 'order', [id, { name: 'customer_id', key: 'FK' }]),
    has: line('customer', 'order', { master: 'db.oneToMany' }),
  });
  const newIds = new Map<string, string>();
  const ids = ['customer', 'order', 'has'];
  const { shapes } = edit(doc, (doc, page) => copyShapes(doc, plain(page), page, ids, 0, 4, newIds));
  // Each line is passed under the key `has`, because `ends` reads only that one.
  const points = [newIds.get('has')!, 'has'].map(line => ends({ shapes: { has: shapes[line]! } }));
  expect(points[0]).toEqual(points[1]);
});

test('which side was chosen between tables in one column is forgotten when they stand beside each other', () => {
  const id = { name: 'id', key: 'PK' };
  const order = table(2, 'order', [id, { name: 'customer_id', key: 'FK' }]);
  const doc = drawing({ customer: table(2, 'customer', [id]), order });
  // Set directly on the document, before any `edit`, so that the tables already stand one above
  // the other when the line is added.
  doc.pages[0]!.shapes.order!.y = 5;
  const joined = edit(doc, (_, page) => {
    const ends = [
      { shape: 'customer', point: 5 },
      { shape: 'order', point: 5 },
    ] as const;
    // Point 5 is the right side of the customer, which has one column, but the left side of the
    // order, which has two. Between stacked tables the right would be preferred for both, so the
    // order's end counts as a chosen side.
    page.shapes.has = line(...ends, { master: 'db.oneToMany' })('has', page);
    page.root.push('has');
  });
  expect(ends(joined)).toEqual([5, 5]);
  const now = { ...doc, pages: [joined] };
  expect(ends(edit(now, (_, page) => moveShapes(page, ['order'], 0, 1)))).toEqual([5, 5]);
  // The customer lands at x 7, y 5, level with the order at x 2. The tables are no longer stacked,
  // so the earlier choice lapses and the order's end goes from 5 on the left to 7 on the right.
  expect(ends(edit(now, (_, page) => moveShapes(page, ['customer'], 5, 3)))).toEqual([4, 7]);
});

// The name `owner` points to no table, so the direction of the line and its marks must settle
// whether it is about that key. `city_id` names City, so a line between Person and House cannot
// claim it.
test.each([
  ['owner', 'one to many, by the free key', 'db.oneToMany', {}, [5, 5]],
  ['owner', 'many to one, so that the free key is at the wrong end', 'db.oneToMany', {}, [undefined, undefined], true],
  ['owner', 'many to one, drawn from there', 'db.relationship', { beginArrow: 32 }, [undefined, undefined]],
  ['city_id', 'a key that is named for another table', 'db.oneToMany', { endArrow: 32 }, [undefined, undefined]],
])('the foreign key %s and a relationship: %s', (name, _, master, ends, expected, isBack = false) => {
  const id = { name: 'id', key: 'PK' };
  const doc = drawing({
    person: table(2, 'Person', [id]),
    house: table(6, 'House', [id, { name, key: 'FK' }]),
    city: table(9, 'City', [id]),
  });
  const page = edit(doc, (_, page) => {
    const [from, to] = isBack ? ['house', 'person'] : ['person', 'house'];
    page.shapes.has = line(from!, to!, { master, style: { line: ends } })('has', page);
    page.root.push('has');
  });
  expect([page.shapes.has!.conn!.begin!.point, page.shapes.has!.conn!.end!.point]).toEqual(expected);
  // A line that found its rows leaves nothing out of the script; one whose ends stay open must be
  // reported there.
  expect(pageScript(page).leftOut.length > 0).toBe(!expected[0]);
});

// The number lists give, for each new column, the row it had before: in `[1, 0]`, `buyer` was row
// 1 and `id` row 0. That is how a renamed and moved key keeps its line.
test.each([
  ['is removed', [{ name: 'id', key: 'PK' }], [0], false],
  ['is a key no more', [{ name: 'id', key: 'PK' }, { name: 'customer_id' }], [0, 1], false],
  [
    'has another name and place',
    [
      { name: 'buyer', key: 'FK' },
      { name: 'id', key: 'PK' },
    ],
    [1, 0],
    true,
  ],
])('a foreign key that %s', (_, cols, oldRows, hasLine) => {
  const id = { name: 'id', key: 'PK' };
  const doc = drawing({
    customer: table(2, 'customer', [id]),
    order: table(6, 'order', [id, { name: 'customer_id', key: 'FK' }]),
    has: line('customer', 'order', { master: 'db.oneToMany' }),
  });
  const page = edit(doc, (_, page) => editTable(page, 'order', { name: 'order', cols }, oldRows));
  expect('has' in page.shapes).toBe(hasLine);
});

test('a relationship finds its column when that becomes a key, also one of a table with itself', () => {
  const id = { name: 'id', key: 'PK' };
  const doc = drawing({
    person: table(2, 'person', [id, { name: 'boss', key: '' }]),
    house: table(6, 'house', [id, { name: 'person_id', key: '' }]),
  });
  const joined = edit(doc, (_, page) => {
    page.shapes.has = line('person', 'house', { master: 'db.oneToMany' })('has', page);
    page.shapes.leads = line('person', 'person', { master: 'db.oneToMany' })('leads', page);
    page.root.push('has', 'leads');
  });
  const leads = ({ shapes }: Page) => [shapes.leads!.conn!.begin!.point, shapes.leads!.conn!.end!.point];
  // Without a foreign key there is no row to lead to. The line between two tables stays open,
  // while the one from a table to itself gets the corner loop, points 1 and 2.
  expect([ends(joined), leads(joined)]).toEqual([
    [undefined, undefined],
    [1, 2],
  ]);
  const marked = edit({ ...doc, pages: [joined] }, (_, page) => {
    // The ends of the lines are untouched here; the changed table data alone must make the hook
    // look at them again.
    for (const name of ['person', 'house']) page.shapes[name]!.sol!.table!.cols[1]!.key = 'FK';
  });
  // `person` has two columns, so `id` on the right is 4 + 0 + 2 = 6 and `boss` is 4 + 1 + 2 = 7. A
  // table related to itself uses its right side for both ends, beginning at the key.
  expect([ends(marked), leads(marked)]).toEqual([
    [6, 5],
    [6, 7],
  ]);
});

test('tables that are there twice are written once, and named', () => {
  const id = { name: 'id', key: 'PK' };
  const customer = (x: number) => table(x, 'customer', [id]);
  const order = (x: number) => table(x, 'order', [id, { name: 'customer_id', key: 'FK' }]);
  // No lines are drawn, so the reference expected below has to come from the column name
  // `customer_id`.
  const { sql, leftOut } = pageScript(drawing({ a: customer(1), b: order(4), c: customer(7), d: order(10) }).pages[0]!);
  // `order` is a reserved word in SQL and must be quoted.
  expect(sql.match(/CREATE TABLE \S+/g)).toEqual(['CREATE TABLE customer', 'CREATE TABLE "order"']);
  expect(sql).toContain('FOREIGN KEY (customer_id) REFERENCES customer (id)');
  expect(leftOut).toHaveLength(2);
});

test('a line that is drawn to the side of a table ends at a row, not between two', () => {
  const cols = ['id', 'name'].map(name => ({ name, key: '' }));
  const doc = drawing({ customer: table(2, 'customer', cols) });
  const page = doc.pages[0]!;
  // The middle of the side is at 2.
  const at = (y: number) =>
    findGlueTarget(doc, page, { x: 1, y }, 0.3, new Set(), { points: true, shapes: true })?.glue;
  // x 1 is the left edge of the table, whose rows have points 4 and 5. The table ends at y 2.5, so
  // y 5 is far outside the radius of 0.3.
  expect([at(2), at(2.4), at(5)]).toEqual([
    { shape: 'customer', point: 4 },
    { shape: 'customer', point: 5 },
    undefined,
  ]);
});

test.each([-0.25, -0.1, 0.1])(
  'a relationship between tables that stand nearly level ends at its rows, %s in aside',
  by => {
    const id = { name: 'id', key: 'PK' };
    const fields = [id, { name: 'customer_id', key: 'FK' }, { name: 'date', key: '' }];
    const order = box(6, 2 + by, 2, 1, {
      geom: { t: 'gen', g: 'dbTable' },
      sol: { table: { name: 'order', cols: fields } },
    });
    const doc = drawing({
      customer: table(2, 'customer', fields),
      order,
      has: line('customer', 'order', { master: 'db.oneToMany' }),
    });
    const { shapes } = doc.pages[0]!;
    const { end } = shapes.has!;
    const off = connPoints(doc, doc.pages[0]!, shapes.order!).map(({ idx, p }) => [
      Math.hypot(p.x - end!.x, p.y - end!.y),
      idx,
    ]);
    // Sorting puts the point nearest to the drawn end first. It must be 5, the left side of row 1
    // (`customer_id`), and `closeTo(0, 1)` allows a distance below 0.05.
    expect(off.sort(([a], [b]) => a! - b!)[0]).toEqual([expect.closeTo(0, 1), 5]);
  },
);
