import { flattenPath } from '../../core/geometry/path.ts';
import { pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { placeBasic } from '../../core/masters/place.ts';
import { USUAL_WIDTH } from '../../core/recalc/text-width.ts';
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import type { EditingState } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { ppi } from '../../core/view/viewport.ts';
import { templateById } from '../../library/templates/catalogue.ts';
import { noteStep } from '../../ui/commands.ts';
import { freePlace } from '../../ui/view-area.ts';
import { dragBasePage } from '../gesture/drag.ts';
import { overlay } from '../gesture/feedback.ts';
import { addArc, arcSegs } from './arc.ts';
import { OUTLINE } from './connector-master.ts';
import { drawLine, type FreeEnds, SHORTEST } from './new-line.ts';
import { extendPolyline } from './polyline.ts';
import { constrainAngle, snapDragPoint, unflattened } from './snap-drag.ts';

export type CreateTool = 'rect' | 'ellipse' | 'text' | 'line' | 'arc';

const LABELS = { rect: 'Rectangle', ellipse: 'Ellipse', text: 'Text' };

/** Canvas pixels after which the first direction of an arc is settled. */
const ARC_SETTLED = 4;
/** Inches that an arc must span on both axes to be a quarter of an ellipse. */
const ARC_SPAN = 0.01;

/** Draws a shape from corner to corner, or a line from end to end. */
export class CreateDrag implements Drag {
  readonly kind = 'create';
  private readonly start: Point;
  private end: Point;
  private horizontalFirst?: boolean;
  private isEndFree = false;

  constructor(
    private readonly tool: CreateTool,
    p: Point,
    private readonly isFree: boolean,
    /** What a click does in place of drawing. */
    private readonly onClick?: () => void,
  ) {
    this.start = isFree ? p : snapDragPoint(store.docPage, p);
    this.end = this.start;
  }

  move(q: Point, keys: Keys): void {
    const { tool, start } = this;
    const isLine = tool === 'line' || tool === 'arc';
    let end = keys.altKey ? q : snapDragPoint(dragBasePage(), q, { from: start });
    if (!isLine) end = unflattened(end, q, start);
    if (keys.shiftKey) end = isLine ? constrainAngle(start, end) : squareCorner(start, end);
    this.end = end;
    this.isEndFree = keys.altKey;
    const w = Math.abs(end.x - start.x);
    const h = Math.abs(end.y - start.y);
    overlay.size = { w, h };
    if (tool === 'arc') {
      if (pointDistance(start, end) > ARC_SETTLED / ppi()) this.horizontalFirst ??= w >= h;
      const [line] = flattenPath(arcSegs(start, end, this.horizontalFirst ?? true), 0.02);
      overlay.rubber = { kind: 'poly', pts: line?.pts ?? [] };
    } else overlay.rubber = { kind: tool === 'text' ? 'rect' : tool, pts: [start, end] };
  }

  drop(): void {
    const { tool, start, end } = this;
    if (tool === 'line' && extendPolyline(start, end, this.isEndFree)) return;
    const { horizontalFirst } = this;
    const free = { begin: this.isFree, end: this.isEndFree };
    if (drawShape(tool, start, end, horizontalFirst, free)) this.done({ horizontalFirst });
  }

  /** A click with the Text tool makes a box that grows with its text. */
  click(): void {
    this.onClick?.();
    if (this.onClick || this.tool !== 'text') return;
    this.end = this.start;
    if (drawShape('text', this.start, this.start)) this.done();
  }

  private done(more = {}): void {
    const { tool, start, end } = this;
    noteStep('drawShape', { tool, from: start, to: end, ...more });
    if (tool === 'text') openText({ id: store.sel[0]! });
  }
}

/**
 * Draws what a drawing tool draws between two page points, a text box for a click when they are the same; gives whether
 * there was anything to draw.
 */
export function drawShape(
  tool: CreateTool,
  start: Point,
  end: Point,
  horizontalFirst = true,
  free: FreeEnds = {},
): boolean {
  const before = store.doc;
  if (tool === 'line') drawLine('Line', start, end, free);
  else if (tool === 'arc') {
    const spans = Math.abs(end.x - start.x) > ARC_SPAN && Math.abs(end.y - start.y) > ARC_SPAN;
    if (spans) addArc(start, end, horizontalFirst);
    else drawLine('Arc', start, end, free);
  } else if (tool === 'text' && pointDistance(start, end) === 0) placeText(start);
  else drawBox(tool, start, end);
  return store.doc !== before;
}

function squareCorner(start: Point, end: Point): Point {
  const side = Math.max(Math.abs(end.x - start.x), Math.abs(end.y - start.y));
  return { x: start.x + (end.x < start.x ? -side : side), y: start.y + (end.y < start.y ? -side : side) };
}

function drawBox(tool: 'rect' | 'ellipse' | 'text', start: Point, end: Point): void {
  const { x, y, w, h } = pointsBounds([start, end]);
  if (w < SHORTEST || h < SHORTEST) return;
  store.exec(LABELS[tool], (doc, page) => {
    const shape = placeBasic(doc, page, tool, x + w / 2, y + h / 2, w, h);
    if (tool !== 'text' && templateById(doc.template ?? '').plainShapes) shape.style = deepCopy(OUTLINE);
    if (tool === 'text') {
      shape.beh = { ...shape.beh, textAutoHeight: !store.textVertical, leastHeight: h };
      if (store.textVertical) shape.style = { ...shape.style, block: { direction: 'vertical' } };
    }
    return [shape.id];
  });
}

/** Opens a text for the Text tool, which gives way to the pointer: a drag behind the text is meant for what is there. */
export function openText(editing: EditingState): void {
  store.setTool('pointer');
  store.set('editing', editing);
}

const textSize = () => (store.textVertical ? { w: 0.4, h: 1.5 } : { w: USUAL_WIDTH, h: 0.3 });

/** What a click with the Text tool does, for those who have no pointer: a text box where there is room. */
export function writeInFreePlace(): void {
  new CreateDrag('text', freePlace(textSize()), true).click();
}

function placeText({ x, y }: Point): void {
  const isVertical = store.textVertical;
  const { w, h } = textSize();
  store.exec('Text', (doc, page) => {
    const shape = placeBasic(doc, page, 'text', x, y, w, h);
    shape.beh = {
      ...shape.beh,
      textAutoWidth: false,
      textAutoHeight: !isVertical,
      ...(!isVertical && { textWidens: true }),
    };
    if (isVertical) shape.style = { ...shape.style, block: { direction: 'vertical' } };
    return [shape.id];
  });
}
