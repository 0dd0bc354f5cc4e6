import clipping, { type MultiPolygon } from 'polygon-clipping';
import { ringPoints, toRing } from '../../canvas/boolean/outline.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { pointDistance, unitVector } from '../../core/geometry/rect.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { takesPart } from '../../core/pages/layers.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import type { RenderContext } from '../../render/context.ts';
import { roadCenterLines, roadOf } from '../../render/plan/road.ts';
import { drawnBack, hiddenEnds, joinRuns } from '../../render/plan/wall-runs.ts';
import { wallGap, wallWidthOf } from '../../render/plan/walls.tsx';

/** Corners that are sharper end bluntly; the length of the corner in thicknesses. */
const LONGEST_CORNER = 8;

/**
 * Closed lines around walls on the page, as thick as they are: walls that meet are one, and doors and windows interrupt
 * them. Nothing when they can't be found.
 */
export function wallFaces({ doc, page, theme }: RenderContext, walls: readonly Shape[]): Point[][] | undefined {
  const runs = walls.flatMap(wall => {
    const thickness = wallWidthOf(wall);
    return vertexPolylines(doc, page, wall).map(run => ({ ...run, look: { thickness }, key: String(thickness) }));
  });
  const joined = joinRuns(runs);
  const hidden = hiddenEnds(joined);
  const bands = joined.flatMap(({ pts, closed, look }, i) => {
    const half = look.thickness / 2;
    return band(closed ? pts : withSquareEnds(drawnBack(pts, hidden[i]!, half), half), closed, half);
  });
  const gaps = Object.values(page.shapes).flatMap((shape): MultiPolygon => {
    const gap = shape.sol?.inWall && takesPart(page, shape) ? wallGap(doc, page, shape, theme) : undefined;
    if (!gap) return [];
    const { x, y, w, h } = gap.area;
    const M = worldMatrix(page, shape);
    const corners = [
      { x, y },
      { x: x + w, y },
      { x: x + w, y: y + h },
      { x, y: y + h },
    ];
    return [[toRing(corners.map(corner => apply(M, corner)))]];
  });
  return facesOf(bands, gaps);
}

/** The outlines of areas that are one where they meet, less other areas. Nothing when they can't be found. */
function facesOf(areas: MultiPolygon, gaps: MultiPolygon = []): Point[][] | undefined {
  try {
    const whole = clipping.union(areas);
    return ringPoints(gaps.length ? clipping.difference(whole, gaps) : whole);
  } catch (error) {
    console.warn('the faces of lines', error);
    return undefined;
  }
}

/** Closed lines around roads on the page, as wide as they are; those that meet are one. Nothing when they can't be found. */
export function roadFaces(page: Page, roads: readonly Shape[]): Point[][] | undefined {
  const bands = roads.flatMap(road => {
    const isClosed = road.kind !== 'line';
    return roadCenterLines(page, road).flatMap(line =>
      band(isClosed ? line.slice(0, -1) : line, isClosed, roadOf(road)!.t / 2),
    );
  });
  return facesOf(bands);
}

function withSquareEnds(pts: readonly Point[], by: number): Point[] {
  const beyond = (end: Point, inner: Point): Point => {
    const { x, y } = unitVector({ x: end.x - inner.x, y: end.y - inner.y });
    return { x: end.x + x * by, y: end.y + y * by };
  };
  return [beyond(pts[0]!, pts[1]!), ...pts.slice(1, -1), beyond(pts.at(-1)!, pts.at(-2)!)];
}

/** What a stroke covers: a box for each part of the line, and the corners between them. */
function band(line: readonly Point[], closed: boolean, half: number): MultiPolygon {
  const pts = line.filter((p, i) => i === 0 || pointDistance(p, line[i - 1]!) > 1e-9);
  const parts = (closed ? pts : pts.slice(0, -1)).map((from, i) => {
    const to = pts[(i + 1) % pts.length]!;
    const { x, y } = unitVector({ x: to.x - from.x, y: to.y - from.y });
    return { from, to, n: { x: -y * half, y: x * half } };
  });
  const moved = ({ x, y }: Point, n: Point, sign: number): Point => ({ x: x + sign * n.x, y: y + sign * n.y });
  return parts.flatMap(({ from, to, n }, i): MultiPolygon => {
    const box = [moved(from, n, 1), moved(to, n, 1), moved(to, n, -1), moved(from, n, -1)];
    const next = parts[i + 1] ?? (closed ? parts[0] : undefined);
    const turn = next ? n.x * next.n.y - n.y * next.n.x : 0;
    if (!next || Math.abs(turn) < 1e-12) return [[toRing(box)]];
    const side = turn > 0 ? -1 : 1;
    const [a, b] = [moved(to, n, side), moved(to, next.n, side)];
    const sum = { x: n.x + next.n.x, y: n.y + next.n.y };
    /** 2 where the line goes on straight, 0 where it turns back. */
    const straightness = (sum.x * sum.x + sum.y * sum.y) / (2 * half * half);
    const tip = { x: sum.x / straightness, y: sum.y / straightness };
    const isSharp = Math.hypot(tip.x, tip.y) > LONGEST_CORNER * half;
    // It begins on the inner side, where the boxes lie over each other: areas that only touch may keep a gap between them.
    const inside = moved(to, sum, -side / 4);
    return [[toRing(box)], [toRing([inside, a, ...(isSharp ? [] : [moved(to, tip, side)]), b])]];
  });
}
