import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { clamp, lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Point, ResolvedPath, Tone } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The vanishing point of a block with perspective, in fractions of the block's own box. */
    vp?: Point;
    /** How far towards it the back of the block lies, 0 to 0.95. */
    depth?: number;
  }
}

const { ellipse, line, P } = PATH_KIT;

/** Three heights above the middle of the block. */
const VANISHING: Point = { x: 0.5, y: -3 };

const polygon = (...corners: [number, number][]) => corners.map(([x, y]): Point => ({ x, y }));

const [ONE, TWO] = [1 / 3, 2 / 3];

/** Front faces in the unit box. */
const FACES: Record<string, Point[]> = {
  rect: polygon([0, 0], [1, 0], [1, 1], [0, 1]),
  tri: polygon([0.5, 0], [1, 1], [0, 1]),
  cross: [
    ...polygon([ONE, 0], [TWO, 0], [TWO, ONE], [1, ONE], [1, TWO], [TWO, TWO]),
    ...polygon([TWO, 1], [ONE, 1], [ONE, TWO], [0, TWO], [0, ONE], [ONE, ONE]),
  ],
  ellipse: Array.from({ length: 48 }, (_, i) => {
    const angle = (i * Math.PI) / 24;
    return { x: 0.5 + Math.cos(angle) / 2, y: 0.5 + Math.sin(angle) / 2 };
  }),
};

const closed = (points: Point[], tone?: Tone): ResolvedPath => P(polylineToSegs(points, true), tone);

GENERATORS.bpBlock = ({ sol }, w, h, { face = 'rect' }) => {
  const unit = Object.hasOwn(FACES, face) ? FACES[face]! : FACES.rect!;
  const front = unit.map(({ x, y }) => ({ x: x * w, y: y * h }));
  const vp = sol?.vp;
  const { x, y } = vp && Number.isFinite(vp.x) && Number.isFinite(vp.y) ? vp : VANISHING;
  const vanishing = { x: x * w, y: y * h };
  const depth = clamp(Number(sol?.depth ?? 0.2) || 0, 0, 0.95);
  const back = front.map(p => lerpPoint(p, vanishing, depth));
  const sides =
    face === 'ellipse' ? [closed(convexHull([...front, ...back]), 'dark')] : sidesOf(front, back, vanishing, w, h);
  return drawing([...sides, closed(front)], textRect(0, 0, w, h));
};

/** One face for each edge of the front, the one farthest from the vanishing point first. */
function sidesOf(front: Point[], back: Point[], vanishing: Point, w: number, h: number): ResolvedPath[] {
  const sides = front.map((p, i) => {
    const next = (i + 1) % front.length;
    const middle = lerpPoint(p, front[next]!, 0.5);
    const tone: Tone = middle.y < h / 2 || middle.x < w / 2 ? 'dark' : 'darker';
    return {
      distance: pointDistance(middle, vanishing),
      path: closed([p, front[next]!, back[next]!, back[i]!], tone),
    };
  });
  return sides.sort((a, b) => b.distance - a.distance).map(({ path }) => path);
}

/** The corners of the convex outline around the points. */
export function convexHull(points: readonly Point[]): Point[] {
  const sorted = points.toSorted((p, q) => p.x - q.x || p.y - q.y);
  const chain = (list: readonly Point[]) => {
    const kept: Point[] = [];
    for (const p of list) {
      while (kept.length > 1 && turn(kept.at(-2)!, kept.at(-1)!, p) <= 0) kept.pop();
      kept.push(p);
    }
    return kept.slice(0, -1);
  };
  return [...chain(sorted), ...chain(sorted.toReversed())];
}

const turn = (o: Point, p: Point, q: Point) => (p.x - o.x) * (q.y - o.y) - (p.y - o.y) * (q.x - o.x);

/** Room for the name of the vanishing point, which is small itself. */
const LABEL_W = 1.6;

GENERATORS.bpVanish = (_shape, w, h) => {
  const r = Math.min(w, h) / 2;
  const [cx, cy] = [w / 2, h / 2];
  const cross = [
    ...line({ x: cx - r, y: cy }, { x: cx + r, y: cy }),
    ...line({ x: cx, y: cy - r }, { x: cx, y: cy + r }),
  ];
  const label = textRect(cx - LABEL_W / 2, h, cx + LABEL_W / 2, h + 0.3);
  return drawing([P(ellipse(cx, cy, 0.35 * r, 0.35 * r)), P(cross, 'line', false)], label, []);
};
