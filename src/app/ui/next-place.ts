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
  /** Between the box and all others, and the edge of the area. */
  gap: number;
}

type Size = Pick<Rect, 'w' | 'h'>;

export const isFree = (box: Rect, { taken, gap }: Omit<Room, 'area'>): boolean =>
  !taken.some(other => isInTheWay(other, inflateRect(box, gap)));

const isInTheWay = ({ box, holds }: Obstacle, wanted: Rect): boolean =>
  rectsIntersect(wanted, box, -1e-6) && !(holds && rectInside(wanted, box, 1e-6));

/** The highest free place of a column that begins at a corner. */
function slideDown({ x, y, w, h }: Rect, { area, taken, gap }: Room): Rect | undefined {
  let at = { x, y, w, h };
  for (let wanted = inflateRect(at, gap); rectInside(wanted, area, 1e-6); wanted = inflateRect(at, gap)) {
    const other = taken.find(other => isInTheWay(other, wanted));
    if (!other) return at;
    const within = other.box.y + gap;
    at = { ...at, y: other.holds && at.y < within - 1e-6 ? within : other.box.y + other.box.h + gap };
  }
  return undefined;
}

/** Where what follows a box belongs: below it, or else at the top of the next column that has room. */
export function placeAfter(last: Rect, { w, h }: Size, room: Room): Rect | undefined {
  const { gap } = room;
  const area = inflateRect(room.area, -gap);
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
  const { area, taken, gap } = room;
  const starts = [area.x, ...taken.flatMap(({ box }) => [box.x, box.x + box.w])].map(x => x + gap);
  for (const x of starts.sort((a, b) => a - b)) {
    const found = slideDown({ x, y: area.y + gap, w, h }, room);
    if (found) return found;
  }
  return undefined;
}
