import { AXES } from '../geometry/axes.ts';
import { centerOf, unionRect } from '../geometry/rect.ts';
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
 * these or right of them, or else on the other side if less stands there; says whether one moved.
 */
export function remarksAside(page: Page, { hanging, edges }: LayoutGraph, style: string): boolean {
  if (!/^(?:flow|tree)/.test(style)) return false;
  const isAcross = /-(?:lr|rl)$/.test(style);
  const [at, size, side, breadth] = AXES[isAcross ? 'x' : 'y'];
  // Lines come into a step on the side where the others before it stand, and leave it on the other one.
  const ends = [new Set(edges.map(({ b }) => b)), new Set(edges.map(({ a }) => a))] as const;
  const [above, below] = /-(?:bt|rl)$/.test(style) ? [ends[1], ends[0]] : ends;
  let hasMoved = false;
  for (const [id, others] of hanging) {
    for (const isAbove of [true, false]) {
      if (!(isAbove ? above : below).has(id)) continue;
      const now = plain(page);
      const step = shapeBounds(now, now.shapes[id]!);
      const remarks = others.filter(other => {
        const middle = centerOf(shapeBounds(now, now.shapes[other]!));
        const isThere = isAbove ? middle[at] < step[at] : middle[at] > step[at] + step[size];
        const isLevel = Math.abs(middle[side] - centerOf(step)[side]) < step[breadth] / 2;
        return isRemark(now.shapes[other]!) && isThere && isLevel;
      });
      const box = boundsOfIds(now, remarks);
      if (!box) continue;
      const rest = others.filter(other => !remarks.includes(other));
      const all = unionRect(step, boundsOfIds(now, rest))!;
      const [before, behind] = [step[side] - all[side], all[side] + all[breadth] - step[side] - step[breadth]];
      const isBefore = isAcross ? before <= behind : before < behind;
      const to = { [at]: centerOf(step)[at] - box[size] / 2 };
      to[side] = isBefore ? all[side] - GAP - box[breadth] : all[side] + all[breadth] + GAP;
      moveShapes(page, remarks, to.x! - box.x, to.y! - box.y);
      hasMoved = true;
    }
  }
  return hasMoved;
}
