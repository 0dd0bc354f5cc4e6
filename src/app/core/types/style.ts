/** "#rrggbb", or "@" and a theme colour name with an optional "+N" tint or "-N" shade in percent. */
export type ColorRef = string;

export interface GradientStop {
  /** 0..1 */
  pos: number;
  color: ColorRef;
  /** 0..1 */
  transparency?: number;
}

export interface FillGradient {
  kind: 'linear' | 'radial' | 'rect' | 'path';
  /** Degrees, 90 when absent. */
  angle?: number;
  /** False keeps the gradient's direction on the page when the shape turns. */
  rotate?: boolean;
  focus?: 'center' | 'tl' | 'tr' | 'bl' | 'br';
  stops: GradientStop[];
}

export interface FillStyle {
  type?: 'none' | 'solid' | 'gradient' | 'pattern';
  color?: ColorRef;
  /** Background of a pattern. */
  color2?: ColorRef;
  /** Tile number 2..24. */
  pattern?: number;
  /** 0..1 */
  transparency?: number;
  gradient?: FillGradient;
}

export interface LineStyle {
  /** 0 no line, 1 solid, 2..23 dashed. */
  pattern?: number;
  /** Points. */
  weight?: number;
  color?: ColorRef;
  /** 0..1 */
  transparency?: number;
  cap?: 'round' | 'square' | 'flat';
  /** Corner radius in inches. */
  rounding?: number;
  compound?: 'single' | 'double' | 'triple' | 'thickThin' | 'thinThick';
  gradient?: { angle?: number; stops: GradientStop[] };
  /** Line end numbers 0..45. */
  beginArrow?: number;
  endArrow?: number;
  /** 0..6, 2 when absent. */
  beginArrowSize?: number;
  endArrowSize?: number;
}

/** Offsets, blurs and sizes in points unless said otherwise. */
export interface Effects {
  shadow?: {
    type?: string;
    color?: ColorRef;
    transparency?: number;
    dx?: number;
    dy?: number;
    blur?: number;
    /** Without a fill the outline casts one. */
    ofLine?: boolean;
  };
  glow?: { color?: ColorRef; size?: number; transparency?: number };
  softEdges?: number;
  bevel?: { kind?: string; size?: number };
  /** `size` is a fraction of the shape's height. */
  reflection?: { size?: number; transparency?: number; distance?: number };
  sketch?: { amount?: number; fill?: boolean } | null;
  /** Degrees. */
  rot3d?: { x?: number; y?: number; z?: number; perspective?: number; flatText?: boolean; preset?: string };
}

export interface CharStyle {
  font?: string;
  /** Points. */
  size?: number;
  color?: ColorRef;
  bold?: boolean;
  italic?: boolean;
  underline?: boolean | 'double' | 'dashed';
  strike?: boolean;
  caps?: 'none' | 'small' | 'all' | 'lower' | 'initial';
  pos?: 'normal' | 'super' | 'sub';
  /** Extra points after every character. */
  spacing?: number;
  highlight?: ColorRef | null;
  /** 0..1 */
  transparency?: number;
  /** Language code for proofing. */
  lang?: string;
}

export interface TabStop {
  /** Points from the left indent. */
  pos: number;
  align: 'left' | 'center' | 'right' | 'decimal';
}

/** Indents and spacing in points. */
export interface ParaStyle {
  align?: 'left' | 'center' | 'right' | 'justify';
  indentLeft?: number;
  indentRight?: number;
  indentFirst?: number;
  spaceBefore?: number;
  spaceAfter?: number;
  /** A multiple of the natural line height. */
  lineSpacing?: number;
  /** The bullet's text, or "#" for numbering. */
  bullet?: string | null;
  /** How an item of a list is aligned again when it is none any more. */
  unlisted?: ParaStyle['align'];
  /** A factor. */
  bulletSize?: number;
  bulletFont?: string;
  tabs?: TabStop[];
  defaultTab?: number;
}

/** Margins in points. */
export interface BlockStyle {
  marginL?: number;
  marginR?: number;
  marginT?: number;
  marginB?: number;
  vAlign?: 'top' | 'middle' | 'bottom';
  background?: ColorRef | null;
  /** 0..1 */
  bgTransparency?: number;
  direction?: 'horizontal' | 'vertical';
}

export interface Style {
  fill?: FillStyle;
  line?: LineStyle;
  effects?: Effects;
  char?: CharStyle;
  para?: ParaStyle;
  block?: BlockStyle;
}

/** What `effectiveStyle` gives: every part is there. */
export type FullStyle = Required<Style>;

/** `c` 0 the variant colour, 1..6 the accents, 7 dark 2; `s` the effect level 0..5. */
export interface QuickStyle {
  c: number;
  s: number;
}

export interface StyleSheet {
  id: string;
  name: string;
  /** Id of the sheet that gives what this one leaves out. */
  basedOn?: string;
  includes: { text?: boolean; line?: boolean; fill?: boolean };
  style: Style;
  hidden?: boolean;
}

/** Ids of the style sheets that give a shape's text, line and fill formatting. */
export interface StyleRefs {
  text?: string;
  line?: string;
  fill?: string;
}
