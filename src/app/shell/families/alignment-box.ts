import { applyChange } from '../../core/cells/cell.ts';
import { apply, invertMatrix } from '../../core/geometry/matrix.ts';
import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { isSameRect, pointsBounds } from '../../core/geometry/rect.ts';
import { cornerPoints, localMatrix, worldMatrix } from '../../core/model/frame.ts';
import { mapLinePoints, shift } from '../../core/pages/line-points.ts';
import { store } from '../../core/store/store.ts';
import { geomOf, masterOf } from '../../core/style/geometry.ts';
import type { Doc, Matrix, Page, Rect, Shape } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';

/** Lengths and fractions that differ by less are equal. */
const TOLERANCE = 1e-6;

/** The size of a part of the shape's box, and the pin at which it lies where it is. */
function reboxed(shape: Shape, { x, y, w, h }: Rect): Partial<Shape> {
  const pin = { x: x + (shape.locX ?? 0.5) * w, y: y + (shape.locY ?? 0.5) * h };
  return { ...apply(localMatrix(shape), pin), w, h };
}

/** Gives a group of a draft page the box around its members. */
function fitGroup(now: Page, page: Page, group: Shape): void {
  const intoBox = invertMatrix(worldMatrix(now, group));
  const members = (group.children ?? []).flatMap(id => now.shapes[id] ?? []);
  const box = pointsBounds(members.flatMap(member => cornerPoints(now, member)).map(p => apply(intoBox, p)));
  if (!box.w || !box.h || isSameRect(box, { x: 0, y: 0, w: group.w, h: group.h }, TOLERANCE)) return;
  for (const { id, kind, x, y } of members) {
    const member = page.shapes[id]!;
    if (kind === 'line') mapLinePoints(member, shift(-box.x, -box.y));
    Object.assign(member, { x: x - box.x, y: y - box.y });
  }
  Object.assign(page.shapes[group.id]!, reboxed(group, box));
}

/** A shape whose box is that of its paths; nothing for one that has other geometry or fills its box. */
function fitPaths(doc: Doc, shape: Shape): Partial<Shape> | undefined {
  const geom = geomOf(doc, shape);
  if (geom.t !== 'path') return undefined;
  const { w, h, textBlock } = shape;
  const points = geom.paths.flatMap(({ segs }) => flattenPath(segs, 0.01)).flatMap(({ pts }) => pts);
  const box = pointsBounds(points);
  if (!box.w || !box.h || isSameRect(box, { x: 0, y: 0, w: 1, h: 1 }, TOLERANCE)) return undefined;

  const M: Matrix = [1 / box.w, 0, 0, 1 / box.h, -box.x / box.w, -box.y / box.h];
  const fromMaster = masterOf(doc, shape)?.conns;
  const conns = shape.conns ?? (Array.isArray(fromMaster) ? fromMaster : undefined);
  return {
    ...reboxed(shape, { x: box.x * w, y: box.y * h, w: box.w * w, h: box.h * h }),
    geom: { t: 'path', paths: geom.paths.map(path => ({ ...path, segs: transformSegs(path.segs, M) })) },
    vgeom: undefined,
    ...(conns && { conns: conns.map(point => ({ ...point, ...apply(M, point) })) }),
    ...(textBlock && {
      textBlock: { ...textBlock, ...apply(M, textBlock), w: textBlock.w / box.w, h: textBlock.h / box.h },
    }),
  };
}

def('updateAlignmentBox', {
  label: 'Update Alignment Box',
  icon: 'crop',
  tip: 'Fit the selection box of the selected shapes to what they draw.',
  enabled: util.hasSel,
  run: () => {
    const { doc, docPage: now, selShapes } = store;
    store.exec('Update Alignment Box', (_, page) => {
      for (const shape of selShapes) {
        if (shape.kind === 'group' && shape.children?.length) fitGroup(now, page, shape);
        else if (shape.kind !== 'line') applyChange(page.shapes[shape.id]!, fitPaths(doc, shape) ?? {});
      }
    });
  },
});
