/*
 * Follows database tables from script to drawing and back. The first tests compare parsed scripts
 * in a short notation and try texts as column types. The later ones draw a script on a page with
 * `build`, then look at the shapes or at the SQL written from them, often comparing it with the
 * script they began with. Most need no shared state, as `build` starts from a new document unless
 * it is given one; the last test runs the import command on the global `store` and resets it
 * itself.
 */
import { expect, test } from 'vitest';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { newDoc } from '../../core/model/create.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import '../../generators/index.ts';
import '../../library/stencils/index.ts';
import { run } from '../../ui/commands.ts';
import { buildDbTables } from './build-tables.ts';
import './commands.ts';
import { isColumnType } from './column-type.ts';
import { pageScript, pageSql } from './page-sql.ts';
import { parseSql } from './parse-sql.ts';
import { isOnRight, isTable, setTable } from './table-rows.ts';

/** Tables in short: each column with its type, "?" when it may be empty, its key, and where that leads. */
const short = (script: string) =>
  parseSql(script).map(({ name, cols, fks }) => {
    const columns = cols.map(({ name, type = '', nullable, key }) => {
      // A key is looked up by its first column, ignoring case, so a key of several columns shows
      // only there, with all columns it refers to behind the table's name.
      const to = fks.find(fk => fk.cols[0]?.toLowerCase() === name.toLowerCase());
      const target = to && ` > ${[to.ref, ...to.refCols].join('.')}`;
      return `${name} ${type}${nullable ? '?' : ''}${key ? ` ${key}` : ''}${target ?? ''}`;
    });
    return `${name}: ${columns.join('; ')}`;
  });

// The expected texts also fix what happens to odd input: a later table replaces an earlier one
// whose name differs only in case, and a table whose parenthesis never closes is dropped while the
// one before it stays. Keys stated in a later ALTER TABLE or CREATE UNIQUE INDEX show at their
// columns like those stated in the table.
test.each<[what: string, script: string, tables: string[]]>([
  [
    'comments and quotes',
    `-- CREATE TABLE no (x int);
     create table if not exists "my ""own"" t" ( /* a, */ a int DEFAULT 1, b text DEFAULT '--', c text DEFAULT 'it''s; (', d date)`,
    ['my "own" t: a int?; b text?; c text?; d date?'],
  ],
  [
    'scripts without semicolons whose names stand in brackets',
    `CREATE TABLE [dbo].[Order]([Id] [int] IDENTITY(1,1) NOT NULL, [Total] [decimal](18, 2) NULL, [CustomerId] [int] NOT NULL,
      CONSTRAINT [PK_Order] PRIMARY KEY CLUSTERED ([Id] ASC) WITH (PAD_INDEX = OFF) ON [PRIMARY]) ON [PRIMARY]
     GO
     CREATE TABLE [dbo].[Customer]([Id] [int] NOT NULL PRIMARY KEY, [Name] [nvarchar](max) NULL)
     GO
     ALTER TABLE [dbo].[Order] WITH CHECK ADD CONSTRAINT [FK] FOREIGN KEY([CustomerId]) REFERENCES [dbo].[Customer] ([Id])
     GO
     ALTER TABLE [dbo].[Order] CHECK CONSTRAINT [FK]`,
    [
      'Order: Id int PK; Total decimal(18, 2)?; CustomerId int FK > Customer.Id',
      'Customer: Id int PK; Name nvarchar(max)?',
    ],
  ],
  [
    'indexes, and columns called like one',
    'CREATE TABLE a (key text PRIMARY KEY, `index` varchar(5), n int(10) unsigned NOT NULL, KEY k (n), KEY (n), UNIQUE KEY u (n), FULLTEXT INDEX f (`index`), INDEX i USING BTREE (n DESC), fulltext boolean)',
    ['a: key text PK; index varchar(5)?; n int(10) unsigned UK; fulltext boolean?'],
  ],
  [
    'backslashes in scripts with backquotes',
    String.raw`CREATE TABLE ${'`a`'} (b int COMMENT 'user\'s, (', c int); ALTER TABLE a ADD PRIMARY KEY (b), ADD KEY x (c), ADD CONSTRAINT f FOREIGN KEY (c) REFERENCES a (b) ON DELETE CASCADE;`,
    ['a: b int PK; c int? FK > a.b'],
  ],
  [
    'rows and functions between the tables',
    `CREATE TABLE public.a (id integer NOT NULL, tags text[] DEFAULT '{}'::text[], at timestamp(3) without time zone, name character varying(20));
     CREATE FUNCTION f() RETURNS int AS $body$ CREATE TABLE no (x int); -- don't $body$ LANGUAGE sql;
     COPY public.a (id, name) FROM stdin;\n1\tO'Brien (\n\\.\n
     ALTER TABLE ONLY public.a ADD CONSTRAINT a_pk PRIMARY KEY (id);`,
    ['a: id integer PK; tags text[]?; at timestamp(3) without time zone?; name character varying(20)?'],
  ],
  [
    'tables of one name in two schemas, and none of the server',
    `CREATE TABLE sqlite_sequence(name, seq); CREATE TABLE [dbo].[Customer](Id int PRIMARY KEY);
     CREATE TABLE [sales].[Customer](Id int PRIMARY KEY, a int REFERENCES [dbo].[Customer], b int REFERENCES Customer);
     ALTER TABLE [sales].[Customer] ADD FOREIGN KEY (a) REFERENCES [dbo].[Customer] (Id)`,
    ['dbo.Customer: Id int PK', 'sales.Customer: Id int PK; a int? FK > dbo.Customer; b int? FK > sales.Customer'],
  ],
  [
    'types that it makes itself, and columns without doubles',
    `CREATE TYPE public.mood AS ENUM ('sad', 'ok'); CREATE DOMAIN mail AS varchar(99) CHECK (VALUE > '');
     CREATE TABLE a (m mood UNIQUE, n public.mood[], e mail, f int, g int REFERENCES a (m), UNIQUE (e, f));
     CREATE UNIQUE INDEX u ON public.a USING btree (f); CREATE UNIQUE INDEX v ON a (g) WHERE f > 1;`,
    ['a: m text? UK; n text[]?; e varchar(99)?; f int? UK; g int? FK > a.m'],
  ],
  ['a later table of the same name', 'CREATE TABLE a (b int); CREATE TABLE A (c int NOT NULL);', ['A: c int']],
  ['a table that never ends', 'CREATE TABLE a (b int); CREATE TABLE b (c int; CREATE TABLE c (d int);', ['a: b int?']],
  ['no table', 'SELECT create FROM "table"', []],
])('reads %s', (_, script, tables) => {
  expect(short(script)).toEqual(tables);
});

