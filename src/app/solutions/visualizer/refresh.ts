import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { isTableFile, mayLookFor } from '../../data/recordsets/known-sources.ts';
import { bridge } from '../../lib/bridge.ts';
import { readTableFile } from '../../lib/tables/read-table-file.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import {
  ACROSS_PAGE,
  axesOf,
  DOWN_PAGE,
  frameLanes,
  frameOf,
  isLane,
  isVertical,
  targetFrame,
} from '../lanes/chart.ts';
import { lineOf } from '../lanes/lane-data.ts';
import { layoutCffFrame, setBox } from '../lanes/layout.ts';
import { insertLane } from '../lanes/new-chart.ts';
import { LEAST_AIR } from './create-diagram.ts';
import { lengthen, type Neighbour, standBeside } from './insert-step.ts';
import {
  type ColumnMap,
  type DataVisualizerLink,
  headerOf,
  linkOf,
  nextOf,
  rowsOf,
  type StepRow,
} from './process-link.ts';
import { fitsType, newStepMaster } from './step-types.ts';
import { addStep, fillStep, joinSteps } from './steps.ts';

/** Between the last step and the end of a chart. */
const GAP = 0.4;

/** The table that a diagram was made from, as it is now; nothing, said to the user, when there is none. */
async function readSource({ path, sheet }: DataVisualizerLink): Promise<TableSheet | undefined> {
  if (!bridge) return undefined;
  if (!(await mayLookFor(path))) return undefined;
  if (!isTableFile(path) || !(await bridge.exists(path))) {
    store.showToast(`The workbook "${path}" can't be found. Choose it again with Create from Data.`, 'error');
    return undefined;
  }
  const tables = await readTableFile(path, await bridge.readFile(path));
  return tables.find(({ name }) => name === sheet) ?? tables[0];
}

/** The shapes of a page that stand for steps. */
const stepShapes = (page: Page): Shape[] =>
  page.root.flatMap(id => {
    const shape = page.shapes[id];
    return shape && shape.kind !== 'line' && shape.sol?.dvId ? shape : [];
  });

/** Puts a step into the lane that its row names, a new one if need be; the lane makes room for it. */
function intoLane(doc: Doc, page: Page, frameId: string, id: string, name: string): void {
  const now = plain(page);
  const frame = now.shapes[frameId]!;
  const lanes = frameLanes(now, frame);
  const home = now.shapes[now.shapes[id]!.memberOf ?? ''];
  if (!name || (isLane(home) && lineOf(home) === name)) return;
  let lane = lanes.find(shape => lineOf(shape) === name);
  if (!lane) {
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
}

interface Counts {
  added: number;
  removed: number;
  updated: number;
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
  const leader = at > 0 && wayFrom(at - 1) ? at - 1 : rows.findIndex((one, i) => isThere(one, i) && wayFrom(i));
  const last = leader >= 0 ? leader : rows.findLastIndex((one, i) => i < at && isThere(one, i));
  const next = rows.findIndex((one, i) => i > at && isThere(one, i));
  const phaseOf = (i: number) => rows[i]?.[map.phase ?? ''];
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
  rows: readonly StepRow[],
  { map, kind, dir }: DataVisualizerLink,
): Counts {
  const now = plain(page);
  const counts = { added: 0, removed: 0, updated: 0 };
  const old = new Map<string, Shape[]>();
  for (const shape of stepShapes(now)) {
    const id = shape.sol!.dvId!;
    old.set(id, [...(old.get(id) ?? []), shape]);
  }
  const kept = rows.map(row => old.get(row[map.id]!)?.shift());
  const gone = [...old.values()].flat().map(({ id }) => id);
  deleteShapes(page, gone, { heal: false, ofItself: true });
  counts.removed = gone.length;

  const stay = kept.filter(shape => shape !== undefined);
  const frame = kind === 'cff' ? (stay.map(shape => frameOf(now, shape)).find(Boolean) ?? targetFrame(now)) : undefined;
  const way = frame ? axesOf(frame) : dir === 'lr' ? ACROSS_PAGE : DOWN_PAGE;

  const shapes: (string | undefined)[] = kept.map(shape => shape?.id);
  for (const [i, row] of rows.entries()) {
    const type = map.type === undefined ? undefined : row[map.type]!;
    const shape = kept[i];
    let isChanged = false;
    let id = shape?.id;
    if (!shape) {
      id = addStep(doc, page, row, map, type ?? '', { x: 2, y: 2 });
      counts.added++;
    } else if (type !== undefined && !fitsType(shape.master, type)) {
      const master = builtinMaster(newStepMaster(type))!;
      keepMaster(doc, master);
      page.shapes[shape.id]!.master = master.id;
      if (shape.geom) delete page.shapes[shape.id]!.geom;
      isChanged = true;
    }
    if (shape) isChanged = fillStep(page, shape.id, row, map) || isChanged;
    if (isChanged) counts.updated++;
    if (frame && map.lane !== undefined) intoLane(doc, page, frame.id, id!, row[map.lane]!);
    const neighbour = shape ? undefined : neighbourOf(rows, i, shapes, map);
    if (neighbour) standBeside(page, id!, neighbour, way, page.shapes[id!]!.memberOf ? frame : undefined);
    shapes[i] = id;
  }
  joinSteps(doc, page, rows, shapes as string[], map);
  if (frame && counts.added > 0) holdSteps(page, frame.id);
  return counts;
}

/** Lets a chart reach beyond its last step. */
function holdSteps(page: Page, id: string): void {
  const now = plain(page);
  const frame = now.shapes[id]!;
  const { along, length } = axesOf(frame);
  const endOf = (shape: Shape) => shapeBounds(now, shape)[along] + shapeBounds(now, shape)[length];
  const steps = stepShapes(now).filter(step => frameOf(now, step) === frame);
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
  let counts: Counts = { added: 0, removed: 0, updated: 0 };
  store.exec(
    'Refresh Diagram',
    (doc, page) => {
      counts = applyRows(doc, page, rows, link);
    },
    { pageId, arranges: true, ofItself: true },
  );
  const { added, removed, updated } = counts;
  store.showToast(`Diagram refreshed: ${added} added, ${removed} removed, ${updated} updated.`);
}
