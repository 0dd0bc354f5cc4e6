/*
 * Checks relationships between database tables from the picture to the script and back. Pages come
 * about in two ways: a script is parsed and built into tables with lines, or tables are drawn by
 * hand and a line is added between them. The tests then read the marks at the ends of the lines,
 * the rows and sides where these stand, or the SQL made of the page. Many of them change a table
 * in between, to see that lines and keys follow. Each edit gives a page that goes into a fresh
 * document for the next one, so no test shares a page with another.
 */
import { expect, test } from 'vitest';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { newDoc } from '../../core/model/create.ts';
import { EditorStore } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import '../../generators/business/db-table.ts';
import type { TableColumn } from '../../generators/business/db-table.ts';
import '../../library/stencils/index.ts';
import { buildDbTables } from './build-tables.ts';
import './index.ts';
import { editTable } from './lost-keys.ts';
import { ENDS, markAt } from './marks.ts';
import { pageScript, pageSql } from './page-sql.ts';
import { parseSql } from './parse-sql.ts';
import { relationshipsOn } from './references.ts';
import { sideAt } from './row-sides.ts';
import { isTable, rowAt, type TableShape } from './table-rows.ts';

/**
 * A script goes through the parser and the builder only, with no store. The void drops what
 * buildDbTables returns, so that the callback gives nothing back to edit.
 */
const imported = (script: string): Page =>
  edit(newDoc(), (doc, page) => void buildDbTables(doc, page, parseSql(script), { x: 4, y: 1 }));

/**
 * Takes every line of the page for a relationship, in the order in which the shapes were added;
 * expectations that list several marks or rows count on that order.
 */
const linesOf = (page: Page): Shape[] => Object.values(page.shapes).filter(({ kind }) => kind === 'line');
const withPage = (page: Page): Doc => ({ ...newDoc(), pages: [page] });

/**
 * A mark that is not listed here turns into an empty text in marksOf, since join writes nothing
 * for undefined, and so fails the comparison.
 */
const MARKS: Record<number, string> = { 31: '0..1', 32: '0..*', 34: '1' };
/**
 * The begin of the line comes first. On an imported page that is the table referred to, so "1 –
 * 0..*" reads: each row here names exactly one there, and is one of any number that do.
 */
const marksOf = (page: Page) => linesOf(page).map(one => ENDS.map(end => MARKS[markAt(one, end)]).join(' – '));

const HOUSE = 'CREATE TABLE house (id int PRIMARY KEY, street int, number int, UNIQUE (street));';

// The left mark tells whether the column may be empty, the right one whether its values are
// unique. In the key (house, n) house can't be empty, hence 1, but may repeat, hence 0..*. Of the
// pair (a, b) only a is NOT NULL; one column that may be empty is enough for 0..1.
test.each([
  ['a column', 'id int PRIMARY KEY, house int NOT NULL REFERENCES house', ['1 – 0..*']],
  ['one that may be empty', 'house int REFERENCES house', ['0..1 – 0..*']],
  ['a primary key', 'house int PRIMARY KEY REFERENCES house', ['1 – 0..1']],
  ['a unique column', 'house int UNIQUE REFERENCES house', ['0..1 – 0..1']],
  ['a part of a key', 'house int REFERENCES house, n int, PRIMARY KEY (house, n)', ['1 – 0..*']],
  [
    'a key of two columns',
    'a int NOT NULL, b int, FOREIGN KEY (a, b) REFERENCES house (street, number)',
    ['0..1 – 0..*'],
  ],
])('the ends of an imported relationship say how many rows %s refers to', (_, columns, marks) => {
  expect(marksOf(imported(`${HOUSE} CREATE TABLE person (${columns});`))).toEqual(marks);
});

test('columns that are unique only together are so in the picture, and in the script that is made of it', () => {
  // Neither site nor number is unique alone, so judging the columns one by one would give 0..* at
  // the end of warranty. The constraint has no name after its keyword, which the parser has to
  // take as well.
  const page = imported(`CREATE TABLE machine (site int, number int, PRIMARY KEY (site, number));
    CREATE TABLE warranty (id int PRIMARY KEY, site int NOT NULL, number int NOT NULL, UNIQUE (site, number),
      CONSTRAINT FOREIGN KEY (site, number) REFERENCES machine (site, number));`);
  expect(marksOf(page)).toEqual(['1 – 0..1']);
  // The second import sees only the script made of the page, so the set of unique columns must
  // have been written there.
  expect(marksOf(imported(pageSql(page)))).toEqual(['1 – 0..1']);
});

