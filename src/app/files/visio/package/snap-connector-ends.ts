/*
 * Goes through the connectors of each page and, for an end that is glued to a shape without naming
 * a point, compares its place with the connection points of that shape. Measurements come from the
 * given document and changes go to the draft, so a glue set for one end doesn't alter what is
 * measured for the next.
 */
import { apply } from '../../../core/geometry/matrix.ts';
import { pointDistance } from '../../../core/geometry/rect.ts';
import { parentMatrix, routePoints } from '../../../core/model/frame.ts';
import { connPoints } from '../../../core/style/geometry.ts';
import type { Doc } from '../../../core/types/index.ts';
import { update } from '../../../core/update.ts';

/** Inches within which an end lies on a connection point. */
const NEAR = 0.02;

/** Glues ends of connectors to the connection points that they lie on; binary files don't name them. */
export function snapConnectorEnds(doc: Doc): Doc {
  return update(doc, draft => {
    for (const [i, page] of doc.pages.entries()) {
      for (const [id, line] of Object.entries(page.shapes)) {
        const route = routePoints(line);
        if (line.kind !== 'line' || !line.conn) continue;
        for (const [side, at] of [
          ['begin', route[0]!],
          ['end', route.at(-1)!],
        ] as const) {
          const end = line.conn[side];
          const target = end && page.shapes[end.shape];
          if (!target || end.point !== undefined) continue;
          const p = apply(parentMatrix(page, line), at);
          const distances = connPoints(doc, page, target).map(point => pointDistance(point.p, p));
          const nearest = Math.min(...distances);
          // A shape without connection points gives Infinity as the minimum, which also stops
          // here. Of points equally near, indexOf takes the first.
          if (nearest >= NEAR) continue;
          draft.pages[i]!.shapes[id]!.conn![side] = { shape: end.shape, point: distances.indexOf(nearest) };
        }
      }
    }
  });
}
