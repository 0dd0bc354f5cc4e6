import { shapeBounds } from '../../core/model/frame.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { Leg } from './onto-connector.ts';
import { READABLE } from './room-on-line.ts';

/** Inches of wire that a symbol with leads leaves at least, both pieces together. */
const LEAST_WIRE = 0.02;
/** Inches between a part and a wire that doesn't go round it. */
const OFF_RAIL = 0.06;

/** Where a part was put into a wire: on which straight piece, and at which of its ends the wire ends, joined or free. */
export interface WirePlace {
  line: string;
  leg: Leg;
  ends: readonly [first: WireEnd, last: WireEnd];
}
export type WireEnd = 'joined' | 'free' | 'bend';

/**
 * Lets a part that was put into a plain wire slide along until it leaves something of the wire on both sides; a bend gives
 * way. At a free end it always does so, though it be too long: there the wire meets another one, such as a rail, which would
 * go round the part. Gives whether there was room.
 */
export function slideOnWire(doc: Doc, page: Page, step: string, { line, leg: [a, b], ends }: WirePlace): boolean {
  const now = plain(page);
  const at = Math.abs(a.x - b.x) < 1e-6 ? 'y' : 'x';
  if ((at === 'x' && Math.abs(a.y - b.y) > 1e-6) || !isPlainWire(doc, now, now.shapes[line]!)) return false;
  const box = shapeBounds(now, now.shapes[step]!);
  const size = box[at === 'x' ? 'w' : 'h'];
  const [low, high] = a[at] < b[at] ? ends : [ends[1], ends[0]];
  const more = (end: WireEnd) => (end === 'bend' ? size + 2 * READABLE : 0);
  const start = Math.min(a[at], b[at]) - more(low);
  const end = Math.max(a[at], b[at]) + more(high) - size;
  const hasRoom = end - start > LEAST_WIRE;
  if (!hasRoom && !ends.includes('free')) return false;
  const beside = Math.min((end - start) / 2, READABLE);
  const first = start + (low === 'free' ? Math.max(beside, OFF_RAIL) : beside);
  const last = end - (high === 'free' ? Math.max(beside, OFF_RAIL) : beside);
  const to = low === 'free' ? Math.max(first, Math.min(last, box[at])) : Math.min(last, Math.max(first, box[at]));
  if (Math.abs(to - box[at]) > 1e-6) page.shapes[step]![at] += to - box[at];
  return hasRoom;
}

/** Whether nothing is written on a wire: a connector without arrows to a symbol's own end, whose leads go on as it does. */
export function isPlainWire(doc: Doc, page: Page, line: Shape): boolean {
  if (hasText(line) || line.conn?.end?.point === undefined) return false;
  const { beginArrow = 0, endArrow = 0 } = effectiveStyle(doc, line, themeOf(doc, page)).line;
  return !beginArrow && !endArrow;
}
