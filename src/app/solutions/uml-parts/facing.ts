import { apply } from '../../core/geometry/matrix.ts';
import { centerOf, clamp, pointInRect, rectsIntersect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { shapeBounds, wayIntoFrame, worldMatrix } from '../../core/model/frame.ts';
import { frameStance, type Stance, setStance, stanceInto } from '../../core/pages/stance.ts';
import { mayTurn } from '../../core/pages/turn.ts';
import { arrowHooks, type Direction } from '../../core/registries/canvas.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { carriersOf, isInterface, NEAR, ON_EDGES, standingOn } from './standing.ts';

/** How far an interface may be put into a component, in inches: what lies deeper in it doesn't stand at a side. */
const DEEPEST = 0.25;

interface Side {
  /** The way out of the component. */
  out: Point;
  /** How an interface stands whose stem begins there. */
  stance: Stance;
}

const AT: Record<Direction, Side> = {
  right: { out: { x: 1, y: 0 }, stance: {} },
  left: { out: { x: -1, y: 0 }, stance: { flipX: true } },
  up: { out: { x: 0, y: -1 }, stance: { angle: 90 } },
  down: { out: { x: 0, y: 1 }, stance: { angle: 270 } },
};
const SIDES: readonly Side[] = Object.values(AT);

/** How far a point lies outside of a box on one of its sides. */
const beyond = (box: Rect, { x, y }: Point, { out }: Side): number => {
  const middle = centerOf(box);
  return (x - middle.x) * out.x + (y - middle.y) * out.y - Math.abs((out.x * box.w + out.y * box.h) / 2);
};

const stemOf = (page: Page, shape: Shape): Point => apply(worldMatrix(page, shape), { x: 0, y: shape.h / 2 });

/** Where an interface that was put at a side of a component belongs, unless it stands there already. */
function placeAtSide(page: Page, shape: Shape): { side: Side; stem: Point } | undefined {
  const bounds = shapeBounds(page, shape);
  const boxes = carriersOf(page).flatMap(id => {
    const carrier = page.shapes[id]!;
    const box = shapeBounds(page, carrier);
    return carrier.parent === shape.parent && rectsIntersect(box, bounds, NEAR) ? box : [];
  });
  const stem = stemOf(page, shape);
  const at = centerOf(bounds);
  const leads = SIDES.find(({ out }) => (at.x - stem.x) * out.x + (at.y - stem.y) * out.y > 0.49 * shape.w);
  const isAtEdge = (box: Rect) => pointInRect(box, stem, NEAR) && Math.abs(beyond(box, stem, leads!)) <= NEAR;
  // One that somebody has turned otherwise stays as it is.
  if (!leads || boxes.some(isAtEdge)) return undefined;
  // An environment holds the components that stand in it.
  for (const box of boxes) {
    const [side] = SIDES.toSorted((a, b) => beyond(box, at, b) - beyond(box, at, a));
    if (beyond(box, at, side!) < -DEEPEST) continue;
    const { out } = side!;
    const to = {
      x: out.x ? box.x + (out.x > 0 ? box.w : 0) : clamp(at.x, box.x, box.x + box.w),
      y: out.y ? box.y + (out.y > 0 ? box.h : 0) : clamp(at.y, box.y, box.y + box.h),
    };
    return { side: side!, stem: to };
  }
  return undefined;
}

/** Inches from one part at a side of a component to the next. */
const APART = 0.4;

/** An interface or a port that is dropped on the arrow beside a component belongs to that side: no connector leads there. */
arrowHooks.push((carrier, direction, master) => {
  const now = store.docPage;
  if (!master || !ON_EDGES.has(master.id) || !carriersOf(now).includes(carrier.id)) return false;
  const { out } = AT[direction];
  const box = shapeBounds(now, carrier);
  const reach = isInterface({ master: master.id }) ? master.w / 2 : 0;
  const middle = centerOf(box);
  const places = [0, 1, -1, 2, -2].map(step => ({
    x: middle.x + out.x * (box.w / 2 + reach) + out.y * step * APART,
    y: middle.y + out.y * (box.h / 2 + reach) + out.x * step * APART,
  }));
  const parts = standingOn(now, carrier.id).map(id => shapeBounds(now, now.shapes[id]!));
  const at = places.find(place => !parts.some(part => pointInRect(part, place, APART / 4))) ?? places[0]!;
  store.exec(`Drop ${master.name}`, (doc, page) => [placeMaster(doc, page, master, at.x, at.y).id]);
  return true;
});

/** A provided or required interface that is put at a side of a component turns its stem to it. */
recalcHooks.add(({ before, page, changed, base, isGoingOn }) => {
  if (!before || isGoingOn) return;
  for (const id of [...changed]) {
    const [was, now] = [before.shapes[id], base.shapes[id]];
    if (!now || !isInterface(now) || !mayTurn(now)) continue;
    const isPut = !was || ((was.x !== now.x || was.y !== now.y) && was.angle === now.angle && was.flipX === now.flipX);
    const place = isPut ? placeAtSide(base, now) : undefined;
    if (!place) continue;
    const draft = page.shapes[id]!;
    setStance(draft, stanceInto(frameStance(base, now), place.side.stance));
    const turned = { ...now, angle: draft.angle, flipX: draft.flipX, flipY: draft.flipY };
    const stem = stemOf(base, turned);
    const way = wayIntoFrame(base, now, { x: place.stem.x - stem.x, y: place.stem.y - stem.y });
    Object.assign(draft, { x: draft.x + way.x, y: draft.y + way.y });
  }
});
