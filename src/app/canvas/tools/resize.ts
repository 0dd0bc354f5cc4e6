/*
 * Turns the drag of a handle into new sizes and places for the selected shapes. The constructor
 * settles once which sides move, which point stays and how far the pointer is from the handle.
 * Each move then starts again from the page that `dragBasePage` gives, so limits and rounding
 * don't add up from one move to the next. One shape is sized in its own frame; a line or several
 * shapes are scaled on the page about a fixed corner or side. Both ways only write a preview,
 * which `drop` commits.
 */
import { apply, invertMatrix } from '../../core/geometry/matrix.ts';
import { pointsBounds } from '../../core/geometry/rect.ts';
import { cornerPoints, intoFrame, parentMatrix, shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { indexOf } from '../../core/model/page-index.ts';
import { sideFactors } from '../../core/model/stretched.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { hasOwnLength, keepsProportions, resizeShape } from '../../core/pages/size.ts';
import { textHeight } from '../../core/recalc/text-height.ts';
import { type Drag, type Keys, placeName } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { dragBasePage } from '../gesture/drag.ts';
import { overlay } from '../gesture/feedback.ts';
import { snapPoint } from '../snap/snap-point.ts';
import { keepsToWalls } from '../snap/wall-faces.ts';
import { unflattened } from './snap-drag.ts';

/** Which way a handle pulls: -1 the left or top side, 1 the right or bottom side, 0 neither. */
interface Pull {
  x: -1 | 0 | 1;
  y: -1 | 0 | 1;
}

/**
 * Reads the letters of the compass in the handle's name: 'se' gives x 1 and y 1, 'n' gives x 0 and
 * y -1.
 */
export const pullOf = (handle: string): Pull => ({
  x: handle.includes('e') ? 1 : handle.includes('w') ? -1 : 0,
  y: handle.includes('s') ? 1 : handle.includes('n') ? -1 : 0,
});

/** The smallest side of a shape, in inches, and the smallest factor for several shapes. */
export const MIN_SIDE = 0.02;
/**
 * Keeps a factor above zero when the pointer passes the side that stays, so that shapes neither
 * vanish nor turn over.
 */
const MIN_FACTOR = 0.01;
/** Pixels from a handle's middle at which it still stands on its side. */
const GRIP = 6;

/** A point on the edge of the selection, from its middle: -1 the left or top side, 1 the right or bottom one. */
function placeOnBox(right: number, down: number): Point {
  const { docPage: page, selShapes } = store;
  const [single] = selShapes;
  if (!single) return { x: 0, y: 0 };
  // From -1, 0 and 1 to parts of the side: 0, 0.5 and 1.
  const [fx, fy] = [(1 + right) / 2, (1 + down) / 2];
  // A single shape is measured in its own frame, so the point turns with it. Lines and several
  // shapes share an upright box around all their corners.
  if (selShapes.length === 1 && single.kind !== 'line')
    return apply(worldMatrix(page, single), { x: single.w * fx, y: single.h * fy });
  const { x, y, w, h } = pointsBounds(selShapes.flatMap(shape => cornerPoints(page, shape)));
  return { x: x + w * fx, y: y + h * fy };
}

export class ResizeDrag implements Drag {
  readonly kind = 'resize';
  private readonly pull: Pull;
  private readonly ids: readonly string[] = store.sel;
  private readonly along: ReadonlySet<string>;

  /** From the pointer to the corner or side that it moves, where the handle stands outside a small shape. */
  private readonly by: Point;
  /** The corner or the middle of the side that stays, on the page. */
  private readonly opposite: Point;

  constructor(handle: string, p?: Point) {
    this.pull = pullOf(handle);
    const { x, y } = this.pull;
    // The opposite signs give the place across: for the handle 'e', the middle of the left side.
    this.opposite = placeOnBox(-x, -y);
    const side = placeOnBox(x, y);
    const way = p ? { x: side.x - p.x, y: side.y - p.y } : { x: 0, y: 0 };
    // At 96 pixels per inch, a pointer 0.05 inches off is 4.8 pixels away and takes the side
    // itself; at 0.1 inches, 9.6 pixels, the distance is kept for the whole drag, so the side
    // doesn't jump to the pointer.
    this.by = Math.hypot(way.x, way.y) * ppi() > GRIP ? way : { x: 0, y: 0 };
    const own = new Set(this.ids);
    // What changes during the drag can't be something to snap to, or the shapes would hold on to
    // their own old place.
    this.along = new Set([...own, ...indexOf(store.docPage).linesOf(own)]);
  }

  move(pointer: Point, keys: Keys): void {
    const q = { x: pointer.x + this.by.x, y: pointer.y + this.by.y };
    const page = dragBasePage();
    const shapes = this.ids.flatMap(id => page.shapes[id] ?? []);
    const [single] = shapes;
    if (!single) return;
    const isCorner = this.pull.x !== 0 && this.pull.y !== 0;
    // The height of a text box follows its text, not its width.
    const isTextBox = shapes.length === 1 && single.beh?.isTextBox === true;
    // A corner keeps the proportions unless Ctrl or Meta is down or it belongs to a text box; a
    // side keeps them only with Shift.
    const isProportional = keys.shiftKey || (isCorner && !isTextBox && !keys.ctrlKey && !keys.metaKey);
    const isPlaced = placeName(page, single) !== undefined;
    const options = { exclude: this.along, isWallPart: shapes.some(keepsToWalls) };
    const snap = () => (keys.altKey || isPlaced ? q : unflattened(snapPoint(page, q, options), q, this.opposite));
    // A turned shape takes the pointer as it is, without snapping; that is why `snap` is a
    // function that runs only where its result is needed.
    if (shapes.length > 1 || single.kind === 'line') this.scaleAll(page, shapes, snap(), isProportional);
    else if (!single.beh?.noResize) this.resizeOne(page, single, single.angle ? q : snap(), isProportional);
    if (isPlaced) overlay.tip = placeName(store.docPage, store.docPage.shapes[single.id]);
  }

  /**
   * Works in the frame that the shape had before the drag, with its left top corner at 0, 0, so
   * that a turned shape is sized along its own sides.
   */
  private resizeOne(page: Page, shape: Shape, q: Point, isProportional: boolean): void {
    const pull: Pull = {
      x: hasOwnLength(shape, 'w') ? 0 : this.pull.x,
      y: hasOwnLength(shape, 'h') ? 0 : this.pull.y,
    };
    if (!pull.x && !pull.y) return;
    const toPage = worldMatrix(page, shape);
    const p = apply(invertMatrix(toPage), q);
    const isLocked = { w: Boolean(shape.prot?.width), h: Boolean(shape.prot?.height) };
    // With a width of 2 and the left side pulled to -0.5, the new width is 2 + 0.5 = 2.5; pulled
    // on the right, the pointer's x is the width. A locked side keeps its length.
    let w = pull.x && !isLocked.w ? Math.max(MIN_SIDE, pull.x > 0 ? p.x : shape.w - p.x) : shape.w;
    let h = pull.y && !isLocked.h ? Math.max(MIN_SIDE, pull.y > 0 ? p.y : shape.h - p.y) : shape.h;
    // Pulled further together, a side that follows its text would push the opposite one away.
    if (pull.y && !isLocked.h && shape.beh?.textAutoHeight && shape.text)
      h = Math.max(h, textHeight(store.doc, { ...shape, w }, store.theme));
    // Where the new left side lies in the old frame: 2 - 2.5 = -0.5 in that example, which leaves
    // the right side at 2.
    let left = pull.x < 0 ? shape.w - w : 0;
    let top = pull.y < 0 ? shape.h - h : 0;
    const isOneLocked = isLocked.w || isLocked.h;
    const keepsAspect = keepsProportions(shape) || (isProportional && !isOneLocked);
    if (keepsAspect && shape.w > 0 && shape.h > 0) {
      const factors = [...(pull.x ? [w / shape.w] : []), ...(pull.y ? [h / shape.h] : [])];
      // The shorter side may shrink to `MIN_SIDE` and no further: for 2 by 0.5 that is a factor of
      // 0.04. The limit of 1 keeps a shape that is already smaller from being forced to grow.
      const smallest = Math.min(1, MIN_SIDE / Math.min(shape.w, shape.h));
      // The side pulled further decides: 2 by 1 pulled to 3 by 1.2 gives 1.5 and 1.2, so it
      // becomes 3 by 1.5. One locked side holds the other one too, as they can't change apart.
      const factor = isOneLocked ? 1 : Math.max(smallest, ...factors);
      w = shape.w * factor;
      h = shape.h * factor;
      left = pull.x ? (pull.x < 0 ? shape.w - w : 0) : (shape.w - w) / 2;
      // A side without a pull grows evenly both ways: from 1 to 1.5 high, the top goes to -0.25.
      top = pull.y ? (pull.y < 0 ? shape.h - h : 0) : (shape.h - h) / 2;
    }
    // The pin is a part of the new size, the middle by default. It goes through the old matrix to
    // the page and from there into the frame that holds the shape, so the opposite side stays put
    // even when turned.
    const onPage = apply(toPage, { x: left + (shape.locX ?? 0.5) * w, y: top + (shape.locY ?? 0.5) * h });
    const pin = intoFrame(page, shape, onPage);
    overlay.size = { w, h };
    store.preview((_doc, draft) => resizeShape(draft, draft.shapes[shape.id]!, w, h, pin));
  }

  private scaleAll(page: Page, shapes: readonly Shape[], q: Point, isProportional: boolean): void {
    const { pull } = this;
    const box = pointsBounds(shapes.flatMap(shape => cornerPoints(page, shape)));
    const right = box.x + box.w;
    const bottom = box.y + box.h;
    const width = pull.x > 0 ? q.x - box.x : pull.x < 0 ? right - q.x : box.w;
    const height = pull.y > 0 ? q.y - box.y : pull.y < 0 ? bottom - q.y : box.h;
    // A box without width, as that of an upright line, is divided by 1 instead of 0. Its points
    // lie on the anchor, so the factor doesn't move them.
    let fx = Math.max(MIN_FACTOR, width / (box.w || 1));
    let fy = Math.max(MIN_FACTOR, height / (box.h || 1));
    if (isProportional) {
      const factor = pull.x && pull.y ? Math.max(fx, fy) : pull.x ? fx : fy;
      fx = factor;
      fy = factor;
    }
    if (!pull.x) fx = 1;
    if (!pull.y) fy = 1;
    const anchor = { x: pull.x < 0 ? right : box.x, y: pull.y < 0 ? bottom : box.y };
    // With the anchor at 1 and a factor of 2, a point at 3 goes to 1 + 2 * 2 = 5.
    const scale = (p: Point) => ({ x: anchor.x + (p.x - anchor.x) * fx, y: anchor.y + (p.y - anchor.y) * fy });
    overlay.size = { w: box.w * fx, h: box.h * fy };
    store.preview((_doc, draft) => {
      for (const shape of shapes) scaleShapeOnPage(draft, page, shape, scale, fx, fy);
    });
  }

  drop(): void {
    store.commitPreview('Resize');
  }
}

/**
 * The scaling is meant for the page, but a shape's coordinates belong to its parent's frame:
 * `inFrame` takes each point to the page, scales it there and brings it back.
 */
function scaleShapeOnPage(
  draft: Page,
  page: Page,
  shape: Shape,
  scale: (p: Point) => Point,
  fx: number,
  fy: number,
): void {
  const toPage = parentMatrix(page, shape);
  const fromPage = invertMatrix(toPage);
  const inFrame = (p: Point) => apply(fromPage, scale(apply(toPage, p)));
  const target = draft.shapes[shape.id]!;
  if (shape.kind === 'line') {
    const { conn, begin, end, route } = shape;
    // An end that is glued is left to its glue, and the route is scaled only when both ends are
    // free.
    if (begin && !conn?.begin) target.begin = inFrame(begin);
    if (end && !conn?.end) target.end = inFrame(end);
    if (route && !conn?.begin && !conn?.end) target.route = route.map(inFrame);
    return;
  }
  const sides = sideFactors(shape, fx, fy);
  // Both sides take the smaller factor, so a shape that keeps its proportions doesn't outgrow its
  // share in either direction.
  const least = Math.min(sides.w, sides.h);
  const by = keepsProportions(shape) ? { w: least, h: least } : sides;
  const { prot, beh } = shape;
  const w = beh?.noResize || prot?.width ? shape.w : shape.w * by.w;
  const h = beh?.noResize || prot?.height ? shape.h : shape.h * by.h;
  resizeShape(draft, target, w, h, inFrame(shape));
  if (!prot?.width && !prot?.height) return;
  // What keeps its length keeps its distance from what lies before it.
  const [from, to] = [shapeBounds(page, shape), shapeBounds(draft, target)];
  // A box from 3 to 4 with locked width, scaled by 2 from 1, has its middle moved to 6 and so
  // begins at 5.5. Its left side belongs at 5, which makes the way -0.5.
  const way = { x: scale(from).x - to.x, y: scale(from).y - to.y };
  moveShapes(draft, [shape.id], way.x, way.y, { withMembers: false });
}
