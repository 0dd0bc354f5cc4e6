/*
 * Turns presses and arrow keys on the bars of a chart into changes of its tasks. `pressBar` and
 * `pressEnd` decide whether a press is theirs and return a drag, which previews the shapes on each
 * move and commits them on drop. The dates shown and noted are read back from the chart's
 * definition afterwards, not worked out from the pointer here. Arrow keys need no drag and edit
 * the tasks directly.
 */
import { overlay } from '../../canvas/gesture/feedback.ts';
import { selectTarget } from '../../canvas/tools/select-target.ts';
import { intoBox } from '../../core/model/frame.ts';
import { resizeShape } from '../../core/pages/size.ts';
import {
  type Drag,
  keyHooks,
  type Press,
  type PressAnswer,
  pressHooks,
  sizeHooks,
} from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { noteStep } from '../../ui/commands.ts';
import { endReach, hasEnds } from './bar-ends.tsx';
import { fmtDate } from './date-text.ts';
import type { GanttDef } from './definition.ts';
import { shiftTasks } from './edit-task.ts';
import { isSummary } from './outline.ts';
import { barKey, readPartKey } from './parts.ts';
import { chartOf, editGantt, selectedTasks } from './selected-chart.ts';
import { ganttDef } from './sound-definition.ts';

const isBar = (shape: Shape | undefined): shape is Shape =>
  readPartKey(shape?.sol?.gk)?.is === 'bar' && chartOf(shape) !== undefined;

/** Moves bars along the days of their chart, which alone they keep to: what lies elsewhere on the page means nothing. */
class BarDrag implements Drag {
  readonly kind = 'bars';
  /**
   * Taken when the drag is created, so `pressBar` has to set the selection before that.
   */
  private readonly bars = store.selShapes;

  constructor(
    private readonly chart: Shape,
    private readonly from: Point,
  ) {}

  move(q: Point): void {
    // Measured from the press each time and added to the starting positions, so moves don't pile
    // up: pressed at 2 and now at 3.5, a bar that began at 4 lies at 5.5.
    const by = acrossChart(this.chart, q) - acrossChart(this.chart, this.from);
    store.preview((_, page) => {
      for (const { id, x } of this.bars) page.shapes[id]!.x = x + by;
    });
    // Has to follow the preview, from which the dates are read. The first bar is the pressed one,
    // as `pressBar` puts it in front.
    showDates(this.chart, this.bars[0]!);
  }

  drop(): void {
    store.commitPreview('Move');
    noteDates(this.chart, this.bars);
  }
}

/** Pulls an end of a bar to another day. */
class BarEndDrag implements Drag {
  readonly kind = 'resize';

  constructor(
    private readonly chart: Shape,
    private readonly bar: Shape,
    private readonly side: 'left' | 'right',
  ) {}

  move(q: Point): void {
    const { id, x, y, w, h } = this.bar;
    const at = acrossChart(this.chart, q);
    const [left, right] = [x - w / 2, x + w / 2];
    // The other end stays put and stops the pulled one, so the width can't turn negative: the left
    // end of a bar from 2 to 5, pulled to 6, stays at 5.
    const [from, to] = this.side === 'left' ? [Math.min(at, right), right] : [left, Math.max(at, left)];
    store.preview((_, page) => resizeShape(page, page.shapes[id]!, to - from, h, { x: (from + to) / 2, y }));
    showDates(this.chart, this.bar);
  }

  drop(): void {
    store.commitPreview('Resize');
    noteDates(this.chart, [this.bar]);
  }
}

/** Shows beside the pointer when a task would begin and end. */
function showDates(chart: Shape, bar: Shape): void {
  // Looked up again by id, because `chart` was taken before the preview changed the page.
  const def = ganttDef(store.docPage.shapes[chart.id]);
  const task = def?.tasks.find(({ id }) => barKey(id) === bar.sol?.gk);
  if (!def || !task) return;
  const [start, finish] = [fmtDate(def.opts, task.start), fmtDate(def.opts, task.finish)];
  overlay.tip = start === finish ? start : `${start} – ${finish}`;
}

