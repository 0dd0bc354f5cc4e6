import { hasText, plainTextOf } from '../model/rich-text.ts';
import type { Doc, Shape, TextItem } from '../types/index.ts';
import { geomOf, shapeGeometry } from './geometry.ts';

/** The texts that a shape's outline comes with, such as the rows of a table; its own text takes the place of its title. */
export function writtenItems(doc: Doc, shape: Shape): TextItem[] {
  if (shape.kind === 'line' || geomOf(doc, shape).t !== 'gen') return [];
  const items = shapeGeometry(doc, shape).extra?.items ?? [];
  return items.filter(item => item.text && !(item.isTitle && hasText(shape)));
}

/** All that can be read on a shape, one line for each text. */
export const writingOn = (doc: Doc, shape: Shape): string =>
  [plainTextOf(shape), ...writtenItems(doc, shape).map(({ text }) => text)].filter(Boolean).join('\n');