/** Gives the columns of a table other keys, names or types, by their old names. */
function changed(page: Page, name: string, changes: Record<string, Partial<TableColumn>>): Page {
  // Stops with an error in the next line if the page has no table of that name. The local name
  // hides the function table further down.
  const table = Object.values(page.shapes).find(shape => isTable(shape) && shape.sol.table.name === name) as TableShape;
  // Columns are found by their old names, also where the change is a new name. A key in changes
  // that fits no column has no effect.
  const cols = table.sol.table.cols.map(column => ({ ...column, ...changes[column.name] }));
  // For each new column the row where it stood before. Nothing moves here, so row 1 stays row 1;
  // this is how a renamed column is still known as the same.
  const rows = cols.map((_, row) => row);
  return edit(withPage(page), (_, draft) => editTable(draft, table.id, { name, cols }, rows));
}

test('the ends of a relationship follow its columns, but for those that somebody has chosen', () => {
  const page = imported(`${HOUSE} CREATE TABLE person (id int PRIMARY KEY, house int NOT NULL REFERENCES house);`);
  const optional = changed(page, 'person', { house: { nullable: true } });
  expect(marksOf(optional)).toEqual(['0..1 – 0..*']);
  expect(marksOf(changed(optional, 'person', { house: { key: 'FK,UK' } }))).toEqual(['0..1 – 0..1']);
  const chosen = edit(withPage(optional), (_, draft) => {
    const [{ id }] = linesOf(optional) as [Shape];
    // The marks 34 and 32 say "1 – 0..*", while the columns say "0..1 – 0..*". Only the first
    // differs from them.
    draft.shapes[id]!.style = { line: { beginArrow: 34, endArrow: 32 } };
  });
  // The begin keeps its 1 though the column may be empty, because it was set against what the
  // columns say. The end was set to what they said anyway, so it still follows and goes from 0..*
  // to 0..1.
  expect(marksOf(changed(chosen, 'person', { house: { key: 'FK,UK' } }))).toEqual(['1 – 0..1']);
});

test('a relationship that is drawn to a key that may be empty says so, but for the copy of one that was told otherwise', () => {
  const mayBeEmpty = { ...foreign('person_id'), nullable: true };
  const doc = drawing({ person: table(2, 'person', id), house: table(6, 'house', id, mayBeEmpty) });
  const page = edit(doc, (_, draft) => {
    draft.shapes.has = line('person', 'house', { master: 'db.oneToMany' })('has', draft);
    draft.root.push('has');
  });
  expect(marksOf(page)).toEqual(['0..1 – 0..*']);
  const told = edit(withPage(page), (_, draft) => {
    draft.shapes.has!.style = { line: { beginArrow: 34 } };
  });
  // The new page gets shapes and root in one go, so the line arrives together with its tables and
  // with the mark it was given.
  const copied = edit(newDoc(), (_, draft) => void Object.assign(draft, { shapes: told.shapes, root: told.root }));
  expect([marksOf(told), marksOf(copied)]).toEqual([['1 – 0..*'], ['1 – 0..*']]);
});

test('a key of several columns stays one when these get other names', () => {
  const page = imported(`CREATE TABLE line (orders int, number int, PRIMARY KEY (orders, number));
    CREATE TABLE refund (o int, n int, p int, q int,
      FOREIGN KEY (o, n) REFERENCES line, FOREIGN KEY (p, q) REFERENCES line);`);
  // A line knows the columns of its key by name. If n or number kept its old name there, the pair
  // would no longer be found and the key would shrink to one column. The names o, n, p and q
  // resemble nothing in the other table, so they can't help out.
  const renamed = changed(changed(page, 'refund', { n: { name: 'no' } }), 'line', { number: { name: 'place' } });
  const keys = pageSql(renamed).match(/FOREIGN KEY.*\)/g);
  expect(keys).toEqual([
    'FOREIGN KEY (o, no) REFERENCES line (orders, place)',
    'FOREIGN KEY (p, q) REFERENCES line (orders, place)',
  ]);
});

