import type { VNode } from 'preact';
import { svgMatrix } from '../core/geometry/matrix.ts';
import { hidesText } from '../core/style/hides-text.ts';
import { type TextLayout, type Wrap, wrapOf } from '../core/text/layout.ts';
import type { LayoutLine, LineItem } from '../core/text/layout-line.ts';
import { cssFontFamily } from '../core/text/measure.ts';
import { markedPart } from '../core/text/reading.ts';
import { resolveColor } from '../core/theme/color.ts';
import type {
  BlockStyle,
  ColorRef,
  FieldContext,
  FullStyle,
  Page,
  ParaStyle,
  ResolvedTheme,
  Shape,
  TextRect,
} from '../core/types/index.ts';
import { blockLayout, roomInBlock } from './block-layout.ts';
import type { RenderContext } from './context.ts';
import { keptWidth, placeByAlign } from './kept-width.ts';
import { round5 } from './round.ts';
import { HALO, type OverFill, overFill } from './text-over-fill.ts';
import { styleBeside, textTurn } from './text-turn.ts';
import { drawWordMarks } from './word-marks.tsx';

export interface TextBlockOptions {
  /** Replaces the colour of every run. */
  layerColor?: string;
  /** Whether lines are wrapped, if not as the shape says. */
  wrap?: Wrap;
}

const PRE = 'white-space:pre';
/** Points to inches. */
const SCALE = `scale(${1 / 72})`;

/** The text of a shape in a rectangle of its box; null when there is nothing to see. */
export function drawTextBlock(
  ctx: RenderContext,
  shape: Shape,
  ownStyle: FullStyle,
  rect: TextRect,
  { layerColor, wrap = wrapOf(shape) }: TextBlockOptions = {},
): VNode | null {
  const { text } = shape;
  const isEdited = shape.id === ctx.editingId && ctx.editedCell === undefined;
  if (!text || isEdited || hidesText(ctx.doc, shape)) return null;
  const style = styleBeside(ctx.page, shape, ownStyle, rect);
  const fields = ctx.fc && text.paras.some(({ runs }) => runs.some(run => run.f)) ? ctx.fc(shape) : undefined;
  const { w, h } = roomInBlock(style, rect);
  const whole = blockLayout(text, style, rect, fields, wrap);
  const layout = nearPage(whole, ctx.page, h);
  if (layout.empty && !layout.lines.some(line => line.bullet)) return null;

  const { theme } = ctx;
  const ink = (color: ColorRef | undefined) => layerColor ?? resolveColor(color, theme, '#000000');
  const place: Place = { rect, layout, fields, width: w, ink };
  const over = layerColor ? undefined : overFill(ctx, shape, style, rect, layout);
  if (over) place.over = over;
  // Marked words are found by counting from the first line.
  return drawLayout(layout === whole ? ctx : { ...ctx, marks: undefined }, shape, style, place);
}

/** Pages show fewer lines. */
const MANY_LINES = 1000;

/** A text without what runs so far out of its box, whose height is in points, that no page shows it. */
function nearPage(layout: TextLayout, page: Pick<Page, 'w' | 'h'>, height: number): TextLayout {
  if (layout.lines.length <= MANY_LINES) return layout;
  const reach = 72 * (page.w + page.h);
  return { ...layout, lines: layout.lines.filter(({ y }) => y > -reach && y < height + reach) };
}

/** A text that was laid out. */
interface Place {
  rect: TextRect;
  layout: TextLayout;
  fields: FieldContext | undefined;
  /** Points from the beginning of a line to its end. */
  width: number;
  ink: Pen['ink'];
  /** Lines that run over the fill of their shape onto paper where their letters would be lost. */
  over?: OverFill;
}

