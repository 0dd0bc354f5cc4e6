/*
 * Turns the cells of a shape or style sheet into a document style with fill, line, characters,
 * paragraph, text block and effects. `readVisioStyle` makes one `StyleReader` for the shape and
 * its chain and hands it to the functions for the parts; character and paragraph formats are read
 * from a bare row, so other code can use them for rows of its own. Cells marked as themed get
 * their look from the theme, which the reader fetches on first need and keeps. Inches become
 * points and radians become degrees on the way, and `said` removes fields without a value.
 */
import type {
  BlockStyle,
  CharStyle,
  Effects,
  FillStyle,
  FullStyle,
  GradientStop,
  LineStyle,
  ParaStyle,
  QuickStyle,
  Style,
} from '../../../core/types/index.ts';
import { rounded } from '../../../lib/round.ts';
import { gradientRun } from '../gradient-cells.ts';
import { endOfCell } from '../line-end-cells.ts';
import type { VisioImportContext } from './import-context.ts';
import type { PageLook } from './page-look.ts';
import type { VisioCell, VisioRow } from './raw-shape.ts';
import type { StyledSheet } from './style-resolver.ts';

/** Inches as points. */
const toPoints = (inches: number): number => rounded(inches * 72, 3);

/**
 * Six decimals remove the noise of stored radians: 0.5235987756 becomes 30.
 */
export const toDegrees = (radians: number): number => rounded((radians * 180) / Math.PI, 6);

/** The record without the fields that say nothing. */
const said = <T extends object>(record: T): T => {
  // Deletes from the record it is given, so pass a fresh one. Only undefined goes; 0, false and
  // null stay, and null means something for a text background.
  for (const key in record) if (record[key] === undefined) delete record[key];
  return record;
};

export const isThemed = (cell: VisioCell | undefined): boolean => /^themed$/i.test(cell?.v ?? '');

type ThemeLook = ReturnType<VisioImportContext['themeLook']>;

/** Which of the theme's looks a shape or a line has; `num` gives the values of its cells, and 100 where they say nothing. */
export function quickStyleOf(num: (name: string) => number, isLine: boolean): QuickStyle {
  const part = isLine ? 'Line' : 'Fill';
  const color = num(`QuickStyle${part}Color`);
  const matrix = num(`QuickStyle${part}Matrix`);
  // Matrix 1 gives 0, 4 gives 3, and 6 or more gives 5 at most; 0 is held at 0. From 100 on, which
  // is also the value of a cell that says nothing, it is 3.
  const s = matrix >= 100 ? 3 : Math.min(5, Math.max(0, matrix - 1));
  // The dark colour, the light one, the accents, and from 100 on the colours of the variant.
  if (color === 0) return { c: 7, s };
  // Colour 1 has a fixed `s`, whatever the matrix says. Colours 2 to 7 become 1 to 6, and anything
  // above falls back to 0.
  return color === 1 ? { c: 0, s: 1 } : { c: color <= 7 ? color - 1 : 0, s };
}

/** Reads the cells of one shape or style sheet. */
class StyleReader {
  /**
   * Filled by `theme` on first use; shape, chain and page don't change for a reader, so it stays
   * valid.
   */
  private look: ThemeLook | undefined;

  constructor(
    readonly context: VisioImportContext,
    private readonly shape: StyledSheet,
    private readonly chain: readonly StyledSheet[],
    readonly page: PageLook,
    readonly isLine: boolean,
  ) {}

  cell(name: string): VisioCell | undefined {
    return this.context.res.cell(this.shape, this.chain, name);
  }

  num(name: string, standard = 0): number {
    return this.context.res.num(this.shape, this.chain, name, standard);
  }

  rows(section: string): VisioRow[] {
    return this.context.res.section(this.shape, this.chain, section).rows;
  }

  /** A number that is said only when it isn't 0. */
  some(name: string): number | undefined {
    return this.num(name) || undefined;
  }

