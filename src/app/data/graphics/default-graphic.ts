import type { DataGraphic, Doc, Page, Recordset } from '../../core/types/index.ts';
import { original, plain } from '../../core/update.ts';
import { newId } from '../../lib/ids.ts';
import { columnsOf } from '../recordsets/recordset.ts';
import { onFreeSide } from './free-side.ts';

/** Columns that a new table shows on its shapes. */
const SHOWN = 3;

/** The data graphic for shapes that are linked to a new table: its first columns as texts, but for what the shapes say. */
function defaultDataGraphic(recordset: Recordset, said: string): DataGraphic {
  const shown = columnsOf(recordset).filter(({ name, hidden }) => name !== said && !hidden);
  return {
    id: newId('dg'),
    name: 'Data Graphic',
    items: shown.slice(0, SHOWN).map(({ name }) => ({ id: newId('dgi'), kind: 'text', field: name, label: true })),
  };
}

/** The data graphic that other shapes linked to the same table show; the first one when that is mixed. */
function graphicInUse(doc: Doc, rs: string): string | undefined {
  for (const { shapes } of doc.pages) {
    for (const { dlink, dg } of Object.values(shapes)) if (dg && dlink?.rs === rs && doc.dataGraphics[dg]) return dg;
  }
  return undefined;
}

/**
 * Shows the data of shapes that were just linked, where they have no data graphic: the one that the table's other shapes
 * show, or a new one when the drawing has none at all.
 */
export function showLinked(doc: Doc, page: Page, linked: Recordset, ids: readonly string[]): void {
  const recordset = original(linked);
  const before = original(doc);
  const bare = ids.filter(id => !page.shapes[id]?.dg);
  if (bare.length === 0) return;
  let id = graphicInUse(before, recordset.id);
  if (!id && Object.keys(before.dataGraphics).length === 0) {
    const graphic = defaultDataGraphic(recordset, page.shapes[bare[0]!]?.dlink?.match?.column ?? recordset.key);
    if (graphic.items.length === 0) return;
    // New shapes are given room for what they show.
    const old = bare.filter(id => Object.hasOwn(original(page).shapes, id));
    graphic.items = onFreeSide(before, plain(page), old, graphic.items);
    doc.dataGraphics[graphic.id] = graphic;
    id = graphic.id;
  }
  if (id) for (const shape of bare) page.shapes[shape]!.dg = id;
}
