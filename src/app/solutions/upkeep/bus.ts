import { apply, invertMatrix } from '../../core/geometry/matrix.ts';
import { clamp, pointDistance, pointInRect, unitVector } from '../../core/geometry/rect.ts';
import { controlPlace } from '../../core/model/control-place.ts';
import { shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { slots } from '../../core/slots.ts';
import { connPoints, type PagePoint } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** A network bus, whose control handles are taps to other shapes. */
    netBus?: unknown;
    /** The same as a ring. */
    netRing?: unknown;
  }
}

export const isNetBus = ({ sol }: Shape): boolean => Boolean(sol?.netBus || sol?.netRing);

/** The frontmost top-level shape at a page point that a tap of a network bus can lead to. */
export function plainShapeAt(page: Page, p: Point, skip: Shape): Shape | undefined {
  const id = page.root.findLast(id => {
    const shape = page.shapes[id];
    if (!shape || id === skip.id || shape.kind === 'line' || shape.cont || isNetBus(shape)) return false;
    return takesPart(page, shape) && pointInRect(shapeBounds(page, shape), p);
  });
  return id === undefined ? undefined : page.shapes[id];
}

/** Where the tap of a bus or ring meets a shape, as a place of its control handle. */
export function busGluePoint(doc: Doc, page: Page, bus: Shape, target: Shape): Point {
  const M = worldMatrix(page, bus);
  const center = apply(M, { x: bus.w / 2, y: bus.h / 2 });
  const box = shapeBounds(page, target);
  const across = apply(M, { x: bus.w, y: bus.h / 2 });
  const isUpright = Math.abs(across.y - center.y) > Math.abs(across.x - center.x);
  const onBox = bus.sol?.netBus ? facingEdge(box, center, isUpright) : nearestSide(box, center);
  const onPage = sidePoint(connPoints(doc, page, target), box, onBox) ?? onBox;
  return controlPlace(bus, apply(invertMatrix(M), beyondData(doc, page, target, onPage)));
}

/** A tap ends before the data that a shape shows on that side, as before its name: it strikes out no address. */
function beyondData(doc: Doc, page: Page, target: Shape, p: Point): Point {
  const box = shapeBounds(page, target);
  return (slots.dataBoxes?.(doc, page, target) ?? []).reduce((p, data) => beyond(data, box, p), p);
}

function beyond(data: Rect, { x, y, w, h }: Rect, p: Point): Point {
  const isAcross = p.x > data.x && p.x < data.x + data.w;
  if (isAcross && p.y >= y + h && data.y + data.h > p.y) return { x: p.x, y: data.y + data.h };
  if (isAcross && p.y <= y && data.y < p.y) return { x: p.x, y: data.y };
  const isBeside = p.y > data.y && p.y < data.y + data.h;
  if (isBeside && p.x >= x + w && data.x + data.w > p.x) return { x: data.x + data.w, y: p.y };
  return isBeside && p.x <= x && data.x < p.x ? { x: data.x, y: p.y } : p;
}

function facingEdge({ x, y, w, h }: Rect, center: Point, isUpright: boolean): Point {
  if (isUpright) return { x: x + w / 2 < center.x ? x + w : x, y: y + h / 2 };
  return { x: x + w / 2, y: y + h / 2 < center.y ? y + h : y };
}

function nearestSide({ x, y, w, h }: Rect, c: Point): Point {
  const middle = { x: x + w / 2, y: y + h / 2 };
  const near = { x: clamp(c.x, x, x + w), y: clamp(c.y, y, y + h) };
  if (near.x === c.x && near.y === c.y) return { x: middle.x, y: c.y < middle.y ? y : y + h };
  const across = Math.min(near.x - x, x + w - near.x);
  const down = Math.min(near.y - y, y + h - near.y);
  if (across < down) return { x: near.x < middle.x ? x : x + w, y: middle.y };
  return { x: middle.x, y: near.y < middle.y ? y : y + h };
}

/** The connection point that looks out of the side where a point on the box lies: it is on the outline, or below a name. */
function sidePoint(points: readonly PagePoint[], { x, y, w, h }: Rect, onBox: Point): Point | undefined {
  const out = unitVector({ x: (onBox.x - x - w / 2) / (w || 1), y: (onBox.y - y - h / 2) / (h || 1) });
  const facing = points.filter(({ dir }) => dir && out && dir.x * out.x + dir.y * out.y > 0.99);
  return facing.toSorted((a, b) => pointDistance(a.p, onBox) - pointDistance(b.p, onBox))[0]?.p;
}
