import { spanAt } from '../geometry/coverage.ts';
import type { ResolvedGeom } from '../types/index.ts';

const kept = new WeakMap<ResolvedGeom, boolean>();

/** Tones of a fill that are as light as paper, whatever the fill is. */
const LIGHT = new Set(['white', 'lighter']);

/** Whether a shape's text stands on the page, or on a part as light as that; kept by geometry. */
export function isTextOnPaper(geometry: ResolvedGeom): boolean {
  const known = geometry.onPaper ?? kept.get(geometry);
  if (known !== undefined) return known;
  const { l, t, r, b } = geometry.text;
  const under = geometry.paths.findLast(
    ({ fill, tone, segs }) => fill && tone !== 'none' && spanAt([segs], (l + r) / 2, (t + b) / 2),
  );
  const isOnPaper = under === undefined || (LIGHT.has(under.tone) && !under.color);
  kept.set(geometry, isOnPaper);
  return isOnPaper;
}
