/*
 * Turns one shape into an SVG group placed by its local matrix, with its geometry, picture,
 * effects, text and group members stacked back to front. Lines are handed to drawLine, and roads
 * and walls get just a hit area and text here. For other shapes one ShapePaint passes through the
 * drawing steps, which push gradients and filters into its defs. So drawOwn has to run before
 * drawShape writes the defs into the group.
 */
import type { VNode } from 'preact';
import { svgMatrix } from '../core/geometry/matrix.ts';
import { segsToPath } from '../core/geometry/path.ts';
import { localMatrix } from '../core/model/frame.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { geomOf, shapeGeometry } from '../core/style/geometry.ts';
import { textArea } from '../core/style/text-area.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { ResolvedPath, Segments, Shape } from '../core/types/index.ts';
import { luminance } from '../lib/color.ts';
import { layerState, type RenderContext } from './context.ts';
import { drawReflection, shapeEffects } from './effects.tsx';
import { fillBaseColor, fillPaint } from './fill.tsx';
import { geometryOverBackground } from './geometry-over-background.ts';
import { drawGeometryPath } from './geometry-path.tsx';
import { drawLine } from './line.tsx';
import { styleOverBackground } from './over-background.ts';
import { frameSegs } from './picture-frame.ts';
import { isRoad } from './plan/road.ts';
import { roadHitArea } from './plan/roads.tsx';
import { isWall, wallCutOut, wallHitArea } from './plan/walls.tsx';
import { isTurned, projectSegs, rot3dMatrix } from './rotation3d.ts';
import { round5 } from './round.ts';
import { defId, ICON_PLATE, intoBoxOf, type ShapePaint } from './shape-paint.ts';
import { drawPicture } from './shape-picture.tsx';
import { geometryId } from './silhouette.tsx';
import { lineGradient, strokeAttrs } from './stroke.tsx';
import { drawTextBlock } from './text-block.tsx';
import { drawTextItems } from './text-items.tsx';
import { mirrorAbout, writingMirror } from './text-turn.ts';

/**
 * The element of one shape; null when there is nothing to see. `drawMembers` gives the elements of a group's members,
 * back to front.
 */
export function drawShape(ctx: RenderContext, shape: Shape, drawMembers: () => VNode[]): VNode | null {
  if (shape.hidden || shape.kind === 'guide') return null;
  const { visible, color: layerColor } = layerState(ctx, shape);
  if (!visible) return null;
  if (shape.kind === 'line') return drawLine(ctx, shape, layerColor);

  const { doc, page, theme } = ctx;
  const geometry = geometryOverBackground(ctx, shape);
  const style = styleOverBackground(ctx, shape, effectiveStyle(doc, shape, theme));
  const transform = svgMatrix(localMatrix(shape));
  // No paint is made for roads and walls: their geometry, effects and members are not drawn by
  // this function.
  if (isRoad(shape) || isWall(shape)) {
    return (
      <g class={`shp ${isRoad(shape) ? 'road' : 'wall'}`} data-sid={shape.id} transform={transform}>
        {isRoad(shape) ? roadHitArea(shape) : wallHitArea(doc, shape)}
        {drawTextBlock(ctx, shape, style, textArea(doc, shape, style), { layerColor })}
        {ctx.extras?.(shape)}
      </g>
    );
  }

  const paint: ShapePaint = { ctx, shape, style, layerColor, defs: [] };
  // Undefined for anything but a group, so drawMembers isn't called then. "hide" drops the group's
  // own geometry and text, but its members are still drawn.
  const place = shape.kind === 'group' ? (shape.beh?.groupData ?? 'middle') : undefined;
  const members = place ? drawMembers() : [];
  const own = place === 'hide' ? [] : drawOwn(paint);
  const rot = isTurned(style.effects.rot3d) ? style.effects.rot3d : undefined;
  let text = place === 'hide' ? null : drawTextBlock(ctx, shape, style, textArea(doc, shape, style), { layerColor });
  // Text stands outside the nodes that drawOwn turns, so it needs the same turn here, unless it is
  // to stay flat.
  if (text && rot && !rot.flatText)
    text = (
      <g key="r3t" transform={rot3dMatrix(rot, shape.w, shape.h)}>
        {text}
      </g>
    );
  // Later children cover earlier ones. The value of place tells where the group's own parts are:
  // with "front" the members come first and end up beneath them, with "behind" they come after the
  // text and cover it.
  return (
    <g class="shp" data-sid={shape.id} data-tip={ctx.onScreen && shape.tip} transform={transform}>
      {paint.defs.length > 0 && <defs>{paint.defs}</defs>}
      {shape.sol?.opening && ctx.hitW !== 0 && (
        <rect key="hit" width={shape.w} height={shape.h} fill="transparent" pointer-events="fill" />
      )}
      {shape.sol?.inWall && wallCutOut(doc, page, shape, theme)}
      {place === 'front' && members}
      {own}
      {(place === 'middle' || place === 'hide') && members}
      {geometry.extra && drawTextItems(ctx, shape, style, geometry.extra.items)}
      {text}
      {place === 'behind' && members}
      {ctx.extras?.(shape)}
      {drawCollapsed(paint)}
    </g>
  );
}

