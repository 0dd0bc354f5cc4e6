import { fitBoxToPaths, replacePaths, strayBox } from '../../core/cells/new-outline.ts';
import { apply, invertMatrix } from '../../core/geometry/matrix.ts';
import { isSameRect, pointsBounds } from '../../core/geometry/rect.ts';
import { cornerPoints, localMatrix, worldMatrix } from '../../core/model/frame.ts';
import { mapLinePoints, shift } from '../../core/model/line-points.ts';
import { store } from '../../core/store/store.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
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

/** Gives a shape of a draft page the box of its paths; one that has other geometry or fills its box stays. */
function fitPaths(doc: Doc, page: Page, shape: Shape): void {
  const geom = geomOf(doc, shape);
  if (geom.t !== 'path') return;
  const box = strayBox(geom.paths);
  if (!box?.w || !box.h) return;
  const target = page.shapes[shape.id]!;
  replacePaths(doc, page, target, deepCopy(geom.paths));
  fitBoxToPaths(page, target);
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
        else if (shape.kind !== 'line') fitPaths(doc, page, shape);
      }
    });
  },
});
