/*
 * Builds the Shape element of a drawing. A header supplies the attributes, the sheet its cells and
 * sections, and the parts whatever is nested inside; lookCells fills a sheet with all that a full
 * style says, before the sheet is turned into text.
 */
import { masterOf } from '../../../core/style/master.ts';
import type { Doc, FullStyle, Shape } from '../../../core/types/index.ts';
import { styleAttrs } from './shape-cells.ts';
import { attributes, type Sheet } from './sheet.ts';
import {
  blockCells,
  effectCells,
  fillCells,
  lineCells,
  type Palette,
  PLAIN_LINE,
  quickStyleCells,
} from './style-cells.ts';

export interface ShapeParts {
  /** What stands in the Text element. */
  text?: string;
  /** The elements of the members. */
  members?: string;
  foreign?: string;
}

export interface ShapeHeader {
  number: number;
  name: string;
  type: 'Shape' | 'Group' | 'Foreign';
  links: Record<'LineStyle' | 'FillStyle' | 'TextStyle', number>;
}

/**
 * Text, members and foreign data are inserted as they are, so they must already be escaped,
 * finished markup. Only the attributes and the cells are escaped on the way.
 */
export function shapeElement({ number, name, type, links }: ShapeHeader, sheet: Sheet, parts: ShapeParts = {}): string {
  const { text, members, foreign = '' } = parts;
  const names = attributes({ ID: number, NameU: name, Name: name, Type: type, ...links });
  // Undefined members leave the Shapes element out, while an empty text still writes an empty one.
  const inside = members === undefined ? '' : `<Shapes>${members}</Shapes>`;
  return `<Shape${names}>${sheet.xml}${inside}${foreign}${text ? `<Text>${text}</Text>` : ''}</Shape>`;
}

/** The standard style sheets of shapes and of connectors. */
export const NORMAL = 1;
export const CONNECTOR = 2;

/**
 * An empty name counts as none: the master's name is next, and then the number, as in "Sheet.7".
 */
export const header = (doc: Doc, shape: Shape, number: number, type: ShapeHeader['type']): ShapeHeader => ({
  number,
  name: shape.name || masterOf(doc, shape)?.name || `Sheet.${number}`,
  type,
  links: styleAttrs(doc, shape, shape.kind === 'line' ? CONNECTOR : NORMAL),
});

/** Everything that a style says, but for the format of letters and paragraphs. */
export function lookCells(sheet: Sheet, palette: Palette, style: FullStyle): void {
  // PLAIN_LINE fills in what the style leaves open, because lineCells skips undefined fields.
  lineCells(sheet, palette, { ...PLAIN_LINE, ...style.line });
  fillCells(sheet, palette, style.fill);
  // A style without a shadow gets one of type none, which makes effectCells write ShdwPattern 0;
  // without it there would be no shadow cell at all.
  effectCells(sheet, palette, { shadow: { type: 'none' }, ...style.effects });
  blockCells(sheet, palette, style.block);
  quickStyleCells(sheet, palette, style.fill, style.line);
}
