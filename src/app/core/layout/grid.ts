import type { Point } from '../types/index.ts';
import type { Diagram } from './diagram.ts';

/** Rows of equal cells, about as many as there are columns, filled in the order in which the shapes stand now. */
export function gridPlace({ sizes, flowOrder, spacing }: Diagram): Point[] {
  const columns = Math.ceil(Math.sqrt(flowOrder.length));
  const width = Math.max(...sizes.map(({ w }) => w)) + spacing;
  const height = Math.max(...sizes.map(({ h }) => h)) + spacing;
  const places: Point[] = [];
  flowOrder.forEach((node, i) => {
    places[node] = { x: (i % columns) * width, y: Math.floor(i / columns) * height };
  });
  return places;
}
