import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { relationBetween } from '../../core/process/beside-flow.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, Shape } from '../../core/types/index.ts';

const FLOW = 'conn.dynamic';

const relationOf = ({ shapes }: Page, { conn }: Shape): string | undefined =>
  relationBetween(FLOW, shapes[conn?.begin?.shape ?? ''], shapes[conn?.end?.shape ?? '']);

/** A flow whose end is led to a note or to data is an association from then on, and a flow again when it is led to a step. */
recalcHooks.add(({ before, base, page, changed, doc, isGoingOn }) => {
  if (!before || isGoingOn) return;
  for (const id of changed) {
    const [was, is] = [before.shapes[id], base.shapes[id]];
    if (!was?.conn || !is?.conn || was.master !== is.master) continue;
    const ends = [is.conn.begin?.shape, is.conn.end?.shape];
    const isLedElsewhere = ends[0] !== was.conn.begin?.shape || ends[1] !== was.conn.end?.shape;
    // What is new was put into the flow.
    if (!isLedElsewhere || !ends.every(end => end !== undefined && before.shapes[end])) continue;
    const [old, relation] = [relationOf(before, was), relationOf(base, is)];
    if (old === relation || is.master !== (old ?? FLOW)) continue;
    page.shapes[id]!.master = keepMaster(doc, builtinMaster(relation ?? FLOW)!);
  }
});
