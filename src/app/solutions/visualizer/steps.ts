import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { numberLength, textBesideNumber } from '../../core/model/shape-number.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { textHeight } from '../../core/recalc/text-height.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { DataField, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { fieldKey, findField } from '../../data/fields.ts';
import { isDay } from '../../lib/days.ts';
import { type ColumnMap, nextOf, type StepRow } from './process-link.ts';
import { oneAround } from './step-shapes.ts';
import { newStepMaster } from './step-types.ts';

/** A step grows for its text up to so many tenths of its usual size. */
const MOST_TENTHS = 40;

/** The columns of a table that hold nothing but days. */
export const dayColumns = (rows: readonly StepRow[]): ReadonlySet<string> =>
  new Set(
    Object.keys(rows[0] ?? {}).filter(
      column => rows.some(row => row[column]) && rows.every(row => !row[column] || isDay(row[column])),
    ),
  );

/** The shape data of a step: one field for each column but its description, and what the user added. */
function rowData({ data: old, sol }: Shape, row: StepRow, { desc }: ColumnMap, days: ReadonlySet<string>): DataField[] {
  const data = [...(old ?? [])];
  for (const [column, value] of Object.entries(row)) {
    if (column === desc) continue;
    const field = findField(data, column);
    if (!field) data.push({ key: fieldKey(column), label: column, type: days.has(column) ? 'date' : 'string', value });
    // What the user has changed on the shape stays while the table says what it did.
    else if (field.value !== value && sol?.dvCells?.[column] !== value) data[data.indexOf(field)] = { ...field, value };
  }
  return data;
}

const isSameData = (a: readonly DataField[] = [], b: readonly DataField[] = []): boolean =>
  a.length === b.length && a.every((field, i) => field === b[i]);

/** Writes on a shape of a draft page what its row says; tells whether anything changed. `days` are the columns of days. */
export function fillStep(page: Page, id: string, row: StepRow, map: ColumnMap, days: ReadonlySet<string>): boolean {
  const now = plain(page.shapes[id]!);
  const shape = page.shapes[id]!;
  let isChanged = false;
  const text = row[map.desc] || row[map.id]!;
  const said = textBesideNumber(now);
  if (said !== text && (said || !now.sol?.numbered)) {
    // A number beside the text stays.
    const { start, end } = now.sol?.numbered ? numberLength(now) : { start: 0, end: 0 };
    const whole = plainTextOf(now);
    shape.text = textOf(whole.slice(0, start) + text + whole.slice(whole.length - end));
    isChanged = true;
  }
  const data = rowData(now, row, map, days);
  if (!isSameData(now.data, data)) {
    shape.data = data;
    isChanged = true;
  }
  const alt = map.alt === undefined ? '' : row[map.alt];
  const wasAlt = map.alt === undefined ? undefined : findField(now.data, map.alt)?.value;
  if (alt ? now.alt?.desc !== alt : wasAlt && now.alt?.desc === wasAlt) {
    shape.alt = { ...now.alt, desc: alt ?? '' };
    isChanged = true;
  }
  if (row[map.id] && now.sol?.dvId !== row[map.id]) shape.sol = { ...now.sol, dvId: row[map.id] };
  return isChanged;
}

/** Adds the step of a row to a draft page, large enough for its text; gives its id. */
export function addStep(
  doc: Doc,
  page: Page,
  row: StepRow,
  map: ColumnMap,
  days: ReadonlySet<string>,
  type: string,
  at: Point,
): string {
  const { id } = placeMaster(doc, page, builtinMaster(newStepMaster(type))!, at.x, at.y);
  fillStep(page, id, row, map, days);
  // The letters may come near the outline above and below, as they do in shapes of the usual size.
  const made = plain(page.shapes[id]!);
  const block = { ...made.style?.block, marginT: 0, marginB: 0 };
  const step = { ...made, style: { ...made.style, block } };
  const theme = themeOf(doc, page);
  const sized = (tenths: number) => ({ ...step, w: (step.w * tenths) / 10, h: (step.h * tenths) / 10 });
  const holdsText = (shape: Shape) => textHeight(doc, shape, theme) <= shape.h;
  let tenths = 10;
  while (tenths < MOST_TENTHS && !holdsText(sized(tenths))) tenths++;
  const { w, h } = sized(tenths);
  Object.assign(page.shapes[id]!, { w, h });
  return id;
}

interface Way {
  from: string;
  to: string;
  label: string;
}

/** The ways between steps that a table asks for; `shapes` are the shapes of the rows. */
function waysOf(rows: readonly StepRow[], shapes: readonly string[], map: ColumnMap): Way[] {
  const byId = new Map<string, string>();
  for (const [i, row] of rows.entries()) if (!byId.has(row[map.id]!)) byId.set(row[map.id]!, shapes[i]!);
  return rows.flatMap((row, i) =>
    nextOf(row, map).flatMap(({ id, label }) => {
      const to = byId.get(id);
      return to === undefined ? [] : { from: shapes[i]!, to, label };
    }),
  );
}

/**
 * Connectors of a draft page that the user has drawn belong to the table once that names their way: later it may say that
 * they lead elsewhere.
 */
export function handOver(page: Page, rows: readonly StepRow[], shapes: readonly string[], map: ColumnMap): void {
  const now = plain(page);
  const steps = new Set(shapes);
  const named = new Set(waysOf(rows, shapes, map).map(({ from, to }) => `${from} ${to}`));
  for (const { id, kind, conn, sol } of Object.values(now.shapes)) {
    if (kind !== 'line' || !conn?.begin || !conn.end || sol?.dvConn) continue;
    const [from, to] = [conn.begin, conn.end].map(end => oneAround(now, end.shape, steps));
    if (named.has(`${from} ${to}`)) page.shapes[id]!.sol = { ...sol, dvConn: true };
  }
}

/**
 * Joins steps of a draft page as their rows say. Connectors that were drawn so before and still hold stay as the user has
 * made them; says whether any changed.
 */
export function joinSteps(
  doc: Doc,
  page: Page,
  rows: readonly StepRow[],
  shapes: readonly string[],
  map: ColumnMap,
): boolean {
  const now = plain(page);
  const keyOf = ({ from, to }: Pick<Way, 'from' | 'to'>) => `${from} ${to}`;
  const steps = new Set(shapes);
  const old = new Map<string, Shape[]>();
  const drawn = new Map<string, string>();
  for (const line of Object.values(now.shapes)) {
    const { begin, end } = line.conn ?? {};
    if (line.kind !== 'line' || !(line.sol?.dvConn || (begin && end))) continue;
    const [from, to] = [begin, end].map(at => at && oneAround(now, at.shape, steps));
    if (!line.sol?.dvConn) {
      if (from && to) drawn.set(keyOf({ from, to }), line.id);
      continue;
    }
    // What leads to a step that is no row, such as a copy, is the user's.
    if (begin && end && now.shapes[begin.shape] && now.shapes[end.shape] && !(from && to)) continue;
    const key = from && to ? keyOf({ from, to }) : '';
    old.set(key, [...(old.get(key) ?? []), line]);
  }
  let isChanged = false;
  for (const way of waysOf(rows, shapes, map)) {
    const own = drawn.get(keyOf(way));
    const line = old.get(keyOf(way))?.shift() ?? (own === undefined ? undefined : now.shapes[own]);
    drawn.delete(keyOf(way));
    // A way that the user has drawn belongs to the table once that names it.
    if (line && !line.sol?.dvConn) page.shapes[line.id]!.sol = { ...line.sol, dvConn: true };
    if (line && plainTextOf(line) === way.label) continue;
    isChanged = true;
    if (line) page.shapes[line.id]!.text = textOf(way.label);
    else connect(doc, page, way);
  }
  const left = [...old.values()].flat().map(({ id }) => id);
  deleteShapes(page, left, { ofItself: true });
  return isChanged || left.length > 0;
}

function connect(doc: Doc, page: Page, { from, to, label }: Way): void {
  const line = placeMaster(doc, page, builtinMaster('conn.dynamic')!, 0, 0, label ? { text: label } : {});
  line.conn = {
    route: 'rightAngle',
    dynamic: true,
    jumps: true,
    textPos: 0.5,
    begin: { shape: from },
    end: { shape: to },
  };
  line.sol = { ...line.sol, dvConn: true };
}
