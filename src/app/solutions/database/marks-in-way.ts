import { inflateRect, rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { writingRules } from '../../core/registries/rules.ts';
import type { Page, Rect } from '../../core/types/index.ts';
import { tableRowAt } from '../../generators/business/db-table.ts';
import { ENDS } from './marks.ts';
import { relationshipsOn } from './references.ts';
import { sideAt } from './row-sides.ts';
import { isTable, rowAt, type TableShape } from './table-rows.ts';

/** Inches that the marks of a relationship take before its table, and to both sides of the line. */
const [LENGTH, HALF] = [0.2, 0.06];

const unionOf = (rects: readonly Rect[]): Rect => rects.reduce((all, rect) => unionRect(all, rect));

/** The marks on one side of a table. */
interface Side {
  table: string;
  /** By the connection points at which they stand. */
  marks: ReadonlyMap<number, Rect>;
  around: Rect;
}

const known = new WeakMap<Page['shapes'], readonly Side[]>();

/** The marks at the ends of all relationships of a page; each row has them once. */
function sidesWithMarks(page: Page): readonly Side[] {
  const found = known.get(page.shapes);
  if (found) return found;
  const sides = new Map<string, Map<number, Rect>>();
  for (const id of relationshipsOn(page).keys()) {
    for (const end of ENDS) {
      const isRight = sideAt(page, id, end);
      if (isRight === undefined) continue;
      const { shape, point = 0 } = page.shapes[id]!.conn![end]!;
      const key = `${shape} ${isRight}`;
      const marks = sides.get(key) ?? new Map<number, Rect>();
      const table = page.shapes[shape] as TableShape;
      if (marks.has(point) || table.angle || table.flipX || table.flipY || table.parent) continue;
      const { x, y, w } = shapeBounds(page, table);
      const middle = y + tableRowAt(table, rowAt(point, table.sol.table.cols.length)!);
      marks.set(point, { x: isRight ? x + w : x - LENGTH, y: middle - HALF, w: LENGTH, h: 2 * HALF });
      sides.set(key, marks);
    }
  }
  const all = [...sides].map(([key, marks]) => ({
    table: key.slice(0, key.indexOf(' ')),
    marks,
    around: unionOf([...marks.values()]),
  }));
  known.set(page.shapes, all);
  return all;
}

/** Inches round the tables of a line within which it looks for its way. */
const NEAR = 2;

/** A line over the marks of a relationship would belong to it: it goes round them. */
writingRules.push((page, line) => {
  const ends = [line.conn?.begin, line.conn?.end];
  const tables = ends.flatMap(glue => (isTable(page.shapes[glue?.shape ?? '']) ? page.shapes[glue!.shape]! : []));
  if (!line.master?.startsWith('db.') || tables.length < 2) return [];
  const area = inflateRect(unionOf(tables.map(table => shapeBounds(page, table))), NEAR);
  return sidesWithMarks(page).flatMap(({ table, marks, around }) => {
    if (!rectsIntersect(around, area)) return [];
    const own = ends.flatMap(glue => (glue?.shape === table ? (glue.point ?? []) : []));
    // Only its own tables does it reach between their marks.
    return own.length === 0 ? around : [...marks].flatMap(([point, mark]) => (own.includes(point) ? [] : mark));
  });
});
