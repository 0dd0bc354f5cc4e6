import { nextShapeId } from '../../core/model/shape-id.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import type { GanttDef } from './definition.ts';
import { layoutOf } from './layout.ts';
import { rebuildGantt } from './rebuild.ts';
import { schedule } from './schedule.ts';

interface Placing {
  /** The point is the chart's middle and not its top left corner. */
  center?: boolean;
  /** The group that it goes into; the point is in its box. */
  parent?: string;
}

/** Puts a chart on a draft page, with all its parts. */
export function addGanttChart(
  doc: Doc,
  page: Page,
  given: GanttDef,
  at: Point,
  { center, parent }: Placing = {},
): Shape {
  const def = deepCopy(given);
  schedule(def);
  const { w, h } = layoutOf(def);
  const id = nextShapeId(doc);
  page.shapes[id] = {
    id,
    kind: 'group',
    name: 'Gantt Chart',
    x: center ? at.x : at.x + w / 2,
    y: center ? at.y : at.y + h / 2,
    w,
    h,
    ...(parent && { parent }),
    children: [],
    geom: { t: 'gen', g: 'ganttFrame' },
    style: { fill: { type: 'solid', color: '#ffffff' }, line: { color: '#8c8c8c', weight: 0.75 } },
    prot: { height: true, rotate: true },
    // Cells and bars are taken hold of at once; the free part of the timescale is the whole chart.
    beh: { noAutoConnect: true, selectGroupFirst: false },
    sol: { ganttDef: def },
  };
  if (parent) page.shapes[parent]!.children = [...(page.shapes[parent]!.children ?? []), id];
  else page.root.push(id);
  rebuildGantt(doc, page, id);
  if (!doc.solutions.includes('gantt')) doc.solutions.push('gantt');
  return page.shapes[id]!;
}
