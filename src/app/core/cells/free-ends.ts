import { apply } from '../geometry/matrix.ts';
import { distanceToPolyline } from '../geometry/polyline.ts';
import { pointDistance, unitVector } from '../geometry/rect.ts';
import { intoBox, wayIntoBox, worldMatrix } from '../model/frame.ts';
import { mapLinePoints, refitLine } from '../model/line-points.ts';
import { outlinePolylines, shapeGeometry } from '../style/geometry.ts';
import type { Doc, Page } from '../types/index.ts';
import { plain } from '../update.ts';
import { ontoOutline } from './new-outline.ts';

/** Inches from an outline within which a line ends there to the eye. */
const NEAR = 0.02;

/**
 * Lines that only end at the outline of a shape, and aren't glued to it, end at its new outline: they go on as they lead, or
 * stop before.
 */
export function keepFreeEnds(before: { doc: Doc; page: Page }, doc: Doc, page: Page, id: string): void {
  const now = plain(page);
  const [old, shape] = [before.page.shapes[id], now.shapes[id]];
  if (!old || !shape || old.kind === 'line' || shape.kind === 'line') return;
  const outlines = outlinePolylines(before.doc, before.page, old).map(line => [...line, line[0]!]);
  const outline = shapeGeometry(plain(doc), shape).paths.map(({ segs }) => segs);
  for (const { id: line, kind, parent, conn, route = [] } of Object.values(before.page.shapes)) {
    if (kind !== 'line' || parent || route.length < 2) continue;
    for (const [end, p, next] of [
      ['begin', route[0]!, route[1]!],
      ['end', route.at(-1)!, route.at(-2)!],
    ] as const) {
      if (conn?.[end] || !outlines.some(points => distanceToPolyline(p, points) < NEAR)) continue;
      const way = wayIntoBox(now, shape, unitVector({ x: next.x - p.x, y: next.y - p.y }));
      const to = apply(worldMatrix(now, shape), ontoOutline(intoBox(now, shape, p), way, outline));
      if (pointDistance(p, to) < 1e-6) continue;
      mapLinePoints(page.shapes[line]!, q => (pointDistance(p, q) < 1e-6 ? { ...to } : q));
      refitLine(page.shapes[line]!);
    }
  }
}
