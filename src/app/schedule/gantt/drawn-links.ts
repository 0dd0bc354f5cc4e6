import { recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { ConnEnd, Page, Shape } from '../../core/types/index.ts';
import { takeBack } from './commands/insert.ts';
import type { GanttDef, LinkType } from './definition.ts';
import { makeLink } from './links.ts';
import { readPartKey } from './parts.ts';
import { editGantt } from './selected-chart.ts';
import { ganttDef } from './sound-definition.ts';

interface DrawnLink {
  chart: string;
  from: number;
  to: number;
  type: LinkType;
}

/** The connection point at the left end of a bar; the other one is at its right end. */
const LEFT = 0;

/** The link that a connector between two bars of a chart looks like. */
function drawnLink({ shapes }: Page, line: Shape | undefined): DrawnLink | undefined {
  const { begin, end } = line?.conn ?? {};
  const barAt = (glue: ConnEnd | undefined) => {
    const shape = shapes[glue?.shape ?? ''];
    const part = readPartKey(shape?.sol?.gk);
    return part?.is === 'bar' ? { chart: shape!.parent!, task: part.task } : undefined;
  };
  const [from, to] = [barAt(begin), barAt(end)];
  if (!from || !to || from.chart !== to.chart || from.task === to.task || !ganttDef(shapes[from.chart])) {
    return undefined;
  }
  const type = `${begin!.point === LEFT ? 'S' : 'F'}${end!.point === undefined || end!.point === LEFT ? 'S' : 'F'}`;
  return { chart: from.chart, from: from.task, to: to.task, type: type as LinkType };
}

function link(def: GanttDef, { from, to, type }: DrawnLink): void {
  def.links = [...def.links.filter(([a, b]) => a !== from || b !== to), makeLink(from, to, type)];
}

/** Whoever draws a connector from bar to bar links their tasks: the chart then draws the line itself. */
recalcHooks.add((_doc, before, _page, changed, base, isGoingOn) => {
  if (isGoingOn || !before) return;
  for (const id of changed) {
    const line = base.shapes[id];
    if (line?.kind !== 'line' || line.conn === before.shapes[id]?.conn) continue;
    const drawn = drawnLink(base, line);
    // The connector is a step by then, and can be taken back as if it had never been.
    if (drawn) queueMicrotask(() => becomeLink(id, drawn));
  }
});

function becomeLink(id: string, drawn: DrawnLink): void {
  if (!store.docPage.shapes[id]) return;
  takeBack(id);
  editGantt('Link Tasks', def => link(def, drawn), store.docPage.shapes[drawn.chart]);
}
