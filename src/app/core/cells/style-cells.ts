/*
 * Maps cell names such as LineWeight or Char.Size onto the parts of a shape's style. Reads look at
 * the effective style, which is worked out from the document, the shape and its theme;
 * Char.Strikethru alone reads the shape's own style. Writes leave the sheet as it is and return a
 * change with a new style, in which one part is altered, or an empty change when the value means
 * nothing to the cell. styleCell builds the usual pair of read and write for one part, and cells
 * with further needs spell theirs out. Font sizes, line weights, indents and margins are points in
 * the records but inches in the cells.
 */
import { colorOfValue } from '../formula/color.ts';
import { roundAt, valueText } from '../formula/text.ts';
import type { CellValue } from '../formula/types.ts';
import { numValue, textValue } from '../formula/value.ts';
import { effectiveStyle } from '../style/effective.ts';
import { themeOf } from '../theme/resolve.ts';
import type {
  BlockStyle,
  CharStyle,
  ColorRef,
  FillGradient,
  FillStyle,
  FullStyle,
  Shape,
  Style,
} from '../types/index.ts';
import {
  type Change,
  colorOrZero,
  flag,
  inches,
  numberOf,
  type ShapeCell,
  type ShapeCells,
  type ShapeSheet,
  truthOf,
  wholeOf,
} from './shape-cell.ts';

const styleOf = ({ doc, page, s }: ShapeSheet): FullStyle => effectiveStyle(doc, s, themeOf(doc, page));

/** Sets fields of the shape's own style. A fill or line without an own part starts as it looks. */
function restyle<P extends keyof Style>(sheet: ShapeSheet, part: P, fields: Partial<FullStyle[P]>): Change<Shape> {
  // An own part is taken as it stands, with nothing filled in from the look. The parts for text
  // start empty: a size written to a shape without an own char part stores just the size, while a
  // weight written to one without an own line stores the whole visible line with it.
  const own = sheet.s.style?.[part] ?? (part === 'fill' || part === 'line' ? styleOf(sheet)[part] : {});
  // The change carries a complete style, so the other parts have to be spread in or they would be
  // missing from it.
  return { style: { ...sheet.s.style, [part]: { ...own, ...fields } } };
}

/**
 * A cell over one part of the style. What it writes may depend on the part as it looks; nothing is written when the
 * value says nothing to the cell.
 */
function styleCell<P extends keyof Style>(
  part: P,
  read: (look: FullStyle[P]) => CellValue,
  write: (value: CellValue, look: () => FullStyle[P]) => Partial<FullStyle[P]> | undefined,
): ShapeCell {
  return {
    read: sheet => read(styleOf(sheet)[part]),
    write: (sheet, value) => {
      // The look is passed as a function, so the effective style is worked out only for writes
      // that ask for it.
      const fields = write(value, () => styleOf(sheet)[part]);
      return fields ? restyle(sheet, part, fields) : {};
    },
  };
}

/**
 * Limits to 0 through 1, so 1.5 becomes 1. A text without a number counts as 0.
 */
const fraction = (value: CellValue): number => Math.min(1, Math.max(0, numberOf(value)));

/**
 * Tests the value as the writes of the line, fill and character colors do, so what is refused here
 * is what they would leave unwritten.
 */
const colorRefusal = (value: CellValue): string | undefined =>
  colorOfValue(value) ? undefined : 'takes a color such as #ff0000, not';

/**
 * Para.Bullet takes any number but 0 as yes and then reads 1. Without a refusal of its own it
 * would be held to what it reads, and a 5 would not pass.
 */
const NO_REFUSAL = () => undefined;

/** Points for the record; cells count in inches. */
const points = (value: CellValue, decimals = 4): number => roundAt(numberOf(value) * 72, decimals);
/**
 * Turns points back into inches: 12 points are 12 / 72, about 0.1667, with pt as the unit.
 */
const pointValue = (v: number): CellValue => numValue(v / 72, 'pt');

