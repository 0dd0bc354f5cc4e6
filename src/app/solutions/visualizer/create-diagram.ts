import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { setContainer } from '../../core/pages/containers.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { headingSize } from '../lanes/chart.ts';
import { lineOf } from '../lanes/lane-data.ts';
import { addCffFrame, addPhase } from '../lanes/new-chart.ts';
import { PHASE_NAMES } from '../lanes/phase-names.ts';
import { spreadAlong } from './columns.ts';
import type { ColumnMap, DataVisualizerLink, StepRow } from './process-link.ts';
import { addStep, dayColumns, joinSteps } from './steps.ts';
import { noteSaid } from './update-source.ts';

const MARGIN = 0.5;
const LANE = 1.6;
/** From the beginning of the lanes to the first step, and from the last one to their end. */
const FIRST = 0.8;
const LAST = 0.4;
/** Between a step and the edges of its lane. */
export const LEAST_AIR = 0.3;

/** Where a new diagram may begin: in the corner of an empty page, else below what is there. */
function cornerOf(page: Page): Point {
  const old = boundsOfIds(page, page.root);
  return old ? { x: Math.max(MARGIN, old.x), y: old.y + old.h + MARGIN } : { x: MARGIN, y: MARGIN };
}

/** The phases that rows name, in the order first met, with the places of their rows; one without a name goes on. */
function phasesOf(rows: readonly StepRow[], { phase }: ColumnMap): Map<string, number[]> {
  const phases = new Map<string, number[]>();
  let name = (phase && rows.find(row => row[phase])?.[phase]) || '';
  for (const [i, row] of rows.entries()) {
    name = (phase && row[phase]) || name;
    phases.set(name, [...(phases.get(name) ?? []), i]);
  }
  return phases;
}

/** Draws the lanes that rows name, and puts each step into its own, beside or below the one before it. */
function placeInLanes(
  doc: Doc,
  page: Page,
  rows: readonly StepRow[],
  ids: readonly string[],
  { map, sheet }: DataVisualizerLink,
  corner: Point,
): void {
  const laneOf = (row: StepRow) => row[map.lane!]!;
  const names = [...new Set(rows.map(laneOf))].filter(Boolean);
  const steps = ids.map(id => plain(page.shapes[id]!));
  const phases = phasesOf(rows, map);
  // Rows without a lane come below the last one.
  const places = rows.map(row => (names.includes(laneOf(row)) ? names.indexOf(laneOf(row)) : names.length));
  const widths = steps.map(({ w }) => w);
  const room = Math.max(page.w - 1, 6) - FIRST - LAST;
  const along = spreadAlong(rows, map, places, phases.values(), widths, room);
  const width = FIRST + Math.max(room, along.length) + LAST;
  const over = phases.has('') ? 0 : PHASE_NAMES;
  const laneH = Math.max(LANE, ...steps.map(({ h }) => h + 2 * LEAST_AIR + over));
  const { frame, lanes } = addCffFrame(doc, page, { ...corner, w: width, laneH, lanes: names, title: sheet });

  const start = corner.x + FIRST;
  for (const [i, id] of ids.entries()) {
    const lane = lanes.find(shape => lineOf(shape) === laneOf(rows[i]!));
    const middle = lane && (lane === lanes[0] ? lane.y + over / 2 : lane.y);
    const y = middle ?? corner.y + 0.4 + laneH * names.length + 0.75;
    Object.assign(page.shapes[id]!, { x: start + along.middles[i]!, y });
    if (lane) setContainer(page, id, lane.id);
  }
  if (phases.has('')) return;
  const box = shapeBounds(plain(page), plain(page).shapes[frame.id]!);
  let from = box.x + headingSize(plain(page), frame);
  for (const [at, [name, steps]] of [...phases].entries()) {
    const end = at === phases.size - 1 ? box.x + box.w : start + Math.max(...steps.map(i => along.ends[i]!));
    addPhase(doc, page, frame.id, name, { ...box, x: from, w: end - from });
    from = end;
  }
}

/** Draws a process from its rows on a draft page and notes there where it comes from; gives the shapes of the steps. */
export function createDiagram(doc: Doc, page: Page, rows: readonly StepRow[], link: DataVisualizerLink): string[] {
  const { map, kind, dir } = link;
  const corner = cornerOf(plain(page));
  const days = dayColumns(rows);
  const ids = rows.map((row, i) => {
    const type = map.type === undefined ? (i === 0 ? 'start' : '') : row[map.type]!;
    const at = { x: corner.x + 1.5 + (i % 6) * 1.6, y: corner.y + 1.5 + Math.floor(i / 6) * 1.2 };
    return addStep(doc, page, row, map, days, type, at);
  });
  const isChart = kind === 'cff' && map.lane !== undefined && rows.some(row => row[map.lane!]);
  if (isChart) placeInLanes(doc, page, rows, ids, link, corner);
  joinSteps(doc, page, rows, ids, map);
  if (!isChart) {
    layoutShapes(doc, page, `flow-${dir}`, { ids, spacing: 0.5, origin: corner });
  }
  doc.template ??= isChart ? 'cff' : 'flowchart';
  page.dv = link;
  noteSaid(page, map, rows);
  return ids;
}
