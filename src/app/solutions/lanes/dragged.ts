import { shapeBounds } from '../../core/model/frame.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';

/** Less than this is no difference, in inches. */
export const TOLERANCE = 1e-6;

export const isSame = (a: number, b: number): boolean => Math.abs(a - b) < TOLERANCE;

type Side = readonly [at: 'x' | 'y', size: 'w' | 'h'];

/** A lane or a phase of a chart, where an edit has left it. */
export interface Part {
  id: string;
  box: Rect;
  /** How far it was dragged as it is; 0 for one that stayed, or got another size. */
  by: number;
}

/** The parts of a chart with how far an edit has dragged them on an axis. `now` is the plain page after the edit. */
export function partsOf(before: Page, now: Page, parts: readonly Shape[], [at, size]: Side): Part[] {
  return parts.map(shape => {
    const box = shapeBounds(now, shape);
    const first = before.shapes[shape.id];
    const was = first && first !== shape && first.memberOf === shape.memberOf ? shapeBounds(before, first) : undefined;
    const by = was && isSame(was[size], box[size]) ? box[at] - was[at] : 0;
    return { id: shape.id, box, by: isSame(by, 0) ? 0 : by };
  });
}

/**
 * The ids of parts in the order in which they come now: one that is dragged passes another when it covers half of it. Those
 * that stood beside each other and are dragged together stay so.
 */
export function orderOf(parts: readonly Part[], [at, size]: Side): string[] {
  const from = ({ box, by }: Part) => box[at] - by;
  const places: { id: string; by: number; place: number }[] = [];
  for (const part of [...parts].sort((a, b) => from(a) - from(b))) {
    const { id, box, by } = part;
    const before = places.at(-1);
    const isTogether = before !== undefined && by !== 0 && isSame(before.by, by);
    const edge = by === 0 ? 0.5 : by > 0 ? 1 : 0;
    const place = isTogether && by < 0 ? before.place : box[at] + edge * box[size];
    if (isTogether && by > 0) for (const other of places) if (other.place === before.place) other.place = place;
    places.push({ id, by, place });
  }
  return places.sort((a, b) => a.place - b.place).map(({ id }) => id);
}