function drawLayout(
  ctx: RenderContext,
  shape: Shape,
  style: FullStyle,
  { rect, layout, fields, width, ink, over }: Place,
): VNode {
  const { text } = shape;
  const { block, char, para } = style;
  const { marginL = 4, marginT = 4 } = block;
  const vertical = block.direction === 'vertical';
  const turned = textTurn(ctx.page, shape, rect);
  const turn = turned ? `${svgMatrix(turned)} ` : '';
  /** The transform of text in points whose origin lies at (x, y) of the layout. */
  const inPoints = (x: number, y: number) => {
    const [dx, dy] = [(marginL + x) / 72, (marginT + y) / 72];
    return vertical
      ? `${turn}translate(${round5(rect.l + dy)} ${round5(rect.b - dx)}) rotate(-90) ${SCALE}`
      : `${turn}translate(${round5(rect.l + dx)} ${round5(rect.t + dy)}) ${SCALE}`;
  };

  const { theme } = ctx;
  const marksIn = (pen: Pen) => drawWordMarks(ctx, shape, layout, char, fields, pen);
  const alignOf = (line: LayoutLine) => text?.paras[line.para]?.s?.align ?? para.align ?? 'center';
  const pen: Pen = { ink, ...(ctx.keepWidths && { alignOf }), x: 0, y: 0, point: 1 };
  const penOf = (line: LayoutLine): Pen => (over?.lines.includes(line) ? { ...pen, halo: over.halo } : pen);
  const under = [...(over ? bands(over) : []), ...background(theme, block, layout), ...highlights(theme, layout)];
  const divider = drawDivider(ctx, shape, style, layout, width);
  const lines = layout.lines.filter(line => line.runs.length > 0 || line.bullet);
  const isBare = under.length === 0 && !divider;
  const single = isBare && lines.length === 1 && isPlain(lines[0]!) ? lines[0] : undefined;
  if (ctx.onScreen && isBare && !turned && !vertical) {
    Object.assign(pen, { x: rect.l + marginL / 72, y: rect.t + marginT / 72, point: 1 / 72 });
    const marks = marksIn(pen);
    if (single && marks.length === 0) return <text class="txt" {...plainLine(penOf(single), single)} />;
    return (
      <g class="txt">
        {layout.lines.map((line, i) => drawLine(penOf(line), line, i))}
        {marks}
      </g>
    );
  }
  const marks = marksIn(pen);
  // In a window the name below an icon and the title of a border are taken hold of, too.
  const pointer = ctx.onScreen ? undefined : 'none';
  if (single && marks.length === 0) {
    const [run] = single.runs as [LineItem];
    const transform = inPoints(run.x, single.y + run.shift);
    const place = anchored(pen, single, 0);
    return (
      <text
        class="txt"
        pointer-events={pointer}
        transform={transform}
        {...addText({ ...place }, penOf(single), single)}
      />
    );
  }
  return (
    <g class="txt" pointer-events={pointer} transform={inPoints(0, 0)}>
      {under}
      {layout.lines.map((line, i) => drawLine(penOf(line), line, i))}
      {divider}
      {marks}
    </g>
  );
}

/** What all lines of a text are written with. */
interface Pen {
  /** The colour on the page for that of a run. */
  ink: (color: ColorRef | undefined) => string;
  /** The colour around the letters that carries the fill of the shape along with them. */
  halo?: string;
  /** Given where texts keep their widths and places in other fonts, too. */
  alignOf?: (line: LayoutLine) => ParaStyle['align'];
  /** The corner of the text and the length of a point, in the coordinates that are written in. */
  x: number;
  y: number;
  point: number;
}

/** A line of one run needs no element for the run. */
const isPlain = ({ runs, bullet }: LayoutLine) => runs.length === 1 && !bullet && !runs[0]!.field;

function drawLine(pen: Pen, line: LayoutLine, index: number): VNode | null {
  const { runs, bullet } = line;
  if (!runs.length && !bullet) return null;
  const key = `l${index}`;
  if (isPlain(line)) {
    return <text key={key} {...plainLine(pen, line)} />;
  }
  return (
    <text key={key} style={PRE} data-p={line.para} {...readingAttrs(line)}>
      {bullet && (
        <tspan
          data-b={1}
          x={round5(pen.x + bullet.x * pen.point)}
          y={round5(pen.y + line.y * pen.point)}
          font-family={cssFontFamily(bullet.s.font)}
          font-size={round5((bullet.s.size ?? 12) * pen.point)}
          fill={pen.ink(bullet.s.color)}
        >
          {bullet.text}
        </tspan>
      )}
      {runs.map((run, i) =>
        run.text ? (
          <tspan key={i} {...addLetters(placeOf(pen, line, run), pen, run)} data-f={run.field ? 1 : undefined}>
            {shownRun(line, run)}
          </tspan>
        ) : null,
      )}
    </text>
  );
}

/** Blanks that would be lost. */
const LOOSE_BLANKS = /^\s|\s\s|\s$/;

/** Attributes that are still being added. Pages have thousands of texts, and records made of others are slow to make. */
type Attrs = Record<string, string | number | undefined>;

/** Adds the letters of a line of one run. */
function addText(attrs: Attrs, pen: Pen, line: LayoutLine): Attrs {
  const [run] = line.runs as [LineItem];
  if (LOOSE_BLANKS.test(run.text)) attrs.style = PRE;
  attrs['data-p'] = line.para;
  Object.assign(attrs, readingAttrs(line));
  addLetters(attrs, pen, run);
  attrs.children = shownRun(line, run);
  return attrs;
}

/** The place of a run is its left end, also where it begins at the right. */
const readingAttrs = ({ reading }: LayoutLine) =>
  reading === 'rtl' ? { direction: 'rtl', 'text-anchor': 'end' } : undefined;

/** A run with the marks of its line's ends. */
function shownRun({ runs, marks }: LayoutLine, run: LineItem): string {
  const text = markedPart(run.text, run.reading);
  if (!marks) return text;
  return (run === runs[0] ? marks[0] : '') + text + (run === runs.at(-1) ? marks[1] : '');
}

