import type { DataRow, Doc, Master, Page, Point, Shape } from '../../core/types/index.ts';

/** What takes in the shapes that are made from rows dropped on it, such as a rack. */
export interface RowHome {
  /** What a row becomes there, if the master that is usual elsewhere doesn't fit. */
  masterFor(row: DataRow, usual: Master): Master;
  /** Gives a new shape of a draft page its place. */
  place(doc: Doc, page: Page, shape: Shape): void;
}

/** Each says what lies at a point of a plain page, if that is a home for rows. Diagram types add to them. */
export const rowHomes: ((page: Page, at: Point) => RowHome | undefined)[] = [];

/** Each may put the shapes in order that were made from rows on free paper, and have their places by then. */
export const madeRowsHooks: ((ids: readonly string[]) => void)[] = [];
