import type { Point } from '../types/index.ts';
import type { Diagram } from './diagram.ts';
import { layerRanks } from './ranks.ts';

/** Where a lane lies across the flow. */
export interface Band {
  middle: number;
  breadth: number;
}

/** A flowchart whose steps stay in their lanes; `bands` gives the lane of each. The flow runs along the lanes. */
export function lanePlace(diagram: Diagram, bands: readonly Band[]): Point[] {
  const { sizes, spacing, rankGap, flowOrder, crossOrder } = diagram;
  const ranks = layerRanks(diagram);
  const layers: Map<Band, number[]>[] = Array.from({ length: Math.max(...ranks) + 1 }, () => new Map());
  for (const node of crossOrder) {
    const layer = layers[ranks[node]!]!;
    const steps = layer.get(bands[node]!);
    if (steps) steps.push(node);
    else layer.set(bands[node]!, [node]);
  }
  const places: Point[] = [];
  let top = 0;
  for (const layer of layers) {
    // What stands in several rows already stays in them.
    for (const [{ breadth }, steps] of layer) {
      if (fitting(steps, breadth, diagram) === steps.length) continue;
      steps.sort((a, b) => flowOrder.indexOf(a) - flowOrder.indexOf(b));
    }
    // What has no room beside the others in its lane comes after them.
    for (let rows = [...layer]; rows.length > 0; rows = rows.filter(([, steps]) => steps.length > 0)) {
      const taken = rows.map(
        ([band, steps]) => [band, steps.splice(0, fitting(steps, band.breadth, diagram))] as const,
      );
      const height = Math.max(...taken.flatMap(([, row]) => row.map(node => sizes[node]!.h)));
      for (const [band, row] of taken) {
        let x = band.middle - (row.reduce((sum, node) => sum + sizes[node]!.w + spacing, 0) - spacing) / 2;
        for (const node of row) {
          const { w } = sizes[node]!;
          places[node] = { x: x + w / 2, y: top + height / 2 };
          x += w + spacing;
        }
      }
      top += height + rankGap;
    }
  }
  return places;
}

/** How many of some steps stand beside each other in a lane; one does in any case. */
function fitting(steps: readonly number[], breadth: number, { sizes, spacing }: Diagram): number {
  let room = breadth - sizes[steps[0]!]!.w;
  let count = 1;
  for (const node of steps.slice(1)) {
    room -= sizes[node]!.w + spacing;
    if (room < 0) break;
    count++;
  }
  return count;
}
