import type { ComponentChildren, VNode } from 'preact';
import { svgMatrix } from '../core/geometry/matrix.ts';
import { pathBounds, segsToPath } from '../core/geometry/path.ts';
import { clamp, inflateRect, pointsBounds, unionRect } from '../core/geometry/rect.ts';
import { type PlaceOptions, placeMaster } from '../core/masters/place.ts';
import { emptyPage } from '../core/model/empty-page.ts';
import { shapeBounds } from '../core/model/frame.ts';
import { keepNeeds } from '../core/model/keep-master.ts';
import { plainTextOf, textOf } from '../core/model/rich-text.ts';
import { ADAPTABLE } from '../core/registries/generators.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { geomOf, shapeGeometry, visualBounds } from '../core/style/geometry.ts';
import { cssFontFamily, textWidth } from '../core/text/measure.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { Doc, Master, Page, Point, Rect, ResolvedTheme, Shape } from '../core/types/index.ts';
import type { DimensionData } from '../library/stencils/dimensioning.ts';
import type { RenderContext } from './context.ts';
import { type DimLabel, dimGeometry } from './dimension/dimension.ts';
import { renderDimension } from './dimension/dimension-view.tsx';
import { connectorPath } from './line.tsx';
import { addArrowheads } from './line-ends.tsx';
import { renderRoads } from './plan/roads.tsx';
import { renderShape, renderShapes } from './render-shape.tsx';
import { lineWeight, strokeAttrs } from './stroke.tsx';

/** Inches across the square in which a line is pictured: line ends are then as large as the picture needs them. */
const LINE_SQUARE = 0.45;
/** Pixels. */
const OUTLINE = 0.75;
const LINE = 1.25;
const THICKEST_LINE = 2.5;
const LEGIBLE = 6;
/** Letters from this size on are enlarged where there is room. */
const ALMOST_LEGIBLE = 4;
/** The size of a connector's text that has no more letters than this. */
const LABEL = 11;
const LONGEST_LABEL = 3;

/**
 * A picture of a master, `size` pixels wide and high with a margin of `pad`. Without a margin the master's box fills the
 * picture, else all that it draws does, such as the line of a callout.
 */
export function masterPreview(doc: Doc, theme: ResolvedTheme, master: Master, size = 32, pad = 3): VNode {
  const scratch: Doc = { ...doc, masters: { ...doc.masters, [master.id]: master }, assets: { ...doc.assets } };
  keepNeeds(scratch, master);
  const page = emptyPage();
  const prefix = `pv-${master.id.replace(/\W/g, '')}-`;
  const ctx: RenderContext = { doc: scratch, page, theme, prefix, hitW: 0 };
  const side = size - 2 * pad;
  const draw = drawingOf(master);
  return (
    <svg width={size} height={size} viewBox={`0 0 ${size} ${size}`} overflow="visible">
      {draw(ctx, master, side, pad)}
    </svg>
  );
}

function drawingOf({ kind, sol, beh, conn, shapes, style, text }: Master) {
  if (sol?.road) return drawRoad;
  if (sol?.dim) return drawDimension;
  const isAsDrawn = sol?.wall || (shapes && !conn?.dynamic);
  if (kind === 'line' && !isAsDrawn) return drawLine;
  const isTextOnly = text && style?.fill?.type === 'none' && style.line?.pattern === 0;
  return beh?.isTextBox || isTextOnly ? drawTextBox : drawPlaced;
}

/** A part of a page, as large as fits into the middle of the picture. */
function place(side: number, pad: number, { x, y, w, h }: Rect, children: ComponentChildren): VNode {
  const scale = side / Math.max(w, h, 0.01);
  const [left, top] = [pad + side / 2 - (x + w / 2) * scale, pad + side / 2 - (y + h / 2) * scale];
  return <g transform={svgMatrix([scale, 0, 0, scale, left, top])}>{children}</g>;
}

const square = (inches: number): Rect => ({ x: 0, y: 0, w: inches, h: inches });

/** A line across a square of `inches`, through points given in fractions of it. */
function sampleLine(master: Master, inches: number, fractions: readonly [number, number][]): Shape {
  const route = fractions.map(([x, y]): Point => ({ x: x * inches, y: y * inches }));
  return {
    id: 'p',
    kind: 'line',
    name: '',
    master: master.id,
    x: 0,
    y: 0,
    w: inches,
    h: inches,
    begin: route[0],
    end: route.at(-1),
    route,
  };
}

