import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { placeMaster } from '../../core/model/create.ts';
import { boundsOfIds } from '../../core/pages/bounds.ts';
import { setContainer } from '../../core/pages/containers.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { lineOf } from '../lanes/lane-data.ts';
import { addCffFrame } from '../lanes/new-chart.ts';
import type { DataVisualizerLink, StepRow } from './process-link.ts';
import { newStepMaster } from './step-types.ts';
import { fillStep, joinSteps } from './steps.ts';

const MARGIN = 0.5;
const LANE = 1.6;
/** From the beginning of the lanes to the first step, and from one step to the next. */
const FIRST = 1.3;
const LEAST_STEP = 1.4;

/** Where a new diagram may begin: in the corner of an empty page, else below what is there. */
function cornerOf(page: Page): Point {
  const old = boundsOfIds(page, page.root);
  return old ? { x: Math.max(MARGIN, old.x), y: old.y + old.h + MARGIN } : { x: MARGIN, y: MARGIN };
}

/** Draws a process from its rows on a draft page and notes there where it comes from; gives the shapes of the steps. */
export function createDiagram(doc: Doc, page: Page, rows: readonly StepRow[], link: DataVisualizerLink): string[] {
  const { map, kind, dir, sheet } = link;
  const corner = cornerOf(plain(page));
  const laneOf = (row: StepRow) => (kind === 'cff' && map.lane !== undefined ? row[map.lane]! : '');
  const names = [...new Set(rows.map(laneOf))].filter(Boolean);
  // Each step stands a little further on than the one before it.
  const width = Math.max(page.w - 1, 6, FIRST + LEAST_STEP * (rows.length - 1) + 0.8);
  const chart =
    names.length > 0
      ? addCffFrame(doc, page, { ...corner, w: width, laneH: LANE, lanes: names, title: sheet })
      : undefined;

  const step = Math.max(LEAST_STEP, (width - 1.5) / rows.length);
  const ids = rows.map((row, i) => {
    const type = map.type === undefined ? (i === 0 ? 'start' : '') : row[map.type]!;
    const lane = chart?.lanes.find(shape => lineOf(shape) === laneOf(row));
    const at = chart
      ? { x: corner.x + FIRST + i * step, y: lane?.y ?? corner.y + 0.4 + LANE * names.length + 0.75 }
      : { x: corner.x + 1.5 + (i % 6) * 1.6, y: corner.y + 1.5 + Math.floor(i / 6) * 1.2 };
    const { id } = placeMaster(doc, page, builtinMaster(newStepMaster(type))!, at.x, at.y);
    if (lane) setContainer(page, id, lane.id);
    fillStep(page, id, row, map);
    return id;
  });
  joinSteps(doc, page, rows, ids, map);
  if (!chart) {
    layoutShapes(doc, page, `flow-${dir}`, { ids, spacing: 0.5, origin: corner });
  }
  doc.template ??= chart ? 'cff' : 'flowchart';
  page.dv = link;
  return ids;
}
