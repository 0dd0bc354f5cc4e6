import { lerpPoint, pointInRect } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { HANDLE_SIZE } from './handle.tsx';
import { labelOnScreen } from './label-box.ts';

/** Where the handle of a leg may stand, as parts of the leg, the best place first. */
const ON_LEG = [0.5, 0.35, 0.65, 0.25, 0.75, 0.15, 0.85];

/** Where the handles of a selected line stand, in canvas pixels. */
export interface LinePlaces {
  ends: Record<'begin' | 'end', Point>;
  /** Those that move a leg, from the second one on. */
  legs: { at: Point; isLevel: boolean }[];
  /** The one that moves the text. */
  label?: Point;
}

export function linePlaces(page: Page, line: Shape): LinePlaces {
  const points = pageRoutePoints(page, line).map(toScreen);
  const { conn } = line;
  const inner = conn?.dynamic && conn.route === 'rightAngle' ? points.slice(1, -2) : [];
  const label = labelOnScreen(page, line);
  /** The middle of a leg, or the place nearest to it that the label leaves free. */
  const placeOn = (a: Point, b: Point) =>
    ON_LEG.map(t => lerpPoint(a, b, t)).find(at => !label || !pointInRect(label, at, HANDLE_SIZE)) ??
    lerpPoint(a, b, 0.5);
  return {
    ends: { begin: points[0]!, end: points.at(-1)! },
    legs: inner.map((p, i) => {
      const next = points[i + 2]!;
      return { at: placeOn(p, next), isLevel: Math.abs(p.y - next.y) < 0.5 };
    }),
    ...(label && { label: { x: label.x + label.w + HANDLE_SIZE, y: label.y } }),
  };
}
