import { isEqual } from '../../core/equal.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { originalLine } from '../../core/model/copied.ts';
import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import { type PageEdit, recalcHooks } from '../../core/registries/hooks.ts';
import { glueRules, pointRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { ConnEnd, Page, Shape } from '../../core/types/index.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { ENDS, opposite } from './marks.ts';
import { keepColumns, relationshipsOn } from './references.ts';
import { areStacked, looksRight, putOnSide, sideAt, sidesOf } from './row-sides.ts';
import { BOTTOM, isTable, rowAt, rowPoint, TOP } from './table-rows.ts';

const relationships = shapesOfKind(
  ({ master = '', conn }) => master.startsWith('db.') && conn?.begin !== undefined && conn.end !== undefined,
);

const isWhole = ({ point, rel }: ConnEnd) => point === undefined && rel === undefined;

/** Where a relationship of a table with itself stands as long as no column says it: a loop at the corner. */
const LOOP = { begin: 1, end: 2 } as const;

const isLoop = ({ begin, end }: ConnEnds) =>
  begin.shape === end.shape && begin.point === LOOP.begin && end.point === LOOP.end;

interface ConnEnds {
  begin: ConnEnd;
  end: ConnEnd;
}

/** At the sides of a table the rows take lines: the middle of a side lies between two of them, and would say nothing. */
glueRules.push((page, shape, point, radius) => {
  if (!isTable(shape)) return undefined;
  const count = shape.sol.table.cols.length;
  const [nearest] = connPoints(store.doc, page, shape)
    .filter(({ idx }) => rowAt(idx, count) !== undefined)
    .map(({ p, idx }) => ({ glue: { shape: shape.id, point: idx }, at: p, way: pointDistance(p, point) }))
    .filter(({ way }) => way < radius)
    .sort((a, b) => a.way - b.way);
  return nearest && { glue: nearest.glue, at: nearest.at };
});

/**
 * One that may end anywhere on a table ends at the row that it is about. Without any it leaves the table above or below:
 * anywhere at its sides it would be about a row.
 */
pointRules.push((page, { id, master = '' }, shape, point) => {
  if (!master.startsWith('db.') || !isTable(shape)) return true;
  const [reference] = relationshipsOn(page).get(id) ?? [];
  const { cols } = shape.sol.table;
  const { from, column, to, key } = reference ?? {};
  const about = [from?.id === shape.id && column, to?.id === shape.id && key].flatMap(one => (one ? one.name : []));
  if (about.length === 0) return point === TOP || point === BOTTOM;
  return about.includes(cols[rowAt(point, cols.length) ?? -1]?.name ?? '');
});

/**
 * Leads relationships that are new, or may be about another column now, from the whole of a table to the row that they are
 * about.
 */
function findRows({ page, changed, now }: PageEdit, before: Page, lines: readonly string[]): void {
  const is = now();
  for (const id of lines) {
    // What lost its shape has been let go by now.
    const { begin, end } = is.shapes[id]?.conn ?? {};
    if (!begin || !end) continue;
    const was = before.shapes[id]?.conn;
    const isEdited = [begin, end].some(
      ({ shape }) => before.shapes[shape]?.sol?.table !== is.shapes[shape]?.sol?.table,
    );
    const isOpen = isWhole(begin) || isWhole(end) || isLoop({ begin, end });
    // A column that became a key later may be the one that the line is about.
    if (!isOpen || !(isEdited || !isEqual([was?.begin, was?.end], [begin, end]))) continue;
    const references = relationshipsOn(is).get(id) ?? [];
    const [reference] = references;
    for (const side of ENDS) {
      const glue = { begin, end }[side];
      const [table, other] = [glue, { begin, end }[opposite(side)]].map(({ shape }) => is.shapes[shape]);
      if (!isTable(table) || !isTable(other) || !(isWhole(glue) || isLoop({ begin, end }))) continue;
      const isAtKey = reference?.from !== table || (table === other && side === 'begin');
      const about = isAtKey ? reference?.key : reference?.column;
      const { cols } = table.sol.table;
      const row = cols.findIndex(({ name }) => name === about?.name);
      if (row < 0 && (table !== other || !isWhole(glue))) continue;
      const point = row < 0 ? LOOP[side] : rowPoint(row, cols.length, looksRight(is, table.id, other.id)!);
      page.shapes[id]!.conn![side] = { shape: table.id, point };
      changed.add(id);
    }
    if (references.length > 1) {
      const names = references.map(({ column, key }) => ({ column: column.name, key: key.name }));
      keepColumns(page.shapes[id]!, names);
    }
  }
}

/** Whether the tables of a line stood one above the other and do no more: either side was as good there. */
function cameApart(before: Page, now: Page, id: string): boolean {
  const { begin, end } = now.shapes[id]!.conn!;
  const [a, b] = [begin!.shape, end!.shape];
  return Boolean(before.shapes[a] && before.shapes[b]) && areStacked(before, a, b) && !areStacked(now, a, b);
}

/** Whether a line was copied with both of its tables: then it runs as the original does. */
const isCopiedWhole = (before: Page, line: Shape): boolean =>
  originalLine(line) !== undefined && ENDS.every(end => !before.shapes[line.conn![end]!.shape]);

/** Relationships lead from row to row, on the sides that look to each other wherever the tables go. */
recalcHooks.add(edit => {
  const { before, page, changed, base } = edit;
  if (!before) return;
  const isConcerned = (line: Shape) =>
    [line.id, line.conn!.begin!.shape, line.conn!.end!.shape].some(one => changed.has(one)) &&
    !isOnLockedLayer(base, line) &&
    !isCopiedWhole(before, line);
  const concerned = relationships(before, base, changed).flatMap(line => (isConcerned(line) ? line.id : []));
  if (concerned.length === 0) return;
  const asked = edit.now();
  findRows(edit, before, concerned);
  const now = edit.now();
  const [was, is] = [sidesOf(before), sidesOf(now)];
  const besides = concerned.flatMap(id => ENDS.flatMap(end => is.get(id)?.[end]?.parted ?? []));
  for (const id of new Set([...concerned, ...besides])) {
    if (!now.shapes[id]?.master?.startsWith('db.') || isOnLockedLayer(now, now.shapes[id]!)) continue;
    for (const end of ENDS) {
      const wanted = is.get(id)?.[end];
      const side = sideAt(now, id, end);
      if (!wanted || side === undefined || side === wanted.isRight) continue;
      // A side that somebody chose stays, unless lines would share it that must not.
      const isNew = !isEqual(before.shapes[id]?.conn?.[end], asked.shapes[id]?.conn?.[end]);
      const isChosen = isNew
        ? sideAt(asked, id, end) !== undefined
        : was.get(id)?.[end]?.isRight !== sideAt(before, id, end) && !cameApart(before, now, id);
      if (isChosen && !wanted.parted) continue;
      putOnSide(page, id, end, wanted.isRight);
      changed.add(id);
    }
  }
});
