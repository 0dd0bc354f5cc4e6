import { rectInside } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { sendBehind, setContainer } from '../../core/pages/containers.ts';
import { isOpen } from '../../core/pages/drop-target.ts';
import { dropHooks, recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';

/** What is drawn round classes, use cases, actions, states and artifacts. */
const HOLDERS = new Set(['uml.package', 'uml.system', 'uml.act.partition', 'uml.st.composite', 'uml.dep.node']);

const isPart = ({ master = '', cont }: Shape): boolean => master.startsWith('uml.') && !cont;

/** What holds others comes to lie behind the parts that are there: dropped on them or pulled round them it would hide them. */
dropHooks.add((id, master) => {
  const { root, shapes } = store.docPage;
  if (!HOLDERS.has(master.id) || !root.includes(id)) return;
  const first = root.find(other => isPart(shapes[other]!));
  if (first) store.exec(`Drop ${master.name}`, (_, page) => sendBehind(page, id, first), { arranges: true });
});

/** It holds the parts then that it was pulled round. */
recalcHooks.add(({ before, page, changed, base, isGoingOn }) => {
  if (!before || isGoingOn) return;
  for (const id of [...changed]) {
    const [was, is] = [before.shapes[id], base.shapes[id]];
    if (!was || !is?.cont || !HOLDERS.has(is.master ?? '') || (is.w <= was.w && is.h <= was.h)) continue;
    // It may also have grown with what it holds.
    if (!isOpen(base, is) || is.cont.members.some(member => changed.has(member))) continue;
    const [old, box] = [shapeBounds(before, was), shapeBounds(base, is)];
    for (const other of base.root) {
      const shape = base.shapes[other]!;
      if (!isPart(shape) || shape.kind === 'line' || shape.memberOf !== is.memberOf || changed.has(other)) continue;
      const place = shapeBounds(base, shape);
      if (!rectInside(place, box) || rectInside(place, old)) continue;
      setContainer(page, other, id);
      changed.add(other);
    }
  }
}, 'first');
