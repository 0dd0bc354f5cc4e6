/*
 * Keeps charts and their shapes in step. After an edit, the charts it touched are picked out;
 * where the definition was replaced the parts are rebuilt from it, and otherwise the changes to
 * the parts are read back into a copy of the definition, which is scheduled before the rebuild. On
 * loading, cells that differ from their chart take the same path, as if just typed.
 */
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { docLoadHooks, recalcHooks } from '../../core/registries/hooks.ts';
import { keepEqual } from '../../core/store/keep-equal.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { deepCopy, update } from '../../core/update.ts';
import { taskCellText } from './column-text.ts';
import { fmtDate } from './date-text.ts';
import type { GanttDef, GanttLink } from './definition.ts';
import { readPartKey } from './parts.ts';
import { rebuildGantt } from './rebuild.ts';
import { schedule } from './schedule.ts';
import { ganttDef } from './sound-definition.ts';
import { type PartEdits, syncGanttEdits } from './sync.ts';
import { growTimescale } from './time-range.ts';

/** What only a chart that was moved has changed. */
const MOVED = new Set<string>(['x', 'y', 'memberOf', 'layers', 'comments']);

/**
 * Merging both shapes' keys makes a field that was added or removed count too. Values are compared
 * by identity, so an equal but newly made object counts as a change.
 */
const isOnlyMoved = (was: Shape, now: Shape): boolean =>
  Object.keys({ ...was, ...now }).every(key => MOVED.has(key) || was[key as keyof Shape] === now[key as keyof Shape]);

/** The charts of a page whose own shape or one of whose parts an edit changed. */
function touchedCharts(before: Page | undefined, base: Page, changed: ReadonlySet<string>): Set<string> {
  const charts = new Set<string>();
  for (const id of changed) {
    const shape = base.shapes[id];
    if (!shape) continue;
    const was = before?.shapes[id];
    if (shape.sol?.ganttDef && !(was && isOnlyMoved(was, shape))) charts.add(id);
    // Unlike the chart itself, a part counts even when only its position changed, because dragging
    // a bar changes dates.
    if (shape.parent !== undefined && shape !== was && base.shapes[shape.parent]?.sol?.ganttDef)
      charts.add(shape.parent);
  }
  return charts;
}

/**
 * Walks the children that the chart had before, so shapes added by the edit are not reported. A
 * part that still exists but has another parent counts as deleted.
 */
function editsOf(was: Shape, chart: Shape, before: Page, base: Page): PartEdits {
  const edits: PartEdits = { width: chart.w, changed: [], deleted: [] };
  for (const id of was.children ?? []) {
    const [old, shape] = [before.shapes[id], base.shapes[id]];
    if (!old || shape === old) continue;
    const part = readPartKey(old.sol?.gk);
    if (!part) continue;
    if (shape?.parent === chart.id) edits.changed.push({ part, shape, was: old });
    else edits.deleted.push(part);
  }
  return edits;
}

/** What to tell about links that were left out. */
export function loopMessage({ tasks }: Pick<GanttDef, 'tasks'>, links: readonly GanttLink[]): string | undefined {
  // The second task of a link waits for the first. With three links left out, the first being [3,
  // 7], the text says that task 7 can't wait for task 3, "nor 2 more".
  const [first] = links;
  if (!first) return undefined;
  const nameOf = (id: number) => `"${tasks.find(task => task.id === id)?.name ?? id}"`;
  const more = links.length > 1 ? `, nor ${links.length - 1} more` : '';
  return `${nameOf(first[1])} can't wait for ${nameOf(first[0])}${more}: the link would close a loop.`;
}

/** What to tell when the user gave a task a start that its links don't allow. */
export function lateMessage(before: GanttDef, { tasks, opts }: GanttDef): string | undefined {
  const old = new Map(before.tasks.map(task => [task.id, task]));
  const late = tasks.find(({ id, snet, start }) => {
    const was = old.get(id);
    // Speaks up only if this edit set or changed `snet`; otherwise each later edit would repeat
    // the message for a task that is still held back. New tasks have no earlier state and are
    // passed over.
    return was && snet !== undefined && snet !== was.snet && snet < start;
  });
  return late && `"${late.name}" starts on ${fmtDate(opts, late.start)}: a link doesn't let it start earlier.`;
}

