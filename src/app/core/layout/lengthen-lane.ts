import { shapeBounds } from '../model/frame.ts';
import type { Page } from '../types/index.ts';
import { plain } from '../update.ts';

/** Inches between the end of a lane and its last step. */
const BEYOND = 0.25;

/** Has a lane of a draft page hold what ends at a place along it; its chart follows. */
export function lengthenLane(page: Page, id: string, end: number): void {
  const now = plain(page);
  const [at, size] = now.shapes[id]!.sol?.dir === 'v' ? (['y', 'h'] as const) : (['x', 'w'] as const);
  const box = shapeBounds(now, now.shapes[id]!);
  const missing = end + BEYOND - box[at] - box[size];
  if (missing <= 0) return;
  const lane = page.shapes[id]!;
  lane[size] += missing;
  lane[at] += missing / 2;
}
