import type { Point, Rect } from '../types/index.ts';
import { circularPlace } from './circular.ts';
import type { Diagram } from './diagram.ts';
import type { LayoutGraph } from './graph.ts';
import { gridPlace } from './grid.ts';
import { type LayerAlign, layeredPlace } from './layered.ts';
import type { Arranging } from './layout-options.ts';
import type { Size } from './line-texts.ts';
import { looseRows } from './loose-rows.ts';
import { diagramOf } from './make-diagram.ts';
import { radialPlace } from './radial.ts';
import { compactPlace, treePlace } from './tree.ts';

const OTHER_SIDE = { start: 'end', center: 'center', end: 'start' } as const;

/** So many shapes are arranged as the style has it when no connector joins any. */
const MOST_FREE = 3;

/** The new centres of the shapes, from the top-left corner of the arranged block: those without connectors in rows below. */
export function blockPlaces(
  boxes: readonly Rect[],
  graph: LayoutGraph,
  style: string,
  options: Arranging,
  texts: ReadonlyMap<string, Size>,
): Point[] {
  const { nodeIds, edges } = graph;
  const joined = new Set(edges.flatMap(({ a, b }) => [a, b]));
  const linked = [...nodeIds.keys()].filter(i => joined.has(nodeIds[i]!));
  const loose = [...nodeIds.keys()].filter(i => !joined.has(nodeIds[i]!));
  const isFree = loose.length <= (linked.length > 0 ? 0 : MOST_FREE);
  if (isFree || options.order || style === 'circular' || style === 'grid') {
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
  options: Arranging,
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
