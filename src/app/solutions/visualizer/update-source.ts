import { isEqual } from '../../core/equal.ts';
import { centerOf } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { textBesideNumber } from '../../core/model/shape-number.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { dataValue, findField } from '../../data/fields.ts';
import { isChosenSource, noteSource } from '../../data/recordsets/known-sources.ts';
import { backUp } from '../../lib/back-up.ts';
import { bridge } from '../../lib/bridge.ts';
import { counted } from '../../lib/counted.ts';
import { base, extOf } from '../../lib/file-name.ts';
import { readTableFile } from '../../lib/tables/read-table-file.ts';
import { type NewRow, replaceRows } from '../../lib/tables/replace-rows.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import { writeXlsx } from '../../lib/tables/write-xlsx.ts';
import { fromDisk, readUserFile, writeUserFile } from '../../lib/user-files.ts';
import { ask } from '../../ui/message.ts';
import { isElsewhere, warningOf } from '../../ui/other-computers.ts';
import { frameAt, frameOf, frameSeparators } from '../lanes/chart.ts';
import { nameOf, phaseAround } from './into-phase.ts';
import { newNames, noteNames, placesOf } from './place-names.ts';
import {
  type ColumnMap,
  headerOf,
  knownRows,
  linkOf,
  listOf,
  phaseNames,
  ROLES,
  type Role,
  rowsOf,
  type StepRow,
} from './process-link.ts';
import { allSteps, oneAround } from './step-shapes.ts';
import { fitsType, masterForType, typeOfMaster } from './step-types.ts';
import { handOver } from './steps.ts';

interface Step {
  shape: Shape;
  cells: Record<Role, string>;
}

/**
 * What a page says of the steps of its process, each with an id. `rowsWith` tells how many rows of the table have an id: a
 * copy of a step gets one of its own.
 */
export function diagramSteps(page: Page, map: ColumnMap, rowsWith?: (id: string) => number): Step[] {
  const shapes = allSteps(page);
  const taken = new Set(shapes.map(({ sol }) => sol?.dvId));
  const used = new Map<string, number>();
  let number = 1;
  const ids = new Map<string, string>();
  for (const { id, sol } of shapes) {
    const own = sol?.dvId ?? '';
    const times = used.get(own) ?? 0;
    used.set(own, times + 1);
    const isOwn = own && times < Math.max(1, rowsWith?.(own) ?? 1);
    while (!isOwn && (taken.has(`P${number}`) || rowsWith?.(`P${number}`))) number++;
    ids.set(id, isOwn ? own : `P${number++}`);
  }
  const ways = new Map<string, { id: string; label: string }[]>();
  for (const line of Object.values(page.shapes)) {
    const { begin, end } = line.conn ?? {};
    if (line.kind !== 'line' || !begin || !end) continue;
    const to = ids.get(oneAround(page, end.shape, ids) ?? '');
    const from = oneAround(page, begin.shape, ids);
    if (to && from) ways.set(from, [...(ways.get(from) ?? []), { id: to, label: oneLine(line) }]);
  }
  const hasLanes = placesOf(page, 'lane').length > 0;
  return shapes.map(shape => {
    const next = ways.get(shape.id) ?? [];
    // A comma would begin the label of the next connector.
    const labels = next.map(({ label }) => (next.length > 1 ? label.replace(/\s*[,;]\s*/g, ' ') : label)).join(',');
    const unit = page.shapes[topAncestor(page, shape.id)]!;
    const home = page.shapes[unit.memberOf ?? ''];
    const frame = frameOf(page, unit);
    const hasPhases = frame !== undefined && frameSeparators(page, frame).length > 0;
    const phase = hasPhases ? phaseAround(page, frame, unit) : undefined;
    // A step that was taken out of the chart still has the names of its last lane and phase.
    const isOutside = hasLanes && !home && !frameAt(page, centerOf(shapeBounds(page, unit)));
    const cells = {
      id: ids.get(shape.id)!,
      desc: textBesideNumber(shape).trim(),
      next: next.map(({ id }) => id).join(','),
      label: /^,*$/.test(labels) ? '' : labels,
      type: typeOfMaster(shape.master),
      lane: home ? nameOf(home) : isOutside ? '' : fieldOf(shape, map.lane),
      phase: phase ? nameOf(phase) : hasPhases || isOutside ? '' : fieldOf(shape, map.phase),
      alt: shape.alt?.desc ?? shape.alt?.title ?? '',
    };
    return { shape, cells };
  });
}