  color(name: string, standard: string, fromTheme?: (look: ThemeLook) => string | undefined): string {
    return this.colorOf(this.cell(name), standard, fromTheme);
  }

  colorOf(cell: VisioCell | undefined, standard: string, fromTheme?: (look: ThemeLook) => string | undefined): string {
    // Without `fromTheme`, as for gradient stops, or when the theme has no such colour, a themed
    // cell gets the standard.
    if (isThemed(cell)) return fromTheme?.(this.theme) ?? standard;
    return this.context.themed(cell, this.context.color(cell?.v, standard));
  }

  /** What the theme gives, for cells that leave it to the theme. */
  get theme(): ThemeLook {
    // The 100 passed here is the number that `quickStyleOf` expects from cells that say nothing.
    this.look ??= this.context.themeLook(
      quickStyleOf(name => this.num(name, 100), this.isLine),
      this.isLine,
      this.page,
    );
    return this.look;
  }

  stops(section: string, standard: string): GradientStop[] {
    // A position that can't be read counts as 0, and a transparency of 0 is left out.
    return this.rows(section).map(({ cells }) =>
      said({
        pos: Number(cells.get('GradientStopPosition')?.v) || 0,
        color: this.colorOf(cells.get('GradientStopColor'), standard),
        transparency: Number(cells.get('GradientStopColorTrans')?.v) || undefined,
      }),
    );
  }
}

/**
 * Fill and effects are optional here, as a line has no fill and a shape without effects gets no
 * empty record.
 */
export type ShapeStyle = Omit<FullStyle, 'fill' | 'effects'> & Pick<Style, 'fill' | 'effects'>;

/** The look of a shape or a style sheet; without a fill when its pattern is unknown, and without effects that say nothing. */
export function readVisioStyle(
  context: VisioImportContext,
  shape: StyledSheet,
  chain: readonly StyledSheet[],
  page: PageLook,
  isLine = false,
): ShapeStyle {
  const reader = new StyleReader(context, shape, chain, page, isLine);
  // Only the first row of each section shapes the style as a whole; without one, the fixed formats
  // below apply.
  const [char] = reader.rows('Character');
  const [para] = reader.rows('Paragraph');
  const fill = isLine ? undefined : readFill(reader);
  const effects = readEffects(reader);
  return {
    ...(fill && { fill }),
    line: readLine(reader),
    char: char
      ? readCharRow(context, char, () => reader.theme.char.color)
      : { size: 12, font: 'Calibri', color: '#000000' },
    para: para ? readParaRow(context, para) : { align: 'center' },
    block: readBlock(reader, context),
    ...(Object.keys(effects).length > 0 && { effects }),
  };
}

/** Angles of the two-colour gradients that have a pattern number. */
const PATTERN_ANGLES: Record<number, number> = {
  25: 0,
  26: 180,
  27: 270,
  28: 90,
  29: 0,
  30: 90,
  31: 45,
  32: 135,
  33: 315,
  34: 225,
};

/**
 * The cell's angle is mirrored: 0 gives 180 degrees, while a quarter turn, also the standard,
 * stays at 90.
 */
const gradientAngle = (reader: StyleReader, cell: string) => toDegrees(Math.PI - reader.num(cell, Math.PI / 2));

