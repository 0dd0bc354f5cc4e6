import { store } from '../../core/store/store.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { overlay } from '../gesture/feedback.ts';
import { type SnapOptions, snapFull } from '../snap/snap-point.ts';

const SILENT = new Set(['grid', 'ruler']);

/** Snaps the pointer and shows to what. */
export function snapDragPoint(page: Page, p: Point, options?: SnapOptions): Point {
  const snapped = snapFull(page, p, options);
  overlay.guides = snapped.lines;
  const { kind } = snapped;
  if (kind) {
    const label = SILENT.has(kind) ? undefined : kind[0]!.toUpperCase() + kind.slice(1);
    if (label) overlay.snap = { p: snapped.p, label };
  }
  return snapped.p;
}

/** Inches below which a shape counts as flat. */
const FLAT = 0.02;

/**
 * The place of a corner that was snapped away from where the pointer has it. On an axis where it would come onto the
 * opposite corner, and leave nothing of the shape, it stays at the pointer.
 */
export function unflattened(snapped: Point, pointer: Point, opposite: Point): Point {
  const isFlat = (axis: 'x' | 'y') => Math.abs(snapped[axis] - opposite[axis]) < FLAT;
  const [x, y] = [isFlat('x'), isFlat('y')];
  // What it no longer lies on isn't shown.
  if (x || y) overlay.guides = overlay.guides?.filter(({ x1, x2 }) => !(x1 === x2 ? x : y));
  return { x: x ? pointer.x : snapped.x, y: y ? pointer.y : snapped.y };
}

/** Turns a direction to the nearest multiple of 45 degrees and keeps its length. */
export function constrainAngle(from: Point, to: Point): Point {
  const length = Math.hypot(to.x - from.x, to.y - from.y);
  const angle = (Math.round(Math.atan2(to.y - from.y, to.x - from.x) / (Math.PI / 4)) * Math.PI) / 4;
  return { x: from.x + Math.cos(angle) * length, y: from.y + Math.sin(angle) * length };
}

/** Canvas pixels within which ends of lines find what they are glued to, whatever the strength of snapping. */
export const GLUE_REACH = 10;

export const isGlueOn = (): boolean => store.view.glue;
