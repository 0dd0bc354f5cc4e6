import { centerOf } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import type { Doc, Page } from '../types/index.ts';
import { broadenLane } from './broaden-lane.ts';
import type { LayoutGraph } from './graph.ts';
import { lanePlace } from './in-lanes.ts';
import type { Arranging } from './layout-options.ts';
import { lengthenLane } from './lengthen-lane.ts';
import { laneOf } from './levels.ts';
import { textsOf } from './line-texts.ts';
import { diagramOf } from './make-diagram.ts';
import { heldOn, putShapes } from './put-shapes.ts';
import { boxesOf } from './shape-room.ts';

/** Those of some shapes that lie in lanes, by the chart that these belong to. */
export function stepsInLanes(page: Page, ids: readonly string[]): Map<string, string[]> {
  const charts = new Map<string, string[]>();
  for (const id of ids) {
    const lane = laneOf(page, page.shapes[id]!);
    if (!lane) continue;
    const chart = lane.memberOf ?? lane.id;
    const steps = charts.get(chart);
    if (steps) steps.push(id);
    else charts.set(chart, [id]);
  }
  return charts;
}

/** Puts steps in order along their lanes, which get longer where they have to; says whether one moved. */
export function arrangeInLanes(doc: Doc, page: Page, now: Page, graph: LayoutGraph, options: Arranging): boolean {
  const boxes = boxesOf(doc, now, graph, false);
  const homes = graph.nodeIds.map(id => laneOf(now, now.shapes[id]!)!);
  const isHorizontal = homes[0]!.sol?.dir !== 'v';
  const [at, size, side, breadth] = isHorizontal ? (['x', 'w', 'y', 'h'] as const) : (['y', 'h', 'x', 'w'] as const);
  const bands = new Map(
    homes.map(home => {
      const box = shapeBounds(now, home);
      return [home, { middle: centerOf(box)[side], breadth: box[breadth] }];
    }),
  );
  const flow = { isHorizontal, isReversed: false };
  const diagram = diagramOf(boxes, graph, flow, options, textsOf(doc, now, graph));
  const places = lanePlace(
    diagram,
    homes.map(home => bands.get(home)!),
  );
  const held = heldOn(at, now, graph.nodeIds);
  const start = held < 0 ? Math.min(...boxes.map(box => box[at])) : centerOf(boxes[held]!)[at] - places[held]!.y;
  const hasMoved = putShapes(
    page,
    now,
    graph,
    boxes,
    places.map(({ x, y }) => (isHorizontal ? { x: start + y, y: x } : { x, y: start + y })),
  );
  const end = start + Math.max(...places.map(({ y }, i) => y + boxes[i]![size] / 2));
  for (const { id } of bands.keys()) lengthenLane(page, id, end);
  for (const { id } of bands.keys()) broadenLane(page, id);
  return hasMoved;
}