/** Tells something when the edit that is going on is done. */
const tellSoon = (text: string | undefined) => {
  // The timeout lets the running edit finish before the toast shows.
  if (text) setTimeout(() => store.showToast(text));
};

function syncChart(doc: Doc, before: Page | undefined, page: Page, changed: Set<string>, base: Page, id: string): void {
  const chart = base.shapes[id]!;
  const def = ganttDef(chart);
  if (!def) return;
  const was = before?.shapes[id];
  // A new or replaced definition is itself the edit, so differences in the shapes are not read
  // back and can't override it.
  if (!before || !was || was.sol?.ganttDef !== chart.sol!.ganttDef) {
    rebuildGantt(doc, page, id, changed, { base, before, shown: ganttDef(was) });
    return;
  }
  // `ganttDef` hands the same object to all callers, so the edits go into a copy; `def` also has
  // to stay as it was for the comparisons below.
  const copy = deepCopy(def);
  const edits = editsOf(was, chart, before, base);
  tellSoon(syncGanttEdits(copy, edits));
  // Scheduling comes after the edits, and `lateMessage` and `growTimescale` need the dates it
  // leaves. If both messages apply, only the one about loops is shown.
  tellSoon(loopMessage(copy, schedule(copy)) ?? lateMessage(def, copy));
  growTimescale(copy, def);
  const next = keepEqual(def, copy);
  // Nothing is written when the definition comes out the same, but the rebuild still runs, as
  // after nudging a bar by less than half a day.
  if (next !== def) page.shapes[id]!.sol!.ganttDef = next;
  rebuildGantt(doc, page, id, changed, { base, before, shown: def, def: next });
}

/** Edits of cells, bars and headings become edits of the chart, and all of its parts follow. */
recalcHooks.add(({ doc, before, page, changed, base }) => {
  for (const id of touchedCharts(before, base, changed)) syncChart(doc, before, page, changed, base, id);
});

/** Cells that say something else than their chart, as the chart has them. */
function writtenElsewhere(page: Page, chart: Shape): Record<string, Shape> {
  const def = ganttDef(chart);
  const rows = new Map(def?.tasks.map(({ id }, row) => [id, row]));
  const cells: Record<string, Shape> = {};
  for (const id of chart.children ?? []) {
    const cell = page.shapes[id];
    const part = readPartKey(cell?.sol?.gk);
    const row = part?.is === 'cell' ? rows.get(part.task) : undefined;
    if (!cell || !def || part?.is !== 'cell' || row === undefined) continue;
    // The text is worked out from the definition, and the cell on the page is left alone: the
    // result holds copies that carry the chart's text.
    const text = taskCellText(def, def.tasks[row]!, row, part.column);
    if (plainTextOf(cell).trim() !== text.trim()) cells[id] = { ...cell, text: textOf(text) };
  }
  return cells;
}

/** What another program wrote into the cells of a file counts as typed into them here. */
docLoadHooks.add(doc => {
  const found = doc.pages.flatMap((page, at) =>
    Object.values(page.shapes).flatMap(chart => {
      const cells = chart.sol?.ganttDef ? writtenElsewhere(page, chart) : {};
      return Object.keys(cells).length > 0 ? [{ at, chart: chart.id, cells }] : [];
    }),
  );
  if (found.length === 0) return undefined;
  return update(doc, draft => {
    for (const { at, chart, cells } of found) {
      const page = doc.pages[at]!;
      // The roles are turned round: the page as loaded stands for the edited state, and the
      // invented earlier page shows the chart's own texts. The chart shape is the same object in
      // both, so `syncChart` reads the cells instead of taking the definition as replaced.
      const before = { ...page, shapes: { ...page.shapes, ...cells } };
      syncChart(draft, before, draft.pages[at]!, new Set(Object.keys(cells)), page, chart);
    }
  });
});
