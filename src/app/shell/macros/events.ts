import { idsOfKind } from '../../core/model/found-on-page.ts';
import { shiftsSince } from '../../core/pages/auto-size.ts';
import { dblClickHooks, dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { runsForDrawing } from '../../ui/commands.ts';
import { runShapeFormula } from './actions.ts';

/** Runs what a shape does by itself when something happens to it; gives whether it does anything. */
function fire(shape: Shape | undefined, event: 'dblClick' | 'drop' | 'xfmod'): boolean {
  const formula = shape?.events?.[event];
  if (!shape || !formula?.trim()) return false;
  runShapeFormula(shape, formula, { byItself: event !== 'dblClick' });
  return true;
}

dblClickHooks.add(shape => fire(shape, 'dblClick'), 'first');

dropHooks.add(id => void fire(store.docPage.shapes[id], 'drop'));

const listensToMoves = idsOfKind(({ events }) => Boolean(events?.xfmod?.trim()));

const PLACE = ['w', 'h', 'angle', 'flipX', 'flipY'] as const;

/** Whether a shape lies otherwise than before, where everything has moved by `shift` with a growing page. */
function hasMoved(was: Shape | undefined, is: Shape, shift: Point): boolean {
  if (!was || was === is) return false;
  const by = is.parent === undefined ? shift : { x: 0, y: 0 };
  const isApart = (a: number, b: number) => Math.abs(a - b) > 1e-9;
  return isApart(was.x + by.x, is.x) || isApart(was.y + by.y, is.y) || PLACE.some(key => was[key] !== is[key]);
}

// Also of shapes that went along, such as a container's members. What the drawing itself asks for is no new event.
store.afterStep.push(label => {
  if (runsForDrawing() || !/^(?:move|size|resize|rotate|nudge|flip)/i.test(label)) return;
  const { docPage, pageId, undoStack } = store;
  const before = undoStack.at(-1)?.doc.pages.find(({ id }) => id === pageId);
  const ids = before ? listensToMoves(docPage) : [];
  if (!before || ids.length === 0) return;
  const shift = shiftsSince([before], [docPage]).get(pageId) ?? { x: 0, y: 0 };
  const moved = ids.filter(id => hasMoved(before.shapes[id], docPage.shapes[id]!, shift));
  for (const id of moved) fire(store.docPage.shapes[id], 'xfmod');
});
