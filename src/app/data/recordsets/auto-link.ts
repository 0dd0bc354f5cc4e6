import { plainTextOf } from '../../core/model/rich-text.ts';
import type { DataRow, LinkMatch, Page, Recordset, Shape } from '../../core/types/index.ts';
import { original } from '../../core/update.ts';
import { atOnce, type Pieces } from '../../lib/pieces.ts';
import { dataValue, fieldKey, isAmount } from '../fields.ts';
import { countsRows } from './counting-column.ts';
import { fieldPlaces, linkRow } from './link-row.ts';
import { columnsOf } from './recordset.ts';
import { shapeFieldKeys } from './shape-fields.ts';

/** Stands for the text of shapes where a field of theirs is named. */
export const SHAPE_TEXT = '#text';

/** A text as it is compared: other systems write names in capitals, or with more blanks. */
export const compared = (text = ''): string => text.trim().replace(/\s+/g, ' ').toLowerCase();

/** An identifier as far as other programs leave it alone: spreadsheets take the zeros from the beginning of numbers. */
export const inShort = (value = ''): string => compared(value).replace(/^0+(?=\d+$)/, '');

const linesOf = (shape: Shape): string[] => plainTextOf(shape).split('\n').map(compared);

/** Stands for one line of the text of shapes that say more than their row does, such as the number of a room. */
const lineField = (line: number): string => `${SHAPE_TEXT} ${line + 1}`;
const LINE = /^#text (\d+)$/;

/** What a shape says in a field, as it is compared with the cells of rows. */
export function saidBy(shape: Shape, field: string): string {
  const line = LINE.exec(field)?.[1];
  if (line) return linesOf(shape)[Number(line) - 1] ?? '';
  return compared(field === SHAPE_TEXT ? plainTextOf(shape) : dataValue(shape, field));
}

export const canBeLinked = ({ kind, sol }: Shape): boolean => kind !== 'line' && kind !== 'guide' && !sol?.background;

/** The shapes of a page that rows of a recordset can be linked to, by what stands in a field of theirs. */
function shapesByValue(page: Page, rs: string, field: string, ids?: readonly string[]): Map<string, Shape[]> {
  const found = new Map<string, Shape[]>();
  const among = ids && new Set(ids);
  for (const shape of Object.values(page.shapes)) {
    if (!canBeLinked(shape) || among?.has(shape.id) === false) continue;
    const value = saidBy(shape, field);
    // What shows the rows of another table goes on doing so.
    if (!value || (shape.dlink && shape.dlink.rs !== rs)) continue;
    const same = found.get(value);
    if (same) same.push(shape);
    else found.set(value, [shape]);
  }
  return found;
}

/**
 * The shapes that say a value in one of several lines, where no other shape does and none says only that. Numbers below the
 * first line are amounts.
 */
function shapesByLine(
  page: Page,
  rs: string,
  whole: ReadonlyMap<string, Shape[]>,
  ids?: readonly string[],
): Map<string, { shape: Shape; line: number }> {
  const found = new Map<string, { shape: Shape; line: number }[]>();
  for (const shape of [...shapesByValue(page, rs, SHAPE_TEXT, ids).values()].flat()) {
    const lines = linesOf(shape);
    if (lines.filter(Boolean).length < 2) continue;
    for (const [line, value] of lines.entries()) {
      if (!value || whole.has(value) || (line > 0 && isAmount(value))) continue;
      found.set(value, [...(found.get(value) ?? []), { shape, line }]);
    }
  }
  return new Map([...found].flatMap(([value, [one, other]]) => (one && !other ? [[value, one] as const] : [])));
}

/** The rows for each of the wanted values. */
function* rowsOf(
  recordset: Recordset,
  column: string,
  wanted: ReadonlyMap<string, unknown>,
): Pieces<Map<string, DataRow[]>> {
  const rows = new Map<string, DataRow[]>();
  for (const [at, row] of recordset.rows.entries()) {
    const value = compared(row.cells[column] ?? '');
    const same = rows.get(value);
    if (same) same.push(row);
    else if (wanted.has(value)) rows.set(value, [row]);
    if (at % 1000 === 0) yield;
  }
  return rows;
}

/**
 * The row of each shape, of several that say the same, such as vacancies or namesakes: the one that agrees most with its
 * other fields, and where these don't tell, one that no other shape has.
 */
function rowsFor(shapes: readonly Shape[], rows: readonly DataRow[], recordset: Recordset): DataRow[] {
  const [first, second] = rows;
  if (!second) return shapes.map(() => first!);
  const columns = columnsOf(recordset);
  const taken = new Map<DataRow, number>();
  return shapes.map(({ data = [] }) => {
    const said = fieldPlaces(columns, data).map(at => compared(data[at]?.value));
    // A field may be called otherwise than its column.
    const others = new Set(data.map(({ value }) => compared(value)));
    const agreeing = ({ cells }: DataRow) =>
      columns.filter(({ name }, i) => {
        const cell = compared(cells[name]);
        return cell && (said[i] ? said[i] === cell : others.has(cell));
      }).length;
    let best = first!;
    let most = agreeing(best);
    for (const row of rows.slice(1)) {
      const more = agreeing(row) - most || (taken.get(best) ?? 0) - (taken.get(row) ?? 0);
      if (more <= 0) continue;
      best = row;
      most = agreeing(row);
    }
    taken.set(best, (taken.get(best) ?? 0) + 1);
    return best;
  });
}

