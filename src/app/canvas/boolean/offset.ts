import { flattenPath } from '../../core/geometry/path.ts';
import { pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { topSel } from '../../ui/selection.ts';
import { worldPaths } from './outline.ts';
import { closedRings, inBounds, opResultShape } from './result-shape.ts';

const LARGEST = 100;
const SMALLEST = 0.001;

/** Draws parallel outlines inside and outside the selected shapes, in inches; asks for the distance without one. */
export function offsetShapes(distance?: number | string): void {
  if (distance === undefined) {
    askDistance();
    return;
  }
  const d = Number(distance);
  if (!Number.isFinite(d) || d === 0 || Math.abs(d) > LARGEST) return;
  const { doc, docPage } = store;
  const results = topSel().flatMap(id => {
    const shape = docPage.shapes[id]!;
    const rings = worldPaths(doc, docPage, shape)
      .flatMap(({ segs }) => flattenPath(segs, 0.003))
      .map(({ pts }) => pts)
      .filter(points => points.length > 2);
    return [d, -d].flatMap(by => {
      const moved = rings.map(ring => offsetRing(ring, by));
      const bounds = pointsBounds(moved.flat());
      return bounds.w < SMALLEST && bounds.h < SMALLEST ? [] : { shape, moved, bounds };
    });
  });
  if (results.length === 0) return;
  store.exec('Offset', (draft, page) =>
    results.map(({ shape: source, moved, bounds }) => {
      const segs = inBounds(closedRings(moved), bounds);
      const shape = opResultShape(draft, page, [{ segs, fill: false, stroke: true }], bounds, source, 'Offset');
      delete shape.text;
      if (shape.style?.line) shape.style = { line: shape.style.line };
      else delete shape.style;
      page.root.push(shape.id);
      return shape.id;
    }),
  );
}

function askDistance(): void {
  store.openDialog('prompt', {
    title: 'Offset',
    label: 'Offset distance (inches)',
    value: '0.125',
    onOk: (text: string) => {
      const distance = Number(text);
      // The dialog closes first.
      if (distance > 0) setTimeout(() => run('op.offset', distance));
    },
  });
}

/** The vector with the length 1; a zero vector stays. */
const unitVector = (x: number, y: number): Point => {
  const length = Math.hypot(x, y) || 1;
  return { x: x / length, y: y / length };
};

const isSame = (p: Point | undefined, q: Point | undefined): boolean => Boolean(p && q) && pointDistance(p!, q!) < 1e-9;

/** A sharp corner moves by so many times the distance at most. */
const LONGEST_MITER = 4;

/** Moves every side of a ring inwards by the distance, or outwards when it is negative. */
export function offsetRing(points: readonly Point[], distance: number): Point[] {
  const ring = points.filter((p, i) => !isSame(points[i - 1], p));
  if (ring.length > 2 && isSame(ring[0], ring.at(-1))) ring.pop();
  if (ring.length < 3) return [...points];
  const at = (i: number) => ring[(i + ring.length) % ring.length]!;
  const turned = ring.reduce((sum, { x, y }, i) => sum + x * at(i + 1).y - at(i + 1).x * y, 0) > 0 ? 1 : -1;
  return ring.map((p, i) => {
    const [before, after] = [at(i - 1), at(i + 1)];
    const a = unitVector(p.y - before.y, before.x - p.x);
    const c = unitVector(after.y - p.y, p.x - after.x);
    const b = unitVector(a.x + c.x, a.y + c.y);
    const by = (turned * distance) / Math.max(1 / LONGEST_MITER, b.x * a.x + b.y * a.y);
    return { x: p.x - by * b.x, y: p.y - by * b.y };
  });
}
