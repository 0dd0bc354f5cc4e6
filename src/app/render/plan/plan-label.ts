import { flattenPath } from '../../core/geometry/path.ts';
import { pointAtFraction, polylineLength } from '../../core/geometry/polyline.ts';
import { clamp, lerpPoint } from '../../core/geometry/rect.ts';
import { routePoints } from '../../core/model/frame.ts';
import type { Shape } from '../../core/types/index.ts';
import { lineSegs, roadOf } from './road.ts';
import { isWall, wallWidthOf } from './walls.tsx';

/** Where the text of a line stands, in the coordinates of the line's parent. */
export interface PlanLabel {
  /** The middle. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** Degrees, clockwise. */
  angle: number;
}

/** The place of a road's name, along the road, or of a wall's text, above it; nothing for other lines. */
export function planLabel(line: Shape): PlanLabel | undefined {
  const road = roadOf(line);
  if (road) return roadName(line, road.t);
  if (!isWall(line)) return undefined;
  const points = routePoints(line);
  const { x, y } = lerpPoint(points[0]!, points.at(-1)!, 0.5);
  const width = wallWidthOf(line);
  return { x, y: y - 1.5 * width - 0.125, w: 2, h: width + 0.25, angle: 0 };
}

function roadName(line: Shape, width: number): PlanLabel {
  const points = flattenPath(lineSegs(line))[0]?.pts ?? routePoints(line);
  const { p, dir } = pointAtFraction(points, clamp(Number(line.sol?.road?.nameAt ?? 0.5) || 0, 0, 1));
  let angle = (Math.atan2(dir.y, dir.x) * 180) / Math.PI;
  if (angle > 90) angle -= 180;
  if (angle <= -90) angle += 180;
  const turn = (angle * Math.PI) / 180;
  const off = width / 2 + 0.15;
  const w = Math.min(3, Math.max(0.8, 0.9 * polylineLength(points)));
  return { x: p.x + Math.sin(turn) * off, y: p.y - Math.cos(turn) * off, w, h: 0.3, angle };
}