function drawRoad({ page, theme }: RenderContext, master: Master, side: number, pad: number): VNode {
  const t = Math.min(0.3, Math.max(0.12, (master.sol?.road?.t || 0.3) / 2));
  const road = { ...master.sol, road: { ...master.sol?.road, t } };
  const { route = 'straight' } = master.conn ?? {};
  const sample: Shape =
    master.kind === 'line'
      ? {
          ...sampleLine(
            master,
            1,
            route === 'curved'
              ? [
                  [0.1, 0.8],
                  [0.38, 0.3],
                  [0.62, 0.7],
                  [0.9, 0.2],
                ]
              : [
                  [0.1, 0.8],
                  [0.9, 0.2],
                ],
          ),
          conn: { route, dynamic: false },
          ...(master.arc && { arc: 0.16 }),
        }
      : { id: 'p', kind: 'shape', name: '', master: master.id, x: 0.5, y: 0.5, w: 1, h: 1 };
  const roads = { ...page, shapes: { p: { ...sample, sol: road } } };
  return place(
    side,
    pad,
    square(1),
    renderRoads(roads, theme, ['p'], () => true),
  );
}

function drawLine(ctx: RenderContext, master: Master, side: number, pad: number): VNode {
  const { route = 'rightAngle', dynamic } = master.conn ?? {};
  const bends: [number, number][] =
    route === 'rightAngle' || route === 'curved'
      ? [
          [0.5, 0.8],
          [0.5, 0.2],
        ]
      : [];
  const line = {
    ...sampleLine(master, LINE_SQUARE, [[0.12, 0.8], ...bends, [0.88, 0.2]]),
    conn: { route, dynamic },
    ...(master.sol?.zigzag && { sol: { zigzag: true } }),
  };
  const style = effectiveStyle(ctx.doc, line, ctx.theme);
  const text = master.text?.trim() ?? '';
  // Beside the line, or a word below it that can still be read.
  const isShort = text.length <= LONGEST_LABEL;
  const size = isShort ? LABEL : Math.min(LEGIBLE, side / textWidth(text, style.char, 1));
  const label = size >= ALMOST_LEGIBLE + 1 && text;
  const color = resolveColor(style.line.color, ctx.theme);
  const ends = { ...style.line, weight: 1, beginArrowSize: 3, endArrowSize: 3 };
  const { segs, heads } = addArrowheads(ends, connectorPath(ctx, line, style), color);
  const width = (clamp(lineWeight(style.line), LINE, THICKEST_LINE) * LINE_SQUARE) / side;
  const stroke = strokeAttrs(ctx.theme, { ...style.line, weight: 72 * width, cap: 'flat' });
  return place(
    side,
    pad,
    square(LINE_SQUARE),
    <>
      <path d={segsToPath(segs)} fill="none" {...stroke} />
      {heads}
      {label && (
        <text
          x={(isShort ? 0.36 : 0.5) * LINE_SQUARE}
          y={(isShort ? 0.34 : 1) * LINE_SQUARE}
          text-anchor="middle"
          font-family={cssFontFamily(style.char.font)}
          font-size={(size * LINE_SQUARE) / side}
          fill={resolveColor(style.char.color, ctx.theme)}
        >
          {label}
        </text>
      )}
    </>,
  );
}

/** The weight in points of an outline that is thin at any size of the picture. */
const outline = (side: number, inches: number) => (OUTLINE * inches * 72) / side;

/** Texts that tell apart what is measured; the other kinds show a length. */
const MEASURED: Partial<Record<DimensionData['kind'], string>> = { radius: 'R', diameter: 'Ø', arc: '⌒' };

/** A dimension an inch long, with large marks and letters. */
function drawDimension({ doc, page, theme }: RenderContext, master: Master, side: number, pad: number): VNode {
  const { begin = { x: 0, y: 0 }, end = { x: 1, y: 0 }, w, h } = master;
  const [dx, dy] = [(end.x - begin.x) * w, (end.y - begin.y) * h];
  const length = Math.hypot(dx, dy) || 1;
  const dim = { ...master.sol!.dim!, offset: 0.35, marks: master.sol!.dim!.marks && [0.5] };
  const line = {
    ...sampleLine(master, 1, [
      [0, 0],
      [dx / length, dy / length],
    ]),
    text: textOf(MEASURED[dim.kind] ?? ''),
    sol: { dim },
  };
  const size = 0.18;
  const { lines, labels } = dimGeometry(page, line, size);
  const { line: stroke, char } = effectiveStyle(doc, line, theme);
  const textEnds = ({ text, at, angle, align }: DimLabel): Point[] => {
    const length = textWidth(text, char, 72 * size) / 72;
    const start = align === 'start' ? 0 : align === 'end' ? -length : -length / 2;
    return [start, start + length].map(along => ({
      x: at.x + along * Math.cos(angle),
      y: at.y + along * Math.sin(angle),
    }));
  };
  const area = inflateRect(pointsBounds([...lines.flatMap(({ pts }) => pts), ...labels.flatMap(textEnds)]), size / 2);
  const weight = outline(side, Math.max(area.w, area.h));
  const style = { line: { ...stroke, weight }, char: { ...char, size: 72 * size } };
  return place(side, pad, area, renderDimension(page, line, theme, style));
}

