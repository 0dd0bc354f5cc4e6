import type { Shape } from '../types/index.ts';

/** What is said of a page or a shape to those who can't see it; nothing where nobody wrote that. */
export const altTextOf = ({ alt }: Pick<Shape, 'alt'>): string => [alt?.title, alt?.desc].filter(Boolean).join('. ');
