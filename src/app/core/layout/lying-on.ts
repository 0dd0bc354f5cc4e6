import { PlaceIndex } from '../geometry/place-index.ts';
import { centerOf, inflateRect, pointInRect, rectsIntersect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { isInk } from '../model/ink.ts';
import { isBareGroup } from '../pages/delete.ts';
import type { Page, Rect, Shape } from '../types/index.ts';
import { connectedOn } from './connected.ts';
import { isNode } from './is-node.ts';
import { addRemarks } from './remarks.ts';

/** What lies on a shape is no longer than this part of its sides. */
const LARGEST = 0.5;
/** A text above a shape that names it is less than so many times as wide. */
const TITLE = 3;
/** Inches between a shape and the text below or above it that names it, at most. */
const NAME_GAP = 0.25;

/** For each shape on which others lie these, and for each of these that shape. */
interface Lying {
  /** Of two shapes alike below another, the order of the page decides. */
  root: Page['root'];
  on: ReadonlyMap<string, readonly string[]>;
  carriers: ReadonlyMap<string, string>;
}

const known = new WeakMap<Page['shapes'], Lying>();

/**
 * What lies on a shape of a plain page and is joined to nothing, such as a number on a step, or a name right below or above it, and the
 * remarks beside it.
 */
export const lyingOn = (page: Page, id: string): readonly string[] => lyingIn(page).on.get(id) ?? [];

/** Whether a shape belongs to another one in this way. */
export const liesOnOther = (page: Page, id: string): boolean => lyingIn(page).carriers.has(id);

function lyingIn(page: Page): Lying {
  let lying = known.get(page.shapes);
  if (lying?.root !== page.root) {
    lying = allLying(page);
    known.set(page.shapes, lying);
  }
  return lying;
}

function allLying(page: Page): Lying {
  const joined = connectedOn(page);
  const boxes = page.root.flatMap(id => {
    const shape = page.shapes[id];
    return shape && (isNode(shape) || (isInk(shape) && !shape.parent)) && !shape.cont
      ? [{ shape, r: shapeBounds(page, shape) }]
      : [];
  });
  const places = new PlaceIndex(boxes);
  const carriers = new Map<string, string>();
  for (const { shape, r } of boxes) {
    if (joined.has(shape.id)) continue;
    const under = places
      .near(inflateRect(r, NAME_GAP))
      .filter(other => !isInk(other.shape) && isOn(shape, r, other.shape, other.r) && !isBetween(page, other.shape, r));
    const gap = (other: Rect) => Math.max(0, other.y - r.y - r.h, r.y - other.y - other.h);
    const [nearest] = under.sort((a, b) => gap(a.r) - gap(b.r) || a.r.w * a.r.h - b.r.w * b.r.h);
    if (nearest) carriers.set(shape.id, nearest.shape.id);
  }
  addRemarks(boxes, places, joined, carriers);
  const on = new Map<string, string[]>();
  for (const id of carriers.keys()) {
    let carrier = id;
    for (let next = carriers.get(id); next !== undefined; next = carriers.get(next)) carrier = next;
    on.set(carrier, [...(on.get(carrier) ?? []), id]);
  }
  return { root: page.root, on, carriers };
}

/** Whether a box lies beside all members of a group that draws nothing itself. */
function isBetween(page: Page, group: Shape, r: Rect): boolean {
  if (!isBareGroup(undefined, group)) return false;
  const members = (group.children ?? []).flatMap(id => page.shapes[id] ?? []);
  return !members.some(member => rectsIntersect(inflateRect(shapeBounds(page, member), NAME_GAP), r));
}

/** Whether a shape belongs to another one: a mark or a text on it, or a name below or above it. */
function isOn(shape: Shape, r: Rect, other: Shape, box: Rect): boolean {
  if (shape === other || shape.memberOf !== other.memberOf || other.beh?.isTextBox) return false;
  const middle = centerOf(r);
  if (!shape.beh?.isTextBox) {
    return r.w < LARGEST * box.w && r.h < LARGEST * box.h && pointInRect(box, middle);
  }
  const isInLine = Math.abs(middle.x - centerOf(box).x) < box.w / 4;
  // What is wider and stands above is the title of the drawing.
  const isName = middle.y > box.y + box.h / 2 || r.w < TITLE * box.w;
  return r.h < box.h && (pointInRect(box, middle) || (isInLine && isName));
}
