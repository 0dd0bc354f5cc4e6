import { isEqual } from '../../core/equal.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { ConnEnd, Page, Shape } from '../../core/types/index.ts';
import { takeBack } from '../../ui/take-back.ts';
import type { GanttDef, LinkType } from './definition.ts';
import { makeLink } from './links.ts';
import { readPartKey } from './parts.ts';
import { editGantt } from './selected-chart.ts';

interface DrawnLink {
  chart: string;
  from: number;
  to: number;
  type: LinkType;
}

/** The connection point at the left end of a bar; the other one is at its right end. */
const LEFT = 0;

/** What the two ends of a connector hold on to. */
const endsOf = (line: Shape | undefined) => [line?.conn?.begin?.shape, line?.conn?.end?.shape];

/** The link that a connector between two bars looks like; nothing for any other line, null between two charts. */
function drawnLink({ shapes }: Page, { conn }: Shape): DrawnLink | null | undefined {
  const barAt = (glue: ConnEnd | undefined) => {
    const shape = shapes[glue?.shape ?? ''];
    const part = readPartKey(shape?.sol?.gk);
    return part?.is === 'bar' ? { chart: shape!.parent!, task: part.task } : undefined;
  };
  const [from, to] = [barAt(conn?.begin), barAt(conn?.end)];
  if (!from || !to) return undefined;
  if (from.chart !== to.chart) return null;
  if (from.task === to.task) return undefined;
  const side = (glue: ConnEnd, usual: 'S' | 'F') =>
    glue.point === undefined ? usual : glue.point === LEFT ? 'S' : 'F';
  const type = `${side(conn!.begin!, 'F')}${side(conn!.end!, 'S')}` as LinkType;
  return { chart: from.chart, from: from.task, to: to.task, type };
}

function link(def: GanttDef, { from, to, type }: DrawnLink): void {
  def.links = [...def.links.filter(([a, b]) => a !== from || b !== to), makeLink(from, to, type)];
}

/** Whoever draws a connector from bar to bar links their tasks: the chart then draws the line itself. */
recalcHooks.add(({ before, changed, base, isGoingOn }) => {
  if (isGoingOn || !before) return;
  const fresh = [...changed].filter(id => !before.shapes[id]);
  for (const id of changed) {
    const [line, was] = [base.shapes[id], before.shapes[id]];
    // Those that are pasted together with others stay what they are.
    if (line?.kind !== 'line' || isEqual(endsOf(line), endsOf(was)) || (!was && fresh.length > 1)) continue;
    const drawn = drawnLink(base, line);
    // The connector is a step by then, and can be taken back as if it had never been.
    if (drawn !== undefined) queueMicrotask(() => becomeLink(id, drawn));
  }
});

function becomeLink(id: string, drawn: DrawnLink | null): void {
  if (!store.docPage.shapes[id]) return;
  if (!drawn) {
    store.showToast("Tasks of two charts can't be linked: this is a line only.");
    return;
  }
  takeBack(id);
  editGantt('Link Tasks', def => link(def, drawn), store.docPage.shapes[drawn.chart]);
}
