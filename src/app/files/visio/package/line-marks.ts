import { apply, rotateMatrix } from '../../../core/geometry/matrix.ts';
import { flattenPath } from '../../../core/geometry/path.ts';
import { nearestFraction, pointAtFraction } from '../../../core/geometry/polyline.ts';
import { centerOf, pointDistance, pointsBounds } from '../../../core/geometry/rect.ts';
import type { Point, Shape } from '../../../core/types/index.ts';
import type { Outline } from './read-outlines.ts';

/** A small figure that belongs to a line, such as the triangle that tells in which direction its name is read. */
export interface LineMark {
  /** In the coordinates of what the line stands in. */
  corners: readonly Point[];
  isRound: boolean;
  isFilled: boolean;
}

type Form = 'triangle' | 'diamond' | 'square' | 'circle';

/** Filled and hollow; triangles that look right, down, left and up. */
const SIGNS: Record<Form, readonly [string, string]> = {
  triangle: ['►▼◄▲', '▷▽◁△'],
  diamond: ['◆', '◇'],
  square: ['■', '□'],
  circle: ['●', '○'],
};

/** The line ends that look the same. */
const ENDS: Partial<Record<Form, readonly [number, number]>> = { triangle: [4, 14], diamond: [12, 21] };

/** The mark that outlines draw, in their own frame; nothing when they draw more than one simple figure. */
export function markOf([outline, ...more]: readonly Outline[], isFilled: boolean): LineMark | undefined {
  if (!outline || more.length) return undefined;
  const { segs, fill } = outline;
  const isRound = segs.some(([type]) => type === 2);
  const [line, ...others] = flattenPath(segs);
  if (!line || others.length) return undefined;
  const corners = line.pts.filter((p, i) => i === 0 || pointDistance(p, line.pts[i - 1]!) > 1e-6);
  if (corners.length > 1 && pointDistance(corners[0]!, corners.at(-1)!) < 1e-6) corners.pop();
  if (corners.length < 3 || (!isRound && corners.length > 4)) return undefined;
  return { corners, isRound, isFilled: isFilled && fill };
}

function formOf({ corners, isRound }: LineMark): Form {
  if (isRound) return 'circle';
  if (corners.length === 3) return 'triangle';
  const { x } = centerOf(pointsBounds(corners));
  const { w } = pointsBounds(corners);
  return corners.some(p => Math.abs(p.x - x) < w / 5) ? 'diamond' : 'square';
}

export function sizeOf({ corners }: LineMark): number {
  const { w, h } = pointsBounds(corners);
  return Math.max(w, h);
}

export const placeOf = ({ corners }: LineMark): Point => centerOf(pointsBounds(corners));

/** The way from the base of a triangle to its tip, which lies between its two sides of one length. */
function tipOf({ corners }: LineMark): Point {
  const sides = corners.map((tip, i) => {
    const [a, b] = [corners[(i + 1) % 3]!, corners[(i + 2) % 3]!];
    const way = { x: tip.x - (a.x + b.x) / 2, y: tip.y - (a.y + b.y) / 2 };
    return { way, skew: Math.abs(pointDistance(tip, a) - pointDistance(tip, b)) };
  });
  return sides.reduce((one, other) => (other.skew < one.skew - 1e-6 ? other : one)).way;
}

/** A way on the page as it is in a text that is turned by so many degrees. */
export const wayInText = (way: Point, angle: number): Point => apply(rotateMatrix(-angle), way);

/** The letter that looks like a mark in a text that is turned by so many degrees. */
export function signOf(mark: LineMark, angle: number): string {
  const form = formOf(mark);
  const signs = SIGNS[form][mark.isFilled ? 0 : 1];
  if (form !== 'triangle') return signs;
  const { x, y } = wayInText(tipOf(mark), angle);
  return signs[Math.abs(x) >= Math.abs(y) ? (x > 0 ? 0 : 2) : y > 0 ? 1 : 3]!;
}

/** Makes a mark that sits at an end of a line that line's end; gives whether it does. */
export function endWith(line: Shape, way: readonly Point[], mark: LineMark): boolean {
  const form = formOf(mark);
  const end = ENDS[form]?.[mark.isFilled ? 0 : 1];
  const [at, size] = [placeOf(mark), sizeOf(mark)];
  if (end === undefined || pointDistance(pointAtFraction(way, nearestFraction(way, at)).p, at) > size) return false;
  for (const [p, key] of [
    [way[0]!, 'beginArrow'],
    [way.at(-1)!, 'endArrow'],
  ] as const) {
    if (pointDistance(p, at) > size || line.style?.line?.[key]) continue;
    const tip = form === 'triangle' ? tipOf(mark) : { x: 0, y: 0 };
    if (tip.x * (p.x - at.x) + tip.y * (p.y - at.y) < 0) continue;
    line.style = { ...line.style, line: { ...line.style?.line, [key]: end } };
    return true;
  }
  return false;
}
