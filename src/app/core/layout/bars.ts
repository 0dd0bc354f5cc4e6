import { shapeBounds } from '../model/frame.ts';
import { hasText } from '../model/rich-text.ts';
import { mayTurn, rotateShapes } from '../pages/turn.ts';
import type { Page } from '../types/index.ts';
import { plain } from '../update.ts';
import { connectedOn } from './connected.ts';
import { flowOf } from './flow.ts';

/** A bar at which flows part or join is at least so many times as long as thick. */
const BAR = 8;

/** The bars among some shapes of a plain page that lie along an axis. */
const barsAlong = (page: Page, ids: readonly string[], axis: 'x' | 'y'): string[] =>
  ids.filter(id => {
    const shape = page.shapes[id]!;
    const { w, h } = shapeBounds(page, shape);
    const isBar = axis === 'x' ? w > BAR * h : h > BAR * w;
    return isBar && shape.kind === 'shape' && !shape.cont && !shape.sol && !hasText(shape) && mayTurn(shape);
  });

/** Turns the bars among some shapes of a draft page so that they stand across the flow of a layout; says whether one did. */
export function turnBars(page: Page, ids: readonly string[], style: string): boolean {
  const flow = flowOf(style);
  if (!flow) return false;
  const now = plain(page);
  const joined = connectedOn(now);
  const bars = barsAlong(now, ids, flow.x === 0 ? 'y' : 'x').filter(id => joined.has(id));
  for (const id of bars) rotateShapes(page, [id], (now.shapes[id]!.angle ?? 0) > 0 ? -90 : 90);
  return bars.length > 0;
}
