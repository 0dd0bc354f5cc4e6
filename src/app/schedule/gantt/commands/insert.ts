/*
 * Puts charts on a page, either new ones or ones made of the tasks in a shape's `sol.gantt`. In
 * both cases a complete `GanttDef` is built first and `addGanttChart` then draws it on the draft
 * page. `upgradeSimpleGantt` changes the page it is given, so it has to be called within an edit.
 */
import { shapeBounds } from '../../../core/model/frame.ts';
import { deleteShapes } from '../../../core/pages/delete.ts';
import { store } from '../../../core/store/store.ts';
import type { Doc, Page, Point, Shape } from '../../../core/types/index.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { def } from '../../../ui/commands.ts';
import { takeBack } from '../../../ui/take-back.ts';
import { clearOfOthers, viewCenter } from '../../../ui/view-area.ts';
import { addGanttChart } from '../chart-shape.ts';
import type { GanttDef, GanttTask } from '../definition.ts';
import { defaultCols } from '../definition.ts';
import { layoutOf } from '../layout.ts';
import { defaultOpts, fitTimescale, type NewGantt, newGanttDef, sampleGanttDef } from '../new-chart.ts';
import { schedule } from '../schedule.ts';
import { isIsoDate } from '../work-days.ts';
import { applyOptions } from './options.ts';

const MARGIN = 0.25;

/** Puts a chart on a draft page around a point, but not beyond the page's left and top. */
function placeChart(doc: Doc, page: Page, chart: GanttDef, center: Point): Shape {
  const { w, h } = layoutOf(chart);
  // The layout gives the size that turns the center into a top left corner. A chart 9 wide around
  // x = 2 would begin at -2.5, so it begins at 0.25 instead.
  const at = { x: Math.max(MARGIN, center.x - w / 2), y: Math.max(MARGIN, center.y - h / 2) };
  return addGanttChart(doc, page, chart, at);
}

const pointOf = (value: unknown): Point | undefined =>
  isRecord(value) && Number.isFinite(value.x) && Number.isFinite(value.y)
    ? { x: value.x as number, y: value.y as number }
    : undefined;

/** Inserts a chart; `options` are applied to it, and `replace` names a shape in whose place it comes. */
def('insertGantt', {
  label: 'Gantt Chart',
  icon: 'gantt',
  tip: 'Insert a chart of tasks and their dates.',
  run: (arg?: unknown) => {
    if (!isRecord(arg)) {
      store.openDialog('ganttOptions', { isNew: true });
      return;
    }
    const { replace, at, sample, options } = arg;
    const chart = sample ? sampleGanttDef(isIsoDate(arg.start) ? arg.start : undefined) : newGanttDef(arg as NewGantt);
    if (isRecord(options)) applyOptions(chart, options);
    // Comes before the edit, which needs the place. Without a shape to replace or a point with
    // finite numbers, the chart goes to the center of the view.
    const place = typeof replace === 'string' ? takeBack(replace) : pointOf(at);
    store.exec('Insert Gantt Chart', (doc, page) => {
      const { id } = placeChart(doc, page, chart, place ?? viewCenter());
      // A place that was asked for is kept, even over other shapes; only a chart at the center of
      // the view is moved clear of them.
      return place ? [id] : clearOfOthers(page, [id]);
    });
  },
});

/** The chart of a simple Gantt shape. */
function upgradedDef(shape: Shape): GanttDef {
  // Tasks without a proper start are dropped before the ids are given out, so the ids run from 1
  // without gaps and `next` is one above the last.
  const tasks = (shape.sol?.gantt?.tasks ?? []).filter(({ start }) => isIsoDate(start));
  const chart: GanttDef = {
    v: 2,
    next: tasks.length + 1,
    tasks: tasks.map(({ name, start, end, pct = 0, milestone }, i): GanttTask => {
      // A milestone, or a task without a proper end, finishes on the day it starts.
      const finish = milestone || !isIsoDate(end) ? start : end;
      return { id: i + 1, name, start, finish, pct, ...(milestone && { ms: true }) };
    }),
    links: [],
    cols: defaultCols(),
    opts: defaultOpts(tasks[0]?.start),
  };
  // The dates have to be settled before the timescale is fitted to them.
  schedule(chart);
  fitTimescale(chart);
  return chart;
}

/** Makes a chart of a simple Gantt shape, at its top left corner and at its place in the order. */
export function upgradeSimpleGantt(doc: Doc, page: Page, shape: Shape): Shape {
  const { x, y } = shapeBounds(page, shape);
  const chart = addGanttChart(doc, page, upgradedDef(shape), { x, y });
  // From `[a, old, b, chart]` the order becomes `[a, chart, old, b]`. The old shape is deleted
  // last because its index marks the place; if it isn't in the order, the chart goes to the end.
  const order = page.root.filter(id => id !== chart.id);
  const place = order.indexOf(shape.id);
  order.splice(place < 0 ? order.length : place, 0, chart.id);
  page.root = order;
  deleteShapes(page, [shape.id], { ofItself: true });
  return chart;
}

/**
 * Shapes inside a group don't count, since the upgrade puts the chart into the page's own order.
 */
export const isSimpleGantt = (shape: Shape | undefined): boolean =>
  shape !== undefined && shape.kind !== 'group' && shape.parent === undefined && Array.isArray(shape.sol?.gantt?.tasks);

def('ganttUpgrade', {
  label: 'Update Gantt Chart',
  icon: 'gantt',
  search: 'convert simple',
  run: () => {
    const shape = store.selShapes.find(isSimpleGantt);
    if (shape) store.exec('Update Gantt Chart', (doc, page) => [upgradeSimpleGantt(doc, page, shape).id]);
    else store.showToast('Select a simple Gantt chart first.');
  },
});
