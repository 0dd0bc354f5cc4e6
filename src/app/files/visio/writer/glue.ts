import type { ConnEnd } from '../../../core/types/index.ts';
import type { PageJob } from './page-job.ts';
import { attributes } from './sheet.ts';

/** Notes what the ends of a line are glued to on its page. */
export function glueEnds(job: PageJob, id: string, ends: { begin?: ConnEnd; end?: ConnEnd }): void {
  for (const [glue, FromCell, FromPart] of [
    [ends.begin, 'BeginX', 9],
    [ends.end, 'EndX', 12],
  ] as const) {
    const ToSheet = glue && job.numbers.get(glue.shape);
    if (ToSheet === undefined) continue;
    const { point } = glue!;
    const to =
      point === undefined
        ? { ToCell: 'PinX', ToPart: 3 }
        : { ToCell: `Connections.X${point + 1}`, ToPart: 100 + point };
    job.connects.push(
      `<Connect${attributes({ FromSheet: job.numbers.get(id), FromCell, FromPart, ToSheet, ...to })}/>`,
    );
  }
}
