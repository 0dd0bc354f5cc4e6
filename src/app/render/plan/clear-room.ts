import { offsetRing } from '../../core/geometry/offset-ring.ts';
import { flattenPath } from '../../core/geometry/path.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Point, Shape } from '../../core/types/index.ts';
import { wallWidthOf } from './walls.tsx';

/** For the chords of curves, in inches. */
const TOLERANCE = 0.002;

/** The outlines of what is clear between the walls of a room, in the coordinates of its box. */
export const clearOutlines = (doc: Doc, room: Shape): Point[][] =>
  shapeGeometry(doc, room)
    .paths.flatMap(({ segs }) => flattenPath(segs, TOLERANCE))
    .filter(({ closed }) => closed)
    .map(({ pts }) => offsetRing(pts, wallWidthOf(room) / 2));
