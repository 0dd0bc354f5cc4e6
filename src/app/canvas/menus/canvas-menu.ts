import { centerOf } from '../../core/geometry/rect.ts';
import { type Hit, rightClicks } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { MenuItem, Point } from '../../core/types/index.ts';
import { toPage, toScreen } from '../../core/view/viewport.ts';
import { guarded } from '../../lib/guarded.ts';
import { editing } from '../../ui/commands.ts';
import { enterMenu, isByKey } from '../../ui/menu-keys.ts';
import { openMenu } from '../../ui/menu-state.ts';
import { vertexAt } from '../points/vertex-index.ts';
import { selectTarget } from '../tools/select-target.ts';
import { shapeBelow } from '../view/hit.ts';
import { type CanvasMenuKind, menuParts } from './menu-parts.ts';
import { pageMenu } from './page-menu.ts';
import { SEP, separated } from './separator.ts';
import { shapeMenu } from './shape-menu.ts';
import { textMenu } from './text-menu.ts';

/** Opens the menu of a text, a shape or the page; `place` in window pixels, `at` in canvas pixels. */
function showCanvasMenu(place: Point, at: Point, kind: CanvasMenuKind): void {
  const shape = kind === 'shape' ? store.primary : undefined;
  const own = kind === 'text' ? textMenu() : shape ? shapeMenu(shape) : pageMenu(toPage(at));
  // The toolbar stands on top of the menu, wherever it is named.
  const top = own.filter(item => item.aside);
  const rest = own.filter(item => !item.aside);
  const open = (spelling: MenuItem[]) => openMenu(separated([...top, SEP, ...spelling, ...rest]), place);
  const { x, y } = place;
  const spelling = guarded('the spelling part of the menu', () => menuParts.spelling?.(x, y, kind)) ?? [];
  if (Array.isArray(spelling)) {
    open(spelling);
    return;
  }
  // A press meanwhile says that the menu is no longer wanted.
  const isLate = new AbortController();
  addEventListener('pointerdown', () => isLate.abort(), { capture: true, signal: isLate.signal });
  const byKey = isByKey();
  spelling.then(items => {
    if (!isLate.signal.aborted) open(items);
    if (!isLate.signal.aborted && byKey) enterMenu();
    isLate.abort();
  });
}

/** Selects what the menu will be for; gives whether it is a shape. */
function pick({ handle, index = 0, sid }: Hit, event: MouseEvent): boolean {
  const { shapes } = store.docPage;
  const point = handle?.startsWith('cpt') ? handle.slice(3) : undefined;
  if (point && shapes[point]) {
    store.set('cpSel', { id: point, idx: index });
    return true;
  }
  if (handle === 'vtx') {
    store.set('vertexSel', vertexAt(index));
    return true;
  }
  // A handle may lie beside its shape, over another one.
  if (handle && !handle.startsWith('guide') && store.primary) return true;
  const id = sid ?? (handle && !handle.startsWith('guide') ? shapeBelow(event) : undefined);
  if (!id || !shapes[id]) return false;
  // A menu is for what is selected where that lies under the pointer: only the left button goes deeper into a group.
  for (let at: string | undefined = id; at; at = shapes[at]?.parent) if (store.sel.includes(at)) return true;
  const target = selectTarget(id);
  if (target) store.select([target]);
  return target !== undefined;
}

/** The middle of the selection in canvas pixels, for the menu that a key asks for. */
function selectionPoint(): Point | undefined {
  const bounds = store.selectionBounds();
  return bounds ? toScreen(centerOf(bounds)) : undefined;
}

rightClicks.push((event, hit, at) => {
  const place = { x: event.clientX, y: event.clientY };
  const selected = event.button < 0 ? selectionPoint() : undefined;
  if (editing()) showCanvasMenu(place, at, 'text');
  else if (selected) showCanvasMenu({ x: place.x + selected.x - at.x, y: place.y + selected.y - at.y }, at, 'shape');
  else showCanvasMenu(place, at, pick(hit, event) ? 'shape' : 'page');
});
