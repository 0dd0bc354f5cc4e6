import { shapeGeometry } from '../style/geometry.ts';
import type { ConnEnd, Doc, Page } from '../types/index.ts';
import { deepCopy, plain } from '../update.ts';
import { followCells, withoutRow } from './rename-cells.ts';

/**
 * Deletes a connection point of a shape, counted from 0, on a draft page. What was glued to it is glued to the shape as a
 * whole; glue and formulas follow the points behind it, which move up by one.
 */
export function deleteConnPoint(doc: Doc, page: Page, id: string, index: number): void {
  const target = page.shapes[id];
  const now = plain(page);
  const points = target ? shapeGeometry(plain(doc), now.shapes[id]!).cxn : [];
  if (!target || !points[index]) return;
  target.conns = points.filter((_point, at) => at !== index).map(point => deepCopy(point));

  for (const other of gluedTo(now, id)) {
    const shape = page.shapes[other]!;
    for (const end of [shape.conn?.begin, shape.conn?.end, shape.oneD?.begin, shape.oneD?.end]) {
      if (end?.shape === id) forgetPoint(end, index);
    }
    if (shape.glue2d?.shape !== id) continue;
    if (shape.glue2d.point === index) delete shape.glue2d;
    else if (shape.glue2d.point > index) shape.glue2d.point--;
  }

  const { rename, gone } = withoutRow(/^(Connections\.(?:X|Y|DirX|DirY|Type))(\d+)$/i, index + 1);
  followCells(doc, page, { t: 'shape', s: target }, rename, gone);
}

/** Shapes with an end or a side at a connection point of the given one. */
const gluedTo = (page: Page, id: string): string[] =>
  Object.values(page.shapes)
    .filter(({ conn, oneD, glue2d }) =>
      [conn?.begin, conn?.end, oneD?.begin, oneD?.end, glue2d].some(
        end => end?.shape === id && end.point !== undefined,
      ),
    )
    .map(shape => shape.id);

function forgetPoint(end: ConnEnd, index: number): void {
  if (end.point === index) delete end.point;
  else if (end.point !== undefined && end.point > index) end.point--;
}
