import { type LinkWay, movedWay, type PageWay } from '../connectors/meant-ways.ts';
import { centerOf, pointDistance, unionRect } from '../geometry/rect.ts';
import type { Point, Rect } from '../types/index.ts';
import { circularPlace } from './circular.ts';
import { type Diagram, neighboursOf, reachedFrom } from './diagram.ts';
import type { LayoutGraph } from './graph.ts';
import { gridPlace } from './grid.ts';
import { type LayerAlign, layeredPlace } from './layered.ts';
import type { Arranging } from './layout-options.ts';
import type { Size } from './line-texts.ts';
import { adjacency, diagramOf } from './make-diagram.ts';
import { radialPlace } from './radial.ts';
import { type InRow, inRows } from './rows.ts';
import { compactPlace, treePlace } from './tree.ts';

const OTHER_SIDE = { start: 'end', center: 'center', end: 'start' } as const;

/** So many shapes are arranged as the style has it when no connector joins any. */
const MOST_FREE = 3;

/** Where shapes stand, and how the links between some of them are meant to run, by the ids of both as "from to". */
export interface Placed {
  places: Point[];
  ways: ReadonlyMap<string, PageWay>;
}

/**
 * The new centres of the shapes, from the top-left corner of the arranged block. What connectors join is arranged by itself
 * and stands in rows, and shapes without connectors in rows below.
 */
export function blockPlaces(
  boxes: readonly Rect[],
  graph: LayoutGraph,
  style: string,
  options: Arranging,
  texts: ReadonlyMap<string, Size>,
): Placed {
  const parts = partsOf(graph);
  const isFree = parts.length <= MOST_FREE && parts.length === graph.nodeIds.length;
  if (parts.length === 1 || isFree || options.order || style === 'circular' || style === 'grid') {
    return placesInBlock(boxes, graph, style, options, texts);
  }
  const arranged = parts.map((nodes): Part => {
    const own = nodes.map(i => boxes[i]!);
    const { places: offsets, ways } = placesInBlock(own, among(graph, nodes), style, options, texts);
    const w = Math.max(...offsets.map(({ x }, i) => x + own[i]!.w / 2));
    const h = Math.max(...offsets.map(({ y }, i) => y + own[i]!.h / 2));
    return { nodes, offsets, ways, w, h, now: own.reduce((all, box) => unionRect(all, box)) };
  });
  const isLoose = ({ nodes }: Part) => nodes.length === 1 && !graph.leadOut.has(graph.nodeIds[nodes[0]!]!);
  const joined = arranged.filter(part => !isLoose(part));
  const loose = arranged.filter(isLoose);

  const { spacing, rankGap } = options;
  const places: Point[] = [];
  const ways = new Map<string, PageWay>();
  const put = ({ nodes, offsets, ways: own }: Part, { x, y }: Point) => {
    for (const [link, way] of own) ways.set(link, movedWay(way, { x, y }));
    for (const [i, node] of nodes.entries()) places[node] = { x: x + offsets[i]!.x, y: y + offsets[i]!.y };
  };
  const corners = inRows(joined, { x: 2 * spacing, y: rankGap }, 0, 0);
  for (const [i, part] of joined.entries()) put(part, corners[i]!);
  const width = Math.max(0, ...joined.map(({ w }, i) => corners[i]!.x + w));
  const top = Math.max(0, ...joined.map(({ h }, i) => corners[i]!.y + h + rankGap));
  for (const [i, { x, y }] of inRows(loose, { x: spacing, y: spacing }, width, 0.5).entries()) {
    put(loose[i]!, { x, y: top + y });
  }
  return { places, ways };
}

/** Shapes that connectors join, or one that none does. */
interface Part extends InRow {
  nodes: readonly number[];
  /** Their middles from the corner of the part. */
  offsets: readonly Point[];
  ways: Placed['ways'];
}

/** The shapes of each part, by their numbers. */
function partsOf({ nodeIds, edges }: LayoutGraph): number[][] {
  const neighbours = neighboursOf(adjacency({ nodeIds, edges }));
  const found = new Set<number>();
  return [...nodeIds.keys()].flatMap(start => {
    if (found.has(start)) return [];
    const part = reachedFrom(start, neighbours);
    for (const node of part) found.add(node);
    return [[...part].sort((a, b) => a - b)];
  });
}

/** Some of the shapes and what connects them. */
function among(graph: LayoutGraph, nodes: readonly number[]): LayoutGraph {
  const nodeIds = nodes.map(i => graph.nodeIds[i]!);
  const own = new Set(nodeIds);
  const [edges, loops] = [graph.edges, graph.loops].map(lines => lines.filter(({ a }) => own.has(a)));
  return { ...graph, nodeIds, edges: edges!, loops: loops! };
}

/** So often shapes are arranged, and with no more of them than this, until they stay where they are. */
const [MAX_TURNS, MAX_SETTLED] = [6, 150];

