import { recalcHooks } from '../core/registries/hooks.ts';
import { tableWidth } from '../generators/business/db-table.ts';
import { rowScale } from '../generators/business/row-scale.ts';
import { umlWidth } from '../generators/business/uml-class.ts';
import { isTable } from './database/table-rows.ts';
import { isClass } from './uml-class/rows.ts';

/** A class or table whose font size changes makes room for its rows, and takes no more of the page than they need. */
recalcHooks.add((_doc, before, page, changed, base) => {
  for (const id of before ? changed : []) {
    const [was, now] = [before!.shapes[id], base.shapes[id]];
    if (!was || !now || was.style === now.style || was.w !== now.w || was.h !== now.h) continue;
    const width = isTable(now) ? tableWidth(now.sol.table) : isClass(now) ? umlWidth(now.sol.uml) : undefined;
    const k = rowScale(now);
    if (width === undefined || k === rowScale(was)) continue;
    Object.assign(page.shapes[id]!, { w: Math.max(now.w, k * width), h: (k / rowScale(was)) * now.h });
  }
});
