import type { Page } from '../../../core/types/index.ts';
import type { OwnShape } from '../private-rows.ts';
import type { Relationships } from './package-reader.ts';
import type { PageLook } from './page-look.ts';
import type { RawShape } from './raw-shape.ts';
import type { ShapeCells } from './shape-cells.ts';

/** A shape of the page with what it was read from. */
export interface FormulaQueueEntry {
  id: string;
  raw: RawShape;
  chain: readonly RawShape[];
  cells: ShapeCells;
  /** What the program itself wrote about the shape. */
  own?: OwnShape;
}

/** Numbers of shapes in the file. */
export interface PageGlue {
  /** Both of their ends are glued. */
  joining: ReadonlySet<string>;
  /** Others are glued to their connection points. */
  joined: ReadonlySet<string>;
}

/** What the steps of reading one page share. */
export interface PageImportState {
  page: Page;
  /** The program itself wrote it. */
  isOwn: boolean;
  look: PageLook;
  rels: Relationships;
  /** Ids of the layers by their number in the file, without the one that hides shapes. */
  layerIds: ReadonlyMap<number, string>;
  /** Shapes that were hidden by themselves still are. */
  hidesShapes: boolean;
  /** Ids of the shapes by their number in the file. */
  idMap: Map<string, string>;
  /** What the file says of the ends of lines. */
  glue: PageGlue;
  /** In reading order, groups before their members. */
  fxq: FormulaQueueEntry[];
}
