import { useLayoutEffect } from 'preact/hooks';
import { pointsToPath } from '../../core/geometry/path.ts';
import { clamp, rectsIntersect } from '../../core/geometry/rect.ts';
import { cornerPoints } from '../../core/model/frame.ts';
import { mayTurn } from '../../core/pages/turn.ts';
import type { Direction } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Master, Page, Point, Shape, SolutionData } from '../../core/types/index.ts';
import { lastViewport } from '../../core/view/viewport.ts';
import { stencilMasters } from '../../library/open-stencils.ts';
import { masterPreview } from '../../render/master-preview.tsx';
import { px } from '../../ui/px.ts';
import { isDragging } from '../gesture/drag.ts';
import { leaveArrow, moveOnArrow, setHover, useHover } from '../gesture/hover.ts';
import { autoConnect, isStep } from '../tools/auto-connect.ts';
import { stencilDragging } from '../tools/stencil-drag.ts';
import { hasLeft } from '../view/hover-over.ts';
import { arrowsAround, type Box, boxOnScreen, GAP } from './arrow-places.ts';

/** The gap on the side of a shape that has its rotation handle there. */
const BEYOND_HANDLE = 31;
const QUICK_SHAPES = 4;

/** Rooms and what sits in their walls are joined by no connectors, and a door is dropped where an arrow would be. */
const isOfPlan = ({ wallRoom, opening, space }: SolutionData): boolean => Boolean(wallRoom || opening || space);

function offersArrows({ kind, cont, sol = {}, beh }: Shape): boolean {
  if (isOfPlan(sol)) return false;
  return kind !== 'line' && !cont && !sol.cff && !sol.background && !beh?.noAutoConnect && !beh?.isTextBox;
}

/** The shape that shows its arrows. */
function arrowShape(page: Page, hovered: string | undefined, arrow: string | undefined): Shape | undefined {
  if (stencilDragging()) return page.shapes[arrow ?? hovered ?? ''];
  const isIdle = store.tool === 'pointer' && !isDragging() && !store.editing && !store.editPoints;
  const shape = isIdle ? page.shapes[hovered ?? ''] : undefined;
  return shape && !arrow && hasLeft(shape) ? undefined : shape;
}

/** The gaps on the sides of a shape. Its rotation handle stands above it, unless it was turned. */
function gapsOf(page: Page, shape: Shape): (dir: Direction) => number {
  const side = store.sel.length === 1 && store.sel[0] === shape.id && mayTurn(shape) ? topSide(page, shape) : undefined;
  return dir => (dir === side ? BEYOND_HANDLE : GAP);
}

/** The direction on the page in which the top of a shape looks. */
function topSide(page: Page, shape: Shape): Direction {
  const [nw, ne, se, sw] = cornerPoints(page, shape) as [Point, Point, Point, Point];
  const [x, y] = [nw.x + ne.x - sw.x - se.x, nw.y + ne.y - sw.y - se.y];
  if (Math.abs(x) > Math.abs(y)) return x > 0 ? 'right' : 'left';
  return y > 0 ? 'down' : 'up';
}

/** Arrows around the shape under the pointer that connect it to the next one. */
export function AutoConnectArrows({ page }: { page: Page }) {
  const { shape: hovered, arrow } = useHover();
  const shape = arrowShape(page, hovered, arrow?.id);
  const isShown = store.view.autoConnect && shape !== undefined && offersArrows(shape);
  // The pointer can't leave an arrow that is gone.
  useLayoutEffect(() => (isShown ? leaveArrow : undefined), [isShown]);
  if (!isShown) return null;
  return (
    <g class="autoconnect">
      {arrowsAround(page, shape, gapsOf(page, shape), stencilDragging() !== null).map(({ dir, corners }) => (
        <path
          key={dir}
          class={arrow?.id === shape.id && arrow.dir === dir ? 'ac-arrow on' : 'ac-arrow'}
          data-ac={shape.id}
          data-dir={dir}
          d={pointsToPath(corners, true)}
          onPointerMove={() => moveOnArrow({ id: shape.id, dir })}
          onPointerLeave={leaveArrow}
        />
      ))}
    </g>
  );
}

/** The offered shapes in pixels, and the room that they leave at the edges of the canvas, where its scroll bars are. */
const OFFER = { w: 128, h: 32 };
const EDGE = 14;

/** Where shapes are offered: beyond the arrow, and where the canvas ends there, at another side of the shape. */
export function offerPlace({ left, top, right, bottom }: Box, dir: Direction, gap = (_: Direction) => GAP): Point {
  const [x, y] = [(left + right) / 2, (top + bottom) / 2];
  const places: Record<Direction, Point> = {
    up: { x, y: top - gap('up') - 50 },
    down: { x, y: bottom + gap('down') + 22 },
    left: { x: left - gap('left') - 22 - OFFER.w, y: y - 14 },
    right: { x: right + gap('right') + 22, y: y - 14 },
  };
  const [farthestX, farthestY] = [lastViewport.w - OFFER.w - EDGE, lastViewport.h - OFFER.h - EDGE];
  const inSight = (p: Point): Point => ({
    x: clamp(p.x, EDGE, Math.max(EDGE, farthestX)),
    y: clamp(p.y, EDGE, Math.max(EDGE, farthestY)),
  });
  const place = inSight(places[dir]);
  const shape = { x: left, y: top, w: right - left, h: bottom - top };
  if (!rectsIntersect({ ...place, ...OFFER }, shape, GAP)) return place;
  const beside = right + 2 * GAP;
  const below = bottom + 2 * GAP;
  return inSight(
    dir === 'up' || dir === 'down'
      ? { x: beside <= farthestX ? beside : left - 2 * GAP - OFFER.w, y: place.y }
      : { x: place.x, y: below <= farthestY ? below : top - gap('up') - 2 * GAP - OFFER.h },
  );
}

/** The first shapes of the stencil in use; where it has none that can be a step, those of the next open one. */
function offered(): Master[] {
  for (const stencil of [store.activeStencil, ...store.stencils]) {
    const steps = stencilMasters(stencil).filter(isStep);
    if (steps.length > 0) return steps.slice(0, QUICK_SHAPES);
  }
  return [];
}

/** A few shapes to choose from beside the arrow under the pointer. */
export function MiniQuickShapes({ page }: { page: Page }) {
  const { arrow, offers } = useHover();
  const shape = arrow && page.shapes[arrow.id];
  if (!offers || !arrow || !shape || stencilDragging() || isDragging()) return null;
  const masters = offered();
  if (masters.length === 0) return null;
  const place = offerPlace(boxOnScreen(page, shape), arrow.dir, gapsOf(page, shape));
  const stay = () => setHover({ arrow });
  return (
    <div
      class="mini-quick-shapes"
      data-own-pointer
      style={{ left: px(place.x), top: px(place.y) }}
      onPointerEnter={stay}
      onPointerLeave={leaveArrow}
    >
      {masters.map(master => (
        <button
          key={master.id}
          type="button"
          title={master.name}
          onClick={() => {
            setHover({ arrow: undefined, shape: undefined });
            autoConnect(arrow.id, arrow.dir, master.id);
          }}
        >
          {masterPreview(store.renderDoc, store.theme, master, 24, 2)}
        </button>
      ))}
    </div>
  );
}
