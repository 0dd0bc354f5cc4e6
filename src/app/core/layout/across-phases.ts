import { shapeBounds } from '../model/frame.ts';
import { mapLinePoints, refitLine } from '../model/line-points.ts';
import { resizeShape } from '../pages/size.ts';
import { isProcessStep } from '../process/steps.ts';
import type { Page, Shape } from '../types/index.ts';
import { plain } from '../update.ts';

/** What lies in a phase with less than this part of its length only touches it. */
const GOOD_PART = 0.2;

/** Where something begins and ends along the lanes of its chart. */
export interface Span {
  start: number;
  end: number;
}

/**
 * The phases that a shape lies in, by their numbers: mostly the one around its middle. What is longer than that, such as a curve
 * over several stages, and bars that were drawn across the line between two, lie in all that hold a good part of them.
 */
export function phasesUnder(shape: Shape, { start, end }: Span, phases: readonly Span[]): number[] {
  const middle = (start + end) / 2;
  const home = phases.findIndex(phase => phase.start <= middle && middle < phase.end);
  // Each row of a table names one phase.
  if (shape.sol?.dvId !== undefined) return home < 0 ? [] : [home];
  const isLong = home >= 0 && end - start > phases[home]!.end - phases[home]!.start;
  const isBar = isLong || !isProcessStep(shape);
  return phases.flatMap((phase, i) => {
    const part = Math.min(end, phase.end) - Math.max(start, phase.start);
    const isLargely = part > (phase.end - phase.start) / 2;
    return i === home || isLargely || (isBar && part > GOOD_PART * (end - start)) ? i : [];
  });
}

/** Where a place in or behind some phases goes when these get others; what ends at the line between two belongs to the first. */
export function alongWith(phases: readonly Span[], placed: readonly Span[]): (at: number, isEnd?: boolean) => number {
  return (at, isEnd = false) => {
    const i = phases.findIndex(({ end }) => (isEnd ? at <= end + 1e-6 : at < end - 1e-6));
    return i < 0 ? at + placed.at(-1)!.end - phases.at(-1)!.end : at + placed[i]!.start - phases[i]!.start;
  };
}

/** Has a shape of a draft page begin and end at places along an axis. */
export function stretchTo(page: Page, id: string, at: 'x' | 'y', { start, end }: Span): void {
  const shape = page.shapes[id]!;
  const now = plain(page);
  const size = at === 'x' ? 'w' : 'h';
  const box = shapeBounds(now, now.shapes[id]!);
  if (Math.abs(box[at] - start) < 1e-6 && Math.abs(box[at] + box[size] - end) < 1e-6) return;
  const by = (end - start) / Math.max(1e-6, box[size]);
  if (shape.kind === 'line') {
    mapLinePoints(shape, p => ({ ...p, [at]: start + (p[at] - box[at]) * by }));
    refitLine(shape);
    return;
  }
  const isAside = Math.abs((shape.angle ?? 0) % 180) === 90;
  const { w, h } = now.shapes[id]!;
  const isWidth = (at === 'x') !== isAside;
  const pin = { x: shape.x, y: shape.y, [at]: start + (shape[at] - box[at]) * by };
  resizeShape(page, shape, isWidth ? w * by : w, isWidth ? h : h * by, pin);
}
