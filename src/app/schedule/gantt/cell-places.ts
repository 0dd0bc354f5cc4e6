import { intoBox } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { type GanttLayout, layoutOf } from './layout.ts';
import { cellKey, readPartKey } from './parts.ts';
import { partIds } from './selected-chart.ts';
import { ganttDef } from './sound-definition.ts';

/** A cell by its row and its place among the visible columns. */
export interface Place {
  row: number;
  col: number;
}

/** The table of a chart, for those who go about in it. */
export class CellTable {
  private readonly layout: GanttLayout;
  private readonly tasks: readonly number[];
  private readonly names: readonly string[];

  constructor(private readonly chart: Shape) {
    const def = ganttDef(chart)!;
    this.layout = layoutOf(def);
    this.tasks = def.tasks.map(({ id }) => id);
    this.names = def.tasks.map(({ name }) => name);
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

  /** Whether a cell says what its task is called. */
  isName({ col }: Place): boolean {
    return this.layout.cols[col]?.key === 'name';
  }

  /** What the task of a row is called. */
  nameOf(row: number): string {
    return this.names[row] ?? '';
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
