import { textOf } from '../../core/model/rich-text.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { execFitted } from '../../core/view/after-move.ts';
import { gridStep } from '../../core/view/units.ts';
import { ppi } from '../../core/view/viewport.ts';

/** Moves the selection by steps of the grid, or of a screen pixel when `fine`. */
export function nudge(dx: number, dy: number, fine = false): void {
  if (!store.sel.length) return;
  const { sel } = store;
  const step = fine ? 1 / ppi() : gridStep(store.docPage);
  execFitted('Nudge', (_, page) => moveShapes(page, sel, dx * step, dy * step));
}

/** Replaces a shape's text, one paragraph for each line. */
export function setTextOf(id: string, text: string): void {
  store.exec('Edit Text', (_, page) => {
    const shape = page.shapes[id];
    if (shape) shape.text = textOf(text);
  });
}

/** Opens a shape's text with the character that the user typed on it. */
export function startTypingInto(id: string, character: string): void {
  const target = store.textTarget(id);
  store.select([target]);
  store.set('editing', { id: target, initial: character });
}
