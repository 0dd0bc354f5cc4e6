import { idsOfKind } from '../../core/model/found-on-page.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { isActivation, isLifeline } from './activation.ts';

/** What says something of one lifeline only. */
const PARTS = new Set(['uml.seq.self', 'uml.seq.destroy']);

const lifelines = idsOfKind(isLifeline);

/** Activations, calls to itself and its end go with a lifeline that is deleted: they would hang in the air. */
recalcHooks.add(({ doc, before, page, base }) => {
  if (!before || before.root === base.root) return;
  const left = lifelines(before).flatMap(id => (base.shapes[id] ? [] : (before.shapes[id]!.cont?.members ?? [])));
  const parts = left.filter(id => {
    const shape = base.shapes[id];
    return shape && !shape.memberOf && (isActivation(shape) || PARTS.has(shape.master ?? ''));
  });
  if (parts.length > 0) deleteShapes(page, parts, { doc, ofItself: true });
}, 'first');
