/*
 * Describes the form that formatting may take in a record, from points and colours up to whole
 * style sheets and rich text. Small kinds come first and are nested into larger ones, since a
 * constant has to exist before another can take it: fill, line, effects, char, para and block meet
 * in style, which styleSheet holds in turn. An optional field of a wrong kind falls out alone,
 * while a needed one without a fallback takes its whole record with it.
 */
import { textOf } from '../model/rich-text.ts';
import type {
  BlockStyle,
  CharStyle,
  Effects,
  Field,
  FillGradient,
  FillStyle,
  GradientStop,
  LineStyle,
  ParaStyle,
  Point,
  QuickStyle,
  Rect,
  RichText,
  Style,
  StyleRefs,
  StyleSheet,
  TabStop,
  TextPara,
  TextRun,
  ThemeRef,
} from '../types/index.ts';
import { either, flag, type Kind, length, list, nothing, number, oneOf, or, record, text } from './kind.ts';

/**
 * Half a point is no point: { x: 1 } gives nothing, and the caller then reports the point as a
 * whole rather than its y.
 */
export const point = record<Point>({ x: length, y: length }, {});

/**
 * A side may be negative, as length only limits how far a number lies from 0.
 */
export const rect = record<Rect>({ x: length, y: length, w: length, h: length }, {});

/** Null takes away what a style below gives. */
const orNone = <T>(kind: Kind<T>): Kind<T | null> => either(nothing, kind);

/**
 * Null stays null here, whereas a plain text field drops it without adding to lost. A number such
 * as 7 becomes '7', and whether the text names a colour isn't checked.
 */
export const optionalColor = orNone(text);

/**
 * A stop without its pos or its color is left out and the others keep their order. An empty list
 * passes.
 */
const stops = list(record<GradientStop>({ pos: number, color: text }, { transparency: number }));

const fillGradient = record<FillGradient>(
  { kind: or(oneOf({ linear: 1, radial: 1, rect: 1, path: 1 }), () => 'linear'), stops },
  { angle: number, rotate: flag, focus: oneOf({ center: 1, tl: 1, tr: 1, bl: 1, br: 1 }) },
);

/**
 * The type isn't checked against the other fields: { type: 'gradient', gradient: {} } comes out as
 * { type: 'gradient' }, because a gradient needs its stops, and 'gradient' is added to lost.
 */
const fill = record<FillStyle>(
  {},
  {
    type: oneOf({ none: 1, solid: 1, gradient: 1, pattern: 1 }),
    color: text,
    color2: text,
    pattern: number,
    transparency: number,
    gradient: fillGradient,
  },
);

const line = record<LineStyle>(
  {},
  {
    pattern: number,
    weight: number,
    color: text,
    transparency: number,
    cap: oneOf({ round: 1, square: 1, flat: 1 }),
    rounding: number,
    compound: oneOf({ single: 1, double: 1, triple: 1, thickThin: 1, thinThick: 1 }),
    gradient: record<NonNullable<LineStyle['gradient']>>({ stops }, { angle: number }),
    beginArrow: number,
    endArrow: number,
    beginArrowSize: number,
    endArrowSize: number,
  },
);

/**
 * An effect in its record form. Null has to go because record describes objects only; orNone adds
 * it again for sketch.
 */
type Effect<K extends keyof Effects> = Exclude<Effects[K], number | null | undefined>;

const effects = record<Effects>(
  {},
  {
    shadow: record<Effect<'shadow'>>(
      {},
      { type: text, color: text, transparency: number, dx: number, dy: number, blur: number, ofLine: flag },
    ),
    glow: record<Effect<'glow'>>({}, { color: text, size: number, transparency: number }),
    softEdges: number,
    bevel: record<Effect<'bevel'>>({}, { kind: text, size: number }),
    reflection: record<Effect<'reflection'>>({}, { size: number, transparency: number, distance: number }),
    sketch: orNone(record<Effect<'sketch'>>({}, { amount: number, fill: flag })),
    rot3d: record<Effect<'rot3d'>>(
      {},
      { x: number, y: number, z: number, perspective: number, flatText: flag, preset: text },
    ),
  },
);

const char = record<CharStyle>(
  {},
  {
    font: text,
    size: number,
    color: text,
    bold: flag,
    italic: flag,
    underline: either(oneOf({ double: 1, dashed: 1 }), flag),
    strike: flag,
    caps: oneOf({ none: 1, small: 1, all: 1, lower: 1, initial: 1 }),
    pos: oneOf({ normal: 1, super: 1, sub: 1 }),
    spacing: number,
    highlight: optionalColor,
    transparency: number,
    lang: text,
  },
);

const align = oneOf({ left: 1, center: 1, right: 1, justify: 1 });

/**
 * A tab stop without a pos is left out of the list, but one without an align counts as 'left'.
 */
const para = record<ParaStyle>(
  {},
  {
    align,
    indentLeft: number,
    indentRight: number,
    indentFirst: number,
    spaceBefore: number,
    spaceAfter: number,
    lineSpacing: number,
    bullet: orNone(text),
    unlisted: align,
    bulletSize: number,
    bulletFont: text,
    tabs: list(
      record<TabStop>(
        { pos: number, align: or(oneOf({ left: 1, center: 1, right: 1, decimal: 1 }), () => 'left') },
        {},
      ),
    ),
    defaultTab: number,
  },
);

const block = record<BlockStyle>(
  {},
  {
    marginL: number,
    marginR: number,
    marginT: number,
    marginB: number,
    vAlign: oneOf({ top: 1, middle: 1, bottom: 1 }),
    background: optionalColor,
    bgTransparency: number,
    direction: oneOf({ horizontal: 1, vertical: 1 }),
  },
);

export const style = record<Style>({}, { fill, line, effects, char, para, block });

export const quickStyle = record<QuickStyle>({ c: number, s: number }, {});

export const styleRefs = record<StyleRefs>({}, { text, line: text, fill: text });

/**
 * A sheet that lacks its id or its name is dropped, while missing includes or style become {}. The
 * text in basedOn is kept without a look at whether such a sheet exists.
 */
export const styleSheet = record<StyleSheet>(
  {
    id: text,
    name: text,
    includes: or(record<StyleSheet['includes']>({}, { text: flag, line: flag, fill: flag }), () => ({})),
    style: or(style, () => ({})),
  },
  { basedOn: text, hidden: flag },
);

export const themeRef = record<ThemeRef>(
  { id: text },
  { variant: number, colors: text, effects: text, connectors: text, embellishment: number, applyToNew: flag },
);

const run = record<TextRun>(
  { t: or(text, () => '') },
  { s: char, f: record<Field>({ type: text }, { fmt: text, arg: text }) },
);

/**
 * There is no fallback for paras, so {} is no rich text, while a paragraph without runs stays with
 * an empty list.
 */
const richText = record<RichText>(
  { paras: list(record<TextPara>({ runs: or(list(run), () => []) }, { s: para })) },
  {},
);

/** A plain text in place of a formatted one is taken as what it says. */
export const formattedText: Kind<RichText> = (value, lost) =>
  richText(typeof value === 'string' ? textOf(value) : value, lost);
