import { centerOf, unionRect } from '../geometry/rect.ts';
import { boundsOfIds } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { hasText } from '../model/rich-text.ts';
import { fittedContainer } from '../pages/fit-container.ts';
import { moveShapes } from '../pages/move.ts';
import { routingBatch } from '../routing/obstacles.ts';
import { slots } from '../slots.ts';
import { effectiveStyle } from '../style/effective.ts';
import { labelExtent } from '../style/label-box.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Page, Point, Rect, RouteStyle, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { blockCorner, cornerOf } from './block-corner.ts';
import { broadenLane } from './broaden-lane.ts';
import { circularPlace } from './circular.ts';
import { type Diagram, LOOP } from './diagram.ts';
import { freeConnector } from './free-connector.ts';
import { goingAlong, type LayoutGraph, layoutGraph, layoutNodes } from './graph.ts';
import { gridPlace } from './grid.ts';
import { lanePlace } from './in-lanes.ts';
import { type LayerAlign, layeredPlace } from './layered.ts';
import { lengthenLane } from './lengthen-lane.ts';
import { laneOf, layoutLevels } from './levels.ts';
import { looseRows } from './loose-rows.ts';
import { radialPlace } from './radial.ts';
import { type Flow, standingOrder } from './standing-order.ts';
import { compactPlace, treePlace } from './tree.ts';

export interface LayoutOptions {
  /** The shapes to lay out, all top-level shapes when missing. */
  ids?: readonly string[];
  /** Inches between neighbours, the page's own spacing when missing. */
  spacing?: number;
  /** Inches between layers. */
  rankGap?: number;
  /** Where a shape stands in its layer: "start" is its top, or its left side when the diagram runs across the page. */
  align?: LayerAlign;
  /** What every dynamic connector between the shapes becomes; else only straight ones that would run through a shape change. */
  connectors?: RouteStyle | 'keep';
  /** The top-left corner of the arranged shapes. */
  origin?: Point;
  /** All the shapes in the order in which neighbours are to stand, in place of how they stand now. */
  order?: readonly string[];
  /** The shape in the middle of a radial layout, in place of the one with most neighbours. */
  center?: string;
}

type Options = LayoutOptions & { spacing: number; rankGap: number };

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
  const options: Options = { ...wanted, spacing, rankGap };
  const levels = layoutLevels(before, layoutNodes(before, options.ids));
  if (levels.length === 0) return false;
  const connectors = new Set<string>();
  let hasMoved = false;
  for (const [i, { container, ids }] of levels.entries()) {
    const now = i === 0 ? before : plain(page);
    const graph = layoutGraph(now, ids);
    for (const { c } of graph.edges) connectors.add(c);
    const charts = stepsInLanes(now, ids);
    for (const steps of charts.values()) {
      if (arrangeInLanes(doc, page, now, layoutGraph(now, steps), options)) hasMoved = true;
    }
    const inLanes = new Set([...charts.values()].flat());
    const settled = inLanes.size > 0 ? plain(page) : now;
    const others =
      inLanes.size > 0
        ? layoutGraph(
            settled,
            ids.filter(id => !inLanes.has(id)),
          )
        : graph;
    if (others.nodeIds.length === 0) continue;
    const boxes = boxesOf(doc, settled, others);
    const inside = container === undefined ? undefined : { origin: cornerOf(boxes) };
    if (arrangeLevel(doc, page, settled, others, boxes, style, { ...options, ...inside })) hasMoved = true;
    const { autoResize } = container === undefined ? {} : now.shapes[container]!.cont!;
    if (autoResize !== 'expand' && autoResize !== 'fit') continue;
    const fitted = fittedContainer(plain(page), now.shapes[container!]!);
    if (fitted) Object.assign(page.shapes[container!]!, fitted);
  }

  const now = hasMoved ? plain(page) : before;
  routingBatch(() => {
    for (const id of connectors) {
      const line = now.shapes[id]!;
      const freed = freeConnector(now, line, options.connectors);
      // A new record has the connector routed again, also where its own shapes stand as before.
      if (freed !== line.conn || hasMoved) page.shapes[id]!.conn = { ...freed };
    }
  });
  return true;
}

/** A shape and what goes where it goes. */
const withOthers = (page: Page, { hanging }: LayoutGraph, id: string): string[] => [
  id,
  ...goingAlong(page, page.shapes[id]!),
  ...(hanging.get(id) ?? []),
];

/** The boxes of shapes with what goes along with them, and of containers with what sticks out of them. */
const boxesOf = (doc: Doc, page: Page, { nodeIds, hanging }: LayoutGraph): Rect[] =>
  nodeIds.map(id => boxWithContents(doc, page, page.shapes[id]!, hanging.get(id) ?? []));

