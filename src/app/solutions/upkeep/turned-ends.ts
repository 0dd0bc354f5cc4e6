import { isEqual } from '../../core/equal.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { boxFraction, parentMatrix, worldMatrix } from '../../core/model/frame.ts';
import { connectorsOf } from '../../core/model/glued-lines.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { ConnEnd, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

type End = 'begin' | 'end';

/** What an end of a line goes along with. */
function holdOf(page: Page, line: Shape, end: End) {
  const shape = page.shapes[line.conn![end]?.shape ?? ''];
  return shape ? worldMatrix(page, shape) : apply(parentMatrix(page, line), line[end]!);
}

const isEdge = (fraction: number): boolean => fraction < 0.01 || fraction > 0.99;

/** Where a glued end is that was turned or mirrored with its shape, now that the shape stands as before. */
function turnedGlue(doc: Doc, base: Page, was: Shape, now: Shape, glue: ConnEnd, hasRows: boolean): ConnEnd | null {
  const pins = connPoints(doc, base, was).map(({ p, idx }) => ({ idx, p, own: boxFraction(base, was, p) }));
  const at: Point | undefined = glue.rel ?? pins.find(({ idx }) => idx === glue.point)?.own;
  if (!at) return null;
  const place = boxFraction(base, now, apply(worldMatrix(base, was), { x: at.x * was.w, y: at.y * was.h }));
  // Cells stay in their order, and so do the lines to them: these only change sides.
  const [isBeside, isAbove] = [isEdge(at.x), isEdge(at.y)];
  const wanted = hasRows ? { x: isBeside ? place.x : at.x, y: isAbove && !isBeside ? place.y : at.y } : place;
  if (pointDistance(wanted, at) < 0.01) return null;
  if (glue.rel) return { ...glue, rel: wanted };
  const [nearest] = pins.sort((a, b) => pointDistance(a.own, wanted) - pointDistance(b.own, wanted));
  return { ...glue, point: nearest!.idx };
}

/**
 * Connectors that were turned or mirrored with forms and balloons arrive at the side where they are now, though these
 * themselves were put upright again. `upright` says of each whether lines lead to its rows.
 */
export function turnEnds(
  { doc, before, base, page, changed }: { doc: Doc; before: Page; base: Page; page: Page; changed: Set<string> },
  upright: ReadonlyMap<string, boolean>,
): void {
  for (const id of connectorsOf(base, new Set(upright.keys()))) {
    const [was, line] = [before.shapes[id], base.shapes[id]!];
    if (!was?.conn || was.conn.begin?.shape === was.conn.end?.shape) continue;
    for (const [end, other] of [['begin', 'end'] as const, ['end', 'begin'] as const]) {
      const glue = line.conn![end];
      const hasRows = upright.get(glue?.shape ?? '');
      if (!glue || hasRows === undefined || isEqual(holdOf(before, was, other), holdOf(base, line, other))) continue;
      const [turned, now] = [base.shapes[glue.shape]!, plain(page.shapes[glue.shape]!)];
      const next = turnedGlue(plain(doc), base, turned, now, glue, hasRows);
      if (!next) continue;
      page.shapes[id]!.conn![end] = next;
      changed.add(id);
    }
  }
}
