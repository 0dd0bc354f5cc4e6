import { centerOf } from '../../core/geometry/rect.ts';
import { moveFreely } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { gridStep } from '../../core/view/units.ts';
import { ppi, scrollIntoView, visibleRect } from '../../core/view/viewport.ts';
import { noteStep } from '../../ui/commands.ts';

let presses = 0;

/** Moves the selection by steps of the grid, or of a screen pixel when `fine`. What a held key does is undone at once. */
export function nudge(dx: number, dy: number, fine = false, isHeld = false): void {
  if (!store.sel.length) return;
  if (!isHeld) presses++;
  const { sel } = store;
  const step = fine ? 1 / ppi() : gridStep(store.docPage);
  store.exec('Nudge', (_, page) => moveFreely(page, sel, dx * step, dy * step), { merge: `nudge ${presses}` });
  noteStep('moveShapes', { dx: dx * step, dy: dy * step });
  followSelection();
}

/** Scrolls to the selection once its middle has left the view. */
function followSelection(): void {
  const bounds = store.selectionBounds();
  if (!bounds) return;
  const { x, y } = centerOf(bounds);
  const seen = visibleRect();
  if (x < seen.x || y < seen.y || x > seen.x + seen.w || y > seen.y + seen.h) scrollIntoView(bounds);
}
