import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { keepEnds } from '../../core/cells/new-outline.ts';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { dataValue } from '../../data/fields.ts';
import { isTableFile, mayRead } from '../../data/recordsets/known-sources.ts';
import { bridge } from '../../lib/bridge.ts';
import { counted } from '../../lib/counted.ts';
import { readTableFile } from '../../lib/tables/read-table-file.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import { fromDisk, readUserFile } from '../../lib/user-files.ts';
import {
  ACROSS_PAGE,
  axesOf,
  DOWN_PAGE,
  frameLanes,
  frameOf,
  frameSeparators,
  isVertical,
  targetFrame,
} from '../lanes/chart.ts';
import { holdLines } from '../lanes/hold-lines.ts';
import { layoutCffFrame } from '../lanes/layout.ts';
import { lengthen } from '../lanes/lengthen.ts';
import { insertLane } from '../lanes/new-chart.ts';
import { LEAST_AIR } from './create-diagram.ts';
import { type Neighbour, others, standBeside } from './insert-step.ts';
import { intoPhase, nameOf } from './into-phase.ts';
import { followNames, newNames } from './place-names.ts';
import {
  type ColumnMap,
  type DataVisualizerLink,
  headerOf,
  knownRows,
  linkOf,
  nextOf,
  phaseNames,
  type Role,
  rowsOf,
  type StepRow,
} from './process-link.ts';
import { rowShapes, unitOf } from './step-shapes.ts';
import { fitsType, newStepMaster } from './step-types.ts';
import { addStep, dayColumns, fillStep, joinSteps } from './steps.ts';
import { newsOf, noteSaid } from './update-source.ts';

/** So many things that a refresh couldn't draw are named. */
const MOST_SAID = 3;
/** Between the last step and the end of a chart. */
const GAP = 0.4;

/** The table that a diagram was made from, as it is now; nothing, said to the user, when there is none. */
async function readSource({ path, sheet }: DataVisualizerLink): Promise<TableSheet | undefined> {
  if (!bridge) return undefined;
  if (!(await mayRead(path))) return undefined;
  if (!isTableFile(path) || !(await fromDisk(path, bridge.exists(path)))) {
    store.showToast(`The workbook "${path}" can't be found. Choose it again with Create from Data.`, 'error');
    return undefined;
  }
  const tables = await readTableFile(path, await readUserFile(path));
  return tables.find(({ name }) => name === sheet) ?? tables[0];
}

/**
 * Puts a step into the lane that its row names, a new one if need be; the lane makes room for it. Where the row names none, a
 * new step belongs to the lane of the one beside it.
 */
function intoLane(doc: Doc, page: Page, frameId: string, id: string, name: string, beside?: string): boolean {
  const now = plain(page);
  const frame = now.shapes[frameId]!;
  const lanes = frameLanes(now, frame);
  const home = now.shapes[now.shapes[id]!.memberOf ?? ''];
  if (name ? home && lanes.includes(home) && nameOf(home) === name : !beside) return false;
  const shared = beside === undefined ? undefined : now.shapes[topAncestor(now, beside)]?.memberOf;
  let lane = lanes.find(shape => (name ? nameOf(shape) === name : shape.id === shared));
  if (!lane) {
    if (!name) return false;
    const added = insertLane(doc, page, frame, lanes.length - 1);
    added.text = textOf(name);
    lane = plain(page).shapes[added.id]!;
  }
  const step = shapeBounds(now, now.shapes[id]!);
  const box = shapeBounds(plain(page), lane);
  if (!isVertical(frame) && box.h < step.h + 2 * LEAST_AIR) {
    box.h = step.h + 2 * LEAST_AIR;
    setBox(page, lane.id, box);
    layoutCffFrame(page, frame);
  }
  setContainer(page, id, lane.id);
  const { across, breadth } = axesOf(frame);
  const by = { x: 0, y: 0, [across]: box[across] + box[breadth] / 2 - step[across] - step[breadth] / 2 };
  moveShapes(page, [id], by.x, by.y);
  return true;
}

