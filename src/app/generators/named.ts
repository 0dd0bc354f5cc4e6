import type { ConnPoint, ResolvedGeom, ResolvedPath } from '../core/types/index.ts';
import { drawing, onPaper, textRect } from './drawing.ts';

/** A drawing whose name stands below it and may be wider. */
export const nameBelow = (paths: ResolvedPath[], w: number, h: number, cxn?: ConnPoint[]): ResolvedGeom =>
  onPaper(drawing(paths, h > 0 ? textRect(-0.3, h + 0.02, w + 0.3, h + 0.32) : textRect(0, h, w, h + 0.3), cxn));

type Place = readonly [x: number, y: number];

/** The four side points of an outline that doesn't fill its box, in fractions of that. */
export const outlinePoints = (top: Place, right: Place, bottom: Place, left: Place): ConnPoint[] => [
  { x: top[0], y: top[1], dir: { x: 0, y: -1 } },
  { x: right[0], y: right[1], dir: { x: 1, y: 0 } },
  { x: bottom[0], y: bottom[1], dir: { x: 0, y: 1 } },
  { x: left[0], y: left[1], dir: { x: -1, y: 0 } },
];
