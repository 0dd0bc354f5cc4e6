import { centerOf, rectsIntersect, unionRect } from '../geometry/rect.ts';
import { boundsOfIds } from '../model/bounds.ts';
import { isChartPart } from '../model/chart-part.ts';
import { shapeBounds } from '../model/frame.ts';
import { fittedContainer } from '../pages/fit-container.ts';
import { companionsOf, moveShapes } from '../pages/move.ts';
import { routingBatch } from '../routing/obstacles.ts';
import { slots } from '../slots.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { blockCorner, cornerOf, legendsInWay } from './block-corner.ts';
import { blockPlaces } from './block-places.ts';
import { broadenLane } from './broaden-lane.ts';
import { freeConnector, isBlocked } from './free-connector.ts';
import { goingAlong, type LayoutGraph, layoutGraph, layoutNodes } from './graph.ts';
import { lanePlace } from './in-lanes.ts';
import type { Arranging, LayoutOptions } from './layout-options.ts';
import { lengthenLane } from './lengthen-lane.ts';
import { laneAround, laneOf, layoutLevels } from './levels.ts';
import { lineRoom } from './line-room.ts';
import { textsBeyond, textsOf } from './line-texts.ts';
import { diagramOf } from './make-diagram.ts';
import { type MeantWay, meanWay, wayFrom } from './meant-ways.ts';
import { arrangeSegments, segmentBounds } from './segments.ts';

/** Shapes that would move less stay. */
const TOLERANCE = 1e-9;

/**
 * Arranges the connected shapes of a draft page: first those within each container, then the containers as whole boxes.
 * `style` is "flow", "tree" or "compact" with a direction such as "-tb", or "radial", "circular" or "grid". False, and
 * nothing done, when there is nothing to arrange.
 */
export function layoutShapes(doc: Doc, page: Page, style: string, wanted: LayoutOptions = {}): boolean {
  const before = plain(page);
  const { spacing = before.layout.spacing ?? 0.75, rankGap = Math.max(0.5, 1.25 * spacing) } = wanted;
  const options: Arranging = { ...wanted, spacing, rankGap };
  const levels = layoutLevels(before, layoutNodes(before, options.ids));
  if (levels.length === 0) return false;
  const connectors = new Set<string>();
  const ways = new Map<string, MeantWay>();
  let hasMoved = false;
  for (const [i, { container, ids }] of levels.entries()) {
    if (arrangeSegments(doc, page, ids, style, spacing)) hasMoved = true;
    const now = i === 0 && !hasMoved ? before : plain(page);
    const graph = layoutGraph(now, ids);
    for (const { c } of graph.edges) connectors.add(c);
    const charts = stepsInLanes(now, ids);
    for (const steps of charts.values()) {
      if (arrangeInLanes(doc, page, now, layoutGraph(now, steps), options)) hasMoved = true;
    }
    const inLanes = new Set([...charts.values()].flat());
    const settled = inLanes.size > 0 ? plain(page) : now;
    const free = ids.filter(id => !inLanes.has(id));
    const others = inLanes.size > 0 ? layoutGraph(settled, free) : graph;
    if (others.nodeIds.length === 0 || (inLanes.size > 0 && areNotesBeside(settled, others))) continue;
    const boxes = boxesOf(doc, settled, others, style !== 'radial');
    const inside = container === undefined ? undefined : { origin: cornerOf(boxes) };
    const way = styleWithin(settled, container, style);
    if (arrangeLevel(doc, page, settled, others, boxes, way, { ...options, ...inside }, ways)) hasMoved = true;
    const { autoResize } = container === undefined ? {} : now.shapes[container]!.cont!;
    if (autoResize !== 'expand' && autoResize !== 'fit') continue;
    const arranged = plain(page);
    const beside = (member: Shape) => slots.besideBounds?.(doc, arranged, member) ?? null;
    const fitted = fittedContainer(arranged, now.shapes[container!]!, { beside });
    if (fitted) resize(page, container!, fitted);
  }

  const now = hasMoved ? plain(page) : before;
  routingBatch(() => {
    // Where one line of a hierarchy has to bend, all of its kind do.
    const hanging = new Set([...ways].flatMap(([id, { hangs }]) => (hangs ? id : [])));
    const bent = new Set([...hanging].flatMap(id => (isBlocked(now, now.shapes[id]!) ? [now.shapes[id]!.master] : [])));
    for (const id of connectors) {
      const line = now.shapes[id]!;
      const isBent = line.conn!.route === 'straight' && hanging.has(id) && bent.has(line.master);
      const freed = freeConnector(now, line, options.connectors ?? (isBent ? 'rightAngle' : undefined));
      // A new record has the connector routed again, also where its own shapes stand as before.
      if (freed === line.conn && !hasMoved) continue;
      const conn = { ...freed };
      const way = ways.get(id);
      if (way) meanWay(conn, way);
      page.shapes[id]!.conn = conn;
    }
  });
  return true;
}

