/*
 * When a fragment is dropped, looks for the lowest sequence message whose bounds meet its own, and
 * sends the fragment behind that one.
 */
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { sendBehind } from '../../core/pages/containers.ts';
import { dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';

/** A fragment that is dropped on messages lies behind them: its operator would cover their texts. */
dropHooks.add((id, master) => {
  const { docPage: now } = store;
  const fragment = now.shapes[id];
  // Only shapes directly on the page are compared, as the order is that of its root list.
  if (!fragment?.sol?.frag || !now.root.includes(id)) return;
  const box = shapeBounds(now, fragment);
  const first = now.root.find(other => {
    const shape = now.shapes[other]!;
    const isMessage = shape.kind === 'line' && shape.master?.startsWith('uml.seq.');
    return isMessage && rectsIntersect(shapeBounds(now, shape), box);
  });
  // One that already lies behind the message needs no further step.
  if (!first || now.root.indexOf(first) > now.root.indexOf(id)) return;
  store.exec(`Drop ${master.name}`, (_, page) => sendBehind(page, id, first), { arranges: true });
});
