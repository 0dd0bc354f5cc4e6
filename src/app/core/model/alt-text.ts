import type { Shape } from '../types/index.ts';
import { plainTextOf } from './rich-text.ts';

/** The alternative text of a shape. A title that only says what kind of thing it is gives way to what was written on it. */
export function altOf(shape: Shape): Shape['alt'] {
  const { alt, name } = shape;
  const isKind = alt?.title !== undefined && !alt.desc && alt.title === name.replace(/\.\d+$/, '');
  return isKind && plainTextOf(shape).trim() ? undefined : alt;
}

/** What is said of a page or a shape to those who can't see it; nothing where nobody wrote that. */
export const altTextOf = ({ alt }: Pick<Shape, 'alt'>): string => [alt?.title, alt?.desc].filter(Boolean).join('. ');