function readFill(reader: StyleReader): FillStyle | undefined {
  // A theme may fill with a gradient, and its first stop then stands for the single colour.
  const firstColor = ({ fill }: ThemeLook) => fill.color ?? fill.gradient?.stops[0]?.color;
  const color = reader.color('FillForegnd', '#ffffff', firstColor);
  const color2 = reader.color('FillBkgnd', '#ffffff', () => '@lt1');
  const transparency = reader.some('FillForegndTrans');
  // Asked before the pattern, so an enabled gradient wins over any pattern number.
  if (reader.num('FillGradientEnabled') === 1) {
    const stops = reader.stops('FillGradient', color);
    // Used when the gradient has no stops of its own: it then runs from the foreground to the
    // background colour.
    const ends = [
      { pos: 0, color },
      { pos: 1, color: color2 },
    ];
    return {
      type: 'gradient',
      gradient: {
        ...gradientRun(reader.num('FillGradientDir')),
        angle: gradientAngle(reader, 'FillGradientAngle'),
        stops: stops.length ? stops : ends,
      },
    };
  }

  // The number chooses the kind: 0 is none, 1 solid, 2 to 24 a pattern, 25 to 34 a linear gradient
  // and 35 to 40 a radial one. Above that the fill is left out.
  const pattern = reader.num('FillPattern', 1);
  if (pattern === 0) return { type: 'none' };
  if (pattern === 1) {
    // Takes the theme's whole fill, which may be a gradient, and not just its first colour. The
    // spread also keeps `said` from deleting fields of the theme's record.
    if (isThemed(reader.cell('FillForegnd'))) return said({ ...reader.theme.fill, transparency });
    return said({ type: 'solid', color, transparency });
  }
  if (pattern <= 24) return { type: 'pattern', pattern, color, color2 };
  if (pattern > 40) return undefined;
  const stops = [
    said({ pos: 0, color, transparency }),
    said({ pos: 1, color: color2, transparency: reader.some('FillBkgndTrans') }),
  ];
  return {
    type: 'gradient',
    gradient:
      pattern >= 35 ? { kind: 'radial', stops } : { kind: 'linear', angle: PATTERN_ANGLES[pattern] ?? 90, stops },
  };
}

/**
 * Indexed by the cell's number, so the order counts; 0 is a plain line and leaves the field out.
 */
const COMPOUNDS = [undefined, 'double', 'thickThin', 'thinThick', 'triple'] as const;

function readLine(reader: StyleReader): LineStyle {
  const weight = reader.cell('LineWeight');
  // Files of the first form have arrow numbers that are used as they are; others go through
  // `endOfCell`.
  const endOf = (name: string) => (reader.context.isFirstForm ? reader.num(name) : endOfCell(reader.num(name)));
  // A gradient needs two stops; with fewer it is dropped below and the plain colour remains.
  const stops = reader.num('LineGradientEnabled') === 1 ? reader.stops('LineGradient', '#000000') : [];
  return said({
    pattern: reader.num('LinePattern', 1),
    color: reader.color('LineColor', '#000000', ({ line }) => line.color),
    weight: (isThemed(weight) && reader.theme.line.weight) || toPoints(reader.num('LineWeight', 0.01)),
    transparency: reader.some('LineColorTrans'),
    rounding: reader.some('Rounding'),
    beginArrow: endOf('BeginArrow'),
    endArrow: endOf('EndArrow'),
    beginArrowSize: reader.num('BeginArrowSize', 2),
    endArrowSize: reader.num('EndArrowSize', 2),
    cap: reader.num('LineCap') === 1 ? 'square' : 'round',
    compound: COMPOUNDS[reader.num('CompoundType')],
    gradient: stops.length > 1 ? { angle: gradientAngle(reader, 'LineGradientAngle'), stops } : undefined,
  } as const);
}