/** A choice that the cell counts from 0. */
const choice = <T>(choices: readonly T[], at: T | undefined, standard: T): CellValue =>
  numValue(Math.max(0, choices.indexOf(at ?? standard)));
/**
 * Rounds first, so 1.4 picks the second choice. A number outside the list, also a negative one,
 * gives the standard, but a text without a number counts as 0 and gives the first choice.
 */
const chosen = <T>(choices: readonly T[], value: CellValue, standard: T): T => choices[wholeOf(value)] ?? standard;

/**
 * In this list and the next ones the position is the number that the cell shows, so a new order
 * would change what cells mean.
 */
const CAPS = ['round', 'square', 'flat'] as const;
/**
 * The records also know 'small', which is not listed here and therefore reads as 0. Char.Style
 * shows it instead.
 */
const CASES = ['none', 'all', 'initial'] as const;
const POSITIONS = ['normal', 'super', 'sub'] as const;
const ALIGNMENTS = ['left', 'center', 'right', 'justify'] as const;
const VERTICAL = ['top', 'middle', 'bottom'] as const;

/**
 * The names of the fields of T whose values, when present, fit V. Dropping the optional marks
 * keeps undefined out of the resulting union.
 */
type Key<T, V> = { [K in keyof T]-?: NonNullable<T[K]> extends V ? K : never }[keyof T];

const within = (value: CellValue, most: number): number => Math.min(most, Math.max(0, wholeOf(value)));

/**
 * Sizes stop at 6 and the arrows themselves at 45: a 50 is stored as 45 in EndArrow and as 6 in
 * EndArrowSize.
 */
const arrow = (key: 'beginArrow' | 'endArrow' | 'beginArrowSize' | 'endArrowSize', standard: number): ShapeCell =>
  styleCell(
    'line',
    line => numValue(line[key] ?? standard),
    value => ({ [key]: within(value, key.endsWith('Size') ? 6 : 45) }),
  );

const transparency = (part: 'line' | 'fill' | 'char'): ShapeCell =>
  styleCell(
    part,
    look => numValue(look.transparency ?? 0, '%'),
    value => ({ transparency: fraction(value) }),
  );

const colorCell = (part: 'line' | 'char'): ShapeCell => ({
  ...styleCell(
    part,
    look => colorOrZero(look.color),
    value => (colorOfValue(value) ? { color: colorOfValue(value) } : undefined),
  ),
  refusal: colorRefusal,
});

/** The colours of a gradient's ends, in place of one fill colour and another. */
const GRADIENT_ENDS = { color: 0, color2: -1 } as const;

/**
 * A gradient shows its first stop as color and its last as color2. Without such a stop, or when it
 * has no color, the plain field counts.
 */
const fillColor = (fill: FillStyle, key: 'color' | 'color2') =>
  (fill.type === 'gradient' && fill.gradient?.stops.at(GRADIENT_ENDS[key])?.color) || fill[key];

/**
 * Returns just the fields that change; restyle lays them over the rest of the fill.
 */
function withFillColor({ type, gradient }: FillStyle, key: 'color' | 'color2', color: ColorRef): FillStyle {
  const end = gradient?.stops.at(GRADIENT_ENDS[key]);
  if (type !== 'gradient' || !gradient || !end) return { [key]: color };
  // Compares the stops by identity, so another stop of the same color keeps it. In a gradient with
  // a single stop both ends are that stop, and either key recolors it.
  const stops = gradient.stops.map(stop => (stop === end ? { ...stop, color } : stop));
  return { [key]: color, gradient: { ...gradient, stops } };
}

/** The gradient from one fill colour to the other. */
const plainGradient = ({ color = '#ffffff', color2 = '#ffffff' }: FillStyle): FillGradient => ({
  kind: 'linear',
  angle: 0,
  stops: [
    { pos: 0, color },
    { pos: 1, color: color2 },
  ],
});

/**
 * There is no lower limit here, unlike in margin: an indent of -0.25 inches is stored as -18
 * points.
 */
const paraPoints = (key: Key<FullStyle['para'], number>): ShapeCell =>
  styleCell(
    'para',
    para => pointValue((para[key] as number | undefined) ?? 0),
    value => ({ [key]: points(value) }),
  );

