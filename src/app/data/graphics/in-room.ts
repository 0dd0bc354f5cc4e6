import { apply, rotateMatrix } from '../../core/geometry/matrix.ts';
import { flattenPath } from '../../core/geometry/path.ts';
import { pointInPolygon } from '../../core/geometry/polyline.ts';
import { unionRect } from '../../core/geometry/rect.ts';
import { geomOf, shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { squareTurn, writingMirror } from '../../render/text-turn.ts';
import { type PlacedItem, uprightItem } from './placed-item.ts';

/**
 * The items in a room, as `itemsOf` places them in one that stands level: they do so too when the building was turned. A
 * corner that the room doesn't have belongs to the next one: what would stand there goes to another.
 */
export function itemsInRoom(doc: Doc, page: Page, room: Shape, itemsOf: (level: Shape) => PlacedItem[]): PlacedItem[] {
  const { w, h } = room;
  const turn = squareTurn(page, room) ?? 0;
  const level = turn % 180 ? { ...room, w: h, h: w } : room;
  const fromMiddle = (x: number, y: number): Point =>
    apply(rotateMatrix(-turn), { x: x - level.w / 2, y: y - level.h / 2 });
  const items = geomOf(doc, room).t === 'path' ? inCorners(itemsOf(level), level, isFloor) : itemsOf(level);
  if (!turn) return items;
  return items.map(item => {
    const { x, y } = fromMiddle(item.x + item.w / 2, item.y + item.h / 2);
    const upright = uprightItem(item, -turn);
    return { ...item, ...upright, x: x + (w - upright.w) / 2, y: y + (h - upright.h) / 2 };
  });

  function isFloor(box: Rect): boolean {
    const mirror = writingMirror(page, room);
    const outlines = shapeGeometry(doc, room).paths.flatMap(({ segs }) => flattenPath(segs));
    const corners = [box.x, box.x + box.w].flatMap(x => [box.y, box.y + box.h].map(y => fromMiddle(x, y)));
    return corners.every(({ x, y }) => {
      const place = { x: w / 2 + x * (mirror?.x ?? 1), y: h / 2 + y * (mirror?.y ?? 1) };
      return outlines.some(({ pts }) => pointInPolygon(pts, place));
    });
  }
}

/** Moves what stands at one place together to the first corner where all of it is on the floor. */
function inCorners(items: PlacedItem[], { w, h }: Shape, isFloor: (box: Rect) => boolean): PlacedItem[] {
  return [...new Set(items.map(({ place }) => place))].flatMap(place => {
    const group = items.filter(item => item.place === place);
    const box = group.reduce<Rect>(unionRect, group[0]!);
    const [across, down] = [w - 2 * box.x - box.w, h - 2 * box.y - box.h];
    const ways = [
      [0, 0],
      [across, 0],
      [0, down],
      [across, down],
    ] as const;
    const [dx, dy] = ways.find(([dx, dy]) => isFloor({ ...box, x: box.x + dx, y: box.y + dy })) ?? [0, 0];
    return group.map(item => ({ ...item, x: item.x + dx, y: item.y + dy }));
  });
}
