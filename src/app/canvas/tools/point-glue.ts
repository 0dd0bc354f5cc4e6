import { pointDistance, pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import { indexOf } from '../../core/model/page-index.ts';
import { connPoints, type PagePoint } from '../../core/style/geometry.ts';
import type { Doc, Glue2D, Page, Point } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { snapTargets } from '../snap/targets.ts';
import { GLUE_REACH, isGlueOn } from './snap-drag.ts';

export interface PointGlue {
  glue: Glue2D;
  /** How far the shape goes for its point to lie on the other. */
  by: Point;
  /** Where the points meet. */
  at: Point;
}

/** The nearest connection point of another shape that one of the given ones, leading out of their shape, can be glued to. */
export function findPointGlue(
  doc: Doc,
  page: Page,
  points: readonly PagePoint[],
  exclude: ReadonlySet<string>,
): PointGlue | undefined {
  const own = points.filter(({ kind }) => kind === 'out' || kind === 'inout');
  if (own.length === 0 || !isGlueOn()) return undefined;
  const area = pointsBounds(own.map(({ p }) => p));
  const reach = { x: area.x - 1, y: area.y - 1, w: area.w + 2, h: area.h + 2 };
  let distance = GLUE_REACH / ppi();
  let best: PointGlue | undefined;
  for (const { shape, bounds } of snapTargets(page, reach, exclude, 'glue')) {
    if (shape.kind === 'line' || !rectsIntersect(bounds, reach, 1e-9)) continue;
    for (const { p, idx, kind } of connPoints(doc, page, shape)) {
      if (kind === 'out') continue;
      for (const from of own) {
        const gap = pointDistance(from.p, p);
        if (gap >= distance) continue;
        distance = gap;
        best = {
          glue: { shape: shape.id, point: idx, from: from.idx },
          by: { x: p.x - from.p.x, y: p.y - from.p.y },
          at: p,
        };
      }
    }
  }
  return best;
}

/** The shapes of a plain page that go where one of the given ones goes, glued to it or to another that is. */
export function gluedFollowers(page: Page, ids: ReadonlySet<string>): string[] {
  const followers = indexOf(page).of('followers');
  const led = new Set(ids);
  // What is added while the loop runs is visited too.
  for (const leader of led) {
    for (const id of followers) if (page.shapes[id]!.glue2d!.shape === leader) led.add(id);
  }
  return [...led].filter(id => !ids.has(id));
}
