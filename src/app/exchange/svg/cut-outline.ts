import clipping from 'polygon-clipping';
import { coveredPolygons, polygonsBounds, ringPoints, safePolygonOp, TOLERANCE } from '../../canvas/boolean/outline.ts';
import { SourceCurves } from '../../canvas/boolean/source-curves.ts';
import type { Segments } from '../../core/types/index.ts';
import { type Clip, windowsAcross } from './clip-window.ts';

/** What is left of a filled outline behind some clips, all in page inches; the outline itself where they cut nothing off. */
export function cutOutline(segs: Segments, clips: readonly Clip[]): Segments {
  const whole = coveredPolygons([{ segs, closed: true }]);
  const place = polygonsBounds(whole);
  if (!place) return segs;
  const across = windowsAcross(clips, place);
  if (!across) return [];
  const cutting = across.filter(({ area }) => safePolygonOp(() => clipping.difference(whole, area)).length > 0);
  if (cutting.length === 0) return segs;
  const seen = safePolygonOp(() => clipping.intersection(whole, ...cutting.map(({ area }) => area)));
  const curves = new SourceCurves(
    [segs, ...clips.flat()].map(outline => ({ segs: outline, closed: true })),
    TOLERANCE,
  );
  return ringPoints(seen).flatMap(ring => curves.restore(ring, true));
}
