/*
 * Narrows a complete style to the fields whose cells the style sheet holds itself. A table ties
 * each field to a cell name, and toldStyle looks that name up among the sheet's own cells, or in a
 * section row for text formatting. The presence of the cell decides; the value is taken from the
 * complete style.
 */
import type { Style } from '../../../core/types/index.ts';
import type { VisioStyleSheet } from './raw-shape.ts';

/** The cells of a style sheet, or of its first rows, that say what the fields of a style say. */
const CELLS: { [part in keyof Style]-?: Record<string, string> } = {
  line: {
    pattern: 'LinePattern',
    color: 'LineColor',
    weight: 'LineWeight',
    transparency: 'LineColorTrans',
    rounding: 'Rounding',
    beginArrow: 'BeginArrow',
    endArrow: 'EndArrow',
    beginArrowSize: 'BeginArrowSize',
    endArrowSize: 'EndArrowSize',
    cap: 'LineCap',
    compound: 'CompoundType',
    gradient: 'LineGradientEnabled',
  },
  fill: {
    type: 'FillPattern',
    color: 'FillPattern',
    color2: 'FillPattern',
    pattern: 'FillPattern',
    transparency: 'FillPattern',
    gradient: 'FillPattern',
  },
  effects: {
    shadow: 'ShdwPattern',
    glow: 'GlowSize',
    softEdges: 'SoftEdgesSize',
    reflection: 'ReflectionSize',
    bevel: 'BevelTopType',
    rot3d: 'RotationXAngle',
    sketch: 'SketchEnabled',
  },
  block: {
    marginL: 'LeftMargin',
    marginR: 'RightMargin',
    marginT: 'TopMargin',
    marginB: 'BottomMargin',
    vAlign: 'VerticalAlign',
    background: 'TextBkgnd',
    bgTransparency: 'TextBkgndTrans',
    direction: 'TextDirection',
  },
  char: {
    font: 'Font',
    size: 'Size',
    color: 'Color',
    bold: 'Style',
    italic: 'Style',
    underline: 'Style',
    strike: 'Strikethru',
    caps: 'Case',
    pos: 'Pos',
    spacing: 'Letterspace',
    transparency: 'ColorTrans',
  },
  para: {
    align: 'HorzAlign',
    indentFirst: 'IndFirst',
    indentLeft: 'IndLeft',
    indentRight: 'IndRight',
    spaceBefore: 'SpBefore',
    spaceAfter: 'SpAfter',
    lineSpacing: 'SpLine',
    bullet: 'Bullet',
  },
};

const ROWS: Partial<Record<keyof Style, string>> = { char: 'Character', para: 'Paragraph' };

/** What a style sheet says itself, of all that it gives. */
export function toldStyle({ cells, sections }: VisioStyleSheet, whole: Style): Style {
  const style: Style = {};
  for (const [part, fields] of Object.entries(CELLS) as [keyof Style, Record<string, string>][]) {
    const section = ROWS[part];
    // The first row in map order speaks for the whole section; without a section or row, own is
    // undefined and the part drops out.
    const own = section ? [...(sections.get(section)?.rows.values() ?? [])][0]?.cells : cells;
    // A sheet with LineColor but no LineWeight keeps color and loses weight. One Style cell keeps
    // bold, italic and underline together, as far as the whole style has them.
    const told = Object.entries(whole[part] ?? {}).filter(([field]) => own?.has(fields[field] ?? ''));
    // A part with no told field stays absent instead of becoming an empty object.
    if (told.length) Object.assign(style, { [part]: Object.fromEntries(told) });
  }
  return style;
}
