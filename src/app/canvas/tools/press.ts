import { inflateRect, pointInRect } from '../../core/geometry/rect.ts';
import { intoBox } from '../../core/model/frame.ts';
import { liesInOneOf } from '../../core/pages/move.ts';
import { FORMAT_PROTECTED } from '../../core/pages/touch.ts';
import {
  type Drag,
  handlePresses,
  type Press,
  type PressAnswer,
  pressHooks,
  sizeHooks,
  toolPresses,
} from '../../core/registries/canvas.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { textOnPage } from '../../render/outside-texts.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { applyFormatPainter, painter, setPainter } from '../../ui/format-painter.ts';
import { beginDrag } from '../gesture/drag.ts';
import { snapPoint } from '../snap/snap-point.ts';
import { LassoDrag, MarqueeDrag } from './area-select.ts';
import { addConnectionPoint, ConnectionPointDrag } from './connection-point.ts';
import { ConnectDrag } from './connector.ts';
import { ControlDrag, DimensionDrag } from './control.ts';
import { CreateDrag, type CreateTool, openText } from './create.ts';
import { CropDrag, cropTarget } from './crop.ts';
import { FreeformDrag } from './freeform.ts';
import { GuideDrag } from './guide-drag.ts';
import { LineEndDrag } from './line-end.ts';
import { MoveDrag } from './move.ts';
import { PanDrag } from './pan.ts';
import { ResizeDrag } from './resize.ts';
import { RotateDrag } from './rotate.ts';
import { LabelDrag, SegmentDrag } from './segment.ts';
import { selectTarget } from './select-target.ts';
import { TextBlockDrag } from './text-block.ts';

let isSpaceHeld = false;

/** The shape among several selected ones that was clicked last, and what is selected since. */
let chosen: { id: string; sel: readonly string[] } | undefined;

/** The shape that letters are typed on: the only selected one, or that of several which was clicked. */
export function shapeToWriteOn(): Shape | undefined {
  const { sel, docPage } = store;
  const id = sel.length === 1 ? sel[0] : chosen?.sel === sel ? chosen.id : undefined;
  return docPage.shapes[id ?? ''];
}

/** While Space is held, the left button scrolls. */
export function setSpacePanning(isHeld: boolean): void {
  isSpaceHeld = isHeld;
}

/** Begins what a press on the canvas begins. */
export function startDrag(press: Press): void {
  const answer = answerTo(press);
  if (answer && answer !== true) beginDrag(answer, press.at);
}

function answerTo(press: Press): PressAnswer {
  const { button, hit } = press;
  if (button === 1 || (button === 0 && (store.tool === 'pan' || isSpaceHeld))) return new PanDrag(press.at);
  if (button !== 0) return undefined;
  if (hit.handle === undefined) store.pressed = hit.sid;
  if (store.editing) {
    slots.commitTextEdit?.();
    store.set('editing', null);
  }
  // An empty text box has gone with the typing, and a page that was left may still be shown.
  const isGone = hit.sid !== undefined && !Object.hasOwn(store.docPage.shapes, hit.sid);
  if (isGone) return answerTo({ ...press, hit: {} });
  if (hit.handle === undefined && store.tool === 'pointer' && painter() && paints(press)) return true;
  if (hit.handle !== undefined && !startsLine(press)) return dragOfHandle(press);
  return connects(press) ?? creates(press) ?? firstAnswer(pressHooks, press) ?? draws(press) ?? selects(press);
}

function firstAnswer(hooks: typeof pressHooks, press: Press): PressAnswer {
  for (const hook of hooks) {
    const answer = hook(press);
    if (answer) return answer;
  }
  return undefined;
}

/** Paints the picked-up format, unless the shape is out of reach; a press on the empty page puts the painter down. */
function paints({ hit }: Press): boolean {
  if (!hit.sid) {
    if (!painter()?.sticky) setPainter(null);
    return false;
  }
  const id = selectTarget(hit.sid);
  if (!id) return true;
  if (store.docPage.shapes[id]?.prot?.format) store.showToast(FORMAT_PROTECTED);
  else applyFormatPainter(id);
  return true;
}

/** With the Line tool, the ends of a plain line are where the next one joins on. */
function startsLine({ hit }: Press): boolean {
  const isEnd = hit.handle === 'begin' || hit.handle === 'end';
  return isEnd && store.tool === 'line' && !store.primary?.conn?.dynamic;
}

function dragOfHandle(press: Press): PressAnswer {
  const { hit, p } = press;
  const { handle = '', index = 0 } = hit;
  const other = handlePresses[handle];
  if (other) return other(press);
  if (handle.startsWith('guide')) return new GuideDrag(handle.slice('guide'.length), p);
  if (handle.startsWith('cpt')) {
    const id = handle.slice('cpt'.length);
    store.set('cpSel', { id, idx: index });
    return new ConnectionPointDrag(id, index);
  }
  const id = store.sel[0];
  if (!id) return undefined;
  if (handle.startsWith('tb')) return new TextBlockDrag(id, handle.slice('tb'.length) || 'move', p);
  switch (handle) {
    case 'rotate':
      return new RotateDrag(p);
    case 'begin':
    case 'end':
      return new LineEndDrag(id, handle);
    case 'seg':
      return new SegmentDrag(id, index);
    case 'label':
      return new LabelDrag(id, p);
    case 'ctl':
      return new ControlDrag(id, index);
    case 'dim':
      return new DimensionDrag(id, index);
    default:
      if (cropTarget()) return new CropDrag(id, handle);
      return firstAnswer(sizeHooks, press) ?? new ResizeDrag(handle, p);
  }
}

