/*
 * Once an edit is finished, finds the shapes whose container changed and gives the flows at them
 * another master if they now cross between pools and didn't before, or the reverse. It compares
 * the page before the edit with a snapshot of the present one, and writes to the draft.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { withContainerMembers } from '../../core/pages/move.ts';
import { isBetweenPools, MESSAGE_FLOW, SEQUENCE_FLOWS } from '../../core/process/pools.ts';
import { processOf } from '../../core/process/steps.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';

/** A flow that was drawn within a pool becomes a message when one of its steps goes to another pool, and the other way round. */
recalcHooks.add(edit => {
  const { before, page, changed, doc, isGoingOn } = edit;
  if (!before || isGoingOn) return;
  const now = edit.now();
  const hasNewHome = (id: string) => {
    const [was, is] = [before.shapes[id], now.shapes[id]];
    return was !== undefined && is !== undefined && was.memberOf !== is.memberOf;
  };
  // Steps in a moved container keep their own memberOf, so they have to be added here.
  const moved = withContainerMembers(now, [...changed].filter(hasNewHome));
  if (moved.size === 0) return;
  const { incoming, outgoing, at } = processOf(now);
  // A set, as a flow between two moved steps is found from both ends.
  const flows = new Set([...moved].flatMap(id => [...(incoming.get(id) ?? []), ...(outgoing.get(id) ?? [])]));
  for (const { id, master = '', conn } of flows) {
    const [from, to] = [at(conn!.begin), at(conn!.end)];
    const [first, last] = [before.shapes[from?.id ?? ''], before.shapes[to?.id ?? '']];
    // Flows drawn or first joined to a new step in this edit have no earlier state to compare.
    if (!from || !to || !first || !last || !before.shapes[id]) continue;
    const isMessage = isBetweenPools(now, from, to);
    if (isMessage === isBetweenPools(before, first, last)) continue;
    // Other kinds of connectors keep their master.
    if (isMessage ? !SEQUENCE_FLOWS.has(master) : master !== MESSAGE_FLOW) continue;
    const next = builtinMaster(isMessage ? MESSAGE_FLOW : 'conn.dynamic')!;
    page.shapes[id]!.master = keepMaster(doc, next);
    changed.add(id);
  }
}, 'last');
