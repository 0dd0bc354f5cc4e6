/*
 * Works out the complete style of a shape. `effectiveStyle` gives a kept result while its inputs
 * are the same; otherwise `resolve` lays the defaults, the quick style, the master with its style
 * sheets and the shape's own style over each other, the later ones winning. Only after that are
 * text position and letter colour adjusted, because both depend on the geometry and on the merged
 * fill. The hooks for data graphics change the result last, before it is kept.
 */
import { luminance, tintColor } from '../../lib/color.ts';
import { styleHooks } from '../registries/hooks.ts';
import { resolveColor } from '../theme/color.ts';
import { quickStyleToStyle } from '../theme/quick-style.ts';
import { NO_THEME } from '../theme/themes.ts';
import type {
  BlockStyle,
  CharStyle,
  ColorRef,
  Doc,
  FillStyle,
  FullStyle,
  IconGeom,
  LineStyle,
  Master,
  ParaStyle,
  ResolvedTheme,
  Shape,
  Style,
} from '../types/index.ts';
import { plain } from '../update.ts';
import { groundOfText, isTextOnPaper } from './behind-text.ts';
import { geomOf, masterOf, styleAtWidth } from './master.ts';
import { readableInk } from './readable-ink.ts';
import { isSettled } from './settled.ts';
import { shapeGeometry } from './shape-geometry.ts';
import { styleSheetStyle } from './sheet.ts';

export { styleSheetStyle };

const DEFAULT_CHAR: CharStyle = {
  font: 'Calibri',
  size: 12,
  color: '@dk1',
  bold: false,
  italic: false,
  underline: false,
  strike: false,
  caps: 'none',
  pos: 'normal',
};

const DEFAULT_PARA: ParaStyle = {
  align: 'center',
  indentLeft: 0,
  indentRight: 0,
  indentFirst: 0,
  spaceBefore: 0,
  spaceAfter: 0,
  lineSpacing: 1.2,
  bullet: null,
};

const DEFAULT_LINE: LineStyle = { pattern: 1, color: '@dk1', weight: 0.75 };
const DEFAULT_BLOCK: BlockStyle = {
  marginL: 4,
  marginR: 4,
  marginT: 4,
  marginB: 4,
  vAlign: 'middle',
  background: null,
};
/**
 * Lies over the default block for lines only, and still under what the master, the sheets or the
 * line itself say.
 */
const LINE_BLOCK: BlockStyle = { background: '@lt1', marginL: 2, marginR: 2, marginT: 1, marginB: 1 };

/** Whether letters of a colour can't be seen on white paper. */
export const isNearWhite = (color: string): boolean => luminance(color) > 0.75;

/**
 * What a style was made from, beside the style. Anything else that comes to influence `resolve` or
 * the hooks has to be added here and compared too, or old styles stay in use.
 */
interface Kept {
  style: FullStyle;
  own: Style | undefined;
  theme: ResolvedTheme;
  master: Master | undefined;
  dataGraphics: Doc['dataGraphics'];
  styles: Doc['styles'];
}

const kept = new WeakMap<Shape, Kept>();

/** The complete style of a shape; kept by record, so never change it. */
export function effectiveStyle(doc: Doc, shape: Shape, theme: ResolvedTheme): FullStyle {
  const record = plain(shape);
  const master = masterOf(doc, record);
  const dataGraphics = plain(doc.dataGraphics);
  const styles = plain(doc.styles);
  const last = kept.get(record);
  // Compared by identity: a changed theme, master, style or sheet list must be a new object, as
  // one altered in place would still give the old style.
  if (
    last &&
    last.own === record.style &&
    last.theme === theme &&
    last.master === master &&
    last.dataGraphics === dataGraphics &&
    last.styles === styles
  ) {
    return last.style;
  }
  const style = resolve(doc, record, master, theme);
  // Hooks write into the style itself, so they run on the fresh object and before it is kept.
  if (record.dg) for (const hook of styleHooks) hook(doc, record, style, theme);
  if (isSettled(doc, record)) kept.set(record, { style, own: record.style, theme, master, dataGraphics, styles });
  return style;
}

/** The master's style with what the shape's style sheets put over it. */
export function inheritedStyle(doc: Doc, { styleRefs, w }: Shape, master: Partial<Master> = {}): Style {
  // Table tabs are already spread to the shape's width here, so sheets and own tabs go over the
  // spread ones.
  const style = styleAtWidth(master, w) ?? {};
  if (!styleRefs || !doc.styles?.length) return style;
  // Each of the three references gives only its own sections: a text sheet's fill, for example, is
  // ignored.
  const { char, para, block } = styleSheetStyle(doc, styleRefs.text);
  const { line } = styleSheetStyle(doc, styleRefs.line);
  const { fill, effects } = styleSheetStyle(doc, styleRefs.fill);
  return {
    fill: fill ?? style.fill,
    line: { ...style.line, ...line },
    effects: { ...style.effects, ...effects },
    char: { ...style.char, ...char },
    para: { ...style.para, ...para },
    block: { ...style.block, ...block },
  };
}

/** Whether a shape's text stands under it: there it grows downwards, and never into the shape. */
function isBelow(shape: Shape, master: Master | undefined, doc: Doc): boolean {
  const { textBlock } = shape;
  // The shape's own text block decides alone, then the master's text rectangle; both count in
  // shares of the height, so 1 is the lower edge. Geometry is asked last, and its `text.t` is
  // compared with `h` itself.
  if (textBlock) return textBlock.y >= 1;
  if (Array.isArray(master?.textRect)) return master.textRect[1] >= 1;
  const { t } = geomOf(doc, shape, master);
  return t === 'icon' || (t === 'gen' && shape.h > 0 && shapeGeometry(doc, shape).text.t >= shape.h);
}