/** Gives a container another place and size; what stands on its edge stays there. */
function resize(page: Page, id: string, fitted: Partial<Shape>): void {
  const now = plain(page);
  const was = shapeBounds(now, now.shapes[id]!);
  Object.assign(page.shapes[id]!, fitted);
  const is = shapeBounds(page, page.shapes[id]!);
  for (const other of companionsOf(now, now.shapes[id]!)) {
    const { x, y } = centerOf(shapeBounds(now, now.shapes[other]!));
    const part = { x: (x - was.x) / was.w, y: (y - was.y) / was.h };
    moveShapes(page, [other], is.x + part.x * is.w - x, is.y + part.y * is.h - y);
  }
}

/** The style for what a container holds: in a lane it runs along the lane, as the steps beside it do. */
function styleWithin(page: Page, container: string | undefined, style: string): string {
  const lane = container === undefined ? undefined : laneAround(page, container);
  const [kind] = style.split('-');
  return lane && (kind === 'flow' || kind === 'tree') ? `${kind}-${lane.sol?.dir === 'v' ? 'tb' : 'lr'}` : style;
}

/** A shape and what goes where it goes. */
const withOthers = (page: Page, { hanging }: LayoutGraph, id: string): string[] => [
  id,
  ...goingAlong(page, page.shapes[id]!),
  ...(hanging.get(id) ?? []),
];

/**
 * The boxes of shapes with what goes along with them, and of containers with what sticks out of them. The shapes stand in the
 * middle of theirs, or all as far beside it: not where lines leave them on all sides, nor in lanes.
 */
function boxesOf(doc: Doc, page: Page, { nodeIds, hanging }: LayoutGraph, mayStandAside: boolean): Rect[] {
  const room = lineRoom(page, nodeIds);
  const spans = nodeIds.map(id => spanOf(doc, page, page.shapes[id]!, hanging.get(id) ?? []));
  const aside = mayStandAside ? commonShift(spans) : 0;
  return nodeIds.map((id, i) => {
    const { middle, all } = spans[i]!;
    // As much room on the other sides, so that connectors run straight from one shape's middle to the next.
    const x = middle.x + aside;
    const w = 2 * (Math.max(x - all.x, all.x + all.w - x) + (room.get(id) ?? 0));
    const h = 2 * Math.max(middle.y - all.y, all.y + all.h - middle.y);
    return { x: x - w / 2, y: middle.y - h / 2, w, h };
  });
}

/** The middle of a shape with what goes along, and the box of that with all that it shows beside itself. */
function spanOf(doc: Doc, page: Page, shape: Shape, lines: readonly string[]): { middle: Point; all: Rect } {
  const others = [...(shape.cont?.members ?? []), ...goingAlong(page, shape)];
  const box = unionRect(shapeBounds(page, shape), boundsOfIds(page, others));
  const texts = unionRect(slots.besideBounds?.(doc, page, shape) ?? null, segmentBounds(doc, page, shape));
  const beside = unionRect(texts, boundsOfIds(page, lines));
  return { middle: centerOf(box), all: unionRect(box, beside) };
}

/** How far all shapes stand left of the middle of their room: most show their data on the same side. */
function commonShift(spans: readonly { middle: Point; all: Rect }[]): number {
  const shifts = spans.map(({ middle, all }) => centerOf(all).x - middle.x).sort((a, b) => a - b);
  return shifts[Math.floor(shifts.length / 2)] ?? 0;
}

/** The first of some shapes whose place is protected on an axis, by its number: the others are arranged around it. */
const heldOn = (axis: 'x' | 'y', page: Page, ids: readonly string[]): number =>
  ids.findIndex(id => page.shapes[id]!.prot?.[axis]);

/** Inches from the top of arranged boxes to the first shape, or what one shows above itself. */
function blankAbove(doc: Doc, page: Page, graph: LayoutGraph, offsets: readonly Point[]) {
  const tops = graph.nodeIds.map((id, i) => {
    const { middle, all } = spanOf(doc, page, page.shapes[id]!, graph.hanging.get(id) ?? []);
    return offsets[i]!.y + all.y - middle.y;
  });
  const top = Math.min(...tops);
  return top > TOLERANCE ? top : 0;
}