// These cover each part of the pattern: words, a list in parentheses with words after it, empty
// brackets and a default.
test.each([
  'int',
  'varchar(50)',
  "varchar(20) default 'x'",
  'decimal(10, 2)',
  'timestamp(3) with time zone',
  'text[]',
  "enum('a;','b')",
])('%s is a type', type => expect(isColumnType(type)).toBe(true));
// A type is written into a script as it stands, so it may not close the statement, begin a comment
// or break the line. A backslash in a quoted value, a list that stays open and a list inside a
// list are refused too, and at least one word is needed.
test.each(['', 'int); DROP TABLE a; --', 'int -- x', 'int\nx', "enum('a\\')", "x('a", 'a(b(c))'])(
  '%j is no type',
  type => expect(isColumnType(type)).toBe(false),
);

const build = (script: string, doc: Doc = newDoc()): Page =>
  edit(doc, (draft, page) => void buildDbTables(draft, page, parseSql(script), { x: 4, y: 1 }));

/**
 * Puts a finished page into a document again so that `edit` can change it once more.
 */
const withPage = (page: Page): Doc => ({ ...newDoc(), pages: [page] });

/**
 * Compares names exactly, capitals included; the assertion hides that a table that is not there
 * comes back as undefined.
 */
const tableCalled = (page: Page, name: string): Shape =>
  Object.values(page.shapes).find(shape => isTable(shape) && shape.sol.table.name === name)!;

/**
 * Each table refers to the other, and `orders` to itself as well, there without naming a column.
 */
const RING = `CREATE TABLE orders (id int PRIMARY KEY, customer int NOT NULL REFERENCES customer (id), parent int REFERENCES orders);
  CREATE TABLE customer (id int PRIMARY KEY, name varchar(20), latest int REFERENCES orders (id));`;

test('a script says the same after it was drawn and written; in a ring one table refers to the other later', () => {
  const page = build(RING);
  const sql = pageSql(page);
  const inOrder = (tables: string[]) => tables.toSorted();
  // A reference without columns is drawn to the primary key, so the written script names `(id)`
  // where the source did not.
  const full = RING.replace('REFERENCES orders)', 'REFERENCES orders (id))');
  // Sorted, because the written script may state the tables in another order than the source.
  expect(inOrder(short(sql))).toEqual(inOrder(short(full)));
  // Whichever table is created first can't yet refer to the other, so one key of the ring has to
  // follow in a statement of its own.
  expect(sql).toMatch(/ALTER TABLE \w+ ADD FOREIGN KEY/);
  // Drawing and writing the result once more has to give the same text, down to the order of its
  // tables.
  expect(pageSql(build(sql))).toBe(sql);
});

