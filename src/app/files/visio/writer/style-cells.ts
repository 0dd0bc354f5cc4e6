/*
 * Translates the fields of a style into cells, for lines, fills, effects, text blocks, letters and
 * paragraphs. The functions share no state: each writes into the sheet or row that it is given.
 * Undefined fields mostly write nothing, so a partial style leaves the rest to what is inherited.
 * Colours go through hexColor with the palette's theme, and when the palette is tied, a plain
 * theme colour also gets a formula or a quick style index. Points are turned into inches and
 * degrees into radians on the way.
 */
import { resolveColor } from '../../../core/theme/color.ts';
import type {
  BlockStyle,
  CharStyle,
  ColorRef,
  Effects,
  FillStyle,
  GradientStop,
  LineStyle,
  ParaStyle,
  ResolvedTheme,
} from '../../../core/types/index.ts';
import { isHexColor } from '../../../lib/color.ts';
import { readCssColor } from '../../../lib/css-color.ts';
import { gradientDirection, stopsOf } from '../gradient-cells.ts';
import { cellOfEnd } from '../line-end-cells.ts';
import type { Cells, Sheet } from './sheet.ts';

/** How colours are written. */
export interface Palette {
  theme: ResolvedTheme;
  /** Colours of the theme stay tied to it. */
  tied: boolean;
}

const radians = (degrees: number): number => (degrees * Math.PI) / 180;

/** "#" and six digits. */
export function hexColor({ theme }: Palette, ref: ColorRef | null | undefined, standard = '#000000'): string {
  // The theme is resolved first. A result that isn't plain hex is read as a CSS colour, and one
  // that can't be read falls back to the standard.
  const color = resolveColor(ref, theme, standard);
  return isHexColor(color) ? color.toLowerCase() : (readCssColor(color)?.hex ?? standard);
}

const THEME_COLORS = ['@dk1', '@lt1', '@accent1', '@accent2', '@accent3', '@accent4', '@accent5', '@accent6'];

/** The number of a theme colour that is taken as it is. */
const themeIndex = (ref: ColorRef | undefined): number | undefined => {
  // Only an exact name matches. A reference that says more than the name, or none at all, gives
  // undefined and is written as a fixed colour.
  const index = THEME_COLORS.indexOf(ref ?? '');
  return index < 0 ? undefined : index;
};

/**
 * Gives the formula that makes a colour follow the theme, or undefined, which leaves the cell with
 * its value alone.
 */
const tie = ({ tied }: Palette, ref: ColorRef | undefined, cell: string) =>
  tied && themeIndex(ref) !== undefined ? `THEMEVAL("${cell}")` : undefined;

/**
 * Adds a new section on every call, with one row per stop numbered from 0 in the order given.
 */
function gradientStops(sheet: Sheet, name: string, palette: Palette, stops: readonly GradientStop[]): void {
  const section = sheet.section(name);
  for (const [ix, { pos, color, transparency = 0 }] of stops.entries()) {
    section
      .row({ ix })
      .set('GradientStopColor', hexColor(palette, color, '#ffffff'))
      .set('GradientStopColorTrans', transparency)
      .set('GradientStopPosition', pos);
  }
}

/**
 * Listed by number: "double" is written as 1, and a name that isn't here as 0.
 */
const COMPOUNDS = ['single', 'double', 'thickThin', 'thinThick', 'triple'];

/** What a line's fields mean where they aren't set. */
export const PLAIN_LINE: LineStyle = {
  pattern: 1,
  color: '#000000',
  weight: 0.75,
  rounding: 0,
  beginArrow: 0,
  endArrow: 0,
  beginArrowSize: 2,
  endArrowSize: 2,
  cap: 'round',
  transparency: 0,
};

