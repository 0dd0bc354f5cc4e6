import { clamp } from '../../core/geometry/rect.ts';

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
  /** Inches that neighbouring sheets have in common; at most half the paper's smaller side. */
  overlap?: number;
  /** Centres a drawing that fits on one sheet. */
  center?: boolean;
}

export interface SheetLayout {
  scale: number;
  across: number;
  down: number;
  /** Where the drawing begins on each sheet, row by row, in inches. */
  places: { x: number; y: number }[];
}

export function sheetLayout(drawing: Size, paper: Size, options: SheetFit): SheetLayout {
  const { fit = 'actual', percent = 100, across = 1, down = 1, overlap = 0, center } = options;
  const shared = clamp(overlap, 0, Math.min(paper.w, paper.h) / 2);
  const step = { x: paper.w - shared, y: paper.h - shared };
  const scaleTo = (columns: number, rows: number) =>
    Math.min((columns * step.x + shared) / drawing.w, (rows * step.y + shared) / drawing.h);
  const scale = {
    fit: () => scaleTo(1, 1),
    actual: () => 1,
    percent: () => Math.max(0.01, percent / 100),
    sheets: () => scaleTo(across, down),
  }[fit]();
  const [w, h] = [drawing.w * scale, drawing.h * scale];
  const middle = { x: (paper.w - w) / 2, y: (paper.h - h) / 2 };
  if (fit === 'fit') return { scale, across: 1, down: 1, places: [middle] };

  const count = (length: number, one: number) => Math.max(1, Math.ceil((length - shared) / one - 1e-6));
  const columns = count(w, step.x);
  const rows = count(h, step.y);
  const places =
    columns * rows === 1 && center
      ? [middle]
      : Array.from({ length: columns * rows }, (_, i) => ({
          x: -(i % columns) * step.x,
          y: -Math.floor(i / columns) * step.y,
        }));
  return { scale, across: columns, down: rows, places };
}