const oneLine = (shape: Shape) => plainTextOf(shape).trim();

const fieldOf = (shape: Shape, name: string | undefined): string => (name && dataValue(shape, name)) || '';

const rolesOf = (map: ColumnMap): Role[] => ROLES.filter(role => map[role] !== undefined);

/** The steps of a page as a table with the mapped columns. */
export function diagramRows(page: Page, map: ColumnMap): string[][] {
  const roles = rolesOf(map);
  return [roles.map(role => map[role]!), ...diagramSteps(page, map).map(({ cells }) => roles.map(role => cells[role]))];
}

/**
 * Notes on a draft page which rows its table has, and on its steps what the diagram says of them: later that tells what was
 * changed in which of the two. `news` is what the table doesn't know yet.
 */
export function noteSaid(page: Page, map: ColumnMap, rows: readonly StepRow[], news?: News): void {
  const roles = new Set<string | undefined>(Object.values(map));
  const rowOf = new Map(rows.map(row => [row[map.id], row]));
  const names = { lane: newNames(plain(page), 'lane'), phase: newNames(plain(page), 'phase') };
  for (const { shape, cells } of diagramSteps(plain(page), map)) {
    const { dvId, dvSaid, dvCells } = shape.sol ?? {};
    if (!dvId) continue;
    const others = Object.fromEntries(Object.entries(rowOf.get(dvId) ?? {}).filter(([column]) => !roles.has(column)));
    if (!isEqual(dvCells ?? {}, others)) page.shapes[shape.id]!.sol!.dvCells = others;
    const said = { ...cells };
    for (const role of ['lane', 'phase'] as const) {
      const cell = rowOf.get(dvId)?.[map[role] ?? ''];
      if (cell && names[role].get(cell) === cells[role]) said[role] = cell;
    }
    for (const role of Object.keys(news?.get(shape.id) ?? {}) as Role[]) said[role] = dvSaid?.[role] ?? '';
    if (!isEqual(dvSaid, said)) page.shapes[shape.id]!.sol!.dvSaid = said;
  }
  noteNames(page, map, rows);
  noteRows(
    page,
    rows.map(row => row[map.id]!),
  );
}

function noteRows(page: Page, rows: readonly string[]): void {
  const dv = plain(page).dv as { rows?: unknown } | undefined;
  if (dv && !isEqual(dv.rows, rows)) page.dv = { ...dv, rows };
}

/** What the diagram says of its steps and their rows don't, by shape. */
export type News = ReadonlyMap<string, Partial<Record<Role, string>>>;

/** What changes together. */
const TOGETHER: readonly Role[][] = [['desc'], ['next', 'label'], ['type'], ['lane'], ['phase'], ['alt']];

/** What was changed in the diagram alone since it and its table were last brought together; `shapes` are those of the rows. */
export function newsOf(
  page: Page,
  rows: readonly StepRow[],
  shapes: readonly (Shape | undefined)[],
  map: ColumnMap,
): News {
  const steps = new Map(diagramSteps(page, map).map(step => [step.shape.id, step]));
  const ids = new Set(rows.map(row => row[map.id]));
  const news = new Map<string, Partial<Record<Role, string>>>();
  for (const [i, row] of rows.entries()) {
    const step = steps.get(shapes[i]?.id ?? '');
    const said = step?.shape.sol?.dvSaid;
    if (!step || !said) continue;
    const isOld = (role: Role) => {
      const cell = (map[role] && row[map[role]]) || '';
      const old = said[role] ?? '';
      if (role === 'type') return masterForType(cell) === masterForType(old);
      if (role === 'next') return listOf(cell).join() === listOf(old).join();
      return cell === old || (role === 'desc' && !cell && old === row[map.id]);
    };
    const fresh = TOGETHER.filter(
      roles => map[roles[0]!] !== undefined && !isAsBefore(step, roles[0]!) && roles.every(isOld),
    ).flat();
    // A step that has no row yet keeps its connectors by itself.
    const isKnown = !fresh.includes('next') || listOf(step.cells.next).every(id => ids.has(id));
    const told = fresh.filter(role => isKnown || (role !== 'next' && role !== 'label'));
    if (told.length > 0) news.set(step.shape.id, Object.fromEntries(told.map(role => [role, step.cells[role]])));
  }
  return news;
}

