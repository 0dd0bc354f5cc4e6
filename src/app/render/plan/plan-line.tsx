import type { VNode } from 'preact';
import { flattenPath } from '../../core/geometry/path.ts';
import { pointAtFraction, polylineLength } from '../../core/geometry/polyline.ts';
import { lerpPoint } from '../../core/geometry/rect.ts';
import { routePoints } from '../../core/model/frame.ts';
import type { FullStyle, Shape } from '../../core/types/index.ts';
import type { RenderContext } from '../context.ts';
import { round5 } from '../round.ts';
import { drawTextBlock } from '../text-block.tsx';
import { lineSegs, roadOf } from './road.ts';
import { roadHitArea } from './roads.tsx';
import { wallHitArea, wallWidthOf } from './walls.tsx';

/** What a road line draws beside the merged roads: its name along the road, and what answers the pointer. */
export function drawRoadLine(ctx: RenderContext, line: Shape, style: FullStyle): VNode {
  return (
    <g class="shp line road" data-sid={line.id}>
      {roadHitArea(line)}
      {line.text && drawRoadName(ctx, line, style)}
    </g>
  );
}

function drawRoadName(ctx: RenderContext, line: Shape, style: FullStyle): VNode | null {
  const points = flattenPath(lineSegs(line))[0]?.pts ?? routePoints(line);
  const { p, dir } = pointAtFraction(points, 0.5);
  let degrees = (Math.atan2(dir.y, dir.x) * 180) / Math.PI;
  if (degrees > 90) degrees -= 180;
  if (degrees <= -90) degrees += 180;
  const angle = (degrees * Math.PI) / 180;
  const off = (roadOf(line)?.t ?? 0.3) / 2 + 0.15;
  const cx = p.x + Math.sin(angle) * off;
  const cy = p.y - Math.cos(angle) * off;
  const half = Math.min(3, Math.max(0.8, 0.9 * polylineLength(points))) / 2;
  const rect = { l: cx - half, t: cy - 0.15, r: cx + half, b: cy + 0.15 };
  const text = drawTextBlock(ctx, line, style, rect);
  return text && <g transform={`rotate(${round5(degrees)} ${round5(cx)} ${round5(cy)})`}>{text}</g>;
}

/** What a wall line draws beside the merged walls: its text above the wall, and what answers the pointer. */
export function drawWallLine(ctx: RenderContext, line: Shape, style: FullStyle): VNode {
  const points = routePoints(line);
  const { x, y } = lerpPoint(points[0]!, points.at(-1)!, 0.5);
  const width = wallWidthOf(line);
  return (
    <g class="shp line wall" data-sid={line.id}>
      {wallHitArea(ctx.doc, line)}
      {drawTextBlock(ctx, line, style, { l: x - 1, t: y - 2 * width - 0.25, r: x + 1, b: y - width })}
    </g>
  );
}
