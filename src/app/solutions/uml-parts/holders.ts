import { rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { sendBehind, setContainer } from '../../core/pages/containers.ts';
import { isOpen } from '../../core/pages/drop-target.ts';
import { dropHooks, recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';

/** What is drawn round classes, use cases, actions, states and artifacts. */
const HOLDERS = new Set(['uml.package', 'uml.system', 'uml.act.partition', 'uml.st.composite', 'uml.dep.node']);

const isPart = ({ master = '', cont }: Shape): boolean => master.startsWith('uml.') && (!cont || HOLDERS.has(master));

/** The parts that lie wholly in a holder and in no other container than it does. */
function partsIn(page: Page, holder: Shape): string[] {
  const box = shapeBounds(page, holder);
  return page.root.filter(id => {
    const shape = page.shapes[id]!;
    if (id === holder.id || !isPart(shape) || shape.kind === 'line' || shape.memberOf !== holder.memberOf) return false;
    return rectInside(shapeBounds(page, shape), box);
  });
}

/** The lowest part that a new holder may lie behind. What is as large as it and under it would hide it then. */
function lowestPart(page: Page, holder: Shape): string | undefined {
  const box = shapeBounds(page, holder);
  const under = page.root.findLastIndex(id => {
    const shape = page.shapes[id]!;
    if (id === holder.id || shape.kind === 'line') return false;
    const other = shapeBounds(page, shape);
    return id === holder.memberOf || (other.w * other.h > box.w * box.h - 1e-6 && rectsIntersect(other, box));
  });
  return page.root.slice(under + 1).find(id => id !== holder.id && isPart(page.shapes[id]!));
}

/** What is dropped on parts or pulled round them later would hide them: it comes to lie behind them, and holds those in it. */
dropHooks.add((id, master) => {
  const { docPage: now } = store;
  if (!HOLDERS.has(master.id) || !now.root.includes(id)) return;
  const first = lowestPart(now, now.shapes[id]!);
  if (!first) return;
  const above = new Set(now.root.slice(now.root.indexOf(first)));
  const held = partsIn(now, now.shapes[id]!).filter(part => above.has(part));
  const recipe = (_: Doc, page: Page) => {
    sendBehind(page, id, first);
    for (const part of held) setContainer(page, part, id);
  };
  store.exec(`Drop ${master.name}`, recipe, { arranges: true });
});

/** It also holds the parts that it was pulled round. */
recalcHooks.add(({ before, page, changed, base, isGoingOn }) => {
  if (!before || isGoingOn) return;
  for (const id of [...changed]) {
    const [was, is] = [before.shapes[id], base.shapes[id]];
    if (!was || !is?.cont || !HOLDERS.has(is.master ?? '') || (is.w <= was.w && is.h <= was.h)) continue;
    // It may also have grown with what it holds.
    if (!isOpen(base, is) || is.cont.members.some(member => changed.has(member))) continue;
    for (const part of partsIn(base, is)) {
      if (changed.has(part)) continue;
      setContainer(page, part, id);
      changed.add(part);
    }
  }
}, 'first');
