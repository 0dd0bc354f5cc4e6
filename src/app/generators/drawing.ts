import { SIDE_CONNECTIONS } from '../core/presets/path-kit.ts';
import type { ConnPoint, ResolvedGeom, ResolvedPath, TextItem, TextRect } from '../core/types/index.ts';

export const textRect = (l: number, t: number, r: number, b: number): TextRect => ({ l, t, r, b });

/** A drawing whose text stands on the page or on white, whatever the shape's fill is. */
export const onPaper = (geometry: ResolvedGeom): ResolvedGeom => ({ ...geometry, onPaper: true });

/** A drawing that fills its box, so that the shape's own text stands below it. */
export const captioned = (paths: ResolvedPath[], w: number, h: number, cxn?: ConnPoint[], items?: TextItem[]) =>
  onPaper(drawing(paths, textRect(0, h, w, h + 0.3), cxn, items));

/** What a drawing procedure returns: by default with the four side points and without text items. */
export const drawing = (
  paths: ResolvedPath[],
  text: TextRect,
  cxn: ConnPoint[] = SIDE_CONNECTIONS,
  items?: TextItem[],
): ResolvedGeom => ({ paths, text, handles: [], cxn, ...(items && { extra: { items } }) });
