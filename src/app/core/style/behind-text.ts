import { spanAt } from '../geometry/coverage.ts';
import type { ResolvedGeom } from '../types/index.ts';

type Ground = 'paper' | 'fill' | 'own';

const kept = new WeakMap<ResolvedGeom, Ground>();

/** Tones of a fill that are as light as paper, whatever the fill is. */
const LIGHT = new Set(['white', 'lighter']);

/**
 * What a shape's text stands on: the page or a part as light as that, the shape's fill, or a part with a colour of its
 * own. Kept by geometry.
 */
export function groundOfText(geometry: ResolvedGeom): Ground {
  const known = kept.get(geometry);
  if (known) return known;
  const { l, t, r, b } = geometry.text;
  const under = geometry.paths.findLast(
    ({ fill, tone, segs }) => fill && tone !== 'none' && spanAt([segs], (l + r) / 2, (t + b) / 2),
  );
  const isOnPaper = geometry.onPaper ?? (under === undefined || (LIGHT.has(under.tone) && !under.color));
  const ground = isOnPaper ? 'paper' : under?.color && !under.usual ? 'own' : 'fill';
  kept.set(geometry, ground);
  return ground;
}

export const isTextOnPaper = (geometry: ResolvedGeom): boolean => groundOfText(geometry) === 'paper';