/** Whether the diagram says of a step what it said before, so that a cell may say something newer. */
function isAsBefore({ shape, cells }: Step, role: Role): boolean {
  const said = shape.sol?.dvSaid;
  // Labels stand in the order of the steps that they lead to.
  const roles: Role[] = role === 'next' || role === 'label' ? ['next', 'label'] : [role];
  return said !== undefined && roles.every(each => said[each] === cells[each]);
}

/** What the user has changed in the fields of a step since its row was read, by column; not where the row is newer. */
function ownCells({ data, sol }: Shape, row: StepRow): [column: string, value: string][] {
  return Object.entries(sol?.dvCells ?? {}).flatMap(([column, was]) => {
    const value = findField(data, column)?.value;
    return value !== undefined && value !== was && row[column] === was ? [[column, value]] : [];
  });
}

/** Whether a cell says already what the diagram does, if in other words. */
function saysSame(role: Role, cell: string, shape: Shape, value: string): boolean {
  // Where a number stands in place of the text, the table still knows it.
  if (role === 'desc' && !value && shape.sol?.numbered) return true;
  if (role === 'next') return listOf(cell).join() === listOf(value).join();
  if (role === 'type') return cell !== '' && fitsType(shape.master, cell);
  return cell.trim() === value;
}

/**
 * The rows of a table after the steps of the diagram were written into it: other columns go along with their step, rows
 * without an id stay, those too that the diagram has never known, and new steps come last.
 */
export function mergedRows(
  { rows }: Pick<TableSheet, 'rows'>,
  steps: readonly Step[],
  map: ColumnMap,
  isKnown: (id: string) => boolean = () => true,
): NewRow[] {
  const header = headerOf({ rows });
  const roles = rolesOf(map);
  const known = new Set(header);
  for (const role of roles) if (!header.includes(map[role]!)) header.push(map[role]!);
  const columns = roles.map(role => header.indexOf(map[role]!));
  const idAt = header.indexOf(map.id);
  const left = new Map<string, Step[]>();
  for (const step of steps) left.set(step.cells.id, [...(left.get(step.cells.id) ?? []), step]);

  const nextAt = map.next === undefined ? -1 : header.indexOf(map.next);
  const gone = new Set(rows.slice(1).map(row => row[idAt]?.trim() ?? ''));
  for (const id of gone) if (left.has(id) || !isKnown(id)) gone.delete(id);

  const written = (old: readonly string[] | undefined, step: Step) => {
    const { shape, cells } = step;
    const row = header.map((_, i) => old?.[i] ?? '');
    // A row can't go on leading to one that goes now.
    const isCut = listOf(row[nextAt] ?? '').some(id => gone.has(id));
    for (const [i, role] of roles.entries()) {
      const column = columns[i]!;
      const mayStay = !(isCut && (role === 'next' || role === 'label'));
      if (old && known.has(map[role]!) && mayStay && isAsBefore(step, role)) continue;
      if (!saysSame(role, row[column]!, shape, cells[role])) row[column] = cells[role];
    }
    const before = Object.fromEntries(header.map((name, i) => [name, old?.[i]?.trim() ?? '']));
    for (const [column, value] of old ? ownCells(shape, before) : []) row[header.indexOf(column)] = value;
    return row;
  };
  const phaseAt = map.phase === undefined ? -1 : header.indexOf(map.phase);
  const phases = phaseNames(
    rows.slice(1).map(row => ({ phase: row[phaseAt]?.trim() ?? '' })),
    { ...map, phase: 'phase' },
  );
  let phase = '';
  const old = rows.slice(1).flatMap((row, i): NewRow[] => {
    const id = row[idAt]?.trim() ?? '';
    const step = id ? left.get(id)?.shift() : undefined;
    if (id && !step && isKnown(id)) return [];
    const cells = step ? written(row, step) : [...row];
    // A row without a phase goes on with the one before, which may say another one now, or be gone.
    const own = phases[i]!;
    if (id && phaseAt >= 0 && !cells[phaseAt] && own !== phase && (!step || step.cells.phase === own))
      cells[phaseAt] = own;
    phase = cells[phaseAt]?.trim() || phase;
    return [{ cells, from: i + 1 }];
  });
  const first =
    rows.length > 0 ? [{ cells: header.map((name, i) => rows[0]![i] ?? name), from: 0 }] : [{ cells: header }];
  return [...first, ...old, ...[...left.values()].flat().map(step => ({ cells: written(undefined, step) }))];
}

