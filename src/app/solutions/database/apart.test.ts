/*
 * Checks the ways of relationship lines after a SQL import. One test looks for lines without a
 * common end that run on each other, as imported and after several layouts; the other changes the
 * master of each line and expects the same routes. Both drive the shared `store` through commands,
 * so each sets a new document first.
 */
import { expect, test } from 'vitest';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { newDoc } from '../../core/model/create.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import '../../library/stencils/index.ts';
import './index.ts';

/** Tables of a shop, each with its other columns and the tables that it refers to. */
const SHOP = `country name | address street city zip country | customer email name address created
  category name | supplier name address | product title price category supplier | warehouse name address
  customer_order customer address status placed | payment_method customer kind token
  payment customer_order amount payment_method | order_line customer_order number product quantity price
  carrier name url | shipment customer_order warehouse carrier shipped | review product customer stars text
  cart customer updated | cart_item cart product quantity | stock warehouse product quantity
  coupon percent category | order_coupon customer_order coupon | refund payment order_line reason`;

function script(): string {
  const tables = SHOP.split(/[|\n]/).map(words => words.trim().split(/\s+/));
  const names = new Set(tables.map(([name]) => name));
  // A word that is also a table's name becomes a reference: in `address`, `country` gives
  // `country_id int REFERENCES country(id)`, while `street` gives `street text`.
  const column = (name: string) => (names.has(name) ? `${name}_id int REFERENCES ${name}(id)` : `${name} text`);
  return tables
    .map(([name, ...cols]) => `CREATE TABLE ${name} (id int PRIMARY KEY, ${cols.map(column).join(', ')});`)
    .join('\n');
}

const isSame = (a: number, b: number) => Math.abs(a - b) < 0.03;

/** How far two lines run on each other that have no end in common. */
function shared({ route: a = [] }: Shape, { route: b = [] }: Shape): number {
  const ends = (way: readonly Point[]) => [way[0]!, way.at(-1)!];
  if (ends(a).some(p => ends(b).some(q => isSame(p.x, q.x) && isSame(p.y, q.y)))) return 0;
  const along = (axis: 'x' | 'y', across: 'x' | 'y') =>
    a.slice(1).flatMap((p, i) =>
      b.slice(1).map((q, k) => {
        const [from, to] = [a[i]!, b[k]!];
        // Two segments count only if all four points agree across the direction measured. Spans 1
        // to 4 and 3 to 6 then share min(4, 6) - max(1, 3) = 1; spans 1 to 2 and 3 to 5 give -1,
        // which the last line raises to 0.
        if (![p, to, q].every(point => isSame(point[across], from[across]))) return 0;
        return (
          Math.min(Math.max(p[axis], from[axis]), Math.max(q[axis], to[axis])) -
          Math.max(Math.min(p[axis], from[axis]), Math.min(q[axis], to[axis]))
        );
      }),
    );
  return Math.max(0, ...along('x', 'y'), ...along('y', 'x'));
}

test('no relationship of imported tables seems to lead to the table of another, nor after a layout', async () => {
  store.setDoc(newDoc());
  await run('dbImportSql', script());
  const imported = store.doc;
  for (const style of ['', 'flow-tb', 'tree-tb', 'grid']) {
    // Each round starts from the import again, so no layout builds on the one before.
    store.setDoc(imported);
    if (style) store.exec('Layout', (doc, page) => void layoutShapes(doc, page, style));
    const lines = Object.values(store.docPage.shapes).filter(({ kind }) => kind === 'line');
    // `SHOP` has 28 columns named after tables. Without this count, a lost relationship would make
    // the check below easier to pass.
    expect(lines).toHaveLength(28);
    const misread = lines.flatMap((line, i) => lines.slice(i + 1).filter(other => shared(line, other) > 0.05));
    expect(misread, style).toEqual([]);
  }
});

test('a relationship that becomes One to One goes on sharing its way with the others from the same key', async () => {
  store.setDoc(newDoc());
  const things = ['bed', 'chair', 'desk', 'lamp'].map(
    name => `CREATE TABLE ${name} (id int PRIMARY KEY, room_id int NOT NULL REFERENCES room(id));`,
  );
  await run('dbImportSql', ['CREATE TABLE room (id int PRIMARY KEY);', ...things].join('\n'));
  const lines = () => Object.values(store.docPage.shapes).filter(({ kind }) => kind === 'line');
  const routes = lines().map(({ route }) => route);
  for (const { id } of lines()) {
    // The command works on the selection, so each line has to be selected before it is changed.
    store.select([id]);
    await run('changeShape', 'db.oneToOne');
  }
  expect(lines().map(({ route }) => route)).toEqual(routes);
});