/** The writers below say only what is set; for a shape that is everything. */
export function lineCells(sheet: Sheet, palette: Palette, line: LineStyle): void {
  // Skips undefined but writes 0, which is a setting of its own.
  const put = (name: string, value: number | undefined) => {
    if (value !== undefined) sheet.set(name, value);
  };
  if (line.compound) put('CompoundType', Math.max(0, COMPOUNDS.indexOf(line.compound)));
  const { angle = 90, stops = [] } = line.gradient ?? {};
  // A gradient needs two stops; with fewer, the line keeps only its plain colour.
  if (stops.length > 1) {
    // The angle is mirrored: 0 degrees becomes 180, written as 3.141592654, while the default of
    // 90 stays 90.
    sheet
      .set('LineGradientEnabled', 1)
      .set('LineGradientDir', 0)
      .set('LineGradientAngle', radians(180 - angle));
    gradientStops(sheet, 'LineGradient', palette, stops);
  }
  if (line.weight !== undefined) sheet.points('LineWeight', line.weight);
  // The resolved colour is always the value, and the formula comes on top of it only for a tied
  // theme colour.
  if (line.color) {
    sheet.set('LineColor', hexColor(palette, line.color), undefined, tie(palette, line.color, 'LineColor'));
  }
  put('LinePattern', line.pattern);
  put('Rounding', line.rounding);
  // The && passes 0 and undefined through, so no arrow is written as 0 and an unset one isn't
  // written; only real ends are looked up.
  put('BeginArrow', line.beginArrow && cellOfEnd(line.beginArrow));
  put('EndArrow', line.endArrow && cellOfEnd(line.endArrow));
  put('BeginArrowSize', line.beginArrowSize);
  put('EndArrowSize', line.endArrowSize);
  // Round is 0 and every other cap is 1.
  if (line.cap) sheet.set('LineCap', line.cap !== 'round');
  put('LineColorTrans', line.transparency);
}

export function fillCells(sheet: Sheet, palette: Palette, fill: FillStyle = {}): void {
  const { type = 'none', color, color2, pattern = 2, transparency = 0, gradient } = fill;
  // Sets both colours at once, with white for a missing one. The formula ties only the foreground.
  const colors = (front: ColorRef | undefined, back: ColorRef | undefined, formula?: string) =>
    sheet
      .set('FillForegnd', hexColor(palette, front, '#ffffff'), undefined, formula)
      .set('FillBkgnd', hexColor(palette, back, '#ffffff'));
  // Without gradient settings this type falls through to the last branch below and is written as
  // no fill.
  if (type === 'gradient' && gradient) {
    const stops = stopsOf(fill);
    // The first and last stops also serve as foreground and background, beside the gradient's own
    // section.
    colors(stops[0]?.color, stops.at(-1)?.color)
      .set('FillPattern', 1)
      .set('FillGradientEnabled', 1)
      .set('FillGradientDir', gradientDirection(gradient))
      .set('FillGradientAngle', radians(180 - (gradient.angle ?? 90)));
    gradientStops(sheet, 'FillGradient', palette, stops);
    return;
  }
  // The type decides the pattern: solid is 1, a pattern has its own number or 2, and anything else
  // is 0, which means no fill. Only a solid colour is tied to the theme.
  if (type === 'solid') colors(color, undefined, tie(palette, color, 'FillColor')).set('FillPattern', 1);
  else if (type === 'pattern') colors(color ?? '@dk1', color2).set('FillPattern', pattern);
  else colors(undefined, undefined).set('FillPattern', 0);
  // Turns off a gradient that would otherwise be inherited from a master or a style.
  if (type === 'solid' || type === 'pattern') sheet.set('FillForegndTrans', transparency).set('FillGradientEnabled', 0);
}

/** Ties the shape's colours to those of its theme. */
export function quickStyleCells(sheet: Sheet, { tied }: Palette, fill: FillStyle | undefined, line: LineStyle): void {
  // Only a solid fill has one colour that an index can stand for.
  const fillIndex = fill?.type === 'solid' ? themeIndex(fill.color) : undefined;
  const lineIndex = themeIndex(line.color);
  // Nothing is written unless at least one of the two colours is a plain theme colour and the
  // palette is tied.
  if (!tied || (fillIndex === undefined && lineIndex === undefined)) return;
  if (fillIndex !== undefined) sheet.set('QuickStyleFillColor', fillIndex).set('QuickStyleFillMatrix', 2);
  if (lineIndex !== undefined) sheet.set('QuickStyleLineColor', lineIndex).set('QuickStyleLineMatrix', 2);
  sheet.set('QuickStyleEffectsMatrix', 1).set('QuickStyleType', 0).set('QuickStyleVariation', 0);
}