/** Tells macros which dates the bars have now. */
function noteDates(chart: Shape, bars: readonly Shape[]): void {
  const tasks = ganttDef(store.docPage.shapes[chart.id])?.tasks ?? [];
  for (const { sol } of bars) {
    const at = tasks.findIndex(({ id }) => barKey(id) === sol?.gk);
    // Summary tasks get no step, nor do bars whose task is no longer found.
    if (at < 0 || isSummary(tasks, at)) continue;
    const { id, start, finish, ms } = tasks[at]!;
    // For a milestone the start alone is noted.
    noteStep('ganttSetTask', { task: id, start, ...(!ms && { finish }) });
  }
}

/** How far a page point lies from the left edge of a chart as it is when nothing is dragged. */
const acrossChart = (chart: Shape, p: Point): number => intoBox(store.committedPage, chart, p).x;

function pressBar({ button, hit, keys, p }: Press): PressAnswer {
  const bar = store.docPage.shapes[hit.sid ?? ''];
  const isPlain = !keys.shiftKey && !keys.ctrlKey && !keys.metaKey;
  // Takes only a plain press of the main button with the pointer tool, and only where
  // `selectTarget` names the bar itself. Anything else is left unanswered.
  if (button !== 0 || store.tool !== 'pointer' || !isPlain || !isBar(bar) || selectTarget(bar.id) !== bar.id) {
    return undefined;
  }
  const chart = chartOf(bar)!;
  const side = endAt(chart, bar, p);
  // An end goes before a move and narrows the selection to its bar.
  if (side) {
    store.select([bar.id]);
    return new BarEndDrag(chart, bar, side);
  }
  // A bar that is already selected keeps the others selected but moves to the front, so that the
  // tip shows its dates.
  if (!store.sel.includes(bar.id)) store.select([bar.id]);
  else store.select([bar.id, ...store.sel.filter(id => id !== bar.id)]);
  // A bar of another chart or any other shape in the selection rules out this drag, which knows
  // the days of one chart only.
  const areBars = store.selShapes.every(other => isBar(other) && other.parent === bar.parent);
  return areBars ? new BarDrag(chart, p) : undefined;
}

/** The end of a bar that is at a page point. */
function endAt(chart: Shape, bar: Shape, p: Point): 'left' | 'right' | undefined {
  if (!hasEnds(bar)) return undefined;
  const fromMiddle = acrossChart(chart, p) - bar.x;
  // For a bar 2 wide with a reach of 0.2, points less than 0.8 from its middle belong to no end.
  if (Math.abs(fromMiddle) < bar.w / 2 - endReach(bar)) return undefined;
  return fromMiddle < 0 ? 'left' : 'right';
}

function pressEnd({ hit: { handle = '' } }: Press): PressAnswer {
  const bar = store.primary;
  // Corner handles count too, since their names contain the letter of a side.
  const side = handle.includes('w') ? 'left' : handle.includes('e') ? 'right' : undefined;
  if (store.sel.length !== 1 || !isBar(bar) || !hasEnds(bar) || !side) return undefined;
  return new BarEndDrag(chartOf(bar)!, bar, side);
}

pressHooks.push(pressBar);
sizeHooks.push(pressEnd);

const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: 0, ArrowDown: 0 };

/** An arrow key moves the tasks of selected bars to the next day on which they can start. */
function onKey({ key }: KeyboardEvent): boolean {
  // Up and down give 0, not undefined: the key is then taken as handled, though no task moves.
  const by = isBar(store.primary) ? STEPS[key] : undefined;
  if (by === undefined) return false;
  const selected = selectedTasks();
  // `shiftTasks` wants positions in the list, while the selection holds task ids.
  const places = ({ tasks }: GanttDef) => tasks.flatMap(({ id }, at) => (selected.has(id) ? at : []));
  if (by !== 0) editGantt('Move', def => shiftTasks(def, places(def), by));
  return true;
}

keyHooks.push(onKey);
