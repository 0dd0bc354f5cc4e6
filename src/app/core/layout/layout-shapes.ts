/*
 * Arranges a draft page level by level, the innermost containers first, so that a container has
 * its fitted size before it is placed as one box in the level around it. A level goes through
 * segments, then the steps in lanes, then any shapes that remain. Since the draft changes under
 * way, positions are read from plain copies that are taken anew after such changes, while moves
 * are written to the draft. Connectors and the ways they are meant to run are gathered over the
 * levels and handled once at the end, when the shapes have their places.
 */
import { type MeantWay, wayFrom } from '../connectors/meant-ways.ts';
import { centerOf, rectsIntersect } from '../geometry/rect.ts';
import { isChartPart } from '../model/chart-part.ts';
import { shapeBounds } from '../model/frame.ts';
import { fittedContainer } from '../pages/fit-container.ts';
import { companionsOf, moveShapes } from '../pages/move.ts';
import { slots } from '../slots.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { arrangeInLanes, stepsInLanes } from './arrange-lanes.ts';
import { turnBars } from './bars.ts';
import { blockCorner, cornerOf, legendsInWay } from './block-corner.ts';
import { blockPlaces } from './block-places.ts';
import { freeConnectors } from './free-connectors.ts';
import { type LayoutGraph, layoutGraph, layoutNodes } from './graph.ts';
import type { Arranging, LayoutOptions } from './layout-options.ts';
import { laneAround, layoutLevels } from './levels.ts';
import { textsBeyond, textsOf } from './line-texts.ts';
import { holdAtPins, mirrorParts, turnParts } from './parts-in-lines.ts';
import { heldOn, putShapes } from './put-shapes.ts';
import { remarksAside } from './remarks-aside.ts';
import { arrangeSegments } from './segments.ts';
import { blankAbove, boxesOf } from './shape-room.ts';

/**
 * Arranges the connected shapes of a draft page: first those within each container, then the containers as whole boxes.
 * `style` is "flow", "tree" or "compact" with a direction such as "-tb", or "radial", "circular" or "grid". False, and
 * nothing done, when there is nothing to arrange.
 */
export function layoutShapes(doc: Doc, page: Page, style: string, wanted: LayoutOptions = {}): boolean {
  const before = plain(page);
  // A spacing of 0.75 gives a rankGap of 0.9375; below a spacing of 0.4 the floor of 0.5 takes
  // over.
  const { spacing = before.layout.spacing ?? 0.75, rankGap = Math.max(0.5, 1.25 * spacing) } = wanted;
  const options: Arranging = { ...wanted, spacing, rankGap };
  const levels = layoutLevels(before, layoutNodes(before, options.ids));
  if (levels.length === 0) return false;
  const connectors = new Set<string>();
  const ways = new Map<string, MeantWay>();
  const all = levels.flatMap(({ ids }) => ids);
  holdAtPins(doc, page, all);
  let hasMoved = turnParts(doc, page, all, style);
  if (turnBars(page, all, style)) hasMoved = true;
  for (const { container, ids } of levels) {
    if (arrangeSegments(doc, page, ids, style, spacing)) hasMoved = true;
    const now = plain(page);
    const graph = layoutGraph(now, ids);
    // Taken from the graph of the whole level, before the steps in lanes are split off, so that
    // their connectors are freed at the end too.
    for (const { c } of graph.edges) connectors.add(c);
    const charts = stepsInLanes(now, ids);
    for (const steps of charts.values()) {
      if (arrangeInLanes(doc, page, now, layoutGraph(now, steps), options)) hasMoved = true;
    }
    const inLanes = new Set([...charts.values()].flat());
    const free = ids.filter(id => !inLanes.has(id));
    // The steps in lanes may just have moved, so the remaining shapes get their graph from a new
    // copy.
    const others = inLanes.size > 0 ? layoutGraph(plain(page), free) : graph;
    // Leaving here also skips fitting the container further down.
    if (others.nodeIds.length === 0 || (inLanes.size > 0 && areNotesBeside(plain(page), others))) continue;
    const way = styleWithin(now, container, style);
    if (remarksAside(page, others, way)) hasMoved = true;
    const settled = plain(page);
    const boxes = boxesOf(doc, settled, others, style !== 'radial');
    // Inside a container the block keeps the top-left corner that its boxes have now; on the open
    // page arrangeLevel lets blockCorner choose one.
    const inside = container === undefined ? undefined : { origin: cornerOf(boxes) };
    if (arrangeLevel(doc, page, settled, others, boxes, way, { ...options, ...inside }, ways)) hasMoved = true;
    const { autoResize } = container === undefined ? {} : now.shapes[container]!.cont!;
    // A level without a container has no autoResize and ends here, which is what container! below
    // relies on.
    if (autoResize !== 'expand' && autoResize !== 'fit') continue;
    const arranged = plain(page);
    const beside = (member: Shape) => slots.besideBounds?.(doc, arranged, member) ?? null;
    const fitted = fittedContainer(arranged, now.shapes[container!]!, { beside });
    if (fitted) resize(page, container!, fitted);
  }

  if (mirrorParts(doc, page, all)) hasMoved = true;
  freeConnectors(page, connectors, ways, options.connectors, hasMoved);
  return true;
}

