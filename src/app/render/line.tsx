/*
 * Works out the path of a line and draws it as one SVG group. Roads, walls and dimensions leave
 * early for their own renderers. For other lines the path goes through a fixed chain: arrowheads
 * are fitted, gaps are cut for the label and by rules, trunks are taken into account, and the
 * result is sketched. Later steps take what the earlier ones returned, while the pointer's path
 * keeps the state before cutting.
 */
import type { VNode } from 'preact';
import { segsToPath } from '../core/geometry/path.ts';
import { polylineToSegs, roundedPolylineSegs, smoothPolylineSegs } from '../core/geometry/polyline.ts';
import { pointsBounds } from '../core/geometry/rect.ts';
import { routePoints, routeSegs } from '../core/model/frame.ts';
import { cutRules } from '../core/registries/rules.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { FullStyle, Segments, Shape } from '../core/types/index.ts';
import { compoundPath } from './compound-line.tsx';
import type { RenderContext } from './context.ts';
import { isDimension } from './dimension/dimension.ts';
import { renderDimension } from './dimension/dimension-view.tsx';
import { shadowWay } from './effects.tsx';
import { endLabels } from './end-labels.tsx';
import { jumpPath } from './jumps.ts';
import { connectorLabelRect } from './label-frame.ts';
import { cutFor, labelGap } from './label-gap.ts';
import { addArrowheads } from './line-ends.tsx';
import { inkBeside, styleOverBackground } from './over-background.ts';
import { drawRoadLine, drawWallLine } from './plan/plan-line.tsx';
import { isRoad } from './plan/road.ts';
import { isWall } from './plan/walls.tsx';
import { round5 } from './round.ts';
import { defId, hitStroke, type ShapePaint } from './shape-paint.ts';
import { secondStroke, sketchSegs } from './sketch.tsx';
import { lineGradient, lineWeight, strokeAttrs } from './stroke.tsx';
import { drawTextBlock } from './text-block.tsx';
import { writingMirror } from './text-turn.ts';
import { besideTrunks } from './trunks.ts';

/** Half the width of a jump in inches when the page sets none. */
const JUMP_SIZE = 0.066;

/** The way of a line as it is drawn, with its jumps and rounded corners, in its parent's coordinates. */
export function connectorPath(
  ctx: RenderContext,
  line: Shape,
  style: Pick<FullStyle, 'line'> = effectiveStyle(ctx.doc, line, ctx.theme),
): Segments {
  const points = routePoints(line);
  // Arcs and zigzags leave before jumps and corner rounding are looked at, so neither applies to
  // them.
  if (line.arc || line.sol?.zigzag) return routeSegs(line);
  // A curved route of only two points falls through and is treated like a straight one, which can
  // still have jumps.
  if (line.conn?.route === 'curved' && points.length > 2) return smoothPolylineSegs(points);
  const { jumpStyle = 'arc', jumpSize = JUMP_SIZE } = ctx.page.layout;
  const jumps = jumpStyle === 'none' ? undefined : ctx.jumps?.get(line.id);
  // Jumps win over rounding: the radius is not handed to jumpPath, so it counts only for lines
  // without jumps.
  if (jumps?.length) return jumpPath(points, jumps, jumpStyle, jumpSize);
  return style.line.rounding ? roundedPolylineSegs(points, style.line.rounding) : polylineToSegs(points);
}

