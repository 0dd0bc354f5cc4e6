/*
 * Registers the commands that switch point editing on and off, delete a point and change the kind
 * of a segment. They share the selected vertex in the store and the shape that slots names as the
 * target; the work on the outline itself is done by functions in slots.
 */
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { def } from '../../ui/commands.ts';

def('editPoints', {
  label: 'Edit Points',
  icon: 'editPoints',
  checked: () => store.editPoints,
  run: () => {
    // A selected point doesn't outlast the mode, in either direction.
    store.vertexSel = null;
    store.set('editPoints', !store.editPoints);
  },
});

/** The shape of which a point was deleted last. */
let thinned: string | undefined;

/** Whether somebody deletes points of the selected shape one after another, and doesn't mean the shape. */
export const deletesPoints = (): boolean => store.editPoints && slots.editPointsTarget?.()?.id === thinned;

const selectedVertex = () => {
  const shape = store.vertexSel && slots.editPointsTarget?.();
  return shape ? { id: shape.id, vertex: store.vertexSel! } : null;
};

def('vertexDelete', {
  label: 'Delete Point',
  icon: 'trash',
  enabled: () => selectedVertex() !== null,
  run: () => {
    const { id, vertex } = selectedVertex()!;
    // Remembered for deletesPoints: a further Delete with no point selected then ends point
    // editing instead of deleting the shape.
    thinned = id;
    // Set inside the step and read right after it; it stays false when nothing could be removed.
    let removed = false;
    store.exec('Delete Vertex', (doc, page) => {
      removed = slots.deleteVertex?.(doc, page, page.shapes[id]!, vertex) ?? false;
    });
    if (!removed) store.showToast('An outline needs at least two points.');
    store.set('vertexSel', null);
  },
});

for (const [id, label, curve] of [
  ['segmentToLine', 'Convert to Line', false],
  ['segmentToCurve', 'Convert to Curve', true],
] as const) {
  def(id, {
    label,
    icon: curve ? 'spline' : 'line',
    enabled: () => selectedVertex() !== null,
    run: () => {
      const { id: shape, vertex } = selectedVertex()!;
      store.exec(label, (doc, page) => {
        slots.setSegmentKind?.(doc, page, page.shapes[shape]!, vertex, curve);
      });
    },
  });
}
