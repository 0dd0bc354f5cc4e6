import { centerOf, inflateRect, rectInside, rectsIntersect } from '../core/geometry/rect.ts';
import type { Rect } from '../core/types/index.ts';

/** What a new box must not lie on; one that holds others may have it within. */
export interface Obstacle {
  box: Rect;
  holds: boolean;
}

export interface Room {
  /** Where the box must fit in. */
  area: Rect;
  taken: readonly Obstacle[];
  /** Between the box and others. */
  gap: number;
  /** Between the box and the edge of the area, or of what holds it. */
  margin: number;
}

type Size = Pick<Rect, 'w' | 'h'>;

function isInTheWay({ box, holds }: Obstacle, at: Rect, { gap, margin }: Omit<Room, 'area'>): boolean {
  const wanted = inflateRect(at, holds ? margin : gap);
  return rectsIntersect(wanted, box, -1e-6) && !(holds && rectInside(wanted, box, 1e-6));
}

export const hasRoom = (box: Rect, room: Omit<Room, 'area'>): boolean =>
  !room.taken.some(other => isInTheWay(other, box, room));

/** The first free place from a box downwards. */
export function slideDown(from: Rect, room: Room): Rect | undefined {
  const { area, taken, gap, margin } = room;
  let at = from;
  while (rectInside(inflateRect(at, margin), area, 1e-6)) {
    const other = taken.find(other => isInTheWay(other, at, room));
    if (!other) return at;
    const within = other.box.y + margin;
    at = { ...at, y: other.holds && at.y < within - 1e-6 ? within : other.box.y + other.box.h + gap };
  }
  return undefined;
}

/** Where what follows a box belongs: below it, or else at the top of the next column that has room. */
export function placeAfter(last: Rect, { w, h }: Size, room: Room): Rect | undefined {
  const { gap, margin } = room;
  const area = inflateRect(room.area, -margin);
  const boxes = room.taken.flatMap(({ box, holds }) => (holds ? [] : [box]));
  const middle = centerOf(last).x;
  const column = boxes.filter(box => Math.abs(centerOf(box).x - middle) < gap);
  const top = Math.max(area.y, Math.min(last.y, ...column.map(({ y }) => y)));
  let x = Math.max(area.x, Math.min(middle - w / 2, area.x + area.w - w));
  let found = slideDown({ x, y: last.y + last.h + gap, w, h }, room);
  while (!found && x + w <= area.x + area.w) {
    const strip = { x, y: top, w, h: area.y + area.h - top };
    x = Math.max(x + w, ...boxes.filter(box => rectsIntersect(box, strip)).map(box => box.x + box.w)) + gap;
    found = slideDown({ x, y: top, w, h }, room);
  }
  return found;
}

/** The first free place, column by column from the left. */
export function placeAnywhere({ w, h }: Size, room: Room): Rect | undefined {
  const { area, taken, gap, margin } = room;
  const starts = [area.x + margin, ...taken.flatMap(({ box }) => [box.x + margin, box.x + box.w + gap])];
  for (const x of starts.sort((a, b) => a - b)) {
    const found = slideDown({ x, y: area.y + margin, w, h }, room);
    if (found) return found;
  }
  return undefined;
}

/** The free place that is nearest to a box, to about the distance that others keep from it. */
export function placeNearby(from: Rect, room: Room): Rect | undefined {
  const { area, gap, margin } = room;
  const inside = inflateRect(area, -margin);
  const taken = room.taken.filter(({ box }) => rectsIntersect(box, inside));
  const steps = (at: number, start: number, length: number) => {
    const first = Math.ceil((start - at) / gap);
    const count = Math.floor((start + length - at) / gap) - first + 1;
    return Array.from({ length: Math.max(0, count) }, (_, i) => (first + i) * gap);
  };
  const rows = steps(from.y, inside.y, inside.h - from.h);
  let [best, least] = [undefined as Rect | undefined, Infinity];
  for (const dx of steps(from.x, inside.x, inside.w - from.w)) {
    for (const dy of rows) {
      const far = Math.hypot(dx, dy);
      const at = { ...from, x: from.x + dx, y: from.y + dy };
      if (far < least && hasRoom(at, { taken, gap, margin })) [best, least] = [at, far];
    }
  }
  return best;
}