/**
 * A margin that the style doesn't give reads as 4 points, and a negative one is stored as 0.
 */
const margin = (key: 'marginL' | 'marginR' | 'marginT' | 'marginB'): ShapeCell =>
  styleCell(
    'block',
    block => pointValue(block[key] ?? 4),
    value => ({ [key]: Math.max(0, points(value)) }),
  );

/** How a shape's line, fill and text look. */
export const STYLE_CELLS: ShapeCells = {
  LineWeight: styleCell(
    'line',
    line => pointValue(line.weight ?? 1),
    value => ({ weight: Math.max(0, points(value)) }),
  ),
  LineColor: colorCell('line'),
  LinePattern: styleCell(
    'line',
    line => numValue(line.pattern ?? 1),
    value => ({ pattern: within(value, 23) }),
  ),
  LineColorTrans: transparency('line'),
  BeginArrow: arrow('beginArrow', 0),
  EndArrow: arrow('endArrow', 0),
  BeginArrowSize: arrow('beginArrowSize', 2),
  EndArrowSize: arrow('endArrowSize', 2),
  LineCap: styleCell(
    'line',
    line => choice(CAPS, line.cap, 'round'),
    value => ({ cap: chosen(CAPS, value, 'round') }),
  ),
  Rounding: styleCell(
    'line',
    line => inches(line.rounding ?? 0),
    value => ({ rounding: Math.max(0, numberOf(value)) }),
  ),

  FillForegnd: {
    read: sheet => colorOrZero(fillColor(styleOf(sheet).fill, 'color')),
    write: (sheet, value) => {
      const color = colorOfValue(value);
      if (!color) return {};
      const shown = (type: string | undefined) => type !== undefined && type !== 'none';
      const own = sheet.s.style?.fill?.type;
      const look = styleOf(sheet).fill;
      // A color has to become visible, so a fill that is none both in the shape's own style and in
      // its look turns solid. A pattern or gradient keeps its type.
      const type = shown(own) ? own : shown(look.type) ? look.type : 'solid';
      return restyle(sheet, 'fill', { ...withFillColor(look, 'color', color), type });
    },
    refusal: colorRefusal,
  },
  FillBkgnd: {
    ...styleCell(
      'fill',
      fill => colorOrZero(fillColor(fill, 'color2')),
      (value, look) => {
        const color = colorOfValue(value);
        // Leaves the type alone, unlike FillForegnd, so a second color doesn't make a missing fill
        // appear.
        return color ? withFillColor(look(), 'color2', color) : undefined;
      },
    ),
    refusal: colorRefusal,
  },
  FillPattern: styleCell(
    'fill',
    fill => numValue({ none: 0, solid: 1, gradient: 25, pattern: fill.pattern ?? 2 }[fill.type ?? 'solid']),
    (value, look): FillStyle => {
      const n = wholeOf(value);
      // Numbers below 1, negative ones included, mean no fill.
      if (n <= 1) return { type: n < 1 ? 'none' : 'solid' };
      if (n < 25) return { type: 'pattern', pattern: n };
      // Every number from 25 on ends here, so 30 reads back as 25. A gradient already in the look
      // is kept, and only without one is a new one made from the two fill colors.
      return { type: 'gradient', gradient: look().gradient ?? plainGradient(look()) };
    },
  ),
  FillForegndTrans: transparency('fill'),

  'Char.Font': {
    read: sheet => textValue(styleOf(sheet).char.font || themeOf(sheet.doc, sheet.page).font),
    write: (sheet, value) => {
      const font = valueText(value);
      return font ? restyle(sheet, 'char', { font }) : {};
    },
  },
  'Char.Size': styleCell(
    'char',
    char => pointValue(char.size ?? 12),
    value => (points(value, 3) > 0 ? { size: points(value, 3) } : undefined),
  ),
  'Char.Color': colorCell('char'),
  'Char.Style': styleCell(
    'char',
    char =>
      numValue(
        (char.bold ? 1 : 0) + (char.italic ? 2 : 0) + (char.underline ? 4 : 0) + (char.caps === 'small' ? 8 : 0),
      ),
    (value, look): CharStyle => {
      // The number is a sum of bits: 1 bold, 2 italic, 4 underline, 8 small capitals. 5 is thus
      // bold and underlined.
      const n = wholeOf(value);
      // A missing bit 8 takes away small capitals only. For other values caps stays undefined and
      // is left out below, so that 'all' from Char.Case survives a change to bold.
      const caps = n & 8 ? 'small' : look().caps === 'small' ? 'none' : undefined;
      // An underline that is already set keeps its present value when bit 4 stays on; true is just
      // for a new one.
      return {
        bold: (n & 1) !== 0,
        italic: (n & 2) !== 0,
        underline: (n & 4) !== 0 && (look().underline || true),
        ...(caps && { caps }),
      };
    },
  ),
  'Char.Case': styleCell(
    'char',
    char => choice<string>(CASES, char.caps, 'none'),
    value => ({ caps: chosen(CASES, value, 'none') }),
  ),
  'Char.Pos': styleCell(
    'char',
    char => choice(POSITIONS, char.pos, 'normal'),
    value => ({ pos: chosen(POSITIONS, value, 'normal') }),
  ),
  'Char.Strikethru': {
    read: ({ s }) => flag(s.style?.char?.strike),
    write: (sheet, value) => restyle(sheet, 'char', { strike: truthOf(value) }),
  },
  'Char.Letterspace': styleCell(
    'char',
    char => pointValue(char.spacing ?? 0),
    value => ({ spacing: points(value) }),
  ),
  'Char.ColorTrans': transparency('char'),

  'Para.HorzAlign': styleCell(
    'para',
    para => choice(ALIGNMENTS, para.align, 'center'),
    value => ({ align: chosen(ALIGNMENTS, value, 'center') }),
  ),
  'Para.IndFirst': paraPoints('indentFirst'),
  'Para.IndLeft': paraPoints('indentLeft'),
  'Para.IndRight': paraPoints('indentRight'),
  'Para.SpBefore': paraPoints('spaceBefore'),
  'Para.SpAfter': paraPoints('spaceAfter'),
  'Para.SpLine': {
    ...styleCell(
      'para',
      para => numValue(-(para.lineSpacing ?? 1.2), '%'),
      value => (numberOf(value) ? { lineSpacing: Math.abs(numberOf(value)) } : undefined),
    ),
    // Refuses 0, and texts without a number, which count as 0; the write would ignore them. The
    // sign makes no difference to the record: 1.5 and -1.5 both store 1.5, which reads as -1.5.
    refusal: value => (numberOf(value) ? undefined : "can't be"),
  },
  'Para.Bullet': {
    ...styleCell(
      'para',
      para => numValue(para.bullet ? 1 : 0),
      (value, look) => ({ bullet: numberOf(value) ? look().bullet || '•' : null }),
    ),
    refusal: NO_REFUSAL,
  },
  'Para.BulletStr': styleCell(
    'para',
    para => textValue(para.bullet ?? ''),
    value => ({ bullet: valueText(value) || null }),
  ),

  LeftMargin: margin('marginL'),
  RightMargin: margin('marginR'),
  TopMargin: margin('marginT'),
  BottomMargin: margin('marginB'),
  VerticalAlign: styleCell(
    'block',
    block => choice(VERTICAL, block.vAlign, 'middle'),
    value => ({ vAlign: chosen(VERTICAL, value, 'middle') }),
  ),
  TextBkgnd: {
    ...styleCell(
      'block',
      block => colorOrZero(block.background),
      value => ({ background: (value.k === 'n' && value.v === 0 ? null : colorOfValue(value)) ?? null }),
    ),
    refusal: colorRefusal,
  },
  TextDirection: styleCell(
    'block',
    block => numValue(block.direction === 'vertical' ? 1 : 0),
    (value): BlockStyle => ({ direction: numberOf(value) ? 'vertical' : 'horizontal' }),
  ),
};