/** How well a column and what shapes say go together. */
interface Fit extends LinkMatch {
  /** Values that stand in one row only, and on shapes. */
  rows: number;
  shapes: number;
}

/**
 * Counts what the values of a column, with the rows that have them, find among the shapes that say something in a field.
 * Only names tell which shape is meant: of fields neither a status counts that many rows and shapes share, nor a number,
 * unless the column is called like the field. A column in which most of them stand for several rows each says where things
 * are, such as devices in a rack, and names none.
 */
function fitOf(match: LinkMatch, values: ReadonlyMap<string, number>, shapes: ReadonlyMap<string, Shape[]>): Fit {
  const fit: Fit = { ...match, rows: 0, shapes: 0 };
  const isText = match.field === SHAPE_TEXT;
  const isNamesake = compared(fieldKey(match.column)) === compared(match.field);
  let all = 0;
  let places = 0;
  for (const [value, { length }] of shapes) {
    all += length;
    const times = values.get(value);
    if (!times || !(isText || isNamesake || !isAmount(value))) continue;
    if (times === 1) fit.rows++;
    // As many shapes as rows are namesakes.
    else if (times > length) places++;
    fit.shapes += length;
  }
  return places <= fit.rows && (isText || fit.rows * 2 > all) ? fit : { ...match, rows: 0, shapes: 0 };
}

/** How many rows have each value of a column. */
function* valuesOf({ rows }: Recordset, column: string): Pieces<Map<string, number>> {
  const values = new Map<string, number>();
  for (const [at, { cells }] of rows.entries()) {
    const value = compared(cells[column]);
    values.set(value, (values.get(value) ?? 0) + 1);
    if (at % 1000 === 0) yield;
  }
  return values;
}

/**
 * The column and the field of shapes, or their text, by which the most rows find their shapes on a page; nothing when none
 * does.
 */
export function* bestMatch(page: Page, recordset: Recordset): Pieces<LinkMatch | undefined> {
  const fields = [SHAPE_TEXT, ...shapeFieldKeys(page)].map(
    field => [field, shapesByValue(page, recordset.id, field)] as const,
  );
  const texts = fields[0]![1];
  const lines = [...shapesByLine(page, recordset.id, texts)].map(([value, { shape }]): [string, Shape[]] => [
    value,
    [shape],
  ]);
  if (lines.length > 0) fields.push([SHAPE_TEXT, new Map([...texts, ...lines])]);
  const { key, columns } = recordset;
  let best: Fit | undefined;
  let running: Fit | undefined;
  for (const column of new Set([key, ...columns])) {
    const values = yield* valuesOf(recordset, column);
    for (const [field, shapes] of fields) {
      const fit = fitOf({ column, field }, values, shapes);
      const counts = field === SHAPE_TEXT ? countsRows(compared(column), values, fit.rows) : undefined;
      if (counts) {
        if (counts === 'maybe' && fit.rows > (running?.rows ?? 0)) running = fit;
        continue;
      }
      const more = fit.rows - (best?.rows ?? 0) || fit.shapes - (best?.shapes ?? 0);
      if (more > 0) best = fit;
      yield;
    }
  }
  // Numbers from 1 on are on many shapes by chance: they give way to what links about as many.
  if (running && running.rows > 2 * (best?.rows ?? 0) && running.shapes > (best?.shapes ?? 0)) best = running;
  return best && { column: best.column, field: best.field };
}

/** Links the shapes of a draft page whose text or field equals a cell of the column; gives their ids. */
export function autoLinkShapes(page: Page, recordset: Recordset, match: LinkMatch, ids?: readonly string[]): string[] {
  const { column, field } = match;
  const shapes = shapesByValue(original(page), recordset.id, field, ids);
  const lines = field === SHAPE_TEXT ? shapesByLine(original(page), recordset.id, shapes, ids) : undefined;
  const rows = atOnce(rowsOf(original(recordset), column, new Map<string, unknown>([...shapes, ...(lines ?? [])])));
  const linked: string[] = [];
  const ofLines = [...rows].flatMap(([value, [row, other]]) => {
    const found = lines?.get(value);
    return found && row && !other ? [{ ...found, row }] : [];
  });
  for (const { shape, line, row } of ofLines) {
    // Two lines that name two rows don't tell which is meant, nor one beside the whole text.
    const isClear =
      ofLines.every(other => other.shape !== shape || other.row === row) && !rows.has(saidBy(shape, field));
    const by = { column, field: lineField(line) };
    if (isClear && linkRow(page.shapes[shape.id]!, recordset, row.id, by)) linked.push(shape.id);
  }
  for (const [value, same] of rows) {
    const those = shapes.get(value) ?? [];
    for (const [i, row] of rowsFor(those, same, original(recordset)).entries()) {
      const { id } = those[i]!;
      if (linkRow(page.shapes[id]!, recordset, row.id, match)) linked.push(id);
    }
  }
  return linked;
}

/** What tells by which column shapes found their rows, such as ' by "Name"'. */
export const byWhat = ({ column, field }: LinkMatch): string =>
  field === SHAPE_TEXT || compared(field) === compared(column) || field === fieldKey(column)
    ? ` by "${column}"`
    : ` by "${column}" and their "${field}"`;

/** How many of the shapes are linked to a recordset now: protected ones stayed as they were. */
export const countLinked = ({ shapes }: Page, rs: string, ids: readonly string[]): number =>
  ids.filter(id => shapes[id]?.dlink?.rs === rs).length;
