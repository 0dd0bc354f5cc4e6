import { shapeBounds } from '../core/model/frame.ts';
import { recalcHooks } from '../core/registries/hooks.ts';
import type { Shape } from '../core/types/index.ts';
import { tableScale, tableWidth } from '../generators/business/db-table.ts';
import { nameScale } from '../generators/business/row-scale.ts';
import { umlScale, umlWidth } from '../generators/business/uml-class.ts';
import { isTable } from './database/table-rows.ts';
import { waysAside } from './uml-class/neighbours.ts';
import { growToRows, isClass } from './uml-class/rows.ts';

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

/**
 * A class that gets other rows has room for them, and its neighbours move aside, as those of a table do. A class to which the
 * user gives another width keeps that, with its long rows broken.
 */
recalcHooks.add(edit => {
  const { before, page, changed, base } = edit;
  for (const id of before ? [...changed] : []) {
    const [was, now] = [before!.shapes[id], base.shapes[id]];
    if (!was || !now || was === now || was.style !== now.style) continue;
    const makeRoom = () => {
      for (const [other, { x, y }] of waysAside(edit.now(), id, shapeBounds(before!, was))) edit.move([other], x, y);
    };
    if (isTable(was) && isTable(now) && was.sol.table !== now.sol.table) makeRoom();
    if (!isClass(was) || !isClass(now)) continue;
    const [old, uml] = [was.sol.uml, now.sol.uml];
    if (old !== uml) {
      growToRows(page.shapes[id]!, umlScale(was));
      makeRoom();
    } else if (was.w !== now.w) {
      const shape = page.shapes[id]!;
      shape.sol = { ...now.sol, uml: { ...uml, isSized: true } };
      growToRows(shape, umlScale(was));
    }
  }
});
