import { centerOf, inflateRect, pointInRect } from '../../core/geometry/rect.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isInk } from '../../core/model/ink.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { readPartKey } from './parts.ts';

const inkOn = idsOfKind(isInk);

/** Inches beside a bar at which ink still says something of it. */
const NEAR = 0.05;

/** What was drawn by hand on a bar goes where its task goes: it would mark another one. */
recalcHooks.add(edit => {
  const { before, changed } = edit;
  const ink = before ? inkOn(before).filter(id => before.shapes[id]!.parent === undefined && !changed.has(id)) : [];
  if (!before || ink.length === 0) return;
  const now = edit.now();
  const bars = [...changed].flatMap(id => {
    const [was, is] = [before.shapes[id], now.shapes[id]];
    if (!was || !is || readPartKey(was.sol?.gk)?.is !== 'bar') return [];
    const [from, to] = [shapeBounds(before, was), shapeBounds(now, is)];
    const [x, y] = [to.x - from.x, to.y - from.y];
    return x || y ? { area: inflateRect(from, NEAR), x, y } : [];
  });
  for (const id of ink) {
    const middle = centerOf(shapeBounds(before, before.shapes[id]!));
    const bar = now.shapes[id] && bars.find(({ area }) => pointInRect(area, middle));
    if (bar) edit.move([id], bar.x, bar.y);
  }
}, 'last');