/** A character format; a colour left to the theme comes from `themeColor`. */
export function readCharRow(
  context: VisioImportContext,
  { cells }: VisioRow,
  themeColor?: () => string | undefined,
): CharStyle {
  // An empty cell gives the standard and so does text, but the string "0" is truthy and stays 0.
  const num = (name: string, standard = 0) => {
    const value = Number(cells.get(name)?.v || standard);
    return Number.isFinite(value) ? value : standard;
  };
  const font = cells.get('Font')?.v ?? '';
  // The font cell may hold a name or a number. The context's fonts are asked first; a number they
  // don't know becomes Calibri, while an unknown name is kept as it is.
  const isNumber = font !== '' && !Number.isNaN(Number(font));
  const color = cells.get('Color');
  // The bits add up: 1 is bold, 2 italic, 4 underline and 8 small capitals, so 5 is bold and
  // underlined.
  const bits = num('Style');
  const position = num('Pos');
  const isDouble = num('DoubleUnderline') === 1 || num('DblUnderline') === 1;
  // The size is rounded to half points: 0.1667 inches × 144 is 24.0048, which gives 24 / 2 = 12.
  // For capitals the `Case` cell goes before the bit in `Style`.
  return said<CharStyle>({
    font: /^(themed)?$/i.test(font) ? 'Calibri' : (context.fonts.get(font) ?? (isNumber ? 'Calibri' : font)),
    size: Math.round(num('Size', 0.1667) * 144) / 2,
    color: (isThemed(color) && themeColor?.()) || context.themed(color, context.color(color?.v, '#000000')),
    bold: (bits & 1) !== 0 || undefined,
    italic: (bits & 2) !== 0 || undefined,
    underline: isDouble ? 'double' : (bits & 4) !== 0 || undefined,
    strike: num('Strikethru') === 1 || num('DoubleStrikethrough') === 1 || undefined,
    caps: ([undefined, 'all', 'initial'] as const)[num('Case')] ?? ((bits & 8) !== 0 ? 'small' : undefined),
    pos: ([undefined, 'super', 'sub'] as const)[position],
    spacing: toPoints(num('Letterspace')) || undefined,
    transparency: num('ColorTrans') || undefined,
  });
}

/**
 * Numbers not listed are settled in `readParaRow`: above 3 they justify, and otherwise they
 * centre.
 */
const ALIGNMENTS: Readonly<Record<number, ParaStyle['align']>> = {
  0: 'left',
  1: 'center',
  2: 'right',
  3: 'justify',
  8: 'left',
};

/** A paragraph format, with the fields for which the row has a value. */
export function readParaRow({ isFirstForm }: VisioImportContext, { cells }: VisioRow): ParaStyle {
  const points = (name: string) => {
    // A stored "0" is a value and stays as 0, so it can override; only an empty or unreadable cell
    // leaves the field out.
    const value = cells.get(name)?.v;
    return value && Number.isFinite(Number(value)) ? toPoints(Number(value)) : undefined;
  };
  const align = Number(cells.get('HorzAlign')?.v || 1);
  // A negative number is a multiple of the line: -1.5 gives 1.5, or 1.8 in the first form, where
  // it is taken times 1.2. Any positive one gives 1.2, and 0 or no value leaves the field out.
  const lines = Number(cells.get('SpLine')?.v) || 0;
  const hasBullet = (Number(cells.get('Bullet')?.v) || 0) !== 0;
  const bullet = cells.get('BulletStr')?.v || '•';
  return said<ParaStyle>({
    align: ALIGNMENTS[align] ?? (align > 3 ? 'justify' : 'center'),
    indentFirst: points('IndFirst'),
    indentLeft: points('IndLeft'),
    indentRight: points('IndRight'),
    spaceBefore: points('SpBefore'),
    spaceAfter: points('SpAfter'),
    lineSpacing: lines ? (lines < 0 ? rounded(isFirstForm ? -lines * 1.2 : -lines, 4) : 1.2) : undefined,
    // Numbered paragraphs have their number as bullet.
    bullet: hasBullet ? (/^\d+\.$/.test(bullet) ? '#' : bullet) : undefined,
  });
}

function readBlock(reader: StyleReader, context: VisioImportContext): BlockStyle {
  // The standard of 1/18 inch is 4 points.
  const margin = (side: string) => toPoints(reader.num(`${side}Margin`, 1 / 18));
  const background = reader.cell('TextBkgnd')?.v ?? '';
  // A number here is one more than the colour's own, because 0 means no background: "3" asks the
  // context for colour "2".
  const isNumber = background !== '' && !Number.isNaN(Number(background));
  // Themes leave texts of shapes on their fill, and put those of lines on the colour of the page.
  const themed = reader.isLine ? '@lt1' : null;
  // Only 0 and 2 move the text to the top or the bottom; any other value leaves it in the middle.
  const upright = reader.num('VerticalAlign', 1);
  return said<BlockStyle>({
    marginL: margin('Left'),
    marginR: margin('Right'),
    marginT: margin('Top'),
    marginB: margin('Bottom'),
    vAlign: upright === 0 ? 'top' : upright === 2 ? 'bottom' : 'middle',
    background:
      !background || Number(background) === 0
        ? null
        : isThemed(reader.cell('TextBkgnd'))
          ? themed
          : context.color(isNumber ? String(Number(background) - 1) : background, '#ffffff'),
    bgTransparency: reader.some('TextBkgndTrans'),
    direction: reader.num('TextDirection') === 1 ? 'vertical' : 'horizontal',
  });
}