function plainLine(pen: Pen, line: LayoutLine): Attrs {
  const [run] = line.runs as [LineItem];
  const attrs: Attrs = placeOf(pen, line, run);
  Object.assign(attrs, anchored(pen, line, pen.x + run.x * pen.point));
  return addText(attrs, pen, line);
}

/** The place of a line of one run by its alignment, if it can be measured otherwise elsewhere. */
const anchored = ({ alignOf, point }: Pen, line: LayoutLine, left: number) =>
  alignOf && line.reading !== 'rtl' ? placeByAlign(alignOf(line), left, line.runs[0]!.w * point) : undefined;

const placeOf = ({ x, y, point }: Pen, line: LayoutLine, run: LineItem) => ({
  x: round5(x + run.x * point),
  y: round5(y + (line.y + run.shift) * point),
});

/** Adds how a run is written; of the looks of its letters only what differs from plain ones. */
function addLetters(attrs: Attrs, { ink, halo, alignOf, point }: Pen, { s, size, w }: LineItem): Attrs {
  attrs['font-family'] = cssFontFamily(s.font);
  attrs['font-size'] = round5(size * point);
  attrs.fill = ink(s.color);
  if (halo) {
    const width = round5(HALO * size * point);
    Object.assign(attrs, { stroke: halo, 'stroke-width': width, 'stroke-linejoin': 'round', 'paint-order': 'stroke' });
  }
  if (s.transparency) attrs['fill-opacity'] = round5(1 - s.transparency);
  if (s.bold) attrs['font-weight'] = 'bold';
  if (s.italic) attrs['font-style'] = 'italic';
  if (s.caps === 'small') attrs['font-variant'] = 'small-caps';
  if (s.underline || s.strike) {
    const lines = [s.underline && 'underline', s.strike && 'line-through', s.underline !== true && s.underline];
    attrs['text-decoration'] = lines.filter(Boolean).join(' ');
  }
  if (s.spacing) attrs['letter-spacing'] = round5(s.spacing * point);
  if (alignOf) Object.assign(attrs, keptWidth(w * point));
  return attrs;
}

/** Close the gaps between the halos of letters and words, where bright paper would show among bright letters. */
const bands = ({ lines, halo }: OverFill): VNode[] =>
  lines.map(({ x, y, w, ascent }, i) => (
    <rect
      key={`o${i}`}
      x={round5(x)}
      y={round5(y - 0.75 * ascent)}
      width={round5(w)}
      height={round5(0.75 * ascent)}
      fill={halo}
    />
  ));

function background(theme: ResolvedTheme, block: BlockStyle, { lines }: TextLayout): VNode[] {
  if (!block.background) return [];
  const shown = lines.filter(line => line.runs.length > 0);
  const [first] = shown;
  const last = shown.at(-1);
  const start = Math.min(...shown.map(line => line.x));
  const end = Math.max(...shown.map(line => line.x + line.w));
  if (!first || !last || !(end > start)) return [];
  const top = first.y - first.ascent - 1;
  return [
    <rect
      key="bg"
      x={round5(start - 2)}
      y={round5(top)}
      width={round5(end - start + 4)}
      height={round5(last.y + last.descent + 1 - top)}
      fill={resolveColor(block.background, theme, '#ffffff')}
      fill-opacity={block.bgTransparency ? round5(1 - block.bgTransparency) : undefined}
    />,
  ];
}

const highlights = (theme: ResolvedTheme, { lines }: TextLayout): VNode[] =>
  lines.flatMap((line, i) =>
    line.runs.flatMap((run, k) =>
      run.s.highlight && run.text.trim() ? (
        <rect
          key={`h${i}-${k}`}
          x={round5(run.x)}
          y={round5(line.y - 0.8 * run.size)}
          width={round5(run.w)}
          height={round5(run.size)}
          fill={resolveColor(run.s.highlight, theme)}
        />
      ) : (
        []
      ),
    ),
  );

/** The line below the first paragraph in the boxes of an organization chart whose page asks for it. */
function drawDivider(
  { page, theme }: RenderContext,
  { sol }: Shape,
  style: FullStyle,
  { lines }: TextLayout,
  width: number,
): VNode | null {
  if (!page.layout.orgDivider || !sol || !('org' in sol)) return null;
  const above = lines.findLast(line => line.para === 0);
  const below = lines.find(line => line.para > 0);
  if (!above || !below) return null;
  const y = round5((above.y + above.descent + below.y - below.ascent) / 2);
  return (
    <line
      key="div"
      x1={0}
      x2={round5(Math.max(1, width))}
      y1={y}
      y2={y}
      stroke={resolveColor(style.line.color ?? '@dk1', theme)}
      stroke-width={0.75}
      stroke-opacity={0.6}
    />
  );
}