test('a foreign key of several columns stays one', () => {
  const page = build(`CREATE TABLE line (orders int, number int, PRIMARY KEY (orders, number));
    CREATE TABLE refund (o int, n int, FOREIGN KEY (o, n) REFERENCES line);`);
  // The source names no columns of `line`, so the pairs come from its primary key in order: `o`
  // with `orders`, `n` with `number`.
  expect(pageSql(page)).toContain('  FOREIGN KEY (o, n) REFERENCES line (orders, number)\n);');
});

/**
 * The pattern stops at the end of a line, so each match is one key with what follows it; without
 * any key the result is null, not an empty list.
 */
const keys = (script: string) => pageSql(build(script)).match(/FOREIGN KEY.*/g);

test('a foreign key is never guessed from "id" alone; what is left out is named', () => {
  // Neither `customer` nor `gone` is in the script, so no relationship is drawn for either key.
  // `agent_id` still finds `agents` by its name, whereas `id` would fit every table here and so is
  // reported as left out.
  const script = `CREATE TABLE vip (id int PRIMARY KEY REFERENCES customer (id), agent_id int REFERENCES gone);
    CREATE TABLE product (id int PRIMARY KEY); CREATE TABLE agents (id int PRIMARY KEY);`;
  expect(keys(script)).toEqual(['FOREIGN KEY (agent_id) REFERENCES agents (id)']);
  expect(pageScript(build(script)).leftOut).toEqual(['vip.id: it refers to no key on this page.']);
});

test('unique columns can be referred to, a key that is stated twice is one, and quoted capitals stay', () => {
  // `by` refers to the same column twice, once behind the column and once as a clause of the
  // table. `Song` stands without quotes in the script and `"Artist"` with them, and both have to
  // come back that way.
  const script = `CREATE TABLE "Artist" (id int PRIMARY KEY, "Name" varchar(9) UNIQUE, window int);
    CREATE TABLE Song (by varchar(9) REFERENCES "Artist" ("Name"), FOREIGN KEY (by) REFERENCES "Artist" ("Name"));`;
  expect(keys(script)).toEqual(['FOREIGN KEY ("by") REFERENCES "Artist" ("Name")']);
  // `window` gets quotes although the script has none, like `by` above.
  expect(pageSql(build(script))).toContain('  "Name" varchar(9) UNIQUE,\n  "window" int,');
  expect(pageSql(build(script))).toContain('CREATE TABLE Song (');
});

test('tables are as wide as their rows need, and many of them form a block', () => {
  const script = Array.from(
    { length: 120 },
    (_, i) =>
      `CREATE TABLE t${i} (customer_billing_address_${i} varchar(255), ${'abcdefgh'.split('').join(' int, ')} int);`,
  );
  const page = build(script.join('\n'));
  const tables = Object.values(page.shapes);
  // Shapes are placed by their centres, so this takes the furthest centre each way as the size of
  // the block, starting from the page's corner.
  const [across, down] = (['x', 'y'] as const).map(axis => Math.max(...tables.map(shape => shape[axis])));
  expect(across! / down!).toBeGreaterThan(0.8);
  expect(across! / down!).toBeLessThan(2);
  // The narrowest table is 2.4 wide, so more than 3 shows that the long column name set the width.
  expect(tables[0]!.w).toBeGreaterThan(3);
});

test('a relationship between tables in one column runs on one side of them, however wide they are', () => {
  const page = build(`CREATE TABLE customer (id int PRIMARY KEY, has_a_name_that_makes_it_wide character varying(200));
    CREATE TABLE orders (customer int REFERENCES customer (id), id int PRIMARY KEY);
    CREATE TABLE item (orders int REFERENCES orders (id), product int REFERENCES product (id));
    CREATE TABLE product (id int PRIMARY KEY);`);
  const [customer, orders] = [tableCalled(page, 'customer'), tableCalled(page, 'orders')];
  // Tables in one column share their left edge, so the wider one has its centre further right.
  // This makes sure that the widths do differ before the sides are compared.
  expect(customer.x).toBeGreaterThan(orders.x);
  const { conn } = Object.values(page.shapes).find(shape => shape.conn?.begin?.shape === customer.id)!;
  // The 2 is the number of rows, which decides where the points on the right begin; both tables
  // have two.
  expect([conn!.begin!.point, conn!.end!.point].map(point => isOnRight(point!, 2))).toEqual([true, true]);
});

