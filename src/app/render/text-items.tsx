/*
 * Draws the texts that a shape's geometry places, each in its own group that is moved in inches
 * and scaled so that its letters are laid out in points. Each item first gets its final wording
 * and angle; then the lists are measured, so that texts of one list shrink alike, and only then is
 * anything drawn. Colours are chosen against what lies behind a text, and sizes by the room it
 * has.
 */
import type { VNode } from 'preact';
import { svgMatrix } from '../core/geometry/matrix.ts';
import { hasText, textOf } from '../core/model/rich-text.ts';
import { LEAST_CONTRAST } from '../core/style/readable-ink.ts';
import { layoutText } from '../core/text/layout.ts';
import type { LineItem } from '../core/text/layout-line.ts';
import { cssFontFamily, textWidth } from '../core/text/measure.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { CharStyle, ColorRef, FullStyle, ResolvedTheme, Shape, TextItem } from '../core/types/index.ts';
import { contrast } from '../lib/color.ts';
import type { RenderContext } from './context.ts';
import { fillBaseColor } from './fill.tsx';
import { itemText } from './item-text.ts';
import { keptWidth, placeByAlign } from './kept-width.ts';
import { round5 } from './round.ts';
import { itemAngle, type Mirror, mirrorAbout, writingMirror } from './text-turn.ts';

const NAMED_COLORS: Readonly<Record<string, string>> = { light: '#ffffff', dim: '#666666' };

/** The colour of a text that a shape's geometry places, of which some have names. */
export function itemColor(
  { color, isOnFill, ground: given }: TextItem,
  { char, fill }: Pick<FullStyle, 'char' | 'fill'>,
  theme: ResolvedTheme,
): ColorRef | undefined {
  // Without a colour of its own an item takes that of the shape's text, and no contrast is
  // checked.
  if (!color || color === 'text') return char.color;
  const ink = NAMED_COLORS[color] ?? color;
  // Without a given ground, the fill counts only for items that lie on it; with neither, the ink
  // is returned unchanged.
  const ground = given ? resolveColor(given, theme) : isOnFill && fillBaseColor(theme, fill);
  if (!ground) return ink;
  if (color === 'light') return contrast('#ffffff', ground) < LEAST_CONTRAST ? '@dk1' : ink;
  // It may stand anywhere on a gradient.
  const grounds = given || fill.type !== 'gradient' ? [ground] : (fill.gradient?.stops ?? []).map(({ color }) => color);
  // The least contrast over all grounds decides, and white replaces the ink only if it is strictly
  // better there. On a gradient from white to black, white is lost at the white stop, so a dim
  // text stays dim. Without stops both results are Infinity and the ink stays, too.
  const worst = (color: ColorRef) =>
    Math.min(...grounds.map(ground => contrast(resolveColor(color, theme), resolveColor(ground, theme))));
  return worst('#ffffff') > worst(ink) ? '@lt1' : ink;
}

const OTHER_SIDE: Readonly<Record<string, 'left' | 'right'>> = { left: 'right', right: 'left' };

/** The texts that a shape's geometry places itself. They answer the pointer: some have nothing else of the shape near. */
export function drawTextItems(
  { page, theme, keepWidths, editingId, editedCell, noWritingBeside }: RenderContext,
  shape: Shape,
  style: FullStyle,
  items: readonly TextItem[],
): VNode | null {
  if (items.length === 0) return null;
  const isWrittenOn = editingId === shape.id || hasText(shape);
  // The index of the item being edited; undefined equals no index, so nothing is hidden then.
  const hidden = editingId === shape.id ? editedCell : undefined;
  const mirror = writingMirror(page, shape);
  const says = (item: TextItem) => ({
    ...item,
    text: itemText(page, shape, item),
    angle: itemAngle(page, shape, item),
  });
  // Gets the item as the geometry gave it, before itemText changed its wording. Only the left and
  // right edges of the shape count as beside it, not top and bottom.
  const isLeftOut = ({ isTitle, x, w, text, field }: TextItem) =>
    (field !== undefined && !text) || (isTitle && isWrittenOn) || (noWritingBeside && (x < 0 || x + w > shape.w));
  const shown = items.map(says);
  // Items that are left out below are measured as well, so the rest of a list keeps its size while
  // one of them is edited.
  const scales = listScales(shown, style);
  return (
    <g class="txt">
      {shown.map((item, i) =>
        isLeftOut(items[i]!) || i === hidden
          ? null
          : drawItem(theme, style, item, scales.get(item.list), i, mirror, keepWidths),
      )}
    </g>
  );
}

