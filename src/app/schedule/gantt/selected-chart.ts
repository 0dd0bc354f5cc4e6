import { idsOfKind } from '../../core/model/found-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { keepEqual } from '../../core/store/keep-equal.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { scrollIntoView } from '../../core/view/viewport.ts';
import type { GanttDef } from './definition.ts';
import { type PartOf, readPartKey } from './parts.ts';
import { schedule } from './schedule.ts';
import { ganttDef } from './sound-definition.ts';
import { lateMessage, loopMessage } from './sync-hook.ts';
import { growTimescale } from './time-range.ts';

const charts = idsOfKind(shape => ganttDef(shape) !== undefined);

/** The chart that a shape is, or is a part of. */
export function chartOf(shape: Shape | undefined): Shape | undefined {
  if (!shape || ganttDef(shape)) return shape;
  const group = store.docPage.shapes[shape.parent ?? ''];
  return ganttDef(group) ? group : undefined;
}

/** The chart that commands work on: that of the first selected shape that has one, else the first on the page. */
export function selectedChart(): Shape | undefined {
  for (const shape of store.selShapes) {
    const chart = chartOf(shape);
    if (chart) return chart;
  }
  // While a drag goes on no chart is added.
  const page = store.committedPage;
  return store.docPage.shapes[charts(page).find(id => takesPart(page, page.shapes[id]!)) ?? ''];
}

export const hasChart = (): boolean => selectedChart() !== undefined;

/** What the selected shapes are in their chart. */
export function selectedParts(): PartOf[] {
  const { selShapes } = store;
  if (!selShapes.some(({ sol }) => sol?.gk)) return [];
  const chart = selectedChart();
  return selShapes.flatMap(({ parent, sol }) => (parent === chart?.id && readPartKey(sol?.gk)) || []);
}

/** The tasks whose cells or bars are selected. */
export const selectedTasks = (): Set<number> =>
  new Set(selectedParts().flatMap(part => (part.is === 'cell' || part.is === 'bar' ? part.task : [])));

export const hasTasks = (): boolean => selectedTasks().size > 0;

/** The column of the first selected heading or cell. */
export function selectedColumn(): string | undefined {
  for (const part of selectedParts()) if (part.is === 'heading' || part.is === 'cell') return part.column;
  return undefined;
}

const NO_CHART = 'Select a Gantt chart first, or insert one from the Gantt Chart Shapes stencil.';

/**
 * Edits a chart as one step. The edit gets a plain copy of it; it may give the keys of the parts to select, or false to
 * leave everything as it was.
 */
export function editGantt(label: string, edit: (def: GanttDef) => unknown, chart = selectedChart()): boolean {
  const held = ganttDef(chart);
  if (!chart || !held) {
    store.showToast(NO_CHART);
    return false;
  }
  const def = deepCopy(held);
  const answer = edit(def);
  if (answer === false) return false;
  const keys = Array.isArray(answer) ? (answer as string[]) : undefined;
  const why = loopMessage(def, schedule(def)) ?? lateMessage(held, def);
  growTimescale(def, held);
  const next = keepEqual(held, def);
  if (next === held) {
    if (why) store.showToast(why);
    return false;
  }
  const { pageId } = store;
  const done = store.exec(label, (_, page) => void Object.assign(page.shapes[chart.id]!.sol!, { ganttDef: next }), {
    ...(keys && { select: doc => partIds(doc.pages.find(({ id }) => id === pageId)!, chart.id, keys) }),
  });
  if (done && why) store.showToast(why);
  return done;
}

/** Scrolls to the part that was selected last. */
export function showSelected(): void {
  const part = store.selShapes.at(-1);
  if (part) scrollIntoView(shapeBounds(store.docPage, part));
}

/** The shapes of a chart that have these keys. */
export function partIds(page: Page, chart: string, keys: readonly string[]): string[] {
  const wanted = new Set(keys);
  return (page.shapes[chart]?.children ?? []).filter(id => wanted.has(page.shapes[id]?.sol?.gk ?? ''));
}
