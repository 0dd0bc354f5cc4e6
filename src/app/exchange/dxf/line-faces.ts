import clipping, { type MultiPolygon } from 'polygon-clipping';
import { lineBand } from '../../canvas/boolean/line-band.ts';
import { ringPoints, toRing } from '../../canvas/boolean/outline.ts';
import { wallBands } from '../../canvas/boolean/wall-bands.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import type { RenderContext } from '../../render/context.ts';
import { roadCenterLines, roadOf } from '../../render/plan/road.ts';
import { wallGap } from '../../render/plan/walls.tsx';

/**
 * Closed lines around walls on the page, as thick as they are: walls that meet are one, and doors and windows interrupt
 * them. Nothing when they can't be found.
 */
export function wallFaces({ doc, page, theme }: RenderContext, walls: readonly Shape[]): Point[][] | undefined {
  const gaps = Object.values(page.shapes).flatMap((shape): MultiPolygon => {
    const gap = shape.sol?.inWall && takesPart(page, shape) ? wallGap(doc, page, shape, theme) : undefined;
    if (!gap) return [];
    const { x, y, w, h } = gap.area;
    const M = worldMatrix(page, shape);
    const corners = [
      { x, y },
      { x: x + w, y },
      { x: x + w, y: y + h },
      { x, y: y + h },
    ];
    return [[toRing(corners.map(corner => apply(M, corner)))]];
  });
  return facesOf(wallBands(doc, page, walls), gaps);
}

/** The outlines of areas that are one where they meet, less other areas. Nothing when they can't be found. */
function facesOf(areas: MultiPolygon, gaps: MultiPolygon = []): Point[][] | undefined {
  try {
    const whole = clipping.union(areas);
    return ringPoints(gaps.length ? clipping.difference(whole, gaps) : whole);
  } catch (error) {
    console.warn('the faces of lines', error);
    return undefined;
  }
}

/** Closed lines around roads on the page, as wide as they are; those that meet are one. Nothing when they can't be found. */
export function roadFaces(page: Page, roads: readonly Shape[]): Point[][] | undefined {
  const bands = roads.flatMap(road => {
    const isClosed = road.kind !== 'line';
    return roadCenterLines(page, road).flatMap(line =>
      lineBand(isClosed ? line.slice(0, -1) : line, isClosed, roadOf(road)!.t / 2),
    );
  });
  return facesOf(bands);
}
