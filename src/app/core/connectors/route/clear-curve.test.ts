/*
 * Measures curved connectors as they are drawn, not by their corner points: `curveOf` smooths the
 * route that a page stores and cuts it into chords of the first path. One test wants no chord
 * inside the boxes passed, the other wants two mirrored curves to reach equally far.
 */
import { expect, test } from 'vitest';
import { flattenPath } from '../../geometry/path.ts';
import { runsThrough, smoothPolylineSegs } from '../../geometry/polyline.ts';
import { centerOf, pointDistance } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Page } from '../../types/index.ts';

const curved = { conn: { route: 'curved', dynamic: true } } as const;

const curveOf = ({ shapes }: Page, id: string) => flattenPath(smoothPolylineSegs(shapes[id]!.route!), 0.01)[0]!.pts;

test('a curve round a row of shapes cuts none of them at its corners', () => {
  const row = ['a', 'b', 'c', 'd'].map((id, i) => [id, box(1 + 2 * i, 3, 1.3)]);
  const doc = drawing({ ...Object.fromEntries(row), up: box(1, 1, 1.3) });
  const page = edit(doc, (_, page) => {
    page.shapes.l = line('d', 'up', curved)('l', page);
    page.root.push('l');
    page.shapes.k = line('a', 'd', curved)('k', page);
    page.root.push('k');
  });
  for (const id of ['l', 'k']) {
    const curve = curveOf(page, id);
    // Only these two are an end of neither line, so no chord has a reason to enter them.
    for (const other of ['b', 'c']) {
      const r = shapeBounds(page, page.shapes[other]!);
      expect(curve.some((p, i) => i > 0 && runsThrough(curve[i - 1]!, p, r))).toBe(false);
    }
  }
});

test('curves round a circle of five steps all swing outwards', () => {
  const steps = [0, 1, 2, 3, 4].map(i => {
    const angle = (i * 2 * Math.PI) / 5;
    // Step 0 stands on top at (4, 1); steps 1 and 4 are level, about 2.09 to the right and left of
    // x = 4. That makes `in` and `out` mirror images, which is why their reach can be compared.
    return [`s${i}`, box(4 + 2.2 * Math.sin(angle), 3.2 - 2.2 * Math.cos(angle), 1.2, 0.7)];
  });
  const page = drawing({ ...Object.fromEntries(steps), in: line('s4', 's0', curved), out: line('s0', 's1', curved) })
    .pages[0]!;
  const reach = (id: string) =>
    Math.max(...curveOf(page, id).map(p => pointDistance(p, centerOf({ x: 4, y: 3.2, w: 0, h: 0 }))));
  expect(reach('out')).toBeCloseTo(reach('in'));
});
