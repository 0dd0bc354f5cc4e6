import type { DataRow, Doc, Master, Page, Point, Recordset, Shape } from '../../core/types/index.ts';

/** What takes in the shapes that are made from rows dropped on it, such as a rack. */
export interface RowHome {
  /** What a row becomes there: the master that the user has chosen, if it fits, or what the row says; nothing for any. */
  masterFor(row: DataRow, chosen: Master | undefined): Master | undefined;
  /** Gives a new shape of a draft page its place, and what else its row says of it. */
  place(doc: Doc, page: Page, shape: Shape, row: DataRow): void;
}

/** Each says what lies at a point of a plain page, if that is a home for rows. Diagram types add to them. */
export const rowHomes: ((page: Page, at: Point) => RowHome | undefined)[] = [];

/** Each may put the shapes in order that were made from rows on free paper, and have their places by then. */
export const madeRowsHooks: ((ids: readonly string[]) => void)[] = [];

/** Each names rows of a table that can't get another shape of a master on a page, and says so to the user. */
export const standingRows: ((table: Recordset, rows: readonly DataRow[], master: Master) => ReadonlySet<string>)[] = [];

/** Each may do something else with a row that is dropped on a shape of the open page than link it; tells whether it has. */
export const droppedRowHooks: ((table: Recordset, row: string, shape: Shape) => boolean)[] = [];

/** Called when the user has linked shapes of the open page to a row; `before` is the page as it was. */
export const linkedRowHooks: ((ids: readonly string[], before: Page) => void)[] = [];