/** Lets a step that hides another one of its lane stand beside that: before it if it leads there. */
function clearOfOthers(page: Page, id: string, frameId: string, row: StepRow, map: ColumnMap): void {
  const now = plain(page);
  const frame = now.shapes[frameId]!;
  const way = axesOf(frame);
  const box = shapeBounds(now, now.shapes[id]!);
  const place = { ...box, [way.along]: box[way.along] - LEAST_AIR, [way.length]: box[way.length] + 2 * LEAST_AIR };
  const hit = others(now, id, frame).find(other => rectsIntersect(other.box, place));
  if (!hit) return;
  const leadsThere = nextOf(row, map).some(next => next.id === now.shapes[hit.id]!.sol?.dvId);
  standBeside(page, id, leadsThere ? { before: hit.id } : { after: hit.id, label: '' }, way, frame);
}

interface Counts {
  added: number;
  removed: number;
  updated: number;
  /** What the rows say and the diagram doesn't show, in words. */
  left: string[];
}

/**
 * Where the step of a new row belongs, given the shapes of other rows: behind the one that leads to it, or the one before it
 * in the table; or before the next one, if that is of the same phase and the other isn't.
 */
function neighbourOf(
  rows: readonly StepRow[],
  at: number,
  shapes: readonly (string | undefined)[],
  map: ColumnMap,
): Neighbour | undefined {
  const row = rows[at]!;
  const wayFrom = (from: number) => nextOf(rows[from]!, map).find(({ id }) => id === row[map.id]);
  const isThere = (_: StepRow, i: number) => i !== at && shapes[i] !== undefined;
  const leader =
    at > 0 && shapes[at - 1] !== undefined && wayFrom(at - 1)
      ? at - 1
      : rows.findIndex((one, i) => isThere(one, i) && wayFrom(i));
  const last = leader >= 0 ? leader : rows.findLastIndex((one, i) => i < at && isThere(one, i));
  const next = rows.findIndex((one, i) => i > at && isThere(one, i));
  const phases = phaseNames(rows, map);
  const phaseOf = (i: number) => phases[i];
  const [after, before] = [shapes[last], shapes[next]];
  if (before && (!after || (phaseOf(at) === phaseOf(next) && phaseOf(at) !== phaseOf(last)))) return { before };
  const [way] = nextOf(row, map);
  const leadsTo = way && shapes[rows.findIndex(one => one[map.id] === way.id)];
  return after ? { after, label: wayFrom(last)?.label ?? '', leadsTo } : undefined;
}

