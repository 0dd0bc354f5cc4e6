import { pointInRect } from '../../core/geometry/rect.ts';
import { intoBox } from '../../core/model/frame.ts';
import { doubleClicks, type Hit } from '../../core/registries/canvas.ts';
import { dblClickHooks } from '../../core/registries/hooks.ts';
import { cellTexts } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { toPage } from '../../core/view/viewport.ts';
import { reasonOf } from '../../lib/reason.ts';
import { run } from '../../ui/commands.ts';
import { selectTarget } from '../tools/select-target.ts';
import { followHyperlink } from './follow-hyperlink.ts';

/** Where the last double-click on the canvas was, in window pixels. */
export const lastDblClickAt: Point = { x: 0, y: 0 };

/** Does what the shape says that a double-click on it does; false when it says nothing of the kind. */
function ownBehaviour(shape: Shape): boolean {
  const { id, beh = {}, links } = shape;
  if (beh.dblClick === 'none') return true;
  if (beh.dblClick === 'hyperlink' && links?.length) {
    followHyperlink(shape).catch(tell);
    return true;
  }
  if (beh.dblClick === 'page' && beh.dblClickPage) {
    if (store.doc.pages.some(page => page.id === beh.dblClickPage)) store.setPage(beh.dblClickPage);
    return true;
  }
  if (beh.dblClick !== 'properties') return false;
  store.openDialog('shapeData', { id });
  return true;
}

const tell = (error: Error) => store.showToast(`The link couldn't be followed: ${reasonOf(error)}`, 'error');

/** Whether a double-click only leads somewhere: that it does also where the shape can't be selected. */
const leadsOn = ({ beh }: Shape) => beh?.dblClick === 'hyperlink' || beh?.dblClick === 'page';

/** Opens the group around what was clicked whose double-click does that, unless it is open; false without one. */
function opensGroup(sid: string): boolean {
  const { shapes } = store.docPage;
  for (let at = shapes[sid]; at; at = shapes[at.parent ?? '']) {
    if (at.kind !== 'group' || at.beh?.dblClick !== 'openGroup') continue;
    if (store.openGroupId === at.id) return false;
    store.select([at.id]);
    run('openGroup');
    return true;
  }
  return false;
}

/** The cell at a point of the canvas, of a shape whose cells are edited each by itself. */
function cellAt(shape: Shape, at: Point): { cell?: number } {
  const texts = cellTexts(shape);
  if (!texts) return {};
  const p = intoBox(store.docPage, shape, toPage(at));
  const items = shapeGeometry(store.doc, shape).extra?.items ?? [];
  const hit = items.find(
    ({ x, y, w, h, field }) => (texts.usual !== undefined || field !== undefined) && pointInRect({ x, y, w, h }, p),
  );
  // A caption stands before what it is the caption of.
  const cell = items.findLastIndex(item => item === hit || (hit?.field !== undefined && item.field === hit.field));
  return cell < 0 ? {} : { cell };
}

function onDoubleClick(event: MouseEvent, { handle, sid }: Hit, at: Point): void {
  lastDblClickAt.x = event.clientX;
  lastDblClickAt.y = event.clientY;
  if (handle?.startsWith('guide')) {
    const id = handle.slice('guide'.length);
    store.set('guideSel', id);
    store.openDialog('guide', { id });
    return;
  }
  const hit = sid ? selectTarget(sid) : handle === 'label' ? store.sel[0] : undefined;
  const below = sid === undefined ? undefined : store.docPage.shapes[sid];
  if (!hit && below && leadsOn(below)) ownBehaviour(below);
  if (hit !== undefined && sid !== undefined && opensGroup(sid)) return;
  if (hit === undefined) return;
  const id = store.textTarget(hit, sid, toPage(at));
  for (const each of new Set([hit, id])) {
    const shape = store.docPage.shapes[each];
    if (!shape || ownBehaviour(shape)) return;
    for (const hook of dblClickHooks) if (hook(shape)) return;
  }
  const shape = store.docPage.shapes[id]!;
  store.set('editing', { id, select: 'all', ...cellAt(shape, at) });
  if (store.editing?.id === id) store.select([id]);
}

doubleClicks.push(onDoubleClick);
