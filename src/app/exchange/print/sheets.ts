import { clamp } from '../../core/geometry/rect.ts';
import { printedLength, SAME_LENGTH } from '../../core/model/paper.ts';
import type { Point, Rect } from '../../core/types/index.ts';

export interface Size {
  /** Inches. */
  w: number;
  h: number;
}

/** How a drawing is laid out on sheets of paper. */
export interface SheetFit {
  fit?: 'actual' | 'fit' | 'percent' | 'sheets';
  percent?: number;
  across?: number;
  down?: number;
  /** Inches that neighbouring sheets have in common; at most half of what one shows. */
  overlap?: number;
}

/** How a page lies on its paper. */
export interface SheetPlacing {
  /** Inches that printers leave white at each side. What fits on the paper only without them has none. */
  margins?: number;
  /** Centres a drawing that fits on one sheet. */
  center?: boolean;
}

/** A sheet of paper; its places are in inches from the paper's corner. */
export interface SheetPlace {
  /** Where the drawing begins. */
  at: Point;
  /** What of the paper shows it. */
  frame: Rect;
}

export interface SheetLayout {
  scale: number;
  /** Row by row. */
  places: SheetPlace[];
}

export function sheetLayout(drawing: Size, paper: Size, options: SheetFit & SheetPlacing): SheetLayout {
  const { fit = 'actual', percent = 100, across = 1, down = 1, overlap = 0, margins = 0, center = false } = options;
  const [shownW, shownH] = [paper.w, paper.h].map(side => printedLength(side, margins)) as [number, number];
  const shared = clamp(overlap, 0, Math.min(shownW, shownH) / 2);
  const scaleTo = (columns: number, rows: number) => {
    const isWhole = columns * rows === 1 && isSameLength(drawing.w, paper.w) && isSameLength(drawing.h, paper.h);
    const [w, h] = [columns * (shownW - shared) + shared, rows * (shownH - shared) + shared];
    return isWhole ? 1 : Math.min(w / drawing.w, h / drawing.h);
  };
  const scale = {
    fit: () => scaleTo(1, 1),
    actual: () => 1,
    percent: () => Math.max(0.01, percent / 100),
    sheets: () => scaleTo(across, down),
  }[fit]();
  const columns = strips(drawing.w * scale, paper.w, margins, shared);
  const rows = strips(drawing.h * scale, paper.h, margins, shared);
  const isCentered = fit === 'fit' || (center && columns.length * rows.length === 1);
  const start = (strip: Strip) => (isCentered ? strip.middle : strip.at);
  return {
    scale,
    places: rows.flatMap(row =>
      columns.map(column => ({
        at: { x: start(column), y: start(row) },
        frame: { x: column.from, y: row.from, w: column.length, h: row.length },
      })),
    ),
  };
}

const isSameLength = (a: number, b: number) => Math.abs(a - b) <= SAME_LENGTH;

/** A column or a row of sheets: where the drawing begins on each, and what of the paper shows it. */
interface Strip {
  at: number;
  middle: number;
  from: number;
  length: number;
}

function strips(length: number, paper: number, margins: number, shared: number): Strip[] {
  const middle = (paper - length) / 2;
  if (length <= paper + SAME_LENGTH) {
    return [{ at: Math.max(0, Math.min(margins, middle)), middle, from: 0, length: paper }];
  }
  const shown = printedLength(paper, margins);
  const from = (paper - shown) / 2;
  const step = shown - shared;
  const count = Math.max(1, Math.ceil((length - shared - SAME_LENGTH) / step));
  return Array.from({ length: count }, (_, i) => ({ at: from - i * step, middle, from, length: shown }));
}
