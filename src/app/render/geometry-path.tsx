/*
 * Draws one path of a shape as SVG nodes in painting order: printed pattern or fill, stroke, line
 * ends, then an extra stroke for the pointer. Colours, corners, fill and stroke are settled first,
 * since the choice of nodes depends on them. A plain stroke shares one element with the fill,
 * whereas a sketched or compound one goes over a separate fill. Definitions are collected in
 * `paint.defs`, and `n` goes into ids and keys, so the paths of one shape need different numbers.
 */
import type { VNode } from 'preact';
import { multiplyMatrix, rotateMatrix, scaleMatrix } from '../core/geometry/matrix.ts';
import { segsToPath } from '../core/geometry/path.ts';
import { isRounded } from '../core/style/rounded-frame.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { ResolvedPath, Segments } from '../core/types/index.ts';
import { isHexColor } from '../lib/color.ts';
import { compoundPath } from './compound-line.tsx';
import { NO_PAINT, type Paint, toneFill } from './fill.tsx';
import { addArrowheads } from './line-ends.tsx';
import { dashArray } from './line-patterns.ts';
import { inShapesColors } from './own-colors.ts';
import { printedHatch, printedPattern } from './printed-pattern.tsx';
import { round5 } from './round.ts';
import { defId, hitStroke, intoBoxOf, type ShapePaint } from './shape-paint.ts';
import { PENCIL, secondStroke, sketchHatch, sketchSegs } from './sketch.tsx';
import { lineWeight, NO_STROKE, roundPathCorners, type StrokeAttrs, strokeAttrs } from './stroke.tsx';

export interface PathDrawing {
  nodes: VNode[];
  /** The path's segments, when it got a fill that one sees. */
  outline?: Segments;
}

/**
 * One path of a shape's geometry with its fill, stroke, line ends and what catches the pointer. `stroke` is the shape's,
 * `ink` its plain line colour, in which line ends are drawn.
 */
export function drawGeometryPath(
  paint: ShapePaint,
  drawn: ResolvedPath,
  n: number,
  stroke: StrokeAttrs,
  ink: string,
): PathDrawing {
  const { ctx, shape, style, layerColor, defs } = paint;
  const { theme } = ctx;
  const path = inShapesColors(drawn, style, theme, layerColor);
  const { line } = style;
  const isRound = line.rounding && isRounded(ctx.doc, shape, path.segs);
  const segs = isRound ? roundPathCorners(path.segs, line.rounding!) : path.segs;

  // A path's own colour gives way to a layer colour, except on details, which keep theirs.
  const ownColor = path.color && (path.isDetail || !layerColor) ? path.color : undefined;
  const hasPattern = path.fill && path.tone === 'norm' && style.fill.type === 'pattern' && !ownColor && !layerColor;
  const printed = hasPattern && ctx.printing ? printedPattern(paint, segs, n) : null;
  const fill =
    !path.fill || printed
      ? NO_PAINT
      : ownColor
        ? { fill: resolveColor(ownColor, theme) }
        : toneFill(theme, style, path.tone, defId(paint, `-f${n}`), defs, { layerColor, intoBox: intoBoxOf(paint) });
  // A printed pattern leaves `fill` without paint, so it has to count as a visible fill
  // separately.
  const outline = printed || (fill.fill !== 'none' && fill.fill !== 'transparent') ? segs : undefined;

  const attrs = path.stroke ? pathStroke(paint, path, stroke) : NO_STROKE;
  const stroked = attrs.stroke !== 'none';
  // Filled paths get line ends only when their tone is `line`. A path's own stroke colour goes
  // before `ink`.
  const { segs: shown, heads } =
    stroked && (path.tone === 'line' || !path.fill)
      ? addArrowheads(line, segs, path.strokeColor ? resolveColor(path.strokeColor, theme) : ink)
      : { segs, heads: [] };

  // What is painted answers the pointer by itself; the inside of an unfilled shape does so too.
  const pointer = ctx.hitW !== 0 && path.fill && fill.fill === 'none' ? (stroked ? 'visible' : 'fill') : undefined;
  const sketch = (style.effects.sketch?.amount ?? 0) / 72;
  const compound = line.compound === 'single' ? undefined : line.compound;
  const nodes: VNode[] = printed ? [printed] : [];
  if (stroked && (sketch > 0 || compound)) {
    // Goes first, since SVG paints later nodes on top. It also catches the pointer for the
    // sketched lines, which ignore it.
    nodes.push(...drawFillOnly(paint, path, n, segs, fill, attrs));
    const drawn = sketchSegs(shown, sketch, `${shape.id}:${n}`);
    if (compound) nodes.push(compoundPath(`c${n}`, drawn, path.strokeW ?? lineWeight(line), compound, attrs));
    else {
      // The second line gets 1.3 times the amount, 0.65 for 0.5, and a key string of its own.
      const again = sketchSegs(shown, sketch * 1.3, `${shape.id}~${n}`);
      nodes.push(
        <path key={`s${n}`} d={segsToPath(drawn)} fill="none" {...attrs} pointer-events="none" />,
        <path key={`t${n}`} d={segsToPath(again)} fill="none" {...secondStroke(attrs)} pointer-events="none" />,
      );
    }
  } else {
    nodes.push(
      <path
        key={`p${n}`}
        d={segsToPath(shown)}
        fill={fill.fill}
        fill-opacity={fill.opacity}
        {...attrs}
        pointer-events={pointer}
      />,
    );
  }
  nodes.push(...heads);
  const hit = !path.fill && path.stroke ? hitStroke(ctx) : undefined;
  // Added last, so that it lies over the line and its heads.
  if (hit) nodes.push(<path key={`h${n}`} d={segsToPath(shown)} {...hit} />);
  return { nodes, outline };
}

