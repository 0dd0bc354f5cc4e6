import { AXES } from '../geometry/axes.ts';
import { centerOf } from '../geometry/rect.ts';
import { boundsOfIds } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { moveShapes } from '../pages/move.ts';
import type { Page } from '../types/index.ts';
import { plain } from '../update.ts';
import type { LayoutGraph } from './graph.ts';
import { isRemark } from './remarks.ts';

/** Inches between a step and its remark that has gone to another side of it. */
const GAP = 0.2;

/**
 * Puts remarks that stand before or behind some steps of a draft page in the direction of a layout, where its lines run, above
 * these or right of them; says whether one moved.
 */
export function remarksAside(page: Page, { hanging }: LayoutGraph, style: string): boolean {
  if (!/^(?:flow|tree)/.test(style)) return false;
  const isAcross = /-(?:lr|rl)$/.test(style);
  const [at, size, side, breadth] = AXES[isAcross ? 'x' : 'y'];
  const now = plain(page);
  let hasMoved = false;
  for (const [id, others] of hanging) {
    const step = shapeBounds(now, now.shapes[id]!);
    const remarks = others.filter(other => {
      const box = shapeBounds(now, now.shapes[other]!);
      const isBeside = box[at] + box[size] <= step[at] || step[at] + step[size] <= box[at];
      const isLevel = Math.abs(centerOf(box)[side] - centerOf(step)[side]) < step[breadth] / 2;
      return isRemark(now.shapes[other]!) && isBeside && isLevel;
    });
    const box = boundsOfIds(now, remarks);
    if (!box) continue;
    const to = { [at]: centerOf(step)[at] - box[size] / 2 };
    to[side] = isAcross ? step.y - GAP - box.h : step.x + step.w + GAP;
    moveShapes(page, remarks, to.x! - box.x, to.y! - box.y);
    hasMoved = true;
  }
  return hasMoved;
}