/** Lets the user decide about a file that was never chosen for this drawing: one from elsewhere may name any. */
async function mayWrite(path: string): Promise<boolean> {
  if (await isChosenSource(path)) return true;
  const where = isElsewhere(path) ? warningOf(path) : path;
  const detail = `${where}\n\nThis drawing names the workbook. A copy of it as it is now is kept beside it.`;
  if ((await ask(`Write the steps of the diagram to "${base(path)}"?`, detail, ['Write', 'Cancel'])) !== 0)
    return false;
  noteSource(path);
  return true;
}

/** Writes the steps of the diagram into the workbook that it came from. */
export async function updateSourceData(): Promise<void> {
  const { docPage: page, pageId } = store;
  const link = linkOf(page);
  if (!link || !bridge) return;
  const { path, sheet, map } = link;
  if (extOf(path) !== 'xlsx') {
    store.showToast('Only Excel workbooks (.xlsx) can be updated from the diagram.', 'error');
    return;
  }
  if (!(await mayWrite(path))) return;
  let steps = diagramSteps(page, map);
  let written = diagramRows(page, map);
  const before = new Map<string | undefined, StepRow>();
  const known = knownRows(page);
  const seen = await fromDisk(path, bridge.stat(path));
  if (seen) {
    const bytes = await readUserFile(path);
    const tables = await readTableFile(path, bytes);
    const old = tables.find(({ name }) => name === sheet) ?? tables[0];
    if (!old) throw new Error('the workbook has no sheet');
    const idAt = headerOf(old).indexOf(map.id);
    const ids = old.rows.slice(1).map(row => row[idAt]?.trim());
    const times = new Map<string | undefined, number>();
    for (const id of ids) times.set(id, (times.get(id) ?? 0) + 1);
    steps = diagramSteps(page, map, id => times.get(id) ?? 0);
    for (const row of rowsOf(old)) before.set(row[map.id], row);
    const merged = mergedRows(old, steps, map, id => known?.has(id) ?? true);
    const next = await replaceRows(bytes, old, merged);
    written = merged.map(({ cells }) => [...cells]);
    await fromDisk(path, backUp(path));
    await writeUserFile(path, next, seen);
  } else await writeUserFile(path, await writeXlsx(written, sheet || 'Process Map'));

  const rows = rowsOf({ rows: written });
  const rowOf = new Map(rows.map(row => [row[map.id], row]));
  store.exec(
    'Update Source Data',
    (_, draft) => {
      for (const { shape, cells } of steps) {
        const target = draft.shapes[shape.id];
        const own = ownCells(shape, before.get(cells.id) ?? {});
        if (!target || (own.length === 0 && shape.sol?.dvId === cells.id && isEqual(shape.sol.dvSaid, cells))) continue;
        target.sol = { ...target.sol, dvId: cells.id, dvSaid: cells };
        if (own.length > 0) target.sol.dvCells = { ...shape.sol?.dvCells, ...Object.fromEntries(own) };
        // Its lane and phase are written on a step as soon as it is there.
        for (const role of ['id', 'next', 'label', 'type', 'alt'] as const) {
          const column = map[role];
          if (column === undefined) continue;
          const field = findField(target.data, column);
          const cell = rowOf.get(cells.id)?.[column] ?? '';
          if (field && field.value !== cell) field.value = cell;
        }
      }
      const shapeOf = new Map(steps.map(({ shape, cells }) => [cells.id, shape.id]));
      const drawn = rows.filter(row => shapeOf.has(row[map.id]!));
      const shapes = drawn.map(row => shapeOf.get(row[map.id]!)!);
      handOver(draft, drawn, shapes, map);
      noteNames(draft, map, rows);
      noteRows(
        draft,
        steps.map(({ cells }) => cells.id),
      );
    },
    { pageId, ofItself: true },
  );
  store.showToast(`Wrote ${counted(steps.length, 'step')} to ${base(path)}.`);
}