/** Makes the diagram of a draft page what its rows say. */
export function applyRows(
  doc: Doc,
  page: Page,
  table: readonly StepRow[],
  { map, kind, dir }: DataVisualizerLink,
): Counts {
  const counts: Counts = { added: 0, removed: 0, updated: 0, left: [] };
  const old = new Map<string, Shape[]>();
  for (const shape of rowShapes(plain(page))) {
    const id = shape.sol!.dvId!;
    old.set(id, [...(old.get(id) ?? []), shape]);
  }
  const kept = table.map(row => old.get(row[map.id]!)?.shift());
  followNames(page, table, kept, map);
  const now = plain(page);
  // What was changed only in the diagram stays there, until it is written into the table.
  const isDeleted = deletedRows(now, table, kept, map);
  const news = newsOf(now, withPhases(table, map), kept, map);
  const newsFor = (i: number) => news.get(kept[i]?.id ?? '') ?? {};
  const names = { lane: newNames(now, 'lane'), phase: newNames(now, 'phase') };
  const rows = table.map((row, i) => {
    const next = { ...row };
    for (const role of ['lane', 'phase'] as const) {
      const column = map[role];
      if (column && names[role].has(row[column]!)) next[column] = names[role].get(row[column]!)!;
    }
    for (const [role, cell] of Object.entries(newsFor(i))) next[map[role as Role]!] = cell;
    return next;
  });
  // A copy of a step stands for a row that is still to be written.
  const named = new Set(rows.map(row => row[map.id]));
  const gone = [...old].flatMap(([id, shapes]) => (named.has(id) ? [] : shapes.map(shape => shape.id)));
  deleteShapes(page, gone, { heal: false, ofItself: true });
  counts.removed = gone.length;

  const stay = kept.filter(shape => shape !== undefined);
  const frame = kind === 'cff' ? (stay.map(shape => frameOf(now, shape)).find(Boolean) ?? targetFrame(now)) : undefined;
  const way = frame ? axesOf(frame) : dir === 'lr' ? ACROSS_PAGE : DOWN_PAGE;

  const shapes: (string | undefined)[] = kept.map(shape => shape?.id);
  const phases = phaseNames(table, map).map((name, i) => newsFor(i).phase ?? names.phase.get(name) ?? name);
  const order = [...new Set(phases)];
  const moved: number[] = [];
  const days = dayColumns(rows);
  const hasPhases = frame !== undefined && (frameSeparators(now, frame).length > 0 || haveNewPhases(rows, kept, map));
  for (const [i, row] of rows.entries()) {
    if (isDeleted[i]) continue;
    const type = map.type === undefined ? undefined : row[map.type]!;
    const shape = kept[i];
    let isChanged = false;
    let id = shape?.id;
    if (!shape) {
      id = addStep(doc, page, row, map, days, type ?? '', { x: 2, y: 2 });
      counts.added++;
    } else if (type !== undefined && !fitsType(shape.master, type)) {
      const master = builtinMaster(newStepMaster(type))!;
      const before = { doc: plain(doc), page: plain(page) };
      keepMaster(doc, master);
      page.shapes[shape.id]!.master = master.id;
      if (shape.geom) delete page.shapes[shape.id]!.geom;
      keepEnds(before, doc, page, new Set([shape.id]));
      isChanged = true;
    }
    const said = frame ? placedRow(row, map, hasPhases) : row;
    if (shape) isChanged = fillStep(page, shape.id, said, map, days) || isChanged;
    if (isChanged) counts.updated++;
    const unit = unitOf(plain(page), id!);
    const neighbour = shape ? undefined : neighbourOf(rows, i, shapes, map);
    if (frame && map.lane !== undefined && unit) {
      const beside = neighbour && ('after' in neighbour ? neighbour.after : neighbour.before);
      if (intoLane(doc, page, frame.id, unit, row[map.lane]!, beside) && shape) moved.push(i);
    }
    if (neighbour) standBeside(page, id!, neighbour, way, page.shapes[id!]!.memberOf ? frame : undefined);
    if (hasPhases && unit && page.shapes[unit]!.memberOf) intoPhase(doc, page, frame.id, unit, phases[i]!, order);
    if (frame && !unit) counts.left.push(`"${row[map.id]}" stays where its group is.`);
    for (const way of nextOf(row, map)) {
      if (!named.has(way.id)) counts.left.push(`"${row[map.id]}" leads to "${way.id}", which has no row.`);
    }
    shapes[i] = id;
  }
  // Only now is it known who stays in the lanes that steps came into.
  for (const i of frame ? moved : []) clearOfOthers(page, unitOf(plain(page), shapes[i]!)!, frame!.id, rows[i]!, map);
  const isDrawn = (_: unknown, i: number) => !isDeleted[i];
  const drawn = pastDeleted(rows, isDeleted, map).filter(isDrawn);
  joinSteps(doc, page, drawn, shapes.filter(isDrawn) as string[], map);
  if (frame) holdSteps(page, frame.id);
  noteSaid(page, map, table, news);
  const left = isDeleted.filter(Boolean).length;
  if (left > 0) counts.left.unshift(`Left out ${counted(left, 'step')} deleted in the diagram.`);
  return counts;
}

/** Which rows had a step when the diagram and its table were last brought together, and have none any more. */
function deletedRows(
  page: Page,
  rows: readonly StepRow[],
  kept: readonly (Shape | undefined)[],
  map: ColumnMap,
): boolean[] {
  const known = new Map(knownRows(page));
  return rows.map((row, i) => {
    const times = known.get(row[map.id]) ?? 0;
    known.set(row[map.id], times - 1);
    return times > 0 && !kept[i];
  });
}

