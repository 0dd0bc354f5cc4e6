/** What dragged rows of a table are among the things that can be dropped. */
export const ROWS = 'application/x-orvandel-row';

export interface DraggedRows {
  /** Their table. */
  rs: string;
  rows: string[];
}

let dragged: DraggedRows | undefined;

/** Notes which rows are dragged now: before they are dropped, the browser tells only that some are. */
export function setDraggedRows(rows: DraggedRows | undefined): void {
  dragged = rows;
}

export const draggedRows = (): DraggedRows | undefined => dragged;
