import { takesPart } from '../model/layers.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import type { Doc, Page, Shape } from '../types/index.ts';

type OnPage = Pick<Page, 'layers' | 'shapes'>;

/** Whether a click selects the shape: nothing bars it, and it isn't the background of pages, which commands change. */
export const isWithinReach = (page: OnPage, shape: Shape | undefined): shape is Shape =>
  shape !== undefined && !shape.prot?.select && !shape.sol?.background && !isOnLockedLayer(page, shape);

/** Whether the shape is selected with others, by an area, a key or a command: it shows, and a click would select it. */
export const isSelectable = (page: Page, shape: Shape): boolean => isWithinReach(page, shape) && takesPart(page, shape);

export const ON_LOCKED_LAYER = 'This shape is on a locked layer.';
export const TEXT_PROTECTED = 'This shape is protected from text editing.';
export const FORMAT_PROTECTED = 'This shape is protected from formatting.';
const SHAPES_PROTECTED = protectedParts('shapes');

/** What the user is told whose edit would change a protected part of the drawing. */
export function protectedParts(parts: string): string {
  return `The ${parts} of this drawing are protected. Protect Document on the Review tab lets you change them.`;
}

/** Why the user can't change anything of a shape; nothing when something can be changed. */
export function whyNoChange(doc: Doc, page: Page, shape: Shape): string | undefined {
  if (doc.protect?.shapes && !page.masterEdit) return SHAPES_PROTECTED;
  return isOnLockedLayer(page, shape) ? ON_LOCKED_LAYER : undefined;
}

/** The same for the text of a shape. */
export const whyNoTyping = (doc: Doc, page: Page, shape: Shape): string | undefined =>
  whyNoChange(doc, page, shape) ?? (shape.prot?.text ? TEXT_PROTECTED : undefined);