/** The places of shapes from which another layout doesn't move them. */
function placesInBlock(boxes: readonly Rect[], ...how: How): Placed {
  const [{ edges }, style, options] = how;
  const mayMove = style.startsWith('flow') && edges.length >= boxes.length && boxes.length <= MAX_SETTLED;
  const isMap = style === 'radial' && options.center === undefined && !options.order;
  let placed = isMap ? placesAsNow(boxes, ...how) : placesOnce(boxes, ...how);
  for (let turn = 1; mayMove && turn < MAX_TURNS; turn++) {
    const before = placed.places;
    const now = boxes.map(({ w, h }, i) => ({ x: before[i]!.x - w / 2, y: before[i]!.y - h / 2, w, h }));
    placed = placesOnce(now, ...how);
    if (placed.places.every((p, i) => pointDistance(p, before[i]!) < 1e-6)) break;
  }
  return placed;
}

type How = [graph: LayoutGraph, style: string, options: Arranging, texts: ReadonlyMap<string, Size>];

/** A map, mirrored so that most of it stays on the side where it is; not where another layout would then give another one. */
function placesAsNow(boxes: readonly Rect[], ...how: How): Placed {
  const placed = placesOnce(boxes, ...how);
  const mirrored = mirroredTowards(boxes, placed.places);
  const there = boxes.map(({ w, h }, i) => ({ x: mirrored[i]!.x - w / 2, y: mirrored[i]!.y - h / 2, w, h }));
  const next = mirroredTowards(there, placesOnce(there, ...how).places);
  return next.every((p, i) => pointDistance(p, mirrored[i]!) < 1e-6) ? { ...placed, places: mirrored } : placed;
}

/** Places in their block, mirrored from left to right or from top to bottom where the boxes stand more like that now. */
function mirroredTowards(boxes: readonly Rect[], places: readonly Point[]): Point[] {
  const now = boxes.map(centerOf);
  const mirror = (axis: 'x' | 'y', size: 'w' | 'h') => {
    const middle = places.reduce((sum, place) => sum + place[axis], 0) / places.length;
    const isTurned = places.reduce((sum, place, i) => sum + (place[axis] - middle) * now[i]![axis], 0) < -1e-6;
    const end = Math.max(...places.map((place, i) => place[axis] + boxes[i]![size] / 2));
    return (at: number) => (isTurned ? end - at : at);
  };
  const [across, down] = [mirror('x', 'w'), mirror('y', 'h')];
  return places.map(({ x, y }) => ({ x: across(x), y: down(y) }));
}

function placesOnce(boxes: readonly Rect[], ...[graph, style, options, texts]: How): Placed {
  const direction = /-(lr|bt|rl)$/.exec(style)?.[1] ?? 'tb';
  const isHorizontal = direction === 'lr' || direction === 'rl';
  const isReversed = direction === 'bt' || direction === 'rl';
  const diagram = diagramOf(boxes, graph, { isHorizontal, isReversed }, options, texts);
  const center = options.center === undefined ? -1 : graph.nodeIds.indexOf(options.center);
  if (center >= 0) diagram.center = center;

  const hasDirection = /^(flow|tree|compact)/.test(style);
  const align = isReversed && options.align ? OTHER_SIDE[options.align] : options.align;
  const arranged = arrange(diagram, style, align);
  const places = arranged.places.map(({ x, y }) => {
    if (!hasDirection || direction === 'tb') return { x, y };
    if (direction === 'bt') return { x, y: -y };
    return { x: direction === 'rl' ? -y : y, y: x };
  });
  const left = Math.min(...places.map(({ x }, i) => x - boxes[i]!.w / 2));
  const top = Math.min(...places.map(({ y }, i) => y - boxes[i]!.h / 2));
  const ways = new Map(
    [...(arranged.ways ?? [])].map(([link, { lanes, turns, hangs }]) => {
      const key = link.split(',').map(node => graph.nodeIds[Number(node)]);
      const flow = isHorizontal ? 'x' : 'y';
      const way = { flow, lanes, turns: isReversed ? turns.map(at => -at) : turns, hangs } as const;
      return [key.join(' '), movedWay(way, { x: -left, y: -top })] as const;
    }),
  );
  return { places: places.map(({ x, y }) => ({ x: x - left, y: y - top })), ways };
}

function arrange(
  diagram: Diagram,
  style: string,
  align?: LayerAlign,
): { places: Point[]; ways?: ReadonlyMap<string, LinkWay> } {
  if (style.startsWith('flow')) return layeredPlace(diagram, align);
  if (style.startsWith('tree')) return treePlace(diagram);
  if (style.startsWith('compact')) return compactPlace(diagram);
  if (style === 'radial') return { places: radialPlace(diagram) };
  return { places: style === 'circular' ? circularPlace(diagram) : gridPlace(diagram) };
}