/** The lines of an icon, in points, as long as nobody chooses others: they grow with it. */
const iconWeight = ({ w, h }: Shape, { vb, sw = 2 }: IconGeom): number => 72 * sw * Math.min(w / vb[0], h / vb[1]);

function resolve(doc: Doc, shape: Shape, master: Master | undefined, theme: ResolvedTheme): FullStyle {
  const isLine = shape.kind === 'line';
  const quick = quickStyleToStyle(shape.quick ?? master?.quick, theme, isLine);
  const base = inheritedStyle(doc, shape, master);
  const own = shape.style ?? {};

  // Every later spread wins field by field, also where it holds a key whose value is undefined.
  const line: LineStyle = { ...DEFAULT_LINE, ...quick.line, ...base.line, ...own.line };
  // The theme's arrow is for dynamic connectors where neither shape nor master says anything. The
  // check is for undefined, so a chosen 0 counts as a choice.
  if (isLine && shape.conn?.dynamic && own.line?.endArrow === undefined && base.line?.endArrow === undefined) {
    line.endArrow = theme.def.id === NO_THEME.id ? 0 : theme.connector.arrow;
  }
  if (!isLine && line.rounding === undefined && theme.rounding) line.rounding = theme.rounding;
  const geom = geomOf(doc, shape, master);
  // Only the shape's own weight stops this; one from the master is replaced. An icon with a 24 by
  // 24 box and `sw` 2 gets 72 * 2 / 24 = 6 points at 1 by 1 inch, and 3 when one side is halved.
  if (geom.t === 'icon' && geom.mode !== 'fill' && own.line?.weight === undefined)
    line.weight = iconWeight(shape, geom);

  // The fill is taken whole from the first that has one, as parts of a solid and a gradient
  // wouldn't fit together; the other sections are mixed.
  const style: FullStyle = {
    fill: isLine ? { type: 'none' } : (own.fill ?? base.fill ?? quick.fill),
    line,
    effects: { ...quick.effects, ...base.effects, ...own.effects },
    char: { ...DEFAULT_CHAR, font: theme.font, ...quick.char, ...base.char, ...own.char },
    para: { ...DEFAULT_PARA, ...base.para, ...own.para },
    block: { ...DEFAULT_BLOCK, ...(isLine && LINE_BLOCK), ...base.block, ...own.block },
  };

  // Asks `base` and `own`, not `style.block`, where the default 'middle' is already filled in.
  if (!isLine && shape.text && !base.block?.vAlign && !own.block?.vAlign && isBelow(shape, master, doc)) {
    style.block.vAlign = 'top';
  }
  const hasOwnColor = base.char?.color || own.char?.color;
  // Light letters that come from a quick style suit its fill. Without that fill, or on a pale
  // pattern or the page, they would vanish, so they turn dark; a colour from the master or the
  // shape is left alone.
  if (!isLine && !hasOwnColor && isNearWhite(resolveColor(style.char.color, theme))) {
    const { type, color2 = '#ffffff' } = style.fill;
    const unfilled = (type === 'none' && !shape.image) || style.effects.sketch?.fill;
    const isPale = type === 'pattern' && isNearWhite(resolveColor(color2, theme));
    if (unfilled || isPale || isTextOnPaper(shapeGeometry(doc, shape))) style.char.color = '@dk1';
  }
  // A master's own colour is meant for its own fill.
  if (!isLine && !own.char?.color && (own.fill || !base.char?.color) && !style.effects.sketch?.fill) {
    // Used only where the text stands on the shape's fill; on paper or on a part with its own
    // colour this ink would answer to the wrong ground.
    const ink = inkOn(style.fill, style.char.color, theme);
    if (ink !== style.char.color && groundOfText(shapeGeometry(doc, shape)) === 'fill') style.char.color = ink;
  }
  // Such as the grey of a disabled control.
  const ink = geom.t === 'gen' && !own.char?.color && shapeGeometry(doc, shape).ink;
  // Comes last, so it also wins over the master's colour and the readable ink, but not over the
  // shape's own colour.
  if (ink) style.char.color = ink;
  return style;
}

/** Letters on a fill that others are seen through are large as a rule, and nobody knows what exactly is behind it. */
const LEAST_SEEN_THROUGH = 2.8;

/** The colour of letters on a fill: as on the fill itself, as long as they can be read when paper shines through it. */
function inkOn(fill: FillStyle, ink: ColorRef | undefined, theme: ResolvedTheme): ColorRef | undefined {
  const { type, color, gradient, transparency } = fill;
  const colors =
    type === 'solid' ? [color] : type === 'gradient' ? (gradient?.stops.map(stop => stop.color) ?? []) : [];
  // With no fill or a pattern this is empty; the worst contrast is then Infinity and a given ink
  // stays as it is.
  const grounds = colors.flatMap(color => color ?? []);
  const onFill = readableInk(ink, grounds, theme);
  if (!transparency) return onFill;
  // A transparency of 0.3 tints each ground by 30. The ink found for the full fill is kept if it
  // reaches 2.8 here, else the theme's dark or light one replaces it.
  const pale = grounds.map(ground => tintColor(resolveColor(ground, theme), 100 * transparency));
  return readableInk(onFill, pale, theme, LEAST_SEEN_THROUGH);
}