/** Gives a container another place and size; what stands on its edge stays there. */
function resize(page: Page, id: string, fitted: Partial<Shape>): void {
  // The copy keeps the old bounds and companions, which the assignment to the draft would
  // otherwise overwrite.
  const now = plain(page);
  const was = shapeBounds(now, now.shapes[id]!);
  Object.assign(page.shapes[id]!, fitted);
  const is = shapeBounds(page, page.shapes[id]!);
  for (const other of companionsOf(now, now.shapes[id]!)) {
    const { x, y } = centerOf(shapeBounds(now, now.shapes[other]!));
    // The place of a companion as a fraction of the old box. With a box from x 2, 4 wide, a
    // companion centred at 6 has fraction 1; if the box becomes 6 wide from x 1, its new centre is
    // 1 + 1 * 6 = 7, so it moves by 1.
    const part = { x: (x - was.x) / was.w, y: (y - was.y) / was.h };
    moveShapes(page, [other], is.x + part.x * is.w - x, is.y + part.y * is.h - y);
  }
}

/** The style for what a container holds: in a lane it runs along the lane, as the steps beside it do. */
function styleWithin(page: Page, container: string | undefined, style: string): string {
  const lane = container === undefined ? undefined : laneAround(page, container);
  const [kind] = style.split('-');
  // In a vertical lane "flow-rl" becomes "flow-tb", in any other lane "flow-lr". Kinds such as
  // "radial" or "grid" pass unchanged.
  return lane && (kind === 'flow' || kind === 'tree') ? `${kind}-${lane.sol?.dir === 'v' ? 'tb' : 'lr'}` : style;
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
  // The origin is copied because the loop below writes to the corner, and the options belong to
  // the caller.
  const corner = options.origin ? { ...options.origin } : blockCorner(doc, now, block);
  for (const axis of ['x', 'y'] as const) {
    const held = heldOn(axis, now, graph.nodeIds);
    // Shifts the whole block so that the held box keeps its centre on this axis: centre 5 with
    // offset 2 puts the corner at 3, and 3 + 2 is 5 again. A negative index means that nothing is
    // held.
    if (held >= 0) corner[axis] = centerOf(boxes[held]!)[axis] - offsets[held]![axis];
  }

  // Legends give way to the block where it will finally stand, so this has to follow the held
  // axes.
  if (!options.origin) for (const { id, by } of legendsInWay(now, block, corner)) moveShapes(page, [id], by.x, by.y);

  // Offsets place the centres of boxes, which may differ from those of their shapes. With a shape
  // centred at x 4, its box at 4.5 and an offset of 2, the middle of the shape is at 1.5 within
  // the block.
  const middles = new Map(
    graph.nodeIds.map((id, i) => {
      const [shape, box] = [shapeBounds(now, now.shapes[id]!), boxes[i]!].map(centerOf) as [Point, Point];
      return [id, { x: offsets[i]!.x + shape.x - box.x, y: offsets[i]!.y + shape.y - box.y }];
    }),
  );
  for (const { a, b, c } of graph.edges) {
    const way = meant.get(`${a} ${b}`);
    const { begin, end } = now.shapes[c]!.conn!;
    // The way counts from a to b, so a connector whose ends are attached otherwise, for instance
    // in reverse, gets none.
    if (way && begin?.shape === a && end?.shape === b) ways.set(c, wayFrom(middles.get(a)!, middles.get(b)!, way));
  }

  const to = offsets.map(({ x, y }) => ({ x: corner.x + x, y: corner.y + y }));
  return putShapes(page, now, graph, boxes, to);
}

/** Whether nothing joins some shapes and they lie clear of the page's charts: notes below these are in order. */
function areNotesBeside(page: Page, { nodeIds, edges }: LayoutGraph): boolean {
  // One connector is enough to have the shapes arranged as usual.
  if (edges.length > 0) return false;
  const charts = page.root.flatMap(id => {
    const shape = page.shapes[id];
    return shape && isChartPart(shape) ? shapeBounds(page, shape) : [];
  });
  return nodeIds.every(id => !charts.some(chart => rectsIntersect(chart, shapeBounds(page, page.shapes[id]!))));
}