test('lines to a key that refers further itself and those from it part, wherever the tables go', () => {
  const page = imported(`CREATE TABLE users (id int PRIMARY KEY);
    CREATE TABLE employees (user_id int PRIMARY KEY REFERENCES users);
    ${['tasks', 'absences', 'reviews'].map(name => `CREATE TABLE ${name} (id int PRIMARY KEY, employee int REFERENCES employees);`).join('\n')}`);
  const sides = (page: Page) => {
    const ends = linesOf(page).flatMap(({ id }) => {
      // One reference is enough here, as each of these keys has a single column. The line from
      // users ends at employees, the others begin there, which is why the side is asked for at
      // different ends.
      const { from, to } = relationshipsOn(page).get(id)![0]!;
      if (from.sol.table.name === 'employees') return [`out ${sideAt(page, id, 'end')}`];
      return to.sol.table.name === 'employees' ? [`in ${sideAt(page, id, 'begin')}`] : [];
    });
    return [...new Set(ends)].sort();
  };
  const arranged = ['flow-tb', 'flow-rl', 'tree-lr', 'grid'].map(style =>
    edit(withPage(page), (doc, draft) => void layoutShapes(doc, draft, style)),
  );
  // Either side will do for the incoming lines, as long as all three share it and the outgoing one
  // has the other. If one of the three strayed, the set would hold three entries and match neither
  // pair.
  for (const one of [page, ...arranged])
    expect([
      ['in false', 'out true'],
      ['in true', 'out false'],
    ]).toContainEqual(sides(one));
});

test('lines with different marks at a key part, since these would lie on each other', () => {
  const page = imported(`CREATE TABLE users (id int PRIMARY KEY);
    CREATE TABLE tasks (id int PRIMARY KEY, owner int NOT NULL REFERENCES users, tester int REFERENCES users);`);
  // Both lines begin at users.id, one with 1 for owner and one with 0..1 for tester.
  const sides = linesOf(page).map(({ id }) => sideAt(page, id, 'begin'));
  expect(new Set(sides).size).toBe(2);
  const [owner, tester] = [{ owner: { nullable: true } }, { tester: { nullable: false } }];
  expect(new Set(marksOf(changed(page, 'tasks', owner))).size).toBe(1);
  // The marks are equal after the first change and differ again after the second, now the other
  // way round, so the lines have to part anew.
  const other = changed(changed(page, 'tasks', owner), 'tasks', tester);
  expect(marksOf(other)).toEqual(['0..1 – 0..*', '1 – 0..*']);
  expect(new Set(linesOf(other).map(({ id }) => sideAt(other, id, 'begin'))).size).toBe(2);
});

/**
 * These helpers must stand above the next test.each, whose table is built while the file loads.
 * The test further up may use them too, since its body runs only after that.
 */
const id: TableColumn = { name: 'id', type: 'int', key: 'PK' };
const foreign = (name: string, key = 'FK'): TableColumn => ({ name, type: 'int', key });
const table = (x: number, name: string, ...cols: TableColumn[]) =>
  box(x, 2, 2, 1, { geom: { t: 'gen', g: 'dbTable' }, sol: { table: { name, cols } } });

// Each case gives the columns of contact, the one that should refer to person, and perhaps a last
// column of person. In the first, work_address_id and agent stand in both tables, so they count as
// copies and say nothing about the line. In the last, the many are at contact, so contact_id in
// person can't speak for it: that would be the opposite direction.
test.each<[string, string, TableColumn[], string | undefined, TableColumn?]>([
  ['joined to its copy', 'db.oneToOne', [id, foreign('work_address_id'), foreign('agent')], undefined],
  [
    'joined to its copy, with a key that has its name',
    'db.oneToOne',
    [id, foreign('last_person_id')],
    undefined,
    foreign('last_person_id'),
  ],
  ['joined to one that names it', 'db.oneToOne', [id, foreign('agent'), foreign('person_id')], 'person_id'],
  [
    'joined to one that names it in a role',
    'db.oneToMany',
    [id, foreign('agent'), foreign('old_person_id')],
    'old_person_id',
  ],
  ['joined to many that it names itself', 'db.oneToMany', [id], undefined, foreign('contact_id')],
])('a table that is %s', (_, master, cols, column, more = foreign('other')) => {
  const doc = drawing({
    address: table(1, 'addresses', id),
    person: table(4, 'person', id, foreign('work_address_id'), foreign('agent'), more),
    contact: table(8, 'contact', ...cols),
  });
  const page = edit(doc, (_, draft) => {
    draft.shapes.is = line('person', 'contact', { master })('is', draft);
    draft.root.push('is');
  });
  const { sql, leftOut } = pageScript(page);
  const said = `FOREIGN KEY (${column}) REFERENCES person (id)`;
  expect(sql.includes(said)).toBe(column !== undefined);
  // Where no column answers for the line, the script must name the two tables among what it leaves
  // out, in the order of the line.
  expect(leftOut.some(text => text.startsWith('person and contact'))).toBe(column === undefined);
  expect(sql).not.toContain('(agent) REFERENCES');
});

