/*
 * Registers the commands that set the type of the selected connection point or delete it. Each
 * reads the selection anew through selectedPoint, so it is disabled once the shape or the numbered
 * point is gone, and writes its change as one named step of the store.
 */
import { deleteConnPoint } from '../../core/cells/connection-point.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { ConnPoint } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { def } from '../../ui/commands.ts';

/** The selected connection point: its shape, its number, and the shape's points as they are resolved now. */
function selectedPoint() {
  const { cpSel, doc, docPage } = store;
  const shape = cpSel ? docPage.shapes[cpSel.id] : undefined;
  if (!cpSel || !shape) return null;
  const points = shapeGeometry(doc, shape).cxn;
  return points[cpSel.idx] ? { id: shape.id, index: cpSel.idx, points } : null;
}

const hasPoint = () => selectedPoint() !== null;

for (const [id, label, kind] of [
  ['cpInward', 'Inward', undefined],
  ['cpOutward', 'Outward', 'out'],
  ['cpInOut', 'Inward & Outward', 'inout'],
] as const) {
  def(id, {
    label,
    enabled: hasPoint,
    checked: () => {
      const point = selectedPoint();
      return point !== null && point.points[point.index]!.kind === kind;
    },
    run: () => {
      const { id: shape, index, points } = selectedPoint()!;
      if (points[index]!.kind === kind) return;
      store.exec('Connection Point Type', (_, page) => {
        // The whole resolved list is written, not just the changed point, so that index means the
        // same point in the shape's own conns.
        page.shapes[shape]!.conns = points.map((point, at) => (at === index ? withKind(point, kind) : deepCopy(point)));
      });
    },
  });
}

/**
 * Without a kind the property is left out entirely; with one, a missing dir becomes null.
 */
function withKind({ kind: _, ...point }: ConnPoint, kind: ConnPoint['kind']): ConnPoint {
  return kind ? { ...point, kind, dir: point.dir ?? null } : point;
}

def('cpDelete', {
  label: 'Delete Connection Point',
  icon: 'trash',
  enabled: hasPoint,
  run: () => {
    const { id, index } = selectedPoint()!;
    store.exec('Delete Connection Point', (doc, page) => deleteConnPoint(doc, page, id, index));
    // The index would otherwise select the point that moves up into the gap.
    store.set('cpSel', null);
  },
});