/**
 * Numbered from 1 in this order: "circle" is 1 and "art" is 12.
 */
const BEVELS = 'circle relaxed cross cool angle soft convex slope divot riblet hard art'.split(' ');

export function effectCells(sheet: Sheet, palette: Palette, effects: Effects): void {
  const { shadow, glow, softEdges, reflection, bevel, rot3d, sketch } = effects;
  // There are three cases: a real shadow is written in full, one of type none sets ShdwPattern to
  // 0, and an undefined one writes nothing, so that it can be inherited.
  if (shadow && (shadow.type ?? 'none') !== 'none') {
    // Offsets are given in points. The vertical one changes its sign because y runs upwards on a
    // Visio page: a dy of 3 becomes -0.041666667.
    sheet
      .set('ShdwForegnd', hexColor(palette, shadow.color))
      .set('ShdwPattern', 1)
      .set('ShapeShdwType', shadow.type === 'inner' ? 3 : 1)
      .set('ShapeShdwOffsetX', (shadow.dx ?? 0) / 72)
      .set('ShapeShdwOffsetY', -(shadow.dy ?? 0) / 72)
      .set('ShdwForegndTrans', shadow.transparency ?? 0.6)
      .set('ShapeShdwBlur', (shadow.blur ?? 0) / 72)
      .set('ShapeShdwShow', 1);
  } else if (shadow) sheet.set('ShdwPattern', 0);
  if (glow) {
    sheet
      .set('GlowColor', hexColor(palette, glow.color ?? '@accent1'))
      .set('GlowColorTrans', glow.transparency ?? 0.4)
      .set('GlowSize', (glow.size ?? 0) / 72);
  }
  if (softEdges !== undefined) sheet.set('SoftEdgesSize', softEdges / 72);
  if (reflection) {
    sheet
      .set('ReflectionTrans', reflection.transparency ?? 0)
      .set('ReflectionSize', reflection.size ?? 0)
      .points('ReflectionDist', reflection.distance ?? 0)
      .points('ReflectionBlur', 0);
  }
  if (bevel) {
    // A missing or unknown kind gives -1 + 1 = 0, which the || turns into 1, the circle. Width and
    // height share one size.
    sheet
      .set('BevelTopType', BEVELS.indexOf(bevel.kind ?? '') + 1 || 1)
      .points('BevelTopWidth', bevel.size ?? 0)
      .points('BevelTopHeight', bevel.size ?? 0);
  }
  if (rot3d) {
    const { x = 0, y = 0, z = 0, perspective = 0, flatText = false } = rot3d;
    for (const [name, degrees] of Object.entries({
      RotationXAngle: x,
      RotationYAngle: y,
      RotationZAngle: z,
      Perspective: perspective,
    })) {
      // The value is in radians, perspective included; DEG only says how it is shown.
      sheet.set(name, radians(degrees), 'DEG');
    }
    sheet.set('KeepTextFlat', flatText);
  }
  if (sketch) {
    // The amount is stored in whole tenths, so 0.3 becomes 3.
    sheet
      .set('SketchEnabled', 1)
      .set('SketchAmount', Math.round((sketch.amount ?? 0) * 10))
      .set('SketchFillChange', sketch.fill ? 0.5 : 0);
  }
}

