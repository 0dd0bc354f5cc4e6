/*
 * Registers two commands that place the selection elsewhere by offsets in inches. Run without
 * options, each opens its dialog; run with them, it works out one offset per copy and hands the
 * list to copySelection. Moving without copies goes through store.exec and moveFreely instead.
 */
import { copySelection } from '../../canvas/clipboard/copy-selection.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { moveFreely } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';

/** Distances in inches; `between` measures them between the copies and not from one to the next. */
export interface ArrayOptions {
  rows: number;
  cols: number;
  dx: number;
  dy: number;
  between?: boolean;
}

def('arrayShapes', {
  label: 'Array Shapes...',
  icon: 'grid',
  enabled: util.hasSel,
  run: (options?: ArrayOptions) => {
    if (!options) return store.openDialog('arrayShapes');
    const { rows, cols, dx, dy, between } = options;
    const { sel: ids, docPage: now } = store;
    const size = boundsOfIds(now, ids);
    if (!size) return;
    // With `between`, a selection 2 wide and a dx of 0.5 give steps of 2.5, so that 0.5 stays free
    // between the copies.
    const stepX = between ? size.w + dx : dx;
    const stepY = between ? size.h + dy : dy;
    const ways: Point[] = [];
    for (let row = 0; row < rows; row++) {
      // The first row starts at column 1, as the selection itself stands at row 0 and column 0; 2
      // rows of 3 columns make 5 copies.
      for (let col = row ? 0 : 1; col < cols; col++) ways.push({ x: col * stepX, y: row * stepY });
    }
    copySelection('Array Shapes', ways, { all: true });
  },
});

const MOST_COPIES = 500;

def('moveShapes', {
  label: 'Move Shapes...',
  icon: 'moveShapes',
  tip: 'Move or copy the selected shapes by a distance, or by an angle and a distance.',
  enabled: util.hasSel,
  run: (by?: { dx?: number; dy?: number; copies?: number }) => {
    if (typeof by !== 'object' || by === null) return store.openDialog('moveShapes');
    const { dx = 0, dy = 0 } = by;
    // A missing or unreadable count becomes 0, which moves instead of copying; 2.6 gives 3, and
    // 900 gives 500.
    const copies = Math.max(0, Math.min(MOST_COPIES, Math.round(Number(by.copies) || 0)));
    if (!dx && !dy) return;
    if (!copies) {
      const { sel } = store;
      store.exec('Move Shapes', (_, page) => moveFreely(page, sel, dx, dy));
      return;
    }
    const ways = Array.from({ length: copies }, (_, k) => ({ x: (k + 1) * dx, y: (k + 1) * dy }));
    copySelection('Duplicate Shapes', ways);
  },
});
