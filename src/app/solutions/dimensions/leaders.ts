/*
 * Moves the free ends of leaders after an edit, so that they follow the shapes they pointed at. A
 * recalculation hook picks the leaders that the edit left alone, looks up what their ends held on
 * the page before it, and asks `gone` for the new places. It writes those to the draft page and
 * adds the leader to `changed`.
 */
import { pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { intoFrame, routePoints } from '../../core/model/frame.ts';
import { withMembers } from '../../core/model/tree.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { type Edited, endsOf, gone } from './following.ts';
import { type Hold, pointedAt, shapesOf } from './holds.ts';

const isLeader = ({ kind, master = '' }: Shape): boolean => kind === 'line' && /^(ann|dim\.\w+)\.leader$/.test(master);

const leaders = shapesOfKind(isLeader);

/**
 * Keyed by the page before the edit, since holds are worked out from that page alone; they go when
 * it is collected.
 */
const known = new WeakMap<Page, Map<string, (Hold | undefined)[]>>();

/** What the free ends of a leader point at, kept for as long as an edit goes on. */
function pointedBefore({ doc, before }: Edited, line: Shape): (Hold | undefined)[] {
  const all = known.get(before) ?? new Map<string, (Hold | undefined)[]>();
  known.set(before, all);
  let holds = all.get(line.id);
  if (!holds) {
    const isGlued = [line.conn?.begin, line.conn?.end];
    // A glued end gets no hold, so the hook below keeps it at its old point.
    holds = endsOf(before, line).map((p, i) => (isGlued[i] ? undefined : pointedAt(doc, before, p)));
    all.set(line.id, holds);
  }
  return holds;
}

/** Leaders go on pointing at what they pointed at, also where they aren't glued. One that somebody moved is where it belongs. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  if (!before) return;
  const all = leaders(before, base, changed).filter(({ id }) => before.shapes[id] && !changed.has(id));
  if (all.length === 0) return;
  const now = edit.now();
  const edited: Edited = { doc, before, now, touched: withMembers(base, changed) };
  for (const { id } of all) {
    // Leaders inside a changed shape are in `touched` too, though not in `changed`.
    if (edited.touched.has(id)) continue;
    const was = endsOf(before, before.shapes[id]!);
    const ends = pointedBefore(edited, before.shapes[id]!).map((hold, i) => {
      const isMoved = hold && shapesOf(hold).some(shape => edited.touched.has(shape));
      return isMoved ? gone(edited, hold, was[i]!).to : was[i]!;
    });
    if (ends.every((end, i) => pointDistance(end, was[i]!) < 1e-6)) continue;
    const line = now.shapes[id]!;
    const [begin, end] = ends.map(p => intoFrame(now, line, p));
    // Bends are already in the line's own frame; only the ends need converting. Of four points,
    // the middle two stay.
    const route = [begin!, ...routePoints(line).slice(1, -1), end!].map(({ x, y }) => ({ x, y }));
    Object.assign(page.shapes[id]!, pointsBounds(route), { begin, end, route });
    changed.add(id);
  }
}, 'last');
