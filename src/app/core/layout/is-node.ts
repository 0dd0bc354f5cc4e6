import { isInk } from '../model/ink.ts';
import type { Shape } from '../types/index.ts';

/** Marks of shapes. Higher floors own them, so they are read by name. */
const LEGENDS = ['legend', 'symbolLegend', 'bsLegend'];
/** Scenery, and what holds others. */
const KEEPS_ITS_PLACE = ['background', 'border', 'cff', ...LEGENDS];

/** Title blocks, lists of revisions and keys, which belong to the sheet; the borders around all among them. */
const [SHEET_PART, SHEET_BORDER] = [/^(?:tb|legend)\.|^text\.titleBlock$|^ann\.revTable$/, /^tb\.(?:a|b|a4)$/];

const isSheetPart = ({ master = '' }: Shape): boolean => SHEET_PART.test(master);

const hasOneOf = ({ sol }: Shape, marks: readonly string[]) =>
  marks.some(name => (sol as Record<string, unknown> | undefined)?.[name]);

/** What a drawing leaves free on its page, if it can. */
export const isLegend = (shape: Shape): boolean =>
  hasOneOf(shape, LEGENDS) || (isSheetPart(shape) && !SHEET_BORDER.test(shape.master!));

/** Lifelines and what belongs to them: their order and their heights tell the story. */
const HAS_ITS_PLACE = /^uml\.(?:seq\.|lifeline$|activation$)/;

/** Whether a layout may arrange a shape; one that connectors lead to is no mere frame. */
export function isNode(shape: Shape, isConnected = false): boolean {
  const { kind, parent, cont, callout, master = '' } = shape;
  if (HAS_ITS_PLACE.test(master) || (isInk(shape) && !isConnected)) return false;
  if (isSheetPart(shape) && !isConnected) return false;
  // An empty container may stand for a place.
  const isFrame = cont !== undefined && cont.members.length === 0 && !isConnected;
  return kind !== 'line' && !parent && !isFrame && !callout?.target && !hasOneOf(shape, KEEPS_ITS_PLACE);
}