function drawTextBox(ctx: RenderContext, master: Master, side: number, pad: number): VNode {
  const sample: Shape = {
    id: 'p',
    kind: 'shape',
    name: '',
    master: master.id,
    x: 0.5,
    y: 0.5,
    w: 1,
    h: 1,
    text: textOf('Abc'),
    style: { char: { size: master.style?.para?.bullet ? 20 : 30 }, block: { vAlign: 'middle' } },
    beh: { textAutoWidth: true },
  };
  return place(side, pad, square(1), renderShape(ctx, sample));
}

/** How much longer than broad a figure is in a picture when its procedure leaves that open. */
const WIDEST = 3;
const TALLEST = 2;

function compactSize({ geom, w, h, shapes }: Master): PlaceOptions {
  if (geom.t !== 'gen' || !ADAPTABLE.has(geom.g) || shapes) return {};
  return { w: Math.min(w, WIDEST * h), h: Math.min(h, TALLEST * w) };
}

/** All that is drawn of a shape when that is a small sign beside its text, such as a check box. */
function signBesideText(doc: Doc, page: Page, shape: Shape): Rect | undefined {
  const { paths, text } = shapeGeometry(doc, shape);
  const sign = paths
    .filter(({ fill, stroke, tone }) => stroke || (fill && tone !== 'none'))
    .reduce<Rect | null>((all, { segs }) => unionRect(all, pathBounds(segs)), null);
  if (!sign || text.r > shape.w || text.l < sign.x + sign.w || sign.w > 2 * sign.h || sign.h > 2 * sign.w)
    return undefined;
  const box = shapeBounds(page, shape);
  return { ...sign, x: box.x + sign.x, y: box.y + sign.y };
}

/** The shape as it would be dropped, without texts beside it or too small to read. */
function drawPlaced(ctx: RenderContext, master: Master, side: number, pad: number): VNode {
  const page = emptyPage();
  const size = pad ? compactSize(master) : {};
  const shape = placeMaster({ ...ctx.doc, nextId: 1 }, page, master, 0, 0, size);
  const sign = pad ? signBesideText(ctx.doc, page, shape) : undefined;
  if (sign) delete shape.text;
  const area = sign ?? (pad ? visualBounds(ctx.doc, page, shape) : shapeBounds(page, shape));
  const inches = Math.max(area.w, area.h, 0.01);
  for (const part of Object.values(page.shapes)) {
    const own = (part === shape ? master : part).style?.line?.weight ?? 1;
    const weight = outline(side, inches) * clamp(own, 1, 3);
    // The lines of icons are as large as these.
    const line = geomOf(ctx.doc, part).t === 'icon' ? part.style?.line : { ...part.style?.line, weight };
    part.style = { effects: {}, ...part.style, ...(line && { line }) };
    if (!part.text) continue;
    const { char } = effectiveStyle(ctx.doc, part, ctx.theme);
    const { l, t, r, b } = shapeGeometry(ctx.doc, part).text;
    const inside = l >= 0 && t >= 0 && r <= part.w && b <= part.h;
    const pixels = ((char.size ?? 10) / 72 / inches) * side;
    const legible = { ...char, size: (72 * LEGIBLE * inches) / side };
    if (inside && pixels >= LEGIBLE) continue;
    if (inside && pixels >= ALMOST_LEGIBLE && textWidth(plainTextOf(part), legible) / 72 <= r - l) {
      part.style = { ...part.style, char: { ...part.style.char, size: legible.size } };
    } else if (inside && char.underline) {
      // The line under its text may be all that tells it from others.
      part.text = textOf(plainTextOf(part).slice(0, 2));
      part.style = { ...part.style, char: { ...part.style.char, size: 1.3 * legible.size } };
    } else delete part.text;
  }
  const small = { ...ctx, page, lineScale: outline(side, inches), noWritingBeside: shape.w < master.w };
  return place(side, pad, area, renderShapes(small, page.root));
}