/** Moves shapes to where they stand in their arrangement; says whether one moved. Adds how connectors are meant to run, by their ids. */
function arrangeLevel(
  doc: Doc,
  page: Page,
  now: Page,
  graph: LayoutGraph,
  boxes: readonly Rect[],
  style: string,
  options: Arranging,
  ways: Map<string, MeantWay>,
): boolean {
  const texts = textsOf(doc, now, graph);
  const { places: offsets, ways: meant } = blockPlaces(boxes, graph, style, options, texts);
  const beside = textsBeyond(graph, texts, boxes, offsets);
  const isChosen = (options.ids?.length ?? 0) > 0;
  const block = {
    ids: graph.nodeIds,
    boxes,
    offsets,
    beside,
    blank: blankAbove(doc, now, graph, offsets),
    isChosen,
  };
  const corner = options.origin ? { ...options.origin } : blockCorner(doc, now, block);
  for (const axis of ['x', 'y'] as const) {
    const held = heldOn(axis, now, graph.nodeIds);
    if (held >= 0) corner[axis] = centerOf(boxes[held]!)[axis] - offsets[held]![axis];
  }

  if (!options.origin) for (const { id, by } of legendsInWay(now, block, corner)) moveShapes(page, [id], by.x, by.y);

  const middles = new Map(
    graph.nodeIds.map((id, i) => {
      const [shape, box] = [shapeBounds(now, now.shapes[id]!), boxes[i]!].map(centerOf) as [Point, Point];
      return [id, { x: offsets[i]!.x + shape.x - box.x, y: offsets[i]!.y + shape.y - box.y }];
    }),
  );
  for (const { a, b, c } of graph.edges) {
    const way = meant.get(`${a} ${b}`);
    const { begin, end } = now.shapes[c]!.conn!;
    if (way && begin?.shape === a && end?.shape === b) ways.set(c, wayFrom(middles.get(a)!, middles.get(b)!, way));
  }

  let hasMoved = false;
  graph.nodeIds.forEach((id, i) => {
    const from = centerOf(boxes[i]!);
    const { prot } = now.shapes[id]!;
    const dx = prot?.x ? 0 : corner.x + offsets[i]!.x - from.x;
    const dy = prot?.y ? 0 : corner.y + offsets[i]!.y - from.y;
    if (Math.abs(dx) < TOLERANCE && Math.abs(dy) < TOLERANCE) return;
    hasMoved = true;
    moveShapes(page, withOthers(now, graph, id), dx, dy);
  });
  return hasMoved;
}

/** Whether nothing joins some shapes and they lie clear of the page's charts: notes below these are in order. */
function areNotesBeside(page: Page, { nodeIds, edges }: LayoutGraph): boolean {
  if (edges.length > 0) return false;
  const charts = page.root.flatMap(id => {
    const shape = page.shapes[id];
    return shape && isChartPart(shape) ? shapeBounds(page, shape) : [];
  });
  return nodeIds.every(id => !charts.some(chart => rectsIntersect(chart, shapeBounds(page, page.shapes[id]!))));
}

/** Those of some shapes that lie in lanes, by the chart that these belong to. */
function stepsInLanes(page: Page, ids: readonly string[]): Map<string, string[]> {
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
function arrangeInLanes(doc: Doc, page: Page, now: Page, graph: LayoutGraph, options: Arranging): boolean {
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
  let hasMoved = false;
  for (const [i, id] of graph.nodeIds.entries()) {
    const from = centerOf(boxes[i]!);
    const { prot } = now.shapes[id]!;
    const along = prot?.[at] ? 0 : start + places[i]!.y - from[at];
    const across = prot?.[side] ? 0 : places[i]!.x - from[side];
    if (Math.abs(along) < TOLERANCE && Math.abs(across) < TOLERANCE) continue;
    hasMoved = true;
    moveShapes(page, withOthers(now, graph, id), isHorizontal ? along : across, isHorizontal ? across : along);
  }
  const end = start + Math.max(...places.map(({ y }, i) => y + boxes[i]![size] / 2));
  for (const { id } of bands.keys()) lengthenLane(page, id, end);
  for (const { id } of bands.keys()) broadenLane(page, id);
  return hasMoved;
}
