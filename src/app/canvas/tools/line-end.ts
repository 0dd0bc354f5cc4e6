import { apply, invertMatrix } from '../../core/geometry/matrix.ts';
import { pointsBounds } from '../../core/geometry/rect.ts';
import { parentMatrix, routePoints } from '../../core/model/frame.ts';
import { setEndGlue } from '../../core/pages/glue.ts';
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import { type EndSnap, endSnapHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { isDimension, measuredAxis } from '../../render/dimension/dimension.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { dragBaseDoc, dragBasePage } from '../gesture/drag.ts';
import { overlay } from '../gesture/feedback.ts';
import { setHover } from '../gesture/hover.ts';
import { findGlue, fixedGlue } from '../snap/glue.ts';
import type { GlueTarget } from '../snap/glue-target.ts';
import { constrainAngle, GLUE_REACH, isGlueOn, snapDragPoint } from './snap-drag.ts';

/** Shows what an end is glued to, and where else on that shape it can be. */
export function showGlue(found: GlueTarget | null | undefined): void {
  setHover({ shape: found ? store.topOf(found.shape.id) : undefined });
  if (!found) return;
  overlay.glue = fixedGlue(found.glue) ? { point: found.at } : { shape: found.shape.id };
}

/** The shape that an end holds on to where it snaps. */
function heldBy(page: Page, { x = 0, y = 0, glue }: Partial<EndSnap> = {}): GlueTarget | null {
  const shape = glue && page.shapes[glue.shape];
  return shape ? { glue, at: { x, y }, shape } : null;
}

/** Inches. */
const A_HAIR = 0.01;
const SIDES = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;

/** Inches from a connection point at which an end seems to be joined to it. */
const TOUCHING = 0.08;

/** The shape whose outline an end was snapped onto, or all but: it touches the shape, and so has to follow it. */
export function snappedOnto(
  page: Page,
  { x, y }: Point,
  exclude: ReadonlySet<string>,
  from: Point,
  line?: Shape,
): GlueTarget | null {
  if (!isGlueOn()) return null;
  const pin = findGlue(dragBaseDoc(), page, { x, y }, TOUCHING, exclude, { points: true, from, line });
  if (pin) return pin;
  for (const [dx, dy] of SIDES) {
    const inside = { x: x + dx * A_HAIR, y: y + dy * A_HAIR };
    const found = findGlue(dragBaseDoc(), page, inside, 0, exclude, { shapes: true, from, line });
    if (found) return found;
  }
  return null;
}

/** Drags one end of a line and glues it to what it meets. */
export class LineEndDrag implements Drag {
  readonly kind = 'end';

  constructor(
    private readonly id: string,
    private readonly end: 'begin' | 'end',
  ) {}

  move(q: Point, keys: Keys): void {
    const doc = dragBaseDoc();
    const page = dragBasePage();
    const line = page.shapes[this.id];
    if (line?.kind !== 'line' || line.prot?.[this.end]) return;
    const toPage = parentMatrix(page, line);
    const points = routePoints(line);
    const other = apply(toPage, this.end === 'begin' ? points.at(-1)! : points[0]!);
    const own = new Set([line.id]);
    const { [this.end]: _, ...conn } = line.conn ?? { route: 'straight' };
    const loose = { ...line, conn };

    let snapped: EndSnap | undefined;
    for (const hook of endSnapHooks) snapped ??= hook(doc, page, line, this.end, q) ?? undefined;
    let at = snapped && { x: snapped.x, y: snapped.y };
    let found = keys.altKey ? null : heldBy(page, snapped);
    if (!at && !keys.altKey) {
      const dim = isDimension(line) ? { from: other, axis: measuredAxis(page, line) } : undefined;
      if (isGlueOn() && !isWall(line) && !dim) {
        // Which side of a shape suits best is a question for connectors: a drawn line goes where it is put.
        const shapes = line.conn?.dynamic !== false;
        found = findGlue(doc, page, q, GLUE_REACH / ppi(), own, { points: true, shapes, from: other, line: loose });
      }
      const isEnd = line.conn?.dynamic === true;
      const options = { exclude: own, from: other, isWallPart: isWall(line), isEnd, ...(dim && { measures: dim }) };
      if (!found) at = snapDragPoint(page, q, options);
      if (at && at !== q && line.conn?.dynamic && !isWall(line)) found = snappedOnto(page, at, own, other, loose);
    }
    at ??= found && fixedGlue(found.glue) ? found.at : q;
    if (keys.shiftKey && !found) at = constrainAngle(other, at);
    showGlue(found);
    const inFrame = apply(invertMatrix(toPage), at);
    store.preview((_doc, draft) => this.place(draft, line, inFrame, found));
  }

  private place(draft: Page, line: Shape, at: Point, found: GlueTarget | null): void {
    const target = draft.shapes[line.id]!;
    const { end } = this;
    target[end] = at;
    if (line.conn) setEndGlue(target, end, found?.glue);
    const points = [...routePoints(line)];
    points[end === 'begin' ? 0 : points.length - 1] = at;
    const ends = [points[0]!, points.at(-1)!];
    if (!line.conn?.dynamic) target.route = points.map(p => ({ ...p }));
    else if (line.conn.route === 'straight') target.route = ends.map(p => ({ ...p }));
    else if (target.route) delete target.route;
    Object.assign(target, pointsBounds(target.route ? points : ends));
  }

  drop(): void {
    store.commitPreview('Glue');
  }
}