/** The geometry and picture of a shape with the effects around them. */
function drawOwn(paint: ShapePaint): VNode[] {
  const { ctx, shape, style, layerColor, defs } = paint;
  const { w, h } = shape;
  const { rot3d, reflection } = style.effects;
  const turned = isTurned(rot3d) ? rot3d : undefined;
  // An SVG matrix can't make parallel lines meet, so with perspective the points of each path are
  // projected. Without it, one matrix around the finished nodes does the turn at the end.
  const perspective = turned && (turned.perspective ?? 0) > 0 ? turned : undefined;

  const icon = geomOf(ctx.doc, shape);
  const { paths } = geometryOverBackground(ctx, shape);
  const frame = shape.image && paths.length === 0 ? frameSegs(shape) : undefined;
  const outlines: Segments[] = [];
  const nodes: VNode[] = [];
  const picture = drawPicture(paint);
  if (icon.t === 'icon' && icon.mode !== 'fill') {
    nodes.push(...drawIcon(paint));
    if (picture) nodes.push(picture);
  } else {
    const plain = strokeAttrs(ctx.theme, style.line, layerColor);
    let stroke = plain;
    const { gradient } = style.line;
    // A layer's colour replaces the shape's colours, gradients included. The plain stroke is kept,
    // since drawGeometryPath is given its colour beside the gradient.
    if (gradient?.stops?.length && plain.stroke !== 'none' && !layerColor) {
      defs.push(lineGradient(ctx.theme, gradient, defId(paint, '-lg'), { x: 0, y: 0, w, h }));
      stroke = { ...plain, stroke: `url(#${defId(paint, '-lg')})` };
    }
    const draw = (path: ResolvedPath, n: number) => {
      const shown = perspective ? { ...path, segs: projectSegs(path.segs, perspective, w, h) } : path;
      const drawn = drawGeometryPath(paint, shown, n, stroke, plain.stroke);
      nodes.push(...drawn.nodes);
      if (drawn.outline) outlines.push(drawn.outline);
    };
    paths.forEach(draw);
    // A picture without an outline has its frame for one: filled behind it, and with its border in front.
    if (frame && (style.fill.type ?? 'none') !== 'none')
      draw({ segs: frame, fill: true, stroke: false, tone: 'norm' }, 0);
    if (picture) nodes.push(picture);
    // A frame exists only when paths is empty, so the numbers 0 and 1 can't clash with those of
    // the paths.
    if (frame && plain.stroke !== 'none') draw({ segs: frame, fill: true, stroke: true, tone: 'none' }, 1);
  }

  // Neither fill nor border gave the frame an outline, so the effects get the frame itself and are
  // told that the picture is bare.
  const isBare = frame !== undefined && outlines.length === 0;
  const lines = style.line.pattern ? paths.flatMap(({ stroke, segs }) => (stroke ? [segs] : [])) : [];
  const { under, over, filter } = shapeEffects(paint, isBare ? [frame] : outlines, isBare, lines);
  // A silhouette shows this group again through its id, so the id has to be there whenever one may
  // refer to it.
  const isNamed = (reflection?.size ?? 0) > 0 || (isBare && under.length > 0);
  const own =
    filter || isNamed
      ? [
          <g key="geom" id={isNamed ? geometryId(paint) : undefined} filter={filter}>
            {nodes}
          </g>,
        ]
      : nodes;
  const mirror = drawReflection(paint);
  // The effects stay outside the group with the id: a copy of that group placed within it would
  // refer to itself.
  const all = [...under, ...own, ...over, ...(mirror ? [mirror] : [])];
  // With perspective the paths are already projected, and the matrix would turn them a second
  // time.
  if (!turned || perspective || all.length === 0) return all;
  return [
    <g key="r3" transform={rot3dMatrix(turned, w, h)}>
      {all}
    </g>,
  ];
}