function connects({ hit, p, keys }: Press): Drag | undefined {
  if (hit.ac && store.tool === 'pointer')
    return new ConnectDrag(p, false, { shape: hit.ac, dir: hit.acDir ?? 'right' });
  return store.tool === 'connector' ? new ConnectDrag(p, keys.altKey) : undefined;
}

const CREATES = new Set(['rect', 'ellipse', 'text', 'line', 'arc']);

function creates({ hit, p, keys }: Press): PressAnswer {
  const { tool } = store;
  if (!CREATES.has(tool)) return undefined;
  const { sid } = hit;
  const isOnText = tool === 'text' && sid && !isInContainer(sid, p);
  return new CreateDrag(tool as CreateTool, p, keys.altKey, isOnText ? () => editText(sid, p) : undefined);
}

const isPhase = ({ sol }: Shape): boolean => sol?.cff === 'phase';

/** Whether a point lies in a container or a phase but not in its heading: there is room for a text of its own. */
function isInContainer(sid: string, p: Point): boolean {
  const { doc, docPage } = store;
  const shape = docPage.shapes[sid]!;
  if (!shape.cont && !isPhase(shape)) return false;
  const { x, y } = intoBox(docPage, shape, p);
  const { l, t, r, b } = shapeGeometry(doc, shape).text;
  return x < l || x > r || y < t || y > b;
}

function editText(sid: string, p: Point): void {
  const id = selectTarget(sid);
  if (!id) return;
  store.select([id]);
  openText({ id: store.textTarget(id, sid, p), select: 'end' });
}

function draws(press: Press): PressAnswer {
  const { tool } = store;
  if (tool === 'freeform' || tool === 'pencil') {
    const { p, keys } = press;
    return new FreeformDrag(keys.altKey ? p : snapPoint(store.docPage, p, { grid: false }), tool === 'pencil');
  }
  return toolPresses[tool]?.(press);
}

const selectsArea = (p: Point, click?: () => void): Drag =>
  store.tool === 'lasso' ? new LassoDrag(p, click) : new MarqueeDrag(p, click);

/** Canvas pixels within which the edge of a space answers. */
const EDGE = 4;

/** Whether a point lies on the floor of a space, where its furniture stands: neither on its name nor at its edge. */
function isOnFloor(space: Shape, p: Point): boolean {
  if (!isSpace(space)) return false;
  const { doc, docPage } = store;
  const floor = inflateRect({ x: 0, y: 0, w: space.w, h: space.h }, -EDGE / ppi());
  const name = textOnPage(doc, docPage, space);
  return pointInRect(floor, intoBox(docPage, space, p)) && !(name && pointInRect(name, p));
}

function selects({ hit, p, keys }: Press): PressAnswer {
  const { tool } = store;
  const isAdding = keys.ctrlKey || keys.metaKey;
  const shape = hit.sid ? store.docPage.shapes[hit.sid] : undefined;
  if (shape && tool === 'connPoint' && isAdding && shape.kind !== 'line') {
    addConnectionPoint(shape.id, keys.altKey ? p : snapPoint(store.docPage, p, { grid: false }));
    return true;
  }
  // What can't be selected is as good as paper: a plan on a locked layer has furniture all over it.
  const id = shape && selectTarget(shape.id);
  if (!id) {
    if (!keys.shiftKey && !isAdding) store.select([]);
    return selectsArea(p);
  }
  const isSelected = store.sel.includes(id);
  const choose = () => {
    if (!isSelected) store.select([id], { add: keys.shiftKey || isAdding });
    else if (keys.shiftKey) store.select([id], { toggle: true });
    else if (!isAdding) store.select([id, ...store.sel.filter(other => other !== id)]);
  };
  if (tool === 'area' || tool === 'lasso') return selectsArea(p, choose);
  // Lanes and phases are the paper of their steps, and are dragged by their headings, unless they are selected with others.
  // Rooms are that of their furniture.
  const isWithOthers = isSelected && store.sel.length > 1;
  if (id === shape.id && !isWithOthers) {
    if (isOnFloor(shape, p)) return new MarqueeDrag(p, choose, (3 * EDGE) / ppi());
    const isPaper = shape.cont?.kind === 'swimlane' || isPhase(shape);
    if (isPaper && isInContainer(id, p)) return selectsArea(p, choose);
  }
  // A selected group is dragged as a whole: only a click goes into it. With Shift, only a click deselects.
  const isWithSelection = isSelected && keys.shiftKey;
  if (isWithSelection || liesInOneOf(store.docPage, store.docPage.shapes[id]!, new Set(store.sel)))
    return new MoveDrag(p, store.sel, choose);
  // With Ctrl, a click adds the shape to the others and a drag copies it alone.
  if (!isSelected && isAdding) return new MoveDrag(p, [id], choose);
  choose();
  const { sel } = store;
  const click = () => {
    chosen = { id, sel };
  };
  return new MoveDrag(p, sel, isWithOthers && !isAdding ? click : undefined);
}