test('what a drawing holds can not end a statement', () => {
  const page = build('CREATE TABLE a (b int)');
  // Set on the shape directly, since a parsed script would not give such a type.
  const sol = { table: { name: 'x"; DROP TABLE y', cols: [{ name: 'order', type: 'int); DROP TABLE y; --' }] } };
  const [table] = Object.values(page.shapes);
  const changed = { ...page, name: 'P\nDROP TABLE y;', shapes: { [table!.id]: { ...table!, sol } } };
  // The quote in the name is doubled and so stays within the name, the type that is none becomes
  // `varchar(255)`, and the line break in the page's name turns into a space, which keeps the
  // comment on one line.
  expect(pageSql(changed)).toBe(
    `-- Made with Orvandel from the page "P DROP TABLE y;"

/*!40101 SET SESSION sql_mode=CONCAT(@@sql_mode,',ANSI_QUOTES') */;

CREATE TABLE "x""; DROP TABLE y" (
  "order" varchar(255) NOT NULL
);
`,
  );
});

test('relationships follow their columns, and hold on to the side when theirs is gone', () => {
  const page = build(RING);
  const { id, y, h } = tableCalled(page, 'customer');
  // Each entry is a column's new name with the index of its former row; an entry without an index
  // is a new column.
  const change = (names: [name: string, old?: number][]) =>
    edit(withPage(page), (_, draft) =>
      setTable(
        draft,
        id,
        { name: 'customer', cols: names.map(([name, old]) => ({ name, type: 'int', key: old === 0 ? 'PK' : 'FK' })) },
        names.map(([, old]) => old),
      ),
    );
  // The rows 0, 1 and 2 move to 1, 2 and 4, with new ones before and between them, and both
  // relationships have to move along.
  const added = change([['new'], ['id', 0], ['name', 1], ['more'], ['latest', 2]]);
  expect(pageSql(added)).toContain('FOREIGN KEY (latest) REFERENCES orders (id)');
  expect(pageSql(added)).toContain('FOREIGN KEY (customer) REFERENCES customer (id)');
  const grown = added.shapes[id]!;
  // `y` is the centre, so a table that grows from three rows to five keeps its top edge only if
  // its centre moves down.
  expect(grown.y - grown.h / 2).toBeCloseTo(y - h / 2);

  // "id" was the first row at the point 4 and its twin at the right 7, "latest" the last one at 6 and 9.
  const points = ({ shapes }: Page) =>
    Object.values(shapes).flatMap(({ conn }) =>
      [conn?.begin, conn?.end].flatMap(glue => (glue?.shape === id ? glue.point! : [])),
    );
  // Row points begin at 4, first those on the left, then those on the right. With one row left,
  // `id` has 4 and 5, so its right point goes from 7 to 5. The row of `latest` is gone, and its
  // points 6 and 9 become 3 and 1, the points of the table's own left and right sides.
  const moves: Record<number, number> = { 4: 4, 7: 5, 6: 3, 9: 1 };
  const alone = change([['id', 0]]);
  expect(points(alone)).toEqual(points(page).map(point => moves[point]));
  // The line that lost its row must not pass for a key of the one column that remains.
  expect(pageSql(alone)).not.toContain('FOREIGN KEY (id)');
});

test('a second import hides nothing of the first, and a large one begins at the corner of the page', async () => {
  store.setDoc(newDoc());
  const boxes = () =>
    Object.values(store.docPage.shapes).flatMap(shape => (isTable(shape) ? shapeBounds(store.docPage, shape) : []));
  // One import after the other on the same page, so the second finds the tables of the first in
  // place.
  for (const script of [RING, RING]) await run('dbImportSql', script);
  const [first, ...others] = boxes();
  expect(others).toHaveLength(3);
  expect(others.filter(box => rectsIntersect(box, first!))).toEqual([]);
  store.setDoc(newDoc());
  const tables = Array.from(
    { length: 60 },
    (_, i) => `CREATE TABLE t${i} (id int PRIMARY KEY, t int REFERENCES t${i});`,
  );
  await run('dbImportSql', tables.join(''));
  // Were a line beside them over the edge, the page would grow there and they would be far from its corner.
  expect(Math.min(...boxes().map(({ x }) => x))).toBeLessThan(1);
  expect(Math.min(...boxes().map(({ y }) => y))).toBeLessThan(1);
});