/**
 * The order is that of the cell's numbers from 1 on: 1 is `circle` and 12 is `art`. For 0 the
 * index is -1, which finds nothing, so there is no bevel.
 */
const BEVELS = 'circle relaxed cross cool angle soft convex slope divot riblet hard art'.split(' ');

function readEffects(reader: StyleReader): Effects {
  const effects: Effects = {};
  // A shadow needs both a pattern above 0 and a show cell that isn't 0; the latter counts as on
  // when it says nothing.
  if (reader.num('ShdwPattern') > 0 && reader.num('ShapeShdwShow', 1) !== 0) {
    const type = reader.num('ShapeShdwType');
    const own = { x: reader.num('ShapeShdwOffsetX', 0.03), y: reader.num('ShapeShdwOffsetY', -0.03) };
    // Type 0 with no offset of its own takes the page's. The standard offsets aren't 0, so this
    // needs cells that really say 0.
    const offset = type === 0 && own.x === 0 && own.y === 0 ? reader.page.shadowOffset : own;
    // The offset's y is negated because it points downwards here: -0.03 inches gives a `dy` of
    // 2.16 points.
    effects.shadow = {
      type: type === 3 ? 'inner' : 'outer',
      color: reader.color('ShdwForegnd', '#000000'),
      transparency: reader.num('ShdwForegndTrans', 0.5),
      dx: toPoints(offset.x),
      dy: toPoints(-offset.y),
      blur: toPoints(reader.num('ShapeShdwBlur')),
    };
  }
  // Glow, soft edges and reflection exist only with a size above 0, so their other cells aren't
  // read without one.
  const glow = reader.num('GlowSize');
  if (glow > 0) {
    effects.glow = {
      color: reader.color('GlowColor', '#ffff00'),
      size: toPoints(glow),
      transparency: reader.num('GlowColorTrans', 0.4),
    };
  }
  const soft = reader.num('SoftEdgesSize');
  if (soft > 0) effects.softEdges = toPoints(soft);
  const reflection = reader.num('ReflectionSize');
  if (reflection > 0) {
    effects.reflection = {
      size: reflection,
      transparency: reader.num('ReflectionTrans', 0.5),
      distance: toPoints(reader.num('ReflectionDist')),
    };
  }
  const bevel = BEVELS[reader.num('BevelTopType') - 1];
  if (bevel) effects.bevel = { kind: bevel, size: toPoints(reader.num('BevelTopWidth', 1 / 12)) };
  const [x, y, z] = ['X', 'Y', 'Z'].map(axis => toDegrees(reader.num(`Rotation${axis}Angle`)));
  // One turned axis is enough. `x` and `y` are then written even when 0, while a `z` of 0 is left
  // out.
  if (x || y || z) {
    effects.rot3d = said({
      x,
      y,
      z: z || undefined,
      perspective: toDegrees(reader.num('Perspective')) || undefined,
      flatText: reader.num('KeepTextFlat') === 1 || undefined,
    });
  }
  if (reader.num('SketchEnabled') === 1) {
    // The amount is a tenth of the cell but at least 0.5: 8 gives 0.8, and both 3 and the standard
    // 5 give 0.5.
    effects.sketch = said({
      amount: Math.max(0.5, reader.num('SketchAmount', 5) / 10),
      fill: reader.num('SketchFillChange') > 0 || undefined,
    });
  }
  // May be empty, in which case `readVisioStyle` leaves the field out.
  return effects;
}
