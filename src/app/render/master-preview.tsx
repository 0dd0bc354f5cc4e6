import type { ComponentChildren, VNode } from 'preact';
import { multiplyMatrix, scaleMatrix, svgMatrix, translateMatrix } from '../core/geometry/matrix.ts';
import { segsToPath } from '../core/geometry/path.ts';
import { placeMaster } from '../core/model/place.ts';
import { textOf } from '../core/model/rich-text.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { Doc, Master, Page, Point, ResolvedTheme, Shape } from '../core/types/index.ts';
import type { RenderContext } from './context.ts';
import { connectorPath } from './line.tsx';
import { addArrowheads } from './line-ends.tsx';
import { renderRoads } from './plan/roads.tsx';
import { renderShape } from './render-shape.tsx';
import { round5 } from './round.ts';

/** Inches across the square in which a line is pictured: line ends are then as large as the picture needs them. */
const LINE_SQUARE = 0.45;
/** Pixels. */
const OUTLINE = 0.75;
const LINE = 1.25;

/** A picture of a master, `size` pixels wide and high with a margin of `pad`. */
export function masterPreview(doc: Doc, theme: ResolvedTheme, master: Master, size = 32, pad = 3): VNode {
  const scratch: Doc = { ...doc, masters: { ...doc.masters, [master.id]: master } };
  const page = emptyPage();
  const prefix = `pv-${master.id.replace(/\W/g, '')}-`;
  const ctx: RenderContext = { doc: scratch, page, theme, prefix, hitW: 0 };
  const side = size - 2 * pad;
  const draw = master.sol?.road ? drawRoad : master.kind === 'line' ? drawLine : master.sub ? drawGroup : drawSample;
  return (
    <svg width={size} height={size} viewBox={`0 0 ${size} ${size}`} overflow="visible">
      {draw(ctx, master, side, pad)}
    </svg>
  );
}

const emptyPage = (): Page => ({
  id: 'pv',
  name: '',
  bg: false,
  w: 1,
  h: 1,
  units: 'in',
  print: { paper: 'Letter', w: 8.5, h: 11, landscape: false },
  autoSize: false,
  shapes: {},
  root: [],
  layers: [],
  guides: [],
  layout: {},
  comments: [],
});

/** The drawing of a square of `inches` in the middle of the picture. */
const place = (side: number, pad: number, inches: number, children: ComponentChildren): VNode => {
  const m = multiplyMatrix(translateMatrix(pad, pad), scaleMatrix(side / inches));
  return <g transform={svgMatrix(m)}>{children}</g>;
};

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
    1,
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
  };
  const style = effectiveStyle(ctx.doc, line, ctx.theme);
  const color = resolveColor(style.line.color, ctx.theme);
  const ends = { ...style.line, weight: 1, beginArrowSize: 3, endArrowSize: 3 };
  const { segs, heads } = addArrowheads(ends, connectorPath(ctx, line, style), color);
  const pixel = LINE_SQUARE / side;
  const dashes = (style.line.pattern ?? 1) > 1 ? `${round5(3 * pixel)} ${round5(2 * pixel)}` : undefined;
  return place(
    side,
    pad,
    LINE_SQUARE,
    <>
      <path
        d={segsToPath(segs)}
        fill="none"
        stroke={color}
        stroke-width={round5(LINE * pixel)}
        stroke-dasharray={dashes}
      />
      {heads}
    </>,
  );
}

/** The weight in points of an outline that is thin at any size of the picture. */
const outline = (side: number, inches: number) => (OUTLINE * inches * 72) / side;

function drawSample(ctx: RenderContext, master: Master, side: number, pad: number): VNode {
  const ratio = master.w / Math.max(master.h, 0.001);
  const sample: Shape = {
    id: 'p',
    kind: 'shape',
    name: '',
    master: master.id,
    x: 0.5,
    y: 0.5,
    w: Math.max(0.05, Math.min(1, ratio)),
    h: Math.max(0.05, Math.min(1, 1 / ratio)),
    style: { line: { weight: outline(side, 1) }, effects: {} },
  };
  if (master.beh?.isTextBox) {
    sample.text = textOf('Abc');
    sample.beh = { textAutoWidth: true };
    sample.style = { ...sample.style, char: { size: 30 } };
  }
  return place(side, pad, 1, renderShape(ctx, sample));
}

/** A master of several parts, placed at its own size. */
function drawGroup(ctx: RenderContext, master: Master, side: number, pad: number): VNode {
  const inches = Math.max(master.w, master.h, 0.01);
  const page = emptyPage();
  const group = placeMaster({ ...ctx.doc, nextId: 1 }, page, master, inches / 2, inches / 2);
  const weight = outline(side, inches);
  for (const member of Object.values(page.shapes)) {
    member.style = { ...member.style, line: { ...member.style?.line, weight } };
  }
  return place(side, pad, inches, renderShape({ ...ctx, page }, group));
}
