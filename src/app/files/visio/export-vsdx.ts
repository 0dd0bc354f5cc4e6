import type { Doc } from '../../core/types/index.ts';
import { writeVsdx } from './writer/write-package.ts';

/** The drawing as the bytes of a Visio drawing or template; `theme` keeps its colours tied to a theme. */
export const exportVsdx = (doc: Doc, kind: 'drawing' | 'template' = 'drawing', { theme = false } = {}) =>
  writeVsdx(doc, kind, theme);
