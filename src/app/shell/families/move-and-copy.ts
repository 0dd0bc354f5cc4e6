import { isTakenIn } from '../../canvas/clipboard/copied-parts.ts';
import { selectionPayload } from '../../canvas/clipboard/payload.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { copyChosen } from '../../core/pages/copy.ts';
import { moveFreely } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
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
    const stepX = between ? size.w + dx : dx;
    const stepY = between ? size.h + dy : dy;
    store.exec('Array Shapes', (doc, page) => {
      const all = [...ids];
      for (let row = 0; row < rows; row++) {
        for (let col = row ? 0 : 1; col < cols; col++) {
          all.push(...copyChosen(doc, now, page, ids, col * stepX, row * stepY));
        }
      }
      return all;
    });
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
    const copies = Math.max(0, Math.min(MOST_COPIES, Math.round(Number(by.copies) || 0)));
    if (!dx && !dy) return;
    const { sel, docPage: now } = store;
    if (!copies) {
      store.exec('Move Shapes', (_, page) => moveFreely(page, sel, dx, dy));
      return;
    }
    const copied = selectionPayload();
    if (copied && isTakenIn(copied, { x: dx, y: dy })) {
      for (let k = 2; k <= copies; k++) isTakenIn(copied, { x: k * dx, y: k * dy });
      return;
    }
    store.exec('Duplicate Shapes', (doc, page) => {
      let last: string[] = [];
      for (let k = 1; k <= copies; k++) last = copyChosen(doc, now, page, sel, k * dx, k * dy);
      return last;
    });
  },
});
