import { centerOf, inflateRect, pointInRect, rectsIntersect } from '../../core/geometry/rect.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { writingRules } from '../../core/registries/rules.ts';
import { isFrame, titleBarOf } from './chart.ts';

/** Inches that connectors stay below a title at least: on its edge, they couldn't be seen. */
const BELOW = 0.05;

const framesOn = idsOfKind(shape => isFrame(shape) && !shape.hidden && !shape.angle);

/**
 * What joins two steps of a chart keeps below its title bar, also where nothing is written there, and below its upper edge
 * where it has none: above, it would leave the chart. Where the steps are counts, for one that is dragged belongs to no lane.
 */
writingRules.push((page, { conn }) => {
  const frames = framesOn(page);
  if (frames.length === 0 || !conn?.begin || !conn.end) return [];
  const ends = [conn.begin, conn.end].flatMap(end => {
    const step = page.shapes[topAncestor(page, end.shape)];
    return step ? shapeBounds(page, step) : [];
  });
  return frames.flatMap(id => {
    const frame = page.shapes[id]!;
    const box = shapeBounds(page, frame);
    const title = { ...box, h: titleBarOf(frame) };
    const isWithin = ends.every(end => pointInRect(box, centerOf(end)) && !rectsIntersect(end, title));
    return isWithin ? inflateRect(title, BELOW) : [];
  });
});
