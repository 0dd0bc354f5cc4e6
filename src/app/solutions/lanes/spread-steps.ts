import type { Point } from '../../core/types/index.ts';

/** A step of a chart that is being turned: where its middle will be, its new size, and its old one. */
export interface TurnedStep {
  /** Along the lanes. */
  at: number;
  across: number;
  length: number;
  breadth: number;
  was: { middle: Point; w: number; h: number };
}

/** Inches between two steps that would else lie closer together or on each other. */
const GAP = 0.2;
/** Steps whose middles differ by less stand in one row, and stay so. */
const IN_ROW = 0.05;

/** Whether two steps stood apart before. */
const wereApart = ({ was: a }: TurnedStep, { was: b }: TurnedStep): boolean =>
  Math.abs(a.middle.x - b.middle.x) >= (a.w + b.w) / 2 || Math.abs(a.middle.y - b.middle.y) >= (a.h + b.h) / 2;

/**
 * Steps are wider than high, so that those which stood one below the other may not find room beside each other. Gives how much
 * further along its lanes a place of the turned chart goes for them: rows stay rows, and nothing comes closer.
 */
export function spreadSteps(steps: readonly TurnedStep[]): (at: number) => number {
  const rows: { at: number; further: number; steps: TurnedStep[] }[] = [];
  for (const step of [...steps].sort((a, b) => a.at - b.at)) {
    let row = rows.at(-1);
    if (!row || step.at - row.at > IN_ROW) {
      row = { at: step.at, further: row?.further ?? 0, steps: [] };
      rows.push(row);
    }
    for (const before of rows.slice(0, -1)) {
      for (const other of before.steps) {
        const isMet = Math.abs(other.across - step.across) < (other.breadth + step.breadth) / 2;
        const lacks = (other.length + step.length) / 2 + GAP - (step.at - other.at);
        if (isMet && lacks > 0 && wereApart(other, step)) row.further = Math.max(row.further, before.further + lacks);
      }
    }
    row.steps.push(step);
  }
  return at => {
    const next = rows.findIndex(row => row.at >= at);
    const [before, after] = [rows.at(next - 1), rows[next]];
    if (!after) return before?.further ?? 0;
    if (next === 0 || !before) return 0;
    return before.further + ((after.further - before.further) * (at - before.at)) / (after.at - before.at);
  };
}