function boxWithContents(doc: Doc, page: Page, shape: Shape, lines: readonly string[]): Rect {
  const others = [...(shape.cont?.members ?? []), ...goingAlong(page, shape)];
  const box = unionRect(shapeBounds(page, shape), boundsOfIds(page, others));
  const beside = unionRect(slots.besideBounds?.(doc, page, shape) ?? null, boundsOfIds(page, lines));
  if (!beside) return box;
  // As much room on the other sides, so that connectors run straight from one shape's middle to the next.
  const { x, y } = centerOf(box);
  const w = 2 * Math.max(x - beside.x, beside.x + beside.w - x, box.w / 2);
  const h = 2 * Math.max(y - beside.y, beside.y + beside.h - y, box.h / 2);
  return { x: x - w / 2, y: y - h / 2, w, h };
}

/** The first of some shapes whose place is protected on an axis, by its number: the others are arranged around it. */
const heldOn = (axis: 'x' | 'y', page: Page, ids: readonly string[]): number =>
  ids.findIndex(id => page.shapes[id]!.prot?.[axis]);

/** Moves shapes to where they stand in their arrangement; says whether one moved. */
function arrangeLevel(
  doc: Doc,
  page: Page,
  now: Page,
  graph: LayoutGraph,
  boxes: readonly Rect[],
  style: string,
  options: Options,
): boolean {
  const texts = textsOf(doc, now, graph);
  const offsets = placesOf(boxes, graph, style, options, texts);
  const beside = textsBeyond(graph, texts, boxes, offsets);
  const isChosen = (options.ids?.length ?? 0) > 0;
  const corner = options.origin
    ? { ...options.origin }
    : blockCorner(now, { ids: graph.nodeIds, boxes, offsets, beside, isChosen });
  for (const axis of ['x', 'y'] as const) {
    const held = heldOn(axis, now, graph.nodeIds);
    if (held >= 0) corner[axis] = centerOf(boxes[held]!)[axis] - offsets[held]![axis];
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

/** How far texts of connectors that lead back to their shape may reach out of the left side of an arranged block. */
function textsBeyond(
  { nodeIds, loops }: LayoutGraph,
  texts: ReadonlyMap<string, Size>,
  boxes: readonly Rect[],
  offsets: readonly Point[],
): number {
  return loops.reduce((most, { a, c }) => {
    const [text, i] = [texts.get(c), nodeIds.indexOf(a)];
    return text ? Math.max(most, text.w + LOOP - offsets[i]!.x + boxes[i]!.w / 2) : most;
  }, 0);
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
function arrangeInLanes(doc: Doc, page: Page, now: Page, graph: LayoutGraph, options: Options): boolean {
  const boxes = boxesOf(doc, now, graph);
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
  lengthenLane(page, homes[0]!.id, start + Math.max(...places.map(({ y }, i) => y + boxes[i]![size] / 2)));
  for (const { id } of bands.keys()) broadenLane(page, id);
  return hasMoved;
}

interface Size {
  w: number;
  h: number;
}

/** What the texts of the connectors cover, by their ids. */
function textsOf(doc: Doc, page: Page, { edges, loops }: LayoutGraph): ReadonlyMap<string, Size> {
  const theme = themeOf(doc, page);
  return new Map(
    [...edges, ...loops].flatMap(({ c }) => {
      const line = page.shapes[c]!;
      const text = hasText(line) && labelExtent(line, effectiveStyle(doc, line, theme));
      return text ? [[c, text] as const] : [];
    }),
  );
}

/** The largest text between two shapes, by their numbers. */
function labelsOf(
  { nodeIds, edges, loops }: LayoutGraph,
  texts: ReadonlyMap<string, Size>,
  sized: (size: Size) => Size,
) {
  const labels = new Map<string, Size>();
  if (texts.size === 0) return labels;
  const numbers = new Map(nodeIds.map((id, i) => [id, i]));
  for (const { a, b, c } of [...edges, ...loops]) {
    const text = texts.get(c);
    if (!text) continue;
    const key = `${numbers.get(a)},${numbers.get(b)}`;
    const [{ w, h }, other] = [sized(text), labels.get(key) ?? { w: 0, h: 0 }];
    labels.set(key, { w: Math.max(w, other.w), h: Math.max(h, other.h) });
  }
  return labels;
}

function diagramOf(
  boxes: readonly Rect[],
  graph: LayoutGraph,
  { isHorizontal, isReversed }: Flow,
  options: Options,
  texts: ReadonlyMap<string, Size>,
): Diagram {
  const sized = ({ w, h }: Size) => (isHorizontal ? { w: h, h: w } : { w, h });
  const links = adjacency(graph);
  return {
    sizes: boxes.map(sized),
    labels: labelsOf(graph, texts, sized),
    ...links,
    ...standingOrder(boxes, links, { isHorizontal, isReversed }),
    ...(options.order && givenOrder(graph, options.order)),
    spacing: options.spacing,
    rankGap: options.rankGap,
  };
}

const OTHER_SIDE = { start: 'end', center: 'center', end: 'start' } as const;

/** Of the shapes without connectors so many stand beside the others; more of them stand in rows below. */
const MOST_BESIDE = 3;

/** The new centres of the shapes, from the top-left corner of the arranged block. */
function placesOf(
  boxes: readonly Rect[],
  graph: LayoutGraph,
  style: string,
  options: Options,
  texts: ReadonlyMap<string, Size>,
): Point[] {
  const { nodeIds, edges } = graph;
  const joined = new Set(edges.flatMap(({ a, b }) => [a, b]));
  const linked = [...nodeIds.keys()].filter(i => joined.has(nodeIds[i]!));
  const loose = [...nodeIds.keys()].filter(i => !joined.has(nodeIds[i]!));
  if (loose.length <= MOST_BESIDE || options.order || style === 'circular' || style === 'grid') {
    return placesInBlock(boxes, graph, style, options, texts);
  }
  const places: Point[] = [];
  const [linkedBoxes, looseBoxes] = [linked, loose].map(nodes => nodes.map(i => boxes[i]!)) as [Rect[], Rect[]];
  const block = { ...graph, nodeIds: linked.map(i => nodeIds[i]!) };
  const above = linked.length > 0 ? placesInBlock(linkedBoxes, block, style, options, texts) : [];
  const width = Math.max(0, ...above.map(({ x }, i) => x + linkedBoxes[i]!.w / 2));
  const top = Math.max(0, ...above.map(({ y }, i) => y + linkedBoxes[i]!.h / 2 + options.rankGap));
  for (const [i, node] of linked.entries()) places[node] = above[i]!;
  for (const [i, { x, y }] of looseRows(looseBoxes, options.spacing, width).entries()) {
    places[loose[i]!] = { x, y: top + y };
  }
  return places;
}

function placesInBlock(
  boxes: readonly Rect[],
  graph: LayoutGraph,
  style: string,
  options: Options,
  texts: ReadonlyMap<string, Size>,
): Point[] {
  const direction = /-(lr|bt|rl)$/.exec(style)?.[1] ?? 'tb';
  const isHorizontal = direction === 'lr' || direction === 'rl';
  const isReversed = direction === 'bt' || direction === 'rl';
  const diagram = diagramOf(boxes, graph, { isHorizontal, isReversed }, options, texts);
  const center = options.center === undefined ? -1 : graph.nodeIds.indexOf(options.center);
  if (center >= 0) diagram.center = center;

  const hasDirection = /^(flow|tree|compact)/.test(style);
  const align = isReversed && options.align ? OTHER_SIDE[options.align] : options.align;
  const places = arrange(diagram, style, align).map(({ x, y }) => {
    if (!hasDirection || direction === 'tb') return { x, y };
    if (direction === 'bt') return { x, y: -y };
    return { x: direction === 'rl' ? -y : y, y: x };
  });
  const left = Math.min(...places.map(({ x }, i) => x - boxes[i]!.w / 2));
  const top = Math.min(...places.map(({ y }, i) => y - boxes[i]!.h / 2));
  return places.map(({ x, y }) => ({ x: x - left, y: y - top }));
}

function arrange(diagram: Diagram, style: string, align?: LayerAlign): Point[] {
  if (style.startsWith('flow')) return layeredPlace(diagram, align);
  if (style.startsWith('tree')) return treePlace(diagram);
  if (style.startsWith('compact')) return compactPlace(diagram);
  if (style === 'radial') return radialPlace(diagram);
  return style === 'circular' ? circularPlace(diagram) : gridPlace(diagram);
}

function adjacency({ nodeIds, edges }: LayoutGraph): Pick<Diagram, 'out' | 'into'> {
  const numbers = new Map(nodeIds.map((id, i) => [id, i]));
  const out = nodeIds.map(() => new Set<number>());
  const into = nodeIds.map(() => new Set<number>());
  for (const { a, b } of edges) {
    const [from, to] = [numbers.get(a)!, numbers.get(b)!];
    out[from]!.add(to);
    into[to]!.add(from);
  }
  return { out: out.map(set => [...set]), into: into.map(set => [...set]) };
}

/** The same for an order of ids; nothing unless it names all shapes. */
function givenOrder(graph: LayoutGraph, order: readonly string[]): Partial<Diagram> {
  const numbers = new Map(graph.nodeIds.map((id, i) => [id, i]));
  const flowOrder = [...new Set(order)].flatMap(id => numbers.get(id) ?? []);
  if (flowOrder.length !== graph.nodeIds.length) return {};
  const ranks: number[] = [];
  for (const [rank, node] of flowOrder.entries()) ranks[node] = rank;
  const { out, into } = adjacency(graph);
  const sorted = (lists: typeof out) => lists.map(list => [...list].sort((a, b) => ranks[a]! - ranks[b]!));
  return { isOrdered: true, flowOrder, crossOrder: flowOrder, out: sorted(out), into: sorted(into) };
}