export function blockCells(sheet: Sheet, palette: Palette, block: BlockStyle): void {
  for (const [name, points] of [
    ['LeftMargin', block.marginL],
    ['RightMargin', block.marginR],
    ['TopMargin', block.marginT],
    ['BottomMargin', block.marginB],
  ] as const) {
    // A margin of 0 is written, since it differs from one that isn't set.
    if (points !== undefined) sheet.points(name, points);
  }
  const { vAlign, background, bgTransparency, direction } = block;
  if (vAlign) sheet.set('VerticalAlign', vAlign === 'top' ? 0 : vAlign === 'bottom' ? 2 : 1);
  // Undefined leaves the cell out, null or an empty value writes 0 for no background, and a colour
  // is written as hex.
  if (background !== undefined) sheet.set('TextBkgnd', background ? hexColor(palette, background, '#ffffff') : 0);
  if (bgTransparency !== undefined) sheet.set('TextBkgndTrans', bgTransparency);
  if (direction) sheet.set('TextDirection', direction === 'vertical');
}

/**
 * The positions in both lists are the numbers written to the cells.
 */
const CASES = ['none', 'all', 'initial'];
const POSITIONS = ['normal', 'super', 'sub'];

/** `whole` is the format with what it inherits: one cell holds several of its settings. */
export function charCells(row: Cells, palette: Palette, char: CharStyle, whole: CharStyle, fonts: Set<string>): void {
  const { font, color, size, caps, pos, strike, spacing, transparency } = char;
  if (font) {
    // The set belongs to the caller and gathers the fonts used over many calls.
    fonts.add(font);
    row.set('Font', font);
  }
  if (color) row.set('Color', hexColor(palette, color));
  // Style packs several settings into one number, so a change to one of them must write them all
  // again. If char only adds italic to inherited bold, whole has both and the cell becomes 1 + 2 =
  // 3; taken from char alone it would be 2 and lose the bold.
  if ([char.bold, char.italic, char.underline, caps].some(value => value !== undefined)) {
    const { bold, italic, underline } = whole;
    row.set('Style', (bold ? 1 : 0) + (italic ? 2 : 0) + (underline ? 4 : 0) + (whole.caps === 'small' ? 8 : 0));
  }
  // A double underline has a cell of its own, beside the underline bit in Style.
  if (char.underline === 'double') row.set('DblUnderline', true);
  // Small capitals aren't in CASES, so they give 0 here and show only as the 8 in Style.
  if (caps) row.set('Case', Math.max(0, CASES.indexOf(caps)));
  if (pos) row.set('Pos', Math.max(0, POSITIONS.indexOf(pos)));
  if (size !== undefined) row.points('Size', size);
  if (strike !== undefined) row.set('Strikethru', strike);
  if (spacing !== undefined) row.set('Letterspace', spacing / 72);
  if (transparency !== undefined) row.set('ColorTrans', transparency);
}

/**
 * Left is 0 and justify is 3; an unknown alignment is written as 0.
 */
const ALIGNMENTS = ['left', 'center', 'right', 'justify'];

/** `number` is that of a numbered paragraph. */
export function paraCells(row: Cells, para: ParaStyle, number = 1): void {
  for (const [name, points] of [
    ['IndFirst', para.indentFirst],
    ['IndLeft', para.indentLeft],
    ['IndRight', para.indentRight],
  ] as const) {
    if (points !== undefined) row.set(name, points / 72);
  }
  // A negative value counts in heights of the letters.
  if (para.lineSpacing !== undefined) row.set('SpLine', -para.lineSpacing);
  if (para.spaceBefore !== undefined) row.points('SpBefore', para.spaceBefore);
  if (para.spaceAfter !== undefined) row.points('SpAfter', para.spaceAfter);
  if (para.align) row.set('HorzAlign', Math.max(0, ALIGNMENTS.indexOf(para.align)));
  const { bullet } = para;
  // Undefined leaves the bullet to what is inherited, while null goes on and switches it off.
  if (bullet === undefined) return;
  // The sign "#" stands for a number: with number 3 the bullet text is "3.". Any other bullet is
  // written as it is.
  row.set('Bullet', Boolean(bullet)).set('BulletStr', bullet === '#' ? `${number}.` : (bullet ?? ''));
}
