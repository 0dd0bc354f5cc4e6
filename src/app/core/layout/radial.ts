import { pointsBounds } from '../geometry/rect.ts';
import type { Point } from '../types/index.ts';
import { type Diagram, gapFor, neighboursOf, reachedFrom, usualLength } from './diagram.ts';
import type { Forest } from './forest.ts';
import { middleOf } from './middle-of.ts';
import { clearRadius, type OnRing, onCircle, TURN } from './ring.ts';
import { ringsAround, type Sharing } from './rings-around.ts';
import { untangledForest } from './untangled.ts';

/** Which of these makes the smallest map depends on how full the rings are. */
const CROWDED: readonly Sharing[] = [{ fall: 1 }, { fall: 0.5 }, {}];
/** It has to be so much smaller than the usual one. */
const CLEARLY = 0.8;

/** A map: the shape with most neighbours in the middle, the others on rings round it by their distance. */
export function radialPlace(diagram: Diagram): Point[] {
  const neighbours = neighboursOf(diagram);
  const isChosen = diagram.center !== undefined;
  const center = diagram.center ?? middleOf(neighbours);
  const usual: Sharing = isChosen ? { halves: true } : { isOnward: true };
  const place = ({ children }: Forest, sharing = usual) =>
    placeAround(diagram, center, ringsAround(children, center, sharing));
  // One tree whichever way the connectors lead, and wherever the shapes stand now.
  const flowOrder = [...reachedFrom(center, neighbours), ...neighbours.keys()];
  const both = { ...diagram, out: neighbours, into: neighbours, flowOrder: [...new Set(flowOrder)] };
  const forest = untangledForest(both, trees => place(trees));
  const places = place(forest);
  if (isChosen) return places;
  const smallest = CROWDED.map(sharing => place(forest, sharing)).reduce((a, b) => (extentOf(b) < extentOf(a) ? b : a));
  return extentOf(smallest) < CLEARLY * extentOf(places) ? smallest : places;
}

function extentOf(places: readonly Point[]): number {
  const { w, h } = pointsBounds(places);
  return w + h;
}

function placeAround(diagram: Diagram, center: number, rings: readonly OnRing[][]): Point[] {
  const { sizes, flowOrder, spacing, rankGap } = diagram;
  const isChosen = diagram.center !== undefined;
  const lengths = sizes.map(({ w, h }) => Math.max(w, h));
  const largest = Math.max(...lengths);
  const isFlat = isChosen || largest > usualLength(lengths);
  const places = isFlat ? flatRings(diagram, center, rings) : roundRings(diagram, center, rings);

  // What nothing connects to the middle stands in a row below.
  const bottom = places.reduce((most, { y }, node) => Math.max(most, y + sizes[node]!.h / 2), 0);
  let right: number | undefined;
  for (const node of flowOrder) {
    if (places[node]) continue;
    const half = sizes[node]!.w / 2;
    const x = right === undefined ? 0 : right + spacing + half;
    places[node] = { x, y: bottom + 2 * rankGap + largest / 2 };
    right = x + half;
  }
  return places;
}

/** Rings as far from each other as the largest shape needs. */
function roundRings(diagram: Diagram, center: number, rings: readonly OnRing[][]): Point[] {
  const { sizes, spacing, rankGap } = diagram;
  const neighbours = neighboursOf(diagram);
  const largest = Math.max(...sizes.map(({ w, h }) => Math.max(w, h)));
  const places: Point[] = [];
  places[center] = { x: 0, y: 0 };
  let radius = 0;
  for (const [i, ring] of rings.entries()) {
    const room = i === 0 ? (ring.length * (largest + spacing)) / TURN : 0;
    const clear = clearRadius(diagram, ring, spacing / 4);
    const gaps = ring.map(({ node, angle }) => {
      const inwards = neighbours[node]!.filter(other => places[other]).map(other => [node, other] as const);
      return gapFor(diagram, rankGap, inwards, Math.abs(Math.cos(angle)) > Math.SQRT1_2 ? 'w' : 'h');
    });
    radius = Math.max(radius + largest + Math.max(...gaps), room, clear);
    for (const { node, angle } of ring) places[node] = onCircle(radius, angle);
  }
  return places;
}

/** How much a ring grows at a time until there is room on it. */
const GROWTH = 1.04;

/**
 * Rings as wide and as high as the shapes on them need, for a map that is read: most shapes are wider than high. What
 * isn't on a ring gets no place.
 */
function flatRings(diagram: Diagram, center: number, rings: readonly OnRing[][]): Point[] {
  const { sizes, spacing, rankGap } = diagram;
  const neighbours = neighboursOf(diagram);
  const places: Point[] = [];
  places[center] = { x: 0, y: 0 };
  const largest = (nodes: readonly number[], side: 'w' | 'h') => Math.max(...nodes.map(node => sizes[node]![side]));
  const gap = spacing / 2;
  const meet = (a: number, b: number) =>
    Math.abs(places[a]!.x - places[b]!.x) < (sizes[a]!.w + sizes[b]!.w) / 2 + gap &&
    Math.abs(places[a]!.y - places[b]!.y) < (sizes[a]!.h + sizes[b]!.h) / 2 + gap;
  let inner = [center];
  let radius = { x: 0, y: 0 };
  for (const ring of rings) {
    const nodes = ring.map(({ node }) => node);
    const inwards = nodes.flatMap(node =>
      neighbours[node]!.filter(other => places[other]).map(other => [node, other] as const),
    );
    const step = (side: 'w' | 'h') =>
      (largest(inner, side) + largest(nodes, side)) / 2 + gapFor(diagram, rankGap, inwards, side);
    radius = { x: radius.x + step('w'), y: radius.y + step('h') };
    for (;;) {
      for (const { node, angle } of ring) {
        places[node] = { x: radius.x * Math.cos(angle), y: radius.y * Math.sin(angle) };
      }
      const isCrowded = nodes.some(
        (a, i) => inner.some(b => meet(a, b)) || (nodes.length > 1 && meet(a, nodes[(i + 1) % nodes.length]!)),
      );
      if (!isCrowded) break;
      radius = { x: radius.x * GROWTH, y: radius.y * GROWTH };
    }
    inner = nodes;
  }
  return places;
}
