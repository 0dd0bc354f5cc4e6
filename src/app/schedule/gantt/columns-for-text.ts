import { touchedSince } from '../../core/model/changes.ts';
import { unbrokenWidth } from '../../core/recalc/text-width.ts';
import { settledHooks } from '../../core/registries/hooks.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { readPartKey } from './parts.ts';
import { rebuildGantt } from './rebuild.ts';
import { ganttDef } from './sound-definition.ts';

/** The widest, in inches, that a column gets by itself. */
const WIDEST = 3.5;

/** The cells and headings of a page that an edit may have given wider texts. */
function* retyped(before: Doc, after: Doc, was: Page, now: Page): Iterable<string> {
  if (themeOf(before, was).font === themeOf(after, now).font) yield* touchedSince(was, now);
  else for (const id in now.shapes) if (ganttDef(now.shapes[id])) yield* now.shapes[id]!.children ?? [];
}

/** The widths of columns whose texts could be read before an edit and are cut off now, by chart and column. */
function tooNarrow(before: Doc, after: Doc, was: Page, now: Page): Map<string, Map<string, number>> {
  const charts = new Map<string, Map<string, number>>();
  for (const id of retyped(before, after, was, now)) {
    const [old, cell] = [was.shapes[id], now.shapes[id]];
    const part = readPartKey(cell?.sol?.gk);
    if (!old || !cell || (part?.is !== 'cell' && part?.is !== 'heading') || cell.beh?.oneLine !== 'only') continue;
    const width = Math.min(WIDEST, unbrokenWidth(after, now, cell));
    if (width <= cell.w || cell.w < old.w || unbrokenWidth(before, was, old) > old.w) continue;
    const columns = charts.get(cell.parent!) ?? new Map<string, number>();
    charts.set(cell.parent!, columns.set(part.column, Math.max(width, columns.get(part.column) ?? 0)));
  }
  return charts;
}

/** Columns get wider with what is typed into them, with larger letters and with those of another theme. */
settledHooks.add((before, after) => {
  const todo = after.pages.flatMap((now, at) => {
    const was = before.pages.find(({ id }) => id === now.id);
    const charts = was && was !== now ? [...tooNarrow(before, after, was, now)] : [];
    return charts.map(([id, widths]) => ({ at, id, widths }));
  });
  if (todo.length === 0) return after;
  return update(after, doc => {
    for (const { at, id, widths } of todo) {
      const def = ganttDef(after.pages[at]!.shapes[id])!;
      const cols = def.cols.map(column => ({ ...column, w: widths.get(column.key) ?? column.w }));
      doc.pages[at]!.shapes[id]!.sol!.ganttDef = { ...def, cols };
      rebuildGantt(doc, doc.pages[at]!, id, undefined, { shown: def });
    }
  });
});
