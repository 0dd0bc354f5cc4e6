import type { Doc, Master } from '../../core/types/index.ts';

/** What a Visio file holds. */
export interface ImportResult {
  doc: Doc;
  /** By the file's extension. */
  kind: 'drawing' | 'stencil' | 'template';
  /** Those of a stencil file. */
  masters: Master[];
  /** What was lost or changed, each text once. */
  warnings: string[];
  /** Pages or masters are missing, which a save over the file would destroy. */
  incomplete?: boolean;
  /** No page was there, or none could be read: the drawing's only one is new. */
  lacksPages?: true;
}
