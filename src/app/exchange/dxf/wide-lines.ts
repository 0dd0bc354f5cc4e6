import { flattenPath } from '../../core/geometry/path.ts';
import { polylineLength, polylineToSegs } from '../../core/geometry/polyline.ts';
import { pointDistance, unitVector } from '../../core/geometry/rect.ts';
import type { Point, Segments } from '../../core/types/index.ts';
import { bulgeSegs, type Vertex } from './curves.ts';

/** A vertex with the widths that the part behind it begins and ends with. */
export interface WideVertex extends Vertex {
  widths: readonly [from: number, to: number];
}

/** What of a polyline is drawn in one go: a line of some width, or an area where the width changes. */
export interface Stroke {
  segs: Segments;
  /** Drawing units; the width is that of the entity when it is missing. */
  width?: number;
  fill?: 'solid';
}

export function polylineStrokes(vertices: readonly WideVertex[], closed: boolean): Stroke[] {
  const all = closed ? [...vertices, vertices[0]!] : vertices;
  const strokes: Stroke[] = [];
  let start = 0;
  for (let i = 0; i < all.length - 1; i++) {
    const [from, to] = all[i]!.widths;
    const next = all[i + 1]!;
    if (from !== to) strokes.push({ segs: tapered(all[i]!, next), fill: 'solid' });
    else if (i + 2 < all.length && next.widths.every(width => width === from)) continue;
    else {
      const isWhole = start === 0 && i === all.length - 2;
      const segs = isWhole ? bulgeSegs(vertices, closed) : bulgeSegs(all.slice(start, i + 2), false);
      strokes.push(from > 0 ? { segs, width: from } : { segs });
    }
    start = i + 1;
  }
  return strokes;
}

/** The area of a part that grows wider or narrower, as arrowheads do. */
function tapered(vertex: WideVertex, end: Vertex): Segments {
  const [from, to] = vertex.widths;
  const points = flattenPath(bulgeSegs([vertex, end], false), pointDistance(vertex, end) / 200)[0]?.pts ?? [];
  const length = polylineLength(points) || 1;
  const sides: [Point[], Point[]] = [[], []];
  let done = 0;
  for (const [i, p] of points.entries()) {
    const [before, after] = [points[i - 1] ?? p, points[i + 1] ?? p];
    done += pointDistance(before, p);
    const half = (from + ((to - from) * done) / length) / 2;
    const way = unitVector({ x: after.x - before.x, y: after.y - before.y });
    sides[0].push({ x: p.x - way.y * half, y: p.y + way.x * half });
    sides[1].unshift({ x: p.x + way.y * half, y: p.y - way.x * half });
  }
  return polylineToSegs(sides.flat(), true);
}