/** The colour of an icon on its plate: white or black in place of one that can't be told from the plate's. */
export function inkOn(plate: string | undefined, ink: string): string {
  if (!plate) return ink;
  // Sorted darker first, so that the ratio below is at least 1. Ink of luminance 0.1 on a plate of
  // 0.2 gives 0.25 / 0.15 = 1.67 and is kept; 0.5 on 0.4 gives 0.55 / 0.45 = 1.22 and becomes
  // black, as the plate isn't below 0.4.
  const [a, b] = [luminance(plate), luminance(ink)].sort((a, b) => a - b) as [number, number];
  if ((b + 0.05) / (a + 0.05) > 1.6) return ink;
  return luminance(plate) < 0.4 ? '#ffffff' : '#000000';
}

/** A line icon, as large as fits into the box. */
function drawIcon(paint: ShapePaint): VNode[] {
  const { ctx, shape, style, layerColor, defs } = paint;
  const { w, h } = shape;
  // Without a line of its own, the icon takes the colour of the letters.
  const ink = layerColor ?? resolveColor(style.line.pattern ? style.line.color : style.char.color, ctx.theme);
  const color = inkOn(fillBaseColor(ctx.theme, style.fill), ink);
  // An icon is all lines: without one it would be gone.
  const pen = { ...strokeAttrs(ctx.theme, { ...style.line, pattern: style.line.pattern || 1 }), stroke: color };
  const { gradient, pattern } = style.line;
  // This is the shape's own pattern, not the 1 put in for the pen: an icon whose line is off
  // doesn't take that line's gradient.
  if (gradient?.stops?.length && pattern && !layerColor) {
    defs.push(lineGradient(ctx.theme, gradient, defId(paint, '-lg'), { x: 0, y: 0, w, h }));
    pen.stroke = `url(#${defId(paint, '-lg')})`;
  }
  const nodes: VNode[] = [];
  if (style.fill.type && style.fill.type !== 'none') {
    const { fill } = fillPaint(ctx.theme, style.fill, defId(paint, '-ib'), defs, intoBoxOf(paint));
    // A plate of 2 by 1 inches gets corners of 0.12.
    const radius = round5(ICON_PLATE * Math.min(w, h));
    nodes.push(<rect key="bg" width={w} height={h} rx={radius} fill={fill} />);
  }
  const { paths } = shapeGeometry(ctx.doc, shape);
  paths.forEach((path, n) => {
    nodes.push(<path key={`p${n}`} d={segsToPath(path.segs)} fill={path.fill ? color : 'none'} {...pen} />);
  });
  // Lies over the thin lines, so the gaps between them catch the pointer too.
  if (ctx.hitW !== 0) nodes.push(<rect key="hit" width={w} height={h} fill="transparent" pointer-events="fill" />);
  return nodes;
}

/**
 * Asks for no more of the context than the page and the theme, so it can be called without a whole
 * RenderContext.
 */
interface CollapsedPaint extends Pick<ShapePaint, 'shape' | 'style'> {
  ctx: Pick<RenderContext, 'page' | 'theme'>;
}

/** How many positions below this one are not shown, written under it. */
export function drawCollapsed({ ctx, shape, style }: CollapsedPaint): VNode | null {
  // Taken as unknown and tested at run time: a missing count, one that isn't a number, 0 or less
  // gives no mark.
  const count: unknown = shape.sol?.collapsed;
  if (typeof count !== 'number' || count <= 0) return null;
  const color = resolveColor(style.line.color ?? '@accent1', ctx.theme);
  // Smaller with the letters of a manager who was made smaller.
  const scale = Math.min(1, (style.char.size ?? 10) / 10);
  // Letters of size 5 halve the plate to 0.17 by 0.085; size 20 leaves it at 0.34 by 0.17, since
  // the scale stops at 1.
  const [w, h] = [0.34 * scale, 0.17 * scale];
  // Set near the right edge, but never left of the box: on a shape 0.2 wide it starts at 0 and
  // juts out on the right.
  const left = Math.max(0, shape.w - w - 0.05 * scale);
  const top = shape.h + 0.03 * scale;
  // The mark stands in the shape's group and takes on its mirroring. Mirroring the text again
  // about the middle of the plate makes it readable without moving it off the plate.
  const mirror = writingMirror(ctx.page, shape);
  return (
    <g key="collapsed" class="org-collapsed">
      <rect
        x={round5(left)}
        y={round5(top)}
        width={round5(w)}
        height={round5(h)}
        rx={round5(0.04 * scale)}
        fill="#ffffff"
        stroke={color}
        stroke-width={0.012}
      />
      <text
        x={round5(left + w / 2)}
        y={round5(top + 0.74 * h)}
        transform={mirror && svgMatrix(mirrorAbout(mirror, left + w / 2, top + h / 2))}
        text-anchor="middle"
        font-size={round5(0.12 * scale)}
        font-family="Segoe UI, sans-serif"
        fill={color}
      >
        {`+${count}`}
      </text>
    </g>
  );
}
