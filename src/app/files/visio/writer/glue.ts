/*
 * Ties the ends of a line to shapes on its page. Each end that has a numbered target gets formulas
 * for its X and Y cells, and a Connect entry is added to the job's list.
 */
import type { ConnEnd } from '../../../core/types/index.ts';
import type { PageJob } from './page-job.ts';
import { attributes, type Cells } from './sheet.ts';

/** Notes what the ends of a line are glued to on its page, and has them follow that. */
export function glueEnds(job: PageJob, cells: Cells, id: string, ends: { begin?: ConnEnd; end?: ConnEnd }): void {
  for (const [glue, end, FromPart, walk] of [
    [ends.begin, 'Begin', 9, '_WALKGLUE(BegTrigger,EndTrigger,WalkPreference)'],
    [ends.end, 'End', 12, '_WALKGLUE(EndTrigger,BegTrigger,WalkPreference)'],
  ] as const) {
    // An end that is free, or whose shape has no number on this page, keeps its plain place.
    const ToSheet = glue && job.numbers.get(glue.shape);
    if (ToSheet === undefined) continue;
    const { point } = glue!;
    let to = { ToCell: 'PinX', ToPart: 3 };
    let formula: string = walk;
    if (point === undefined) {
      cells.set(`${end.slice(0, 3)}Trigger`, 2, undefined, `_XFTRIGGER(Sheet.${ToSheet}!EventXFMod)`);
    } else {
      // Points count from 0, rows from 1: point 0 is "Connections.X1" with part 100.
      to = { ToCell: `Connections.X${point + 1}`, ToPart: 100 + point };
      const [x, y] = ['X', 'Y'].map(axis => `Sheet.${ToSheet}!Connections.${axis}${point + 1}`);
      formula = `PAR(PNT(${x},${y}))`;
    }
    cells.tie(`${end}X`, formula);
    cells.tie(`${end}Y`, formula);
    job.connects.push(
      `<Connect${attributes({ FromSheet: job.numbers.get(id), FromCell: `${end}X`, FromPart, ToSheet, ...to })}/>`,
    );
  }
}
