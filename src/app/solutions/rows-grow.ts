import { recalcHooks } from '../core/registries/hooks.ts';
import type { Shape } from '../core/types/index.ts';
import { tableScale, tableWidth } from '../generators/business/db-table.ts';
import { nameScale } from '../generators/business/row-scale.ts';
import { umlScale, umlWidth } from '../generators/business/uml-class.ts';
import { isTable } from './database/table-rows.ts';
import { isClass } from './uml-class/rows.ts';

function rowsOf(shape: Shape): { width: number; scale: number } | undefined {
  if (isTable(shape)) return { width: tableWidth(shape.sol.table), scale: tableScale(shape) };
  return isClass(shape) ? { width: umlWidth(shape.sol.uml), scale: umlScale(shape) } : undefined;
}

/** A class or table whose font size changes makes room for its rows, and takes no more of the page than they need. */
recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of before ? changed : []) {
    const [was, now] = [before!.shapes[id], base.shapes[id]];
    if (!was || !now || was.style === now.style || was.w !== now.w || was.h !== now.h) continue;
    const k = nameScale(now);
    if (k === nameScale(was)) continue;
    const [old, rows] = [rowsOf(was), rowsOf(now)];
    if (old && rows)
      Object.assign(page.shapes[id]!, { w: Math.max(now.w, k * rows.width), h: (k / old.scale) * now.h });
  }
});
