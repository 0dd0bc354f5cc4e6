import { shapeBounds } from '../../core/model/frame.ts';
import { writingRules } from '../../core/registries/rules.ts';
import type { Page, Rect } from '../../core/types/index.ts';
import { tableRowAt } from '../../generators/business/db-table.ts';
import { ENDS, type End } from './marks.ts';
import { relationshipsOn } from './references.ts';
import { sideAt } from './row-sides.ts';
import { rowAt, type TableShape } from './table-rows.ts';

/** Inches that the marks of a relationship take before its table, and to both sides of the line. */
const [LENGTH, HALF] = [0.2, 0.06];

interface Mark extends Rect {
  /** The row at which it stands. */
  row: string;
}

const rowOf = ({ shapes }: Page, line: string, end: End): string => {
  const { shape = '', point } = shapes[line]?.conn?.[end] ?? {};
  return `${shape} ${point}`;
};

const known = new WeakMap<Page['shapes'], readonly Mark[]>();

/** The marks at the ends of all relationships of a page; each row has them once. */
function marksOn(page: Page): readonly Mark[] {
  const found = known.get(page.shapes);
  if (found) return found;
  const marks = new Map<string, Mark>();
  for (const id of relationshipsOn(page).keys()) {
    for (const end of ENDS) {
      const [isRight, row] = [sideAt(page, id, end), rowOf(page, id, end)];
      if (isRight === undefined || marks.has(row)) continue;
      const { shape, point } = page.shapes[id]!.conn![end]!;
      const table = page.shapes[shape] as TableShape;
      if (table.angle || table.flipX || table.flipY || table.parent) continue;
      const { x, y, w } = shapeBounds(page, table);
      const middle = y + tableRowAt(table, rowAt(point, table.sol.table.cols.length)!);
      marks.set(row, { row, x: isRight ? x + w : x - LENGTH, y: middle - HALF, w: LENGTH, h: 2 * HALF });
    }
  }
  const all = [...marks.values()];
  known.set(page.shapes, all);
  return all;
}

/** A line over the marks of a relationship would belong to it: it goes round them. */
writingRules.push((page, line) => {
  if (!line.master?.startsWith('db.')) return [];
  const own = ENDS.map(end => rowOf(page, line.id, end));
  return marksOn(page).filter(({ row }) => !own.includes(row));
});