test('a relationship from a foreign key to a key that refers further is about the first', () => {
  const doc = drawing({
    users: table(1, 'users', id),
    employee: table(4, 'employee', foreign('user', 'PK,FK')),
    task: table(8, 'task', id, foreign('owner')),
  });
  const page = edit(doc, (_, draft) => {
    // As a constant this is a tuple, which TypeScript needs to spread it into the two parameters
    // of line.
    const ends = [
      { shape: 'task', point: 5 },
      { shape: 'employee', point: 5 },
    ] as const;
    draft.shapes.has = line(...ends, { master: 'db.relationship' })('has', draft);
    draft.root.push('has');
  });
  // Both ends are at foreign keys. Unless the marks settle it, the primary key does: employee.user
  // is one and task.owner is not, so owner refers. The name user is reserved and therefore quoted.
  expect(pageSql(page)).toContain('FOREIGN KEY (owner) REFERENCES employee ("user")');
});

test('the kinds of a thing, each with its own table and the same key, refer from one to the next', () => {
  const doc = drawing({
    person: table(1, 'person', id),
    employee: table(4, 'employee', foreign('id', 'PK,FK')),
    manager: table(8, 'manager', foreign('id', 'PK,FK')),
  });
  const page = edit(doc, (_, draft) => {
    draft.shapes.a = line('person', 'employee', { master: 'db.oneToOne' })('a', draft);
    // Line a takes employee.id first, so it is no longer free for b, which leaves only manager to
    // refer. The id in employee doesn't make that of manager a copy, because it is part of a
    // primary key.
    draft.shapes.b = line('employee', 'manager', { master: 'db.oneToOne' })('b', draft);
    draft.root.push('a', 'b');
  });
  expect(pageSql(page).match(/REFERENCES .+(?= \()/g)).toEqual(['REFERENCES person', 'REFERENCES employee']);
});

test('a schema stands before the name of its table, and a point in a name is none', () => {
  const sql = pageSql(
    imported('CREATE TABLE sales.users (id int); CREATE TABLE core."Users" (id int); CREATE TABLE "a.b" (id int);'),
  );
  // The match stops before the bracket of the columns. The capital in Users puts quotes on both
  // parts, also on core, which needs none by itself.
  expect(sql.match(/CREATE TABLE .+(?= \()/g)).toEqual([
    'CREATE TABLE sales.users',
    'CREATE TABLE "core"."Users"',
    'CREATE TABLE "a.b"',
  ]);
});

test('a relationship goes on saying who refers to whom when the key that it names is none any more', () => {
  const page = imported(`CREATE TABLE orders (id int PRIMARY KEY);
    CREATE TABLE line (orders int REFERENCES orders, number int, PRIMARY KEY (orders, number));
    CREATE TABLE refund (orders int, number int, why text, PRIMARY KEY (orders, number),
      FOREIGN KEY (orders, number) REFERENCES line);
    CREATE TABLE bill (orders int PRIMARY KEY REFERENCES orders);`);
  // One text for each pair of columns, so "refund > line" is there twice, and a key that lost a
  // column would show.
  const said = (page: Page) =>
    [...relationshipsOn(page).values()].flat().map(({ from, to }) => `${from.sol.table.name} > ${to.sol.table.name}`);
  const loose = changed(page, 'line', { orders: { key: 'FK' }, number: { key: '' } });
  // The line of bill is the delicate one: bill.orders is still a primary key while orders.id is
  // none, which alone would turn it round. The marks are asked before that, and keep bill as the
  // table that refers.
  expect(said(changed(loose, 'orders', { id: { key: '' } }))).toEqual(said(page));
});

test('a key that loses one of its columns is named by those that are left', () => {
  const page = imported(`CREATE TABLE line (orders int, number int, PRIMARY KEY (orders, number));
    CREATE TABLE refund (o int, n int, FOREIGN KEY (o, n) REFERENCES line);`);
  const table = Object.values(page.shapes).find(
    shape => isTable(shape) && shape.sol.table.name === 'line',
  ) as TableShape;
  const cols = table.sol.table.cols.slice(1);
  // The column that is left stood in row 1, so that is its entry, although it is now the first.
  // With 0 it would stand for the lost orders column.
  const lessened = edit(withPage(page), (_, draft) => editTable(draft, table.id, { name: 'line', cols }, [1]));
  expect(pageSql(lessened)).toContain('FOREIGN KEY (n) REFERENCES line (number)');
});

test('a table that gets more columns makes the one below it move on, in place of covering it', () => {
  const page = imported('CREATE TABLE house (id int PRIMARY KEY); CREATE TABLE street (id int PRIMARY KEY);');
  const [upper, lower] = Object.values(page.shapes).filter(isTable) as [TableShape, TableShape];
  const near = edit(withPage(page), (_, { shapes }) => {
    // The y of a shape is its middle, so both half heights count and a gap of 0.3 stays between
    // the tables.
    Object.assign(shapes[lower.id]!, { x: upper.x, y: upper.y + upper.h / 2 + 0.3 + lower.h / 2 });
  });
  const cols = [...upper.sol.table.cols, ...['a', 'b', 'c', 'd'].map(name => ({ name }))];
  const store = new EditorStore();
  store.setDoc(withPage(near));
  // Only the first of the five columns has an old row; the other four are new.
  store.exec('Columns', (_, draft) => editTable(draft, upper.id, { name: 'house', cols }, [0]));
  const { shapes } = store.docPage;
  const [above, below] = [shapes[upper.id]!, shapes[lower.id]!];
  // Without this the next check could pass merely because nothing grew.
  expect(above.h).toBeGreaterThan(upper.h);
  expect(below.y - below.h / 2).toBeGreaterThan(above.y + above.h / 2 + 0.2);
});

test('relationships stand at the columns by which they differ, also where a tenant is in every key', () => {
  const page =
    imported(`CREATE TABLE category (shop_id int, id int, parent_id int, name text, PRIMARY KEY (shop_id, id),
      FOREIGN KEY (shop_id, parent_id) REFERENCES category (shop_id, id));
    CREATE TABLE leg (trip int, from_seq int, to_seq int, FOREIGN KEY (trip, from_seq) REFERENCES stop (trip, seq),
      FOREIGN KEY (trip, to_seq) REFERENCES stop (trip, seq));
    CREATE TABLE stop (trip int, seq int, PRIMARY KEY (trip, seq));`);
  // Written as "referred to < referring", with the row under each end turned back into the name of
  // its column.
  const rows = linesOf(page).map(({ conn }) =>
    ENDS.map(end => {
      const { shape, point } = conn![end]!;
      const { name, cols } = (page.shapes[shape] as TableShape).sol.table;
      return `${name}.${cols[rowAt(point, cols.length)!]!.name}`;
    }).join(' < '),
  );
  // Both keys of leg share trip, and category has shop_id on either side, so lines there would
  // look alike. They stand at from_seq, to_seq and parent_id instead.
  expect(rows).toEqual(['category.id < category.parent_id', 'stop.seq < leg.from_seq', 'stop.seq < leg.to_seq']);
  // The picture shows one pair of each key only; the script must still have both, also shop_id,
  // which refers to itself.
  const { sql, leftOut } = pageScript(page);
  expect([sql.match(/FOREIGN KEY.*\)/g)?.toSorted(), leftOut]).toEqual([
    [
      'FOREIGN KEY (shop_id, parent_id) REFERENCES category (shop_id, id)',
      'FOREIGN KEY (trip, from_seq) REFERENCES stop (trip, seq)',
      'FOREIGN KEY (trip, to_seq) REFERENCES stop (trip, seq)',
    ],
    [],
  ]);
});

test('sets of unique columns and schemas are kept, keys come first, and a script makes what its tables need', () => {
  const script = `CREATE TABLE sales.item (code text, shop int, id int PRIMARY KEY, UNIQUE (shop, code));
    CREATE TABLE core.item (id int PRIMARY KEY); CREATE TABLE core.log (id int PRIMARY KEY, item int REFERENCES core.item);
    CREATE TABLE public.note (shop int, code text, FOREIGN KEY (shop, code) REFERENCES sales.item (shop, code));`;
  const sql = pageSql(imported(script));
  // Two tables called item stay apart by their schemas. The schema public is neither created nor
  // written before note.
  expect(sql.match(/CREATE .+?(?= \(|;)/g)?.toSorted()).toEqual([
    'CREATE SCHEMA IF NOT EXISTS core',
    'CREATE SCHEMA IF NOT EXISTS sales',
    'CREATE TABLE core.item',
    'CREATE TABLE core.log',
    'CREATE TABLE note',
    'CREATE TABLE sales.item',
  ]);
  expect(sql).toContain('  id int NOT NULL,\n  code text,\n  shop int,\n  PRIMARY KEY (id),\n  UNIQUE (shop, code)');
  // The script said (shop, code), but the columns of a key follow their order in the table
  // referred to, where code comes before shop.
  expect(sql).toContain('FOREIGN KEY (code, shop) REFERENCES sales.item (code, shop)');
  // The first pass may reorder columns and keys, so its result is compared with a second pass and
  // not with the script at the start.
  expect(pageSql(imported(sql))).toBe(sql);
});
