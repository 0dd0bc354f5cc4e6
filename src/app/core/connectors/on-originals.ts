import { inflateRect } from '../geometry/rect.ts';
import type { WorkPage } from '../model/work-page.ts';
import type { Page, Point, Rect } from '../types/index.ts';
import { obstacleOf, settledObstacles } from './route/obstacles.ts';

/** Inches between a copy and its original, at most, as long as it has not found its place. */
const NEAR = 0.6;
/** Less is no difference, in inches. */
const SAME = 1e-4;

const isSame = (a: number, b: number): boolean => Math.abs(a - b) < SAME;

/** Whether each of some boxes repeats one that stands on a settled page, all at the same distance, and lies on that. */
function repeatOthers(page: Page, boxes: readonly Rect[], isOther: (id: string) => boolean): boolean {
  const [first, ...others] = boxes;
  if (!first) return false;
  const standing = settledObstacles(page);
  const waysFrom = (box: Rect): Point[] =>
    standing
      .near(inflateRect(box, NEAR))
      .filter(({ id, r }) => isOther(id) && isSame(r.w, box.w) && isSame(r.h, box.h))
      .map(({ r }) => ({ x: box.x - r.x, y: box.y - r.y }));
  return waysFrom(first).some(
    ({ x, y }) =>
      Math.max(Math.abs(x), Math.abs(y)) < NEAR &&
      boxes.some(({ w, h }) => Math.abs(x) < w && Math.abs(y) < h) &&
      others.every(box => waysFrom(box).some(way => isSame(way.x, x) && isSame(way.y, y))),
  );
}

const NONE: ReadonlySet<string> = new Set();
const made = new WeakMap<WorkPage, ReadonlySet<string>>();
const left = new WeakMap<WorkPage, boolean>();

/**
 * The shapes that an edit has made and that still lie on those that they are copies of, as Duplicate leaves them: nothing
 * makes way for them, nor they for anything, before they are in their place.
 */
export function copiesOnOriginals(work: WorkPage): ReadonlySet<string> {
  const { before, page, changed } = work;
  const known = made.get(work);
  if (known || !before) return known ?? NONE;
  const fresh = [...changed].filter(id => !before.shapes[id]);
  const boxes = fresh.flatMap(id => obstacleOf(page, id));
  const copies = repeatOthers(before, boxes, () => true) ? new Set(fresh) : NONE;
  made.set(work, copies);
  return copies;
}

/** Whether an edit takes such copies to their place, or takes their originals away from them. */
export function leavesOriginals(work: WorkPage): boolean {
  const { before, changed } = work;
  const known = left.get(work);
  if (known !== undefined || !before) return known ?? false;
  const boxes = [...changed].flatMap(id => (before.shapes[id] ? obstacleOf(before, id) : []));
  const isLeft = repeatOthers(before, boxes, id => !changed.has(id));
  left.set(work, isLeft);
  return isLeft;
}
