import { type ComponentChildren, cloneElement, isValidElement, type VNode } from 'preact';
import { flattenPath, parsePath, pointsToPath } from '../../../core/geometry/path.ts';
import { lerpPoint, pointDistance, unitVector } from '../../../core/geometry/rect.ts';
import type { Point } from '../../../core/types/index.ts';

/** A line with more dashes keeps a pattern. */
const MOST = 5000;

/** Inches between a curve and its chords. */
const TOLERANCE = 0.002;

/** A drawing with areas in the place of dashes: the line patterns of files have dashes of other lengths. */
export function dashesAsAreas(drawn: ComponentChildren): ComponentChildren {
  if (Array.isArray(drawn)) return drawn.map(dashesAsAreas);
  if (!isValidElement(drawn)) return drawn;
  const { d, stroke, children, ...props } = (drawn as VNode<Record<string, unknown>>).props;
  const [dash = 0, gap = 0] = String(props['stroke-dasharray'] ?? '')
    .split(' ')
    .map(Number);
  if (dash > 0 && gap > 0) {
    const areas = dashAreas(String(d), dash, gap, Number(props['stroke-width']));
    if (areas) return <path d={areas} fill={String(stroke)} stroke="none" />;
  }
  return children ? cloneElement(drawn, {}, dashesAsAreas(children as ComponentChildren)) : drawn;
}

function dashAreas(d: string, dash: number, gap: number, width: number): string {
  const dashes: Point[][] = [];
  for (const { pts, closed } of flattenPath(parsePath(d), TOLERANCE)) {
    let open: Point[] | undefined = [pts[0]!];
    dashes.push(open);
    let left = dash;
    for (let [i, at] = [1, pts[0]!]; i < pts.length + Number(closed); ) {
      const next = pts[i % pts.length]!;
      const length = pointDistance(at, next);
      if (length <= left) {
        left -= length;
        at = next;
        open?.push(at);
        i++;
        continue;
      }
      at = lerpPoint(at, next, left / length);
      // One that ends at a corner has that already.
      if (!open) dashes.push([at]);
      else if (left > 0) open.push(at);
      open = open ? undefined : dashes.at(-1);
      left = open ? dash : gap;
      if (dashes.length > MOST) return '';
    }
  }
  return dashes.map(line => pointsToPath(outlineOf(line, width / 2), true)).join('');
}

/** The corners of a line that reaches so far to both sides. */
function outlineOf(line: readonly Point[], reach: number): Point[] {
  const side = (by: number) =>
    line.map((p, i) => {
      const [before, after] = [line[i - 1] ?? p, line[i + 1] ?? p];
      const { x, y } = unitVector({ x: after.x - before.x, y: after.y - before.y });
      return { x: p.x - by * y, y: p.y + by * x };
    });
  return [...side(reach), ...side(-reach).reverse()];
}
