import { takesPart } from '../core/model/layers.ts';
import { hidesText } from '../core/style/hides-text.ts';
import { shownText } from '../core/text/pieces.ts';
import type { Doc, FieldContext, Page, Shape } from '../core/types/index.ts';
import { fieldContext } from './field-context.ts';

/**
 * What is seen of a shape's own text on its page, one line for each paragraph: nothing when the shape, its layer or its text
 * is hidden. Whoever tells others in words what a drawing says asks here, as pictures ask `takesPart`.
 */
export function shownWords(
  doc: Doc,
  page: Page,
  shape: Shape,
  fields: (shape: Shape) => FieldContext = fieldContext(doc, page, ''),
): string {
  const { text, beh } = shape;
  if (!text || !takesPart(page, shape) || hidesText(doc, shape) || beh?.groupData === 'hide') return '';
  const context = fields(shape);
  return text.paras.map(({ runs }) => runs.map(run => shownText(run, context)).join('')).join('\n');
}
