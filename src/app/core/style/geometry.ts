import { notBuilt } from '../../lib/not-built.ts';
import type { ConnPoint, Doc, Geom, Master, Page, Point, Rect, ResolvedGeom, Shape } from '../types/index.ts';

/** The master that a shape names: the document's copy, else the built-in one. */
export function masterOf(_doc: Doc, _shape: Shape): Master | undefined {
  return notBuilt('masterOf');
}

export function geomOf(_doc: Doc, _shape: Shape): Geom {
  return notBuilt('geomOf');
}

export function adjustsOf(_doc: Doc, _shape: Shape): Record<string, number> {
  return notBuilt('adjustsOf');
}

/** The geometry in the shape's own box; kept by record, so never change it. */
export function shapeGeometry(_doc: Doc, _shape: Shape): ResolvedGeom {
  return notBuilt('shapeGeometry');
}

/** Everything that the shape covers on the page. */
export function visualBounds(_doc: Doc, _page: Page, _shape: Shape): Rect {
  return notBuilt('visualBounds');
}

export interface PagePoint {
  p: Point;
  /** Unit vector in page coordinates. */
  dir: Point | null;
  idx: number;
  kind?: ConnPoint['kind'];
}

/** Connection points in page coordinates. */
export function connPoints(_doc: Doc, _page: Page, _shape: Shape): PagePoint[] {
  return notBuilt('connPoints');
}

/** The outline in page coordinates, curves flattened. */
export function outlinePolylines(_doc: Doc, _page: Page, _shape: Shape): Point[][] {
  return notBuilt('outlinePolylines');
}

/** The ends of the outline's segments in page coordinates. */
export function vertexPolylines(_doc: Doc, _page: Page, _shape: Shape): { pts: Point[]; closed: boolean }[] {
  return notBuilt('vertexPolylines');
}