/** A line with its ends, label and what catches the pointer. */
export function drawLine(ctx: RenderContext, line: Shape, layerColor?: string): VNode {
  const { doc, page, theme } = ctx;
  const style = styleOverBackground(ctx, line, effectiveStyle(doc, line, theme));
  // The first match decides, so a line that were both road and wall would be drawn as a road.
  if (isRoad(line)) return drawRoadLine(ctx, line, style);
  if (isWall(line)) return drawWallLine(ctx, line, style);
  if (isDimension(line))
    return renderDimension(page, line, theme, style, { layerColor, isEdited: line.id === ctx.editingId });

  const paint: ShapePaint = { ctx, shape: line, style, layerColor, defs: [] };
  const path = connectorPath(ctx, line, style);
  const plain = strokeAttrs(theme, style.line, layerColor);
  // The heads get the plain stroke colour here, before a gradient can replace it with a url
  // reference below.
  const { segs, heads } = addArrowheads(style.line, path, plain.stroke);
  const stroke = { ...plain };
  const { gradient, compound } = style.line;
  // A layer colour overrides the gradient, and a line whose stroke is 'none' stays unpainted.
  if (gradient?.stops?.length && stroke.stroke !== 'none' && !layerColor) {
    const { x, y, w, h } = pointsBounds(routePoints(line));
    // A level or upright line has bounds without height or width. From (1, 2) to (4, 2), h is 0
    // and becomes 0.001, so the gradient's box still has an area.
    const box = { x, y, w: Math.max(0.001, w), h: Math.max(0.001, h) };
    // Has to be pushed before the group is built, since the defs are read there.
    paint.defs.push(lineGradient(theme, gradient, defId(paint, '-lg'), box));
    stroke.stroke = `url(#${defId(paint, '-lg')})`;
  }

  // Zero without a sketch effect, which also leaves out the second stroke. An amount of 3.6 gives
  // 0.05 here and 0.065 for the second stroke.
  const amount = (style.effects.sketch?.amount ?? 0) / 72;
  const gap = labelGap(ctx, line, style);
  const written = cutRules.flatMap(rule => rule(page, line));
  // Each box cuts what the boxes before it have left, starting with the label's gap.
  const cut = [gap, ...written].reduce((left, box) => cutFor(box, left), segs);
  // The shadow and both sketched strokes start from this path. The hit path uses the uncut segs
  // instead, so the pointer also finds the line where it is interrupted.
  const open = besideTrunks(cut, ctx, line, style);
  // The second stroke passes a different key, the id with a tilde, along with its larger amount.
  const drawn = sketchSegs(open, amount, line.id);
  const stroked = stroke.stroke !== 'none';
  const hit = hitStroke(ctx, 1.4);
  // A function, so that the colour is resolved only when there are texts at the ends.
  const color = () => layerColor ?? resolveColor(inkBeside(ctx, line, style.char.color), theme, '#000000');
  return (
    <g class="shp line" data-sid={line.id} data-tip={ctx.onScreen && line.tip}>
      {paint.defs.length > 0 && <defs>{paint.defs}</defs>}
      {drawShadow(paint, open)}
      {stroked && compound && compound !== 'single' ? (
        compoundPath('ln', drawn, lineWeight(style.line), compound, stroke)
      ) : (
        <path key="ln" d={segsToPath(drawn)} fill="none" {...stroke} />
      )}
      {stroked && amount > 0 && (!compound || compound === 'single') && (
        <path
          key="ln2"
          d={segsToPath(sketchSegs(open, amount * 1.3, `${line.id}~`))}
          fill="none"
          {...secondStroke({ ...stroke, 'stroke-opacity': undefined })}
        />
      )}
      {heads}
      {hit && <path key="hit" d={segsToPath(segs)} {...hit} />}
      {drawLabel(ctx, line, gap ? { ...style, block: { ...style.block, background: null } } : style, layerColor)}
      {line.sol?.ends && endLabels(line, style.char, line.sol.ends, color(), writingMirror(page, line))}
    </g>
  );
}

function drawShadow(paint: ShapePaint, segs: Segments): VNode | null {
  // The shadow follows the cut path before sketching and has no heads of its own. It comes before
  // the line in the group and so lies beneath it.
  const { shadow } = paint.style.effects;
  if (shadow?.type !== 'outer') return null;
  const { x, y } = shadowWay(paint, shadow);
  return (
    <path
      key="sh"
      d={segsToPath(segs)}
      fill="none"
      stroke="#000"
      stroke-opacity={0.35}
      stroke-width={round5(lineWeight(paint.style.line) / 72)}
      transform={`translate(${round5(x)} ${round5(y)})`}
      pointer-events="none"
    />
  );
}

function drawLabel(ctx: RenderContext, line: Shape, style: FullStyle, layerColor?: string): VNode | null {
  if (!line.text) return null;
  const { rect, center } = connectorLabelRect(line);
  // The label's rectangle is relative to its centre, so the centre is added to each side: l = -0.5
  // with center.x = 2 gives 1.5.
  const place = { l: rect.l + center.x, t: rect.t + center.y, r: rect.r + center.x, b: rect.b + center.y };
  // Text wraps as soon as a text width is set, even one of 0.
  return drawTextBlock(ctx, line, style, place, { layerColor, wrap: line.conn?.textWidth !== undefined });
}
