import { hasText } from '../model/rich-text.ts';
import { layoutText } from '../text/layout.ts';
import type { ConnPoint, Master, ResolvedGeom, Shape } from '../types/index.ts';

/** Points between a name and the end of a connector. */
const GAP = 1;

/** The connection points of a shape whose text stands below it: connectors from below end at the text. */
export function aroundName(geometry: ResolvedGeom, shape: Shape, master: Master | undefined): ConnPoint[] {
  const { cxn, text } = geometry;
  const { h, style } = shape;
  if (!(h > 0) || text.t < h - 1e-6 || !hasText(shape)) return cxn;
  const char = { ...master?.style?.char, ...style?.char };
  // Where nothing else was chosen, a name below grows downwards.
  const { vAlign = 'top', marginL = 4, marginR = 4, marginT = 4 } = { ...master?.style?.block, ...style?.block };
  const width = 72 * (text.r - text.l) - marginL - marginR;
  const para = { ...master?.style?.para, ...style?.para };
  const height = layoutText(shape.text!, char, para, width, 0, 'top').h / 72;
  const bottom = vAlign === 'top' ? text.t + marginT / 72 + height : (text.t + text.b + height) / 2;
  const y = (bottom + GAP / 72) / h;
  return cxn.map(point => {
    // Where lines come from all sides, some names begin to the right of the one from below.
    if (!point.dir || point.dir.y < 0.99 || point.x * shape.w < text.l) return point;
    // From the shoulders of a circle lines lead to the side: below it they would stand off the middle of the name.
    const isShoulder = point.y < 1 - 1e-6 && Math.abs(point.x - 0.5) > 0.1;
    return isShoulder ? { ...point, dir: { x: Math.sign(point.x - 0.5), y: 0 } } : { ...point, y };
  });
}
