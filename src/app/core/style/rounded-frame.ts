import { flattenPath } from '../geometry/path.ts';
import type { Doc, Segments, Shape } from '../types/index.ts';
import { inheritedStyle } from './effective.ts';
import { geomOf, masterOf } from './master.ts';

const SLIGHT = 1e-3;

/** Whether a path is the rectangle around the box of a shape. */
function isFrame(segs: Segments, { w, h }: Shape): boolean {
  const [outline, ...others] = flattenPath(segs, 0.02);
  if (!outline || others.length > 0 || outline.pts.length < 4 || outline.pts.length > 5) return false;
  const isEdge = (at: number, length: number) => Math.abs(at) < SLIGHT || Math.abs(at - length) < SLIGHT;
  return outline.pts.every(({ x, y }) => isEdge(x, w) && isEdge(y, h));
}

/**
 * Whether the corners of a path are rounded where its shape's lines are. A theme rounds outlines and frames, not what tells
 * something by its form, such as the columns of a chart or the parts of a symbol; who rounds a shape himself rounds all of it.
 */
export function isRounded(doc: Doc, shape: Shape, segs: Segments): boolean {
  const master = masterOf(doc, shape);
  const { t } = geomOf(doc, shape, master);
  const isOutline = t === 'preset' || (t === 'path' && !master && shape.part === undefined);
  if (isOutline || (shape.style?.line?.rounding ?? inheritedStyle(doc, shape, master).line?.rounding) !== undefined)
    return true;
  return t !== 'icon' && isFrame(segs, shape);
}
