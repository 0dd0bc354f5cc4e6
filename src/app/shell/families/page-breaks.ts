import { shapeBounds } from '../../core/model/frame.ts';
import { pageBreakSteps } from '../../core/model/paper.ts';
import { withoutContents } from '../../core/pages/contents.ts';
import { moveFreely } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { def, util } from '../../ui/commands.ts';

const TOLERANCE = 1e-6;

/** Inches that a moved shape keeps from the break. */
const GAP = 0.05;

/**
 * How far something has to move along one axis to lie on one sheet, the shorter way; 0 when it crosses no break or fits
 * on no sheet.
 */
export function wayOffBreak(start: number, size: number, sheet: number, page: number): number {
  const next = (Math.floor((start + TOLERANCE) / sheet) + 1) * sheet;
  if (next >= page - TOLERANCE || start + size <= next + TOLERANCE || size > sheet) return 0;
  const back = next - (start + size) - GAP;
  const on = next - start + GAP;
  return Math.abs(back) <= Math.abs(on) + TOLERANCE ? back : on;
}

def('moveOffPageBreaks', {
  label: 'Move Off Page Breaks',
  icon: 'pageBreaks',
  tip: 'Move shapes that cross a printed page break onto one printed page.',
  run: () => {
    const now = store.docPage;
    const sheet = pageBreakSteps(now);
    if (!sheet || (sheet.w >= now.w - TOLERANCE && sheet.h >= now.h - TOLERANCE)) {
      store.showToast('This page prints on one sheet, so it has no page breaks.');
      return;
    }
    const ids = util.hasSel() ? store.sel : now.root;
    const moves = ids.flatMap(id => {
      const shape = now.shapes[id];
      if (!shape || shape.kind === 'line' || shape.parent) return [];
      const { x, y, w, h } = shapeBounds(now, shape);
      const [dx, dy] = [wayOffBreak(x, w, sheet.w, now.w), wayOffBreak(y, h, sheet.h, now.h)];
      return dx || dy ? { id, dx, dy } : [];
    });
    // What lies in a container that moves goes along with it, and no further.
    const free = new Set(
      withoutContents(
        now,
        moves.map(({ id }) => id),
      ),
    );
    store.exec('Move Off Page Breaks', (_, page) => {
      for (const { id, dx, dy } of moves) if (free.has(id)) moveFreely(page, [id], dx, dy);
    });
  },
});