/** What lies under a line that is drawn apart: the fill, or for an unfilled path what catches the pointer. */
function drawFillOnly(
  paint: ShapePaint,
  path: ResolvedPath,
  n: number,
  segs: Segments,
  fill: Paint,
  stroke: StrokeAttrs,
): VNode[] {
  const { ctx, shape, style, defs } = paint;
  const key = `f${n}`;
  if (fill.fill === 'none') {
    if (ctx.hitW === 0) return [];
    const width = stroke['stroke-width'];
    // `visible` catches the pointer inside too, although the fill is `none`; an unfilled path
    // answers on its stroke alone.
    const pointer = path.fill ? 'visible' : 'stroke';
    return [
      <path
        key={key}
        d={segsToPath(segs)}
        fill="none"
        stroke="transparent"
        stroke-width={width}
        pointer-events={pointer}
      />,
    ];
  }
  const { amount = 0, fill: hatched } = style.effects.sketch ?? {};
  // The fill gets less of the effect than the lines over it: an amount of 36 gives 0.5 × 0.4 =
  // 0.2.
  const drawn = sketchSegs(segs, (amount / 72) * 0.4, shape.id + key);
  let color = fill.fill;
  // Only a plain hex colour is hatched; a fill that refers to a definition stays as it is.
  if (hatched && path.fill && isHexColor(color)) {
    if (ctx.printing) {
      const place = multiplyMatrix(rotateMatrix(PENCIL.turn), scaleMatrix(0.01));
      const hatch = printedHatch(paint, drawn, n, { tile: PENCIL.tile, place, ink: color });
      return hatch ? [<g key={key} opacity={fill.opacity} children={hatch} />] : [];
    }
    // `-hf` keeps this id apart from the `-f` one that `toneFill` gets for the same path.
    const id = defId(paint, `-hf${n}`);
    defs.push(sketchHatch(id, color));
    color = `url(#${id})`;
  }
  return [<path key={key} d={segsToPath(drawn)} fill={color} fill-opacity={fill.opacity} stroke="none" />];
}

/** The shape's stroke with what the path sets itself, which counts even on a coloured layer. */
function pathStroke({ ctx, style: { line } }: ShapePaint, path: ResolvedPath, stroke: StrokeAttrs): StrokeAttrs {
  const { strokeColor, dash } = path;
  // A path weight of 1.5 at a line scale of 2 becomes 3, drawn 3/72 wide; 0 or none keeps the
  // shape's width.
  const strokeW = path.strokeW && path.strokeW * (ctx.lineScale ?? 1);
  if (!strokeColor && !strokeW && !dash) return stroke;
  // A path with its own colour needs attributes even where the shape has no line, so they are
  // built from the line with pattern 1.
  const own = strokeColor && stroke.stroke === 'none' ? strokeAttrs(ctx.theme, { ...line, pattern: 1 }) : stroke;
  if (own.stroke === 'none') return own;
  // Copied, because the shape's attributes serve its other paths as well.
  const attrs = { ...own };
  if (strokeColor) attrs.stroke = resolveColor(strokeColor, ctx.theme);
  if (strokeW) attrs['stroke-width'] = round5(strokeW / 72);
  // The shape's dashes are worked out again, for they depend on the width, which may differ here.
  const pattern = dash ?? (own['stroke-dasharray'] && line.pattern);
  if (pattern) attrs['stroke-dasharray'] = dashArray(pattern, strokeW ?? lineWeight(line));
  return attrs;
}