/** Rows that lead on to where the way went through steps that were deleted in the diagram, as their connectors did then. */
function pastDeleted(rows: readonly StepRow[], isDeleted: readonly boolean[], map: ColumnMap): readonly StepRow[] {
  const onward = new Map(
    rows.flatMap((row, i): [string, string][] => {
      const next = isDeleted[i] ? nextOf(row, map) : [];
      return next.length === 1 ? [[row[map.id]!, next[0]!.id]] : [];
    }),
  );
  if (map.next === undefined || onward.size === 0) return rows;
  const endOf = (id: string) => {
    let at = id;
    for (const passed = new Set<string>(); onward.has(at) && !passed.has(at); at = onward.get(at)!) passed.add(at);
    return at;
  };
  return rows.map(row => {
    const next = nextOf(row, map).map(({ id }) => id);
    return next.some(id => onward.has(id)) ? { ...row, [map.next!]: next.map(endOf).join(',') } : row;
  });
}

/** Rows that each name their phase. */
function withPhases(rows: readonly StepRow[], map: ColumnMap): readonly StepRow[] {
  if (map.phase === undefined) return rows;
  const names = phaseNames(rows, map);
  return rows.map((row, i) => ({ ...row, [map.phase!]: names[i]! }));
}

/** Whether a table speaks of other phases than when the diagram was made: then a chart without any gets them. */
const haveNewPhases = (rows: readonly StepRow[], kept: readonly (Shape | undefined)[], { phase }: ColumnMap): boolean =>
  phase !== undefined && rows.some((row, i) => row[phase] && kept[i] && dataValue(kept[i], phase) !== row[phase]);

/** A row without blank cells that the place of its step fills: it is in some lane and phase all the same. */
function placedRow(row: StepRow, { lane, phase }: ColumnMap, hasPhases: boolean): StepRow {
  const isFilled = ([column, cell]: [string, string]) => cell || !(column === lane || (hasPhases && column === phase));
  return Object.fromEntries(Object.entries(row).filter(isFilled));
}

/** Lets a chart reach beyond its last step. */
function holdSteps(page: Page, id: string): void {
  const now = plain(page);
  const frame = now.shapes[id]!;
  const { along, length } = axesOf(frame);
  const endOf = (shape: Shape) => shapeBounds(now, shape)[along] + shapeBounds(now, shape)[length];
  const steps = rowShapes(now).filter(step => frameOf(now, step) === frame);
  if (steps.length === 0) return;
  const by = Math.max(...steps.map(endOf)) + GAP - endOf(frame);
  if (by > 0) lengthen(page, id, endOf(frame), by);
}

/** Why a table can't be the source of a diagram any more; nothing when it can. */
export function whyUnusable(table: TableSheet | undefined, { map, sheet }: DataVisualizerLink): string | undefined {
  if (!table) return 'The workbook has no table. Nothing was changed.';
  if (!headerOf(table).includes(map.id)) {
    return `The table "${table.name || sheet}" has no column "${map.id}" any more. Nothing was changed.`;
  }
  if (rowsOf(table).every(row => !row[map.id])) return `No row has a "${map.id}". Nothing was changed.`;
  return undefined;
}

/** Brings the changes of the workbook into the diagram. */
export async function refreshDiagram(): Promise<void> {
  const pageId = store.pageId;
  const link = linkOf(store.docPage);
  if (!link) return;
  const table = await readSource(link);
  if (!table) return;
  const why = whyUnusable(table, link);
  if (why) return store.showToast(why, 'error');
  const rows = rowsOf(table).filter(row => row[link.map.id]);
  let counts: Counts = { added: 0, removed: 0, updated: 0, left: [] };
  const how = { pageId, arranges: true, ofItself: true };
  store.asOneStep(() => {
    store.exec(
      'Refresh Diagram',
      (doc, page) => {
        counts = applyRows(doc, page, rows, link);
      },
      how,
    );
    // Only now is it known where the lines run.
    store.exec('Refresh Diagram', (_, page) => holdLines(page, Object.keys(plain(page).shapes)), how);
  });
  const { added, removed, updated, left } = counts;
  const more = left.length > MOST_SAID ? [`${left.length - MOST_SAID} more could not be drawn.`] : [];
  const said = [
    `Diagram refreshed: ${added} added, ${removed} removed, ${updated} updated.`,
    ...left.slice(0, MOST_SAID),
  ];
  store.showToast([...said, ...more].join(' '));
}
