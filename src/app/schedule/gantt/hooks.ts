/*
 * Ties charts to what people do on the page: dropping a master, double-clicking and opening the
 * shape menu. Importing the module registers one hook for each. The double-click and menu hooks
 * ask in the same order whether the shape is a simple chart, a full chart or a part of one, and
 * leave other shapes alone. Most of the work is handed to commands, which act on the selection, so
 * handlers that run them select the shape first.
 */
import { SEP } from '../../canvas/menus/separator.ts';
import { centerOf, pointInRect } from '../../core/geometry/rect.ts';
import { intoBox, shapeBounds } from '../../core/model/frame.ts';
import { dblClickHooks, dropHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Master, MenuItem, Point, Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { takeBack } from '../../ui/take-back.ts';
import { isSimpleGantt } from './commands/insert.ts';
import { insertTask } from './edit-task.ts';
import { layoutOf } from './layout.ts';
import { cellKey, readPartKey } from './parts.ts';
import { chartOf, editGantt, partIds } from './selected-chart.ts';
import { ganttDef } from './sound-definition.ts';

/** How far below a chart something may be dropped to join it. */
const BELOW = 0.5;

/**
 * When charts overlap, the last one in the page's list of shapes wins. The box is made taller at
 * the bottom only, so a drop up to half an inch under the last row still adds to the chart.
 */
function chartAt(point: Point): Shape | undefined {
  const page = store.docPage;
  return Object.values(page.shapes).findLast(shape => {
    if (!ganttDef(shape)) return false;
    const box = shapeBounds(page, shape);
    return pointInRect({ ...box, h: box.h + BELOW }, point);
  });
}

// A whole chart asks for its options first, and the dialog gets the id of the dropped shape to
// replace. The smaller masters turn into a task or column of the chart under them.
dropHooks.add((id, master) => {
  if (master.id === 'gantt.chart') {
    store.openDialog('ganttOptions', { isNew: true, replace: id });
    return;
  }
  // The drop is a step by then, and can be taken back as if it had never been.
  if (JOINING.has(master.id)) queueMicrotask(() => joinChart(id, master));
});

/**
 * Declared after the hook that reads it, which works because the hook runs only on a drop, when
 * the module has been loaded.
 */
const JOINING = new Set(['gantt.row', 'gantt.milestone', 'gantt.column']);

/** Makes a task or a column of a shape that was dropped on a chart. */
function joinChart(id: string, master: Master): void {
  const dropped = store.docPage.shapes[id];
  if (!dropped) return;
  // The middle has to be measured before the shape is taken back, as it is gone from the page
  // afterwards. It is taken back even when no chart is found, so a stray drop leaves only the
  // message.
  const at = centerOf(shapeBounds(store.docPage, dropped));
  takeBack(id);
  const chart = chartAt(at);
  if (!chart) {
    store.showToast(`Drop the ${master.name} on a Gantt chart.`);
    return;
  }
  // The layout counts from the chart's own corner, so the point is turned from page to chart
  // coordinates first.
  const inChart = intoBox(store.docPage, chart, at);
  if (master.id === 'gantt.column') addColumn(chart, inChart.x);
  else addTask(chart, inChart.y, master.id === 'gantt.milestone');
}

function addColumn(chart: Shape, x: number): void {
  const { cols } = layoutOf(ganttDef(chart)!);
  // Picks the last visible column whose middle is at or left of the drop. With a column from 1 to
  // 3 inches, a drop at 1.9 goes before it and one at 2.1 after it. Left of the first middle there
  // is none, and over the timescale it is the last column.
  const left = cols.findLast(col => col.x + col.w / 2 <= x);
  store.select([chart.id]);
  run('ganttInsertColumn', { key: 'text', after: left?.key });
}

function addTask(chart: Shape, y: number, isMilestone: boolean): void {
  editGantt(
    'New Task',
    def => {
      const { headH, rowH } = layoutOf(def);
      // Rounding finds the nearest line between rows. With a heading of 0.5 and rows of 0.25, a
      // drop at 1.1 gives 2.4 and so row 2, in front of the third task. Drops on the heading or
      // below the table are held to the first and last place.
      const row = Math.max(0, Math.min(def.tasks.length, Math.round((y - headH) / rowH)));
      // Read before the insertion: the task that will be pushed down or, at the end, the last one.
      // The new task takes its level and is one day long on its start; an empty chart has neither.
      const beside = def.tasks[row] ?? def.tasks[row - 1];
      const task = insertTask(def, row, {
        ...(isMilestone && { name: 'Milestone', ms: true }),
        ...(beside && { start: beside.start, finish: beside.start, level: beside.level ?? 0 }),
      });
      return [cellKey(task.id, 'name')];
    },
    chart,
  );
}

dblClickHooks.add(shape => {
  if (isSimpleGantt(shape)) {
    store.select([shape.id]);
    // The upgrade must come first, since the options are those of a full chart.
    run('ganttUpgrade');
    run('ganttOptions');
    return true;
  }
  if (ganttDef(shape)) {
    store.select([shape.id]);
    run('ganttOptions');
    return true;
  }
  const part = readPartKey(shape.sol?.gk);
  const chart = chartOf(shape);
  if (!part || !chart) return undefined;
  if (part.is === 'bar') {
    // A bar has no text to edit, so the cell with the task's name is edited instead. Where that
    // cell isn't on the page, the double click still counts as handled.
    const [cell] = partIds(store.docPage, chart.id, [cellKey(part.task, 'name')]);
    if (cell === undefined) return true;
    store.select([cell]);
    store.set('editing', { id: cell, select: 'all' });
    return true;
  }
  if (part.is === 'link') {
    store.select([shape.id]);
    store.openDialog('ganttLink', { from: part.from, to: part.to });
    return true;
  }
  // Cells of the id column swallow the double click without opening anything.
  return part.is === 'cell' && part.column === 'id' ? true : undefined;
});

const commands = (...entries: [cmd: string, label: string][]): MenuItem[] =>
  entries.map(([cmd, label]) => ({ cmd, label }));

const TASK_ITEMS = commands(
  ['ganttNewTask', 'New Task'],
  ['ganttDeleteTask', 'Delete Task'],
  ['ganttIndent', 'Indent'],
  ['ganttOutdent', 'Outdent'],
  ['ganttLink', 'Link Tasks'],
  ['ganttUnlink', 'Unlink Tasks'],
  ['ganttScrollToTask', 'Scroll to Task'],
);
const COLUMN_ITEMS = commands(['ganttInsertColumn', 'Insert Column...'], ['ganttHideColumn', 'Hide Column']);
const CHART_ITEMS = commands(
  ['ganttNewTask', 'New Task'],
  ['ganttInsertColumn', 'Insert Column...'],
  ['ganttOptions', 'Chart Options...'],
  ['ganttWorkingTime', 'Configure Working Time...'],
  ['ganttExport', 'Export...'],
);

shapeMenuHooks.add(shape => {
  if (isSimpleGantt(shape)) {
    return [
      { label: 'Edit Tasks...', action: () => store.openDialog('simpleGanttDialog', { id: shape.id }) },
      { cmd: 'ganttUpgrade' },
    ];
  }
  if (ganttDef(shape)) return CHART_ITEMS;
  const part = readPartKey(shape.sol?.gk);
  if (!part || !chartOf(shape)) return undefined;
  // The link under the pointer is named by its two tasks, so it can be removed without selecting
  // them.
  if (part.is === 'link') {
    const { from, to } = part;
    return [
      { label: 'Task Dependency...', action: () => store.openDialog('ganttLink', { from, to }) },
      { label: 'Unlink Tasks', cmd: 'ganttLinkSet', arg: { from, to, type: 'none' } },
    ];
  }
  if (part.is === 'heading') return COLUMN_ITEMS;
  const isDate = part.is === 'cell' && (part.column === 'start' || part.column === 'finish');
  const dates: MenuItem[] = isDate ? [{ cmd: 'ganttEditDate', label: 'Edit Date...' }] : [];
  return [
    ...TASK_ITEMS,
    ...dates,
    ...(part.is === 'cell' ? [SEP, ...COLUMN_ITEMS] : []),
    SEP,
    { cmd: 'ganttOptions', label: 'Chart Options...' },
  ];
});