/** The size at which a text has room in so many points without a broken word, or else the half. */
function sizeWithin(text: string, usual: number, w: number, h: number, char: CharStyle): number {
  const words = text.split(/\s+/);
  // For a usual size of 16 this tries 16, 15 and so on down to 9; 8 is then returned without a
  // check, so a long text may still run over.
  for (let size = usual; size > usual / 2; size -= usual / 16) {
    const look = { ...char, size };
    // A word wider than the room would be broken by the layout, so the size is refused before the
    // costlier layout is made.
    if (words.some(word => textWidth(word, look) > w)) continue;
    if (layoutText(textOf(text), look, { lineSpacing: 1.15 }, w, h, 'middle').h <= h + 1) return size;
  }
  return usual / 2;
}

/** The size in points, smaller where the theme's letters are too wide for the one line that a text has. */
function itemSize({ text, size = 10, w, h, oneLine, staysIn }: TextItem, char: CharStyle): number {
  if (staysIn) return sizeWithin(text, size, 72 * w, 72 * h, char);
  // Zero stands for a text that may wrap, which never exceeds the room and keeps its size. A
  // single line of 144 points in 72 points of room goes from size 10 to 5, with no lower limit.
  const width = oneLine ? textWidth(text, { ...char, size }) : 0;
  const room = Math.max(0, 72 * w);
  return width > room ? (size * room) / width : size;
}

/**
 * Bold and italic come from the item alone, so a bold shape doesn't make these texts bold.
 */
const lettersOf = ({ char }: FullStyle, { bold, italic }: TextItem): CharStyle => ({
  ...char,
  bold: Boolean(bold),
  italic: Boolean(italic),
});

/** How much smaller the texts of each list are. */
function listScales(items: readonly TextItem[], style: FullStyle): Map<string | undefined, number> {
  const scales = new Map<string | undefined, number>();
  for (const item of items) {
    if (!item.list) continue;
    // A ratio rather than a size, since items of a list may differ in size: if one of 10 points
    // needs 8, the list gets 0.8 and its item of 12 points is drawn at 9.6.
    const scale = itemSize(item, lettersOf(style, item)) / (item.size ?? 10);
    scales.set(item.list, Math.min(scale, scales.get(item.list) ?? 1));
  }
  return scales;
}

function drawItem(
  theme: ResolvedTheme,
  style: FullStyle,
  item: TextItem,
  scale: number | undefined,
  index: number,
  mirror: Mirror | undefined,
  keepWidths?: boolean,
): VNode {
  const { x, y, w, h, bold, italic, align = 'center', vAlign = 'middle', angle } = item;
  const ink = itemColor(item, style, theme);
  const look = { ...lettersOf(style, item), color: ink };
  // Items outside a list have no scale and are fitted on their own.
  const size = scale === undefined ? itemSize(item, look) : round5(scale * (item.size ?? 10));
  const char = { ...look, size };
  const text = textOf(item.text);
  // Mirrored, it stays as near to what is drawn beside it.
  const side = mirror?.x === -1 ? (OTHER_SIDE[align] ?? align) : align;
  const { lines } = layoutText(text, char, { align: side, lineSpacing: 1.15 }, w * 72, h * 72, vAlign);
  const turn = angle ? ` rotate(${round5(-angle)} ${round5(w * 36)} ${round5(h * 36)})` : '';
  // SVG applies the last transform first: letters are mirrored, then turned, both about the middle
  // of the item's box, and only then scaled to inches and moved. Half of w in points is w * 36.
  const back = mirror ? ` ${svgMatrix(mirrorAbout(mirror, w * 36, h * 36))}` : '';
  const letters = {
    'font-family': cssFontFamily(char.font),
    'font-size': size,
    fill: resolveColor(ink, theme, '#000000'),
    'font-weight': bold ? 'bold' : undefined,
    'font-style': italic ? 'italic' : undefined,
    style: 'white-space:pre',
  };
  const width = ({ w }: LineItem) => (keepWidths ? keptWidth(w) : undefined);
  // Unless widths are kept, the left end found by the layout is used, as the alignment is already
  // part of it.
  const place = ({ x, w }: LineItem) => placeByAlign(keepWidths ? side : 'left', x, w);
  return (
    <g key={index} transform={`translate(${round5(x)} ${round5(y)}) scale(${1 / 72})${turn}${back}`}>
      {lines.map((line, i) =>
        line.runs.length === 1 ? (
          <text key={i} {...letters} {...width(line.runs[0]!)} {...place(line.runs[0]!)} y={round5(line.y)}>
            {line.runs[0]!.text}
          </text>
        ) : line.runs.length > 1 ? (
          <text key={i} {...letters}>
            {line.runs.map((run, k) => (
              <tspan key={k} {...width(run)} x={round5(run.x)} y={round5(line.y)}>
                {run.text}
              </tspan>
            ))}
          </text>
        ) : null,
      )}
    </g>
  );
}
