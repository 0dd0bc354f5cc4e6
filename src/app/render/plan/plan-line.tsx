import type { VNode } from 'preact';
import type { FullStyle, Shape } from '../../core/types/index.ts';
import type { RenderContext } from '../context.ts';
import { round5 } from '../round.ts';
import { drawTextBlock } from '../text-block.tsx';
import { planLabel } from './plan-label.ts';
import { roadHitArea } from './roads.tsx';
import { wallHitArea } from './walls.tsx';

/** What a road line draws beside the merged roads: its name along the road, and what answers the pointer. */
export function drawRoadLine(ctx: RenderContext, line: Shape, style: FullStyle): VNode {
  return (
    <g class="shp line road" data-sid={line.id}>
      {roadHitArea(line)}
      {line.text && drawLabel(ctx, line, style)}
    </g>
  );
}

/** What a wall line draws beside the merged walls: its text above the wall, and what answers the pointer. */
export function drawWallLine(ctx: RenderContext, line: Shape, style: FullStyle): VNode {
  return (
    <g class="shp line wall" data-sid={line.id}>
      {wallHitArea(ctx.doc, line)}
      {line.text && drawLabel(ctx, line, style)}
    </g>
  );
}

function drawLabel(ctx: RenderContext, line: Shape, style: FullStyle): VNode | null {
  const { x, y, w, h, angle } = planLabel(line)!;
  const text = drawTextBlock(ctx, line, style, { l: x - w / 2, t: y - h / 2, r: x + w / 2, b: y + h / 2 });
  return text && angle ? <g transform={`rotate(${round5(angle)} ${round5(x)} ${round5(y)})`}>{text}</g> : text;
}
