/*
 * Starts from a shape's visual bounds, grows them by the reach of its line, and joins on a
 * rectangle for an outer shadow, a glow and a reflection, then does the same for its members by
 * recursion. Sizes of effects and lines come in points and are divided by 72, as the result is in
 * inches of the page.
 */
import { apply } from '../core/geometry/matrix.ts';
import { pathBounds } from '../core/geometry/path.ts';
import { inflateRect, pointsBounds, unionRect } from '../core/geometry/rect.ts';
import { worldMatrix } from '../core/model/frame.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { visualBounds } from '../core/style/geometry.ts';
import { themeOf } from '../core/theme/resolve.ts';
import type { Doc, LineStyle, Page, Rect, Shape } from '../core/types/index.ts';
import { reflectionPlace } from './effects.tsx';
import { lineEndShape } from './line-ends.tsx';
import { lineWeight } from './stroke.tsx';

/** The rectangle of the page that a shape covers with the width of its lines, their ends, and the effects around it. */
export function effectBounds(doc: Doc, page: Page, shape: Shape): Rect {
  const { line, effects } = effectiveStyle(doc, shape, themeOf(doc, page));
  const { shadow, glow, reflection } = effects;
  const box = inflateRect(visualBounds(doc, page, shape), lineReach(line));
  // `box` stays as it is while `all` grows, so the shadow and the glow are both measured from the
  // lined shape and do not add up.
  let all = box;
  if (shadow?.type === 'outer') {
    const { dx = 0, dy = 0, blur = 0 } = shadow;
    // The offset is added along the axes of the page without turning it, because shadows fall to
    // one side of the page however the shape stands.
    all = unionRect(all, inflateRect({ ...box, x: box.x + dx / 72, y: box.y + dy / 72 }, blur / 72));
  }
  if (glow?.size && shape.kind !== 'line') all = unionRect(all, inflateRect(box, (1.5 * glow.size) / 72));
  if (reflection?.size && shape.kind !== 'line') {
    const { top, height } = reflectionPlace(page, shape, reflection);
    const M = worldMatrix(page, shape);
    // The place of a reflection is given in the shape's own box, so its corners have to go through
    // the world matrix before they can be joined with page rectangles.
    const corners = [0, shape.w].flatMap(x => [top, top + height].map(y => apply(M, { x, y })));
    all = unionRect(all, pointsBounds(corners));
  }
  for (const id of shape.children ?? []) {
    const member = page.shapes[id];
    if (member && !member.hidden) all = unionRect(all, effectBounds(doc, page, member));
  }
  return all;
}

/** How far a line and its ends reach to the side, in inches. */
function lineReach(line: LineStyle): number {
  if (!line.pattern) return 0;
  const weight = lineWeight(line);
  const ends = [
    [line.beginArrow, line.beginArrowSize],
    [line.endArrow, line.endArrowSize],
  ].map(([id, size]) => {
    // Laid along the x axis, an end has its full width across the line as the height of its
    // bounds, which is halved below. A line of 36 points without ends reaches 0 + 36 / 72 / 2 =
    // 0.25 inches.
    const end = lineEndShape(id, size, weight, { x: 0, y: 0 }, { x: 1, y: 0 });
    return (end && pathBounds(end.segs)?.h) ?? 0;
  });
  return Math.max(...ends) / 2 + weight / 72 / 2;
}
