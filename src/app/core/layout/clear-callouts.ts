import { centerOf, pointDistance, rectInside, rectsIntersect, unionRect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { isOnLockedLayer } from '../pages/touch.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';
import { plain } from '../update.ts';

/** Inches between a callout and what it lies beside. */
const GAP = 0.1;
/** Inches from one place that is tried to the next, and how many of them there are on each side. */
const [STEP, STEPS] = [0.25, 12];

/**
 * Callouts go where their shapes go. Those that would cover others on a draft page that has been laid out find a place
 * nearby; `before` is the plain page as it was.
 */
export function clearCallouts(page: Page, before: Page): void {
  const now = plain(page);
  const callouts = now.root.flatMap(id => {
    const shape = now.shapes[id];
    const target = shape?.callout?.target;
    const old = target !== undefined && before.shapes[target];
    if (!old || !now.shapes[target] || !takesPart(now, shape!)) return [];
    const [from, to] = [old, now.shapes[target]!].map((one, i) => shapeBounds(i ? now : before, one)) as [Rect, Rect];
    const [a, b] = [centerOf(from), centerOf(to)];
    const isFree = !shape!.prot?.x && !shape!.prot?.y && !isOnLockedLayer(now, shape);
    return { shape: shape!, target: to, way: isFree ? { x: b.x - a.x, y: b.y - a.y } : { x: 0, y: 0 } };
  });
  if (callouts.every(({ way }) => !way.x && !way.y)) return;
  const isThere = (shape: Shape | undefined): shape is Shape =>
    shape !== undefined && shape.kind !== 'line' && !shape.cont && !shape.callout?.target && takesPart(now, shape);
  const others = now.root.flatMap(id => (isThere(now.shapes[id]) ? id : []));
  const taken = others.map(id => shapeBounds(now, now.shapes[id]!));
  // The page has yet to grow for what reaches beyond it.
  const all = taken.reduce<Rect>((sum, box) => unionRect(sum, box), { x: 0, y: 0, w: now.w, h: now.h });
  for (const { shape, target, way } of callouts) {
    const box = shapeBounds(before, before.shapes[shape.id] ?? shape);
    // What it covered before, it was put on.
    const inWay = taken.filter((_, i) => {
      const was = others[i] && before.shapes[others[i]];
      return !was || !rectsIntersect(shapeBounds(before, was), box);
    });
    const wanted = { ...box, x: box.x + way.x, y: box.y + way.y };
    const isClear = (place: Rect) => !inWay.some(other => rectsIntersect(other, place));
    const place =
      !(way.x || way.y) || isClear(wanted) ? wanted : (nearestClear(all, wanted, target, isClear) ?? wanted);
    taken.push(place);
    if (place === wanted) continue;
    // Only the edit says where it goes: it doesn't follow its shape as well.
    page.shapes[shape.id]!.x = shape.x + place.x - box.x;
    page.shapes[shape.id]!.y = shape.y + place.y - box.y;
  }
}

/** The clear place on the page that is nearest to the wanted one, and doesn't lie on the shape that the callout points at. */
function nearestClear(all: Rect, wanted: Rect, target: Rect, isClear: (place: Rect) => boolean): Rect | undefined {
  const { w, h } = wanted;
  const steps = Array.from({ length: 2 * STEPS + 1 }, (_, i) => (i - STEPS) * STEP);
  const corner = { x: target.x + target.w / 2 - w / 2, y: target.y + target.h / 2 - h / 2 };
  const places = steps
    .flatMap((dx): Point[] => steps.map(dy => ({ x: corner.x + dx, y: corner.y + dy })))
    .filter(at => rectInside({ ...at, w, h }, all, -GAP))
    .sort((a, b) => pointDistance(a, wanted) - pointDistance(b, wanted));
  const around = { x: target.x - GAP, y: target.y - GAP, w: target.w + 2 * GAP, h: target.h + 2 * GAP };
  const found = places.find(at => {
    const place = { ...at, w, h };
    return !rectsIntersect(place, around) && isClear({ x: at.x - GAP, y: at.y - GAP, w: w + 2 * GAP, h: h + 2 * GAP });
  });
  return found && { ...found, w, h };
}
