import { selectTarget } from '../../canvas/tools/select-target.ts';
import { type Drag, keyHooks, type Press, type PressAnswer, pressHooks } from '../../canvas/view/entry-points.ts';
import { intoBox, shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { scrollIntoView } from '../../core/view/viewport.ts';
import { insertTask } from './commands/tasks.ts';
import { type GanttLayout, layoutOf } from './layout.ts';
import { isSummary, leavesOf, levelOf } from './outline.ts';
import { cellKey, readPartKey } from './parts.ts';
import { shiftTask } from './schedule.ts';
import { chartOf, editGantt, partIds, selectedTasks } from './selected-chart.ts';
import { ganttDef } from './sound-definition.ts';

/** A cell by its row and its place among the visible columns. */
interface Place {
  row: number;
  col: number;
}

/** The table of a chart, for those who go about in it. */
class Table {
  private readonly layout: GanttLayout;
  private readonly tasks: readonly number[];

  constructor(private readonly chart: Shape) {
    const def = ganttDef(chart)!;
    this.layout = layoutOf(def);
    this.tasks = def.tasks.map(({ id }) => id);
  }

  get rows(): number {
    return this.tasks.length;
  }

  get cols(): number {
    return this.layout.cols.length;
  }

  /** The first column in which something can be typed. */
  get firstCol(): number {
    return this.layout.cols[0]?.key === 'id' && this.cols > 1 ? 1 : 0;
  }

  /** Where a shape stands in the table; nothing when it is no cell. */
  placeOf(shape: Shape | undefined): Place | undefined {
    const part = shape?.parent === this.chart.id ? readPartKey(shape.sol?.gk) : undefined;
    if (part?.is !== 'cell') return undefined;
    const place = {
      row: this.tasks.indexOf(part.task),
      col: this.layout.cols.findIndex(({ key }) => key === part.column),
    };
    return place.row < 0 || place.col < 0 ? undefined : place;
  }

  /** The cell that is nearest to a page point. */
  at(p: Point): Place {
    const { x, y } = intoBox(store.docPage, this.chart, p);
    const { cols, headH, rowH } = this.layout;
    const clamp = (value: number, count: number) => Math.max(0, Math.min(count - 1, value));
    return {
      row: clamp(Math.floor((y - headH) / rowH), this.rows),
      col: clamp(
        cols.findLastIndex(col => col.x <= x),
        this.cols,
      ),
    };
  }

  /** Selects all cells between two, the first of them as the primary one. */
  select(from: Place, to: Place): void {
    const keys: string[] = [];
    const steps = (a: number, b: number) =>
      Array.from({ length: Math.abs(b - a) + 1 }, (_, i) => (b < a ? a - i : a + i));
    for (const row of steps(from.row, to.row)) {
      for (const col of steps(from.col, to.col)) keys.push(cellKey(this.tasks[row]!, this.layout.cols[col]!.key));
    }
    const ids = partIds(store.docPage, this.chart.id, keys);
    const order = new Map(keys.map((key, i) => [key, i]));
    const orderOf = (id: string) => order.get(store.docPage.shapes[id]!.sol!.gk!)!;
    store.select(ids.sort((a, b) => orderOf(a) - orderOf(b)));
  }
}

/** Selects cells from the pressed one, or from the first selected one with Shift, to where the pointer is. */
class CellDrag implements Drag {
  readonly kind = 'cells';

  constructor(
    private readonly table: Table,
    private readonly from: Place,
  ) {}

  move(q: Point): void {
    this.table.select(this.from, this.table.at(q));
  }

  drop(): void {}
}

function pressCell({ button, hit, keys }: Press): PressAnswer {
  const shape = store.docPage.shapes[hit.sid ?? ''];
  if (button !== 0 || store.tool !== 'pointer' || keys.ctrlKey || keys.metaKey || !shape?.sol?.gk) return undefined;
  const chart = chartOf(shape);
  const table = chart && ganttDef(chart) ? new Table(chart) : undefined;
  const place = table?.placeOf(shape);
  // In a selected chart, in a group or on a locked layer it is not the cell that a press means.
  if (!table || !place || selectTarget(shape.id) !== shape.id) return undefined;
  const first = keys.shiftKey ? table.placeOf(store.primary) : undefined;
  table.select(first ?? place, place);
  return new CellDrag(table, first ?? place);
}

pressHooks.push(pressCell);

const ARROWS: Record<string, readonly [rows: number, cols: number]> = {
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
};

/** Goes from cell to cell. After the name of the last task, Enter begins another. */
function onKey({ key, shiftKey, target }: KeyboardEvent): boolean {
  const shape = store.primary;
  const chart = shape?.sol?.gk ? chartOf(shape) : undefined;
  if (!shape || !chart) return false;
  const table = new Table(chart);
  const place = table.placeOf(shape);
  if (!place) return readPartKey(shape.sol?.gk)?.is === 'bar' && stepBars(key);
  const isTyped = (target as Element | null)?.closest?.('[contenteditable]') !== null;
  const isExtended = shiftKey && Object.hasOwn(ARROWS, key);
  let { row, col } = (isExtended && table.placeOf(store.selShapes.at(-1))) || place;
  if (key === 'Tab') {
    col += shiftKey ? -1 : 1;
    if (col < table.firstCol || col >= table.cols) {
      row += shiftKey ? -1 : 1;
      col = shiftKey ? table.cols - 1 : table.firstCol;
    }
  } else if (key === 'Enter' && isTyped) {
    row += shiftKey ? -1 : 1;
    if (row === table.rows && readPartKey(shape.sol?.gk) && isNameCell(shape)) return addTask(chart);
  } else if (Object.hasOwn(ARROWS, key)) {
    row += ARROWS[key]![0];
    col += ARROWS[key]![1];
  } else return false;
  if (row < 0 || row >= table.rows || col < 0 || col >= table.cols) return true;
  const to = { row, col };
  table.select(isExtended ? place : to, to);
  scrollIntoView(shapeBounds(store.docPage, store.selShapes.at(-1)!));
  return true;
}

const isNameCell = ({ sol }: Shape): boolean => {
  const part = readPartKey(sol?.gk);
  return part?.is === 'cell' && part.column === 'name';
};

/** Adds a task below the last one, like that. */
function addTask(chart: Shape): boolean {
  editGantt(
    'New Task',
    def => {
      const last = def.tasks.at(-1)!;
      const task = insertTask(def, def.tasks.length, { start: last.start, finish: last.start, level: levelOf(last) });
      return [cellKey(task.id, 'name')];
    },
    chart,
  );
  return true;
}

/** Moves the tasks of the selected bars by a day on which they can start. */
function stepBars(key: string): boolean {
  const [rows, by] = ARROWS[key] ?? [];
  if (by === undefined) return false;
  if (rows !== 0) return true;
  const selected = selectedTasks();
  editGantt('Move', def => {
    const moved = new Set<number>();
    for (const [at, { id }] of def.tasks.entries()) {
      if (selected.has(id)) for (const i of isSummary(def.tasks, at) ? leavesOf(def.tasks, at) : [at]) moved.add(i);
    }
    for (const at of moved) {
      const task = def.tasks[at]!;
      shiftTask(def, task, by);
      task.snet = task.start;
    }
  });
  return true;
}

keyHooks.push(onKey);
