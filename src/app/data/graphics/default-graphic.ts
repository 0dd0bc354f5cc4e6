import { isEqual } from '../../core/equal.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import type { DataGraphic, DataGraphicItem, DataRow, Doc, Page, Recordset, Shape } from '../../core/types/index.ts';
import { original, plain } from '../../core/update.ts';
import { newId } from '../../lib/ids.ts';
import { findField } from '../fields.ts';
import { columnsOf } from '../recordsets/recordset.ts';
import { saysItself, standsInText } from './data-graphic.tsx';
import { allOnFreeSide, onFreeSide } from './free-side.ts';

/** Columns that a new table shows on its shapes. */
const SHOWN = 3;

/** So many of the entries of a column name other rows, if it does so at all: some managers are in no row. */
const MOST = 0.8;

/** The columns by which the rows of a chart name each other: its lines say the same. */
function waysIn({ rows, columns }: Recordset): Set<string> {
  const cellOf = ({ cells }: DataRow, column: string) => cells[column]?.trim() ?? '';
  const ways = new Set<string>();
  for (const key of columns) {
    const ids = new Set(rows.map(row => cellOf(row, key)).filter(Boolean));
    // All vacancies have one name.
    if (ids.size <= rows.length / 2) continue;
    for (const column of columns) {
      const filled = rows.filter(row => cellOf(row, column));
      const named = filled.filter(row => ids.has(cellOf(row, column)) && cellOf(row, column) !== cellOf(row, key));
      if (named.length > 0 && named.length >= MOST * filled.length) ways.add(key).add(column);
    }
  }
  return ways;
}

/** The data graphic for shapes that are linked to a new table: its first columns as texts, but for what the shapes say. */
function defaultDataGraphic(recordset: Recordset, said: string, shapes: readonly Shape[]): DataGraphic {
  const ways = shapes.every(({ sol }) => sol?.org) ? waysIn(recordset) : undefined;
  // What all of many shapes say means the same, also where they have it in two fields.
  const says = shapes.length > 1 ? standsInText : saysItself;
  const isSaid = (column: string) =>
    shapes.every(shape => {
      const field = findField(shape.data, column);
      return !field?.value.trim() || says(shape, field);
    });
  const shown = columnsOf(recordset).filter(
    ({ name, hidden }) => name !== said && !hidden && !ways?.has(name) && !isSaid(name),
  );
  return {
    id: newId('dg'),
    name: recordset.name,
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

const isLinked = ({ pages }: Doc, rs: string): boolean =>
  pages.some(({ shapes }) => Object.values(shapes).some(({ dlink }) => dlink?.rs === rs));

/** Whether a linked shape is called like its row. */
const isNamed = (shape: Shape, { key }: Recordset): boolean =>
  plainTextOf(shape).trim() === findField(shape.data, key)?.value.trim();

/**
 * Lets the texts of a data graphic go elsewhere when further shapes show them, unless the user has given them a place. What
 * all shapes said themselves until now comes to them, if the new ones don't.
 */
function findRoom(doc: Doc, page: Page, id: string, further: readonly string[], recordset: Recordset): void {
  const before = original(doc);
  const { items, defaultPos } = before.dataGraphics[id]!;
  const [was, now] = [original(page), plain(page)];
  const old = further.filter(shape => Object.hasOwn(was.shapes, shape));
  const showing = Object.values(was.shapes).filter(({ dg }) => dg === id);
  if (defaultPos || old.length === 0 || showing.length === 0 || items.some(({ kind }) => kind !== 'text')) return;
  const { key } = recordset;
  const lacksName =
    items.every(({ field }) => field !== key) &&
    showing.every(shape => isNamed(shape, recordset)) &&
    old.some(shape => !isNamed(now.shapes[shape]!, recordset));
  const name: DataGraphicItem[] = lacksName ? [{ id: newId('dgi'), kind: 'text', field: key, label: true }] : [];
  const ids = showing.map(shape => shape.id);
  const unplaced = items.map(({ pos: _, room: __, wraps: ___, ...rest }) => rest);
  const isPlaced = !isEqual(items, allOnFreeSide(before, was, ids, unplaced));
  const placed = isPlaced
    ? [...name.map(item => ({ ...items[0], ...item })), ...items]
    : // Where there isn't room for all, names say more than the rest.
      (lacksName ? onFreeSide : allOnFreeSide)(before, now, [...ids, ...old], [...name, ...unplaced]);
  if (!isEqual(items, placed)) doc.dataGraphics[id]!.items = placed;
}

/**
 * Shows the data of shapes that were just linked, where they have no data graphic: the one that the table's other shapes
 * show, or a new one when the drawing has none at all.
 */
export function showLinked(doc: Doc, page: Page, linked: Recordset, ids: readonly string[]): void {
  const recordset = original(linked);
  const before = original(doc);
  const now = plain(page);
  const bare = ids.filter(id => !now.shapes[id]?.dg);
  if (bare.length === 0) return;
  let id = graphicInUse(before, recordset.id);
  // Where the table's other shapes show nothing, the user wants it so.
  if (!id && !isLinked(before, recordset.id)) {
    const areNamed = bare.every(id => isNamed(now.shapes[id]!, recordset));
    // People linked to desks have their names to show.
    const said = now.shapes[bare[0]!]?.dlink?.match?.column ?? (areNamed ? recordset.key : '');
    const graphic = defaultDataGraphic(
      recordset,
      said,
      bare.map(id => now.shapes[id]!),
    );
    if (graphic.items.length === 0) return;
    // New shapes are given room for what they show.
    const old = bare.filter(id => Object.hasOwn(original(page).shapes, id));
    graphic.items = onFreeSide(before, plain(page), old, graphic.items);
    doc.dataGraphics[graphic.id] = graphic;
    id = graphic.id;
  } else if (id) findRoom(doc, page, id, bare, recordset);
  if (id) for (const shape of bare) page.shapes[shape]!.dg = id;
}
