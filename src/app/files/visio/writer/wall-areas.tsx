import clipping, { type MultiPolygon } from 'polygon-clipping';
import type { VNode } from 'preact';
import { lineBand, withSquareEnds } from '../../../canvas/boolean/line-band.ts';
import { ringPoints } from '../../../canvas/boolean/outline.ts';
import { pointsToPath } from '../../../core/geometry/path.ts';
import { inflateRect, pointsBounds, rectsIntersect } from '../../../core/geometry/rect.ts';
import { takesPart } from '../../../core/model/layers.ts';
import { vertexPolylines } from '../../../core/style/geometry.ts';
import type { Doc, Page, Rect, ResolvedTheme, Shape } from '../../../core/types/index.ts';
import { drawnBack, hiddenEnds, joinRuns, type WallRun } from '../../../render/plan/wall-runs.ts';
import { isWall, wallPens, wallWidthOf } from '../../../render/plan/walls.tsx';

/** How thick a stretch is inside, and with the lines around it. */
interface Look {
  thickness: number;
  whole: number;
}

interface WallPlace {
  id: string;
  runs: WallRun<Look>[];
  box: Rect;
}

const known = new WeakMap<Page, WallPlace[]>();

/** The walls of a plain page, each with the place that it takes. */
function wallsOf(doc: Doc, page: Page, theme: ResolvedTheme): WallPlace[] {
  let found = known.get(page);
  if (!found) {
    const walls = Object.values(page.shapes).filter(shape => isWall(shape) && !shape.parent && takesPart(page, shape));
    found = walls.map(wall => {
      const pens = wallPens(doc, page, theme, wall);
      const look = { thickness: wallWidthOf(wall), whole: pens.outline.width };
      const runs = vertexPolylines(doc, page, wall).map(run => ({ ...run, look, key: JSON.stringify(pens) }));
      return { id: wall.id, runs, box: inflateRect(pointsBounds(runs.flatMap(({ pts }) => pts)), look.whole) };
    });
    known.set(page, found);
  }
  return found;
}

/**
 * A wall as areas, cut out of the drawing of all walls around it: so those that meet show one band, though each is a shape
 * of its own. Nothing when it is drawn otherwise, or its areas can't be found.
 */
export function wallAreas(doc: Doc, page: Page, theme: ResolvedTheme, wall: Shape): VNode | undefined {
  const { outline, inside } = wallPens(doc, page, theme, wall);
  const walls = wallsOf(doc, page, theme);
  const own = walls.find(({ id }) => id === wall.id);
  if (!inside || !own || page.layout.wallStyle === 'reference') return undefined;
  const joined = joinRuns(walls.filter(({ box }) => rectsIntersect(box, own.box)).flatMap(({ runs }) => runs));
  const hidden = hiddenEnds(joined);
  const bands = (width: (look: Look) => number): MultiPolygon =>
    joined.flatMap(({ pts, closed, look }, i) => {
      const half = width(look) / 2;
      return lineBand(closed ? pts : withSquareEnds(drawnBack(pts, hidden[i]!, half), half), closed, half);
    });
  // Corners with others reach beyond the wall's own ends.
  const zone = own.runs.flatMap(({ pts, closed, look }) =>
    lineBand(closed ? pts : withSquareEnds(pts, look.whole), closed, look.whole / 2),
  );
  try {
    const around = clipping.union(zone);
    const fill = clipping.intersection(clipping.union(bands(look => look.thickness)), around);
    const lines = clipping.difference(clipping.intersection(clipping.union(bands(look => look.whole)), around), fill);
    const path = (areas: MultiPolygon) =>
      ringPoints(areas)
        .map(ring => pointsToPath(ring, true))
        .join('');
    return (
      <g>
        <path d={path(fill)} fill={inside.color} />
        <path d={path(lines)} fill={outline.color} />
      </g>
    );
  } catch (error) {
    console.warn('the areas of walls', error);
    return undefined;
  }
}
