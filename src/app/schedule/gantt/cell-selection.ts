import { tableCells } from '../../canvas/text/table-cells.ts';
import { selectTarget } from '../../canvas/tools/select-target.ts';
import { type Drag, keyHooks, type Press, type PressAnswer, pressHooks } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { say } from '../../ui/say.ts';
import { CellTable, type Place } from './cell-places.ts';
import { appendTask } from './edit-task.ts';
import { cellKey, readPartKey } from './parts.ts';
import { chartOf, editGantt, showSelected } from './selected-chart.ts';
import { ganttDef } from './sound-definition.ts';

tableCells.push(shape => readPartKey(shape.sol?.gk)?.is === 'cell');

/** The table that a cell stands in, and its place there; nothing for any other shape. */
function whereIs(shape: Shape | undefined): { chart: Shape; table: CellTable; place: Place } | undefined {
  const chart = readPartKey(shape?.sol?.gk)?.is === 'cell' ? chartOf(shape) : undefined;
  const table = chart && new CellTable(chart);
  const place = table?.placeOf(shape);
  return chart && table && place && { chart, table, place };
}

/** Selects the cells from one to where the pointer is. */
class CellDrag implements Drag {
  readonly kind = 'cells';

  constructor(
    private readonly table: CellTable,
    private readonly from: Place,
  ) {}

  move(q: Point): void {
    this.table.select(this.from, this.table.at(q));
  }

  drop(): void {}
}

/** A press selects a cell alone; with Shift, all cells from the first selected one. */
function pressCell({ button, hit, keys }: Press): PressAnswer {
  if (button !== 0 || store.tool !== 'pointer' || keys.ctrlKey || keys.metaKey) return undefined;
  const cell = whereIs(store.docPage.shapes[hit.sid ?? '']);
  // In a group that isn't open, or on a locked layer, it is not the cell that a press means.
  if (!cell || selectTarget(hit.sid!) !== hit.sid) return undefined;
  const { table, place } = cell;
  const from = (keys.shiftKey && table.placeOf(store.primary)) || place;
  table.select(from, place);
  return new CellDrag(table, from);
}

pressHooks.push(pressCell);

const ARROWS: Record<string, Place> = {
  ArrowLeft: { row: 0, col: -1 },
  ArrowRight: { row: 0, col: 1 },
  ArrowUp: { row: -1, col: 0 },
  ArrowDown: { row: 1, col: 0 },
};

/** The cell that Tab leads to: the next in the row, then the first in which one can type of the row below. */
function tabFrom({ row, col }: Place, { firstCol, cols }: CellTable, isBack: boolean): Place {
  if (isBack) return col > firstCol ? { row, col: col - 1 } : { row: row - 1, col: cols - 1 };
  return col < cols - 1 ? { row, col: col + 1 } : { row: row + 1, col: firstCol };
}

/** Enter on a chart leads to the name of its first task, or to a new one. */
function enterChart(chart: Shape): void {
  const table = new CellTable(chart);
  const first: Place = { row: 0, col: table.firstCol };
  if (table.rows === 0) addTask(chart);
  else if (table.cols > 0) {
    table.select(first, first);
    showSelected();
  }
}

/** Goes from cell to cell. After the name of the last task, Enter begins another. */
function onKey({ key, shiftKey, target }: KeyboardEvent): boolean {
  const cell = whereIs(store.primary);
  if (!cell) {
    const isChart = key === 'Enter' && !shiftKey && store.sel.length === 1 && ganttDef(store.primary) !== undefined;
    if (isChart) enterChart(store.primary!);
    return isChart;
  }
  const { chart, table, place } = cell;
  const by = ARROWS[key];
  const isTyped = target instanceof Element && target.closest('[contenteditable]') !== null;
  let to: Place;
  if (key === 'Tab') to = tabFrom(place, table, shiftKey);
  else if (key === 'Enter' && isTyped) to = { ...place, row: place.row + (shiftKey ? -1 : 1) };
  else if (by) {
    const from = (shiftKey && table.placeOf(store.selShapes.at(-1))) || place;
    to = { row: from.row + by.row, col: from.col + by.col };
  } else return false;
  if (key === 'Enter' && to.row === table.rows && store.primary!.sol!.gk!.endsWith(':name')) addTask(chart);
  if (to.row < 0 || to.row >= table.rows || to.col < 0 || to.col >= table.cols) return true;
  table.select(by && shiftKey ? place : to, to);
  // What a cell says doesn't tell whose it is.
  if (to.row !== place.row && !table.isName(to)) say(table.nameOf(to.row));
  showSelected();
  return true;
}

function addTask(chart: Shape): void {
  editGantt('New Task', def => [cellKey(appendTask(def).id, 'name')], chart);
  showSelected();
}

keyHooks.push(onKey);
