import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { ConnEnd, ConnPoint, Page } from '../../core/types/index.ts';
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
        page.shapes[shape]!.conns = points.map((point, at) => (at === index ? withKind(point, kind) : deepCopy(point)));
      });
    },
  });
}

function withKind({ kind: _, ...point }: ConnPoint, kind: ConnPoint['kind']): ConnPoint {
  return kind ? { ...point, kind, dir: point.dir ?? null } : point;
}

def('cpDelete', {
  label: 'Delete Connection Point',
  icon: 'trash',
  enabled: hasPoint,
  run: () => {
    const { id, index, points } = selectedPoint()!;
    const glued = gluedTo(store.docPage, id);
    store.exec('Delete Connection Point', (_, page) => {
      page.shapes[id]!.conns = points.filter((_point, at) => at !== index).map(point => deepCopy(point));
      for (const other of glued) {
        const shape = page.shapes[other]!;
        for (const end of [shape.conn?.begin, shape.conn?.end, shape.oneD?.begin, shape.oneD?.end]) {
          if (end?.shape === id) forgetPoint(end, index);
        }
        if (shape.glue2d?.shape !== id) continue;
        if (shape.glue2d.point === index) delete shape.glue2d;
        else if (shape.glue2d.point > index) shape.glue2d.point--;
      }
    });
    store.set('cpSel', null);
  },
});

/** Shapes with an end or a side at a connection point of the given one. */
const gluedTo = (page: Page, id: string): string[] =>
  Object.values(page.shapes)
    .filter(({ conn, oneD, glue2d }) =>
      [conn?.begin, conn?.end, oneD?.begin, oneD?.end, glue2d].some(
        end => end?.shape === id && end.point !== undefined,
      ),
    )
    .map(shape => shape.id);

/** An end at the deleted point is glued to the shape as a whole; the points behind it move up by one. */
function forgetPoint(end: ConnEnd, index: number): void {
  if (end.point === index) delete end.point;
  else if (end.point !== undefined && end.point > index) end.point--;
}
