/*
 * Turns walls into polygons: their polylines become runs marked with a thickness, the runs are
 * joined, and each joined run goes to `lineBand` with half its thickness.
 */
import type { MultiPolygon } from 'polygon-clipping';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { drawnBack, hiddenEnds, joinRuns } from '../../render/plan/wall-runs.ts';
import { wallWidthOf } from '../../render/plan/walls.tsx';
import { lineBand, withSquareEnds } from './line-band.ts';

/** What walls cover on the page, in many parts. */
export function wallBands(doc: Doc, page: Page, walls: readonly Shape[]): MultiPolygon {
  const runs = walls.flatMap(wall => {
    const thickness = wallWidthOf(wall);
    return vertexPolylines(doc, page, wall).map(run => ({ ...run, look: { thickness }, key: String(thickness) }));
  });
  const joined = joinRuns(runs);
  const hidden = hiddenEnds(joined);
  return joined.flatMap(({ pts, closed, look }, i) => {
    // `hidden` is read by the index of `joined`, so both must keep the same order. A closed run
    // has no ends to draw back or square.
    const half = look.thickness / 2;
    return lineBand(closed ? pts : withSquareEnds(drawnBack(pts, hidden[i]!, half), half), closed, half);
  });
}
