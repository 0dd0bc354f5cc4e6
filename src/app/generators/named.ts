import { hasText } from '../core/model/rich-text.ts';
import { SIDE_CONNECTIONS } from '../core/presets/path-kit.ts';
import type { ConnPoint, ResolvedGeom, ResolvedPath, Shape } from '../core/types/index.ts';
import { drawing, onPaper, textRect } from './drawing.ts';

/** Inches that are free above a name. */
const ABOVE = 0.06;

/** Connection points of a shape whose name stands below it: connectors from below end at the name. */
export function aroundName(shape: Shape, h: number, points: ConnPoint[], size = 9): ConnPoint[] {
  if (!hasText(shape) || !(h > 0)) return points;
  const bottom = (h + ABOVE + (size / 60) * shape.text!.paras.length) / h;
  return points.map(point => (point.dir?.y === 1 ? { ...point, y: bottom } : point));
}

/** A drawing whose name stands below it and may be wider. */
export const nameBelow = (
  shape: Shape,
  paths: ResolvedPath[],
  w: number,
  h: number,
  points: ConnPoint[] = SIDE_CONNECTIONS,
): ResolvedGeom => {
  const text = h > 0 ? textRect(-0.3, h + 0.02, w + 0.3, h + 0.32) : textRect(0, h, w, h + 0.3);
  return onPaper(drawing(paths, text, aroundName(shape, h, points)));
};

type Place = readonly [x: number, y: number];

/** The four side points of an outline that doesn't fill its box, in fractions of that. */
export const outlinePoints = (top: Place, right: Place, bottom: Place, left: Place): ConnPoint[] => [
  { x: top[0], y: top[1], dir: { x: 0, y: -1 } },
  { x: right[0], y: right[1], dir: { x: 1, y: 0 } },
  { x: bottom[0], y: bottom[1], dir: { x: 0, y: 1 } },
  { x: left[0], y: left[1], dir: { x: -1, y: 0 } },
];
