import type { ConnEnd, Page, Shape } from '../types/index.ts';

/** Ends what shapes of a draft page say about deleted ones. `base` is the page as the edit left it. */
export function releaseDeleted(page: Page, base: Page, deleted: ReadonlySet<string>, changed: Set<string>): void {
  if (base.readingOrder?.some(id => deleted.has(id))) {
    const order = base.readingOrder.filter(id => !deleted.has(id));
    if (order.length) page.readingOrder = order;
    else delete page.readingOrder;
  }

  const isGone = (end: ConnEnd | undefined): boolean => end !== undefined && deleted.has(end.shape);
  for (const id in base.shapes) {
    const was = base.shapes[id]!;
    const { conn, cont, oneD } = was;
    const draft = (): Shape => page.shapes[id]!;
    if (was.kind === 'line' && conn) {
      for (const end of ['begin', 'end'] as const) {
        if (!isGone(conn[end])) continue;
        delete draft().conn![end];
        changed.add(id);
      }
    }
    if (cont) {
      const members = cont.members.filter(member => !deleted.has(member) && base.shapes[member]);
      if (members.length < cont.members.length) {
        draft().cont!.members = members;
        changed.add(id);
      }
    }
    if (was.memberOf && deleted.has(was.memberOf)) delete draft().memberOf;
    if (was.callout?.target && deleted.has(was.callout.target)) delete draft().callout!.target;
    if (was.glue2d && deleted.has(was.glue2d.shape)) delete draft().glue2d;
    if (isGone(oneD?.begin)) delete draft().oneD!.begin;
    if (isGone(oneD?.end)) delete draft().oneD!.end;
  }
}
