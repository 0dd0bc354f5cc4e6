import { SIDE_CONNECTIONS } from '../core/presets/path-kit.ts';
import type { ConnPoint, ResolvedGeom, ResolvedPath, TextItem, TextRect } from '../core/types/index.ts';

export const textRect = (l: number, t: number, r: number, b: number): TextRect => ({ l, t, r, b });

/** What a drawing procedure returns: by default with the four side points and without text items. */
export const drawing = (
  paths: ResolvedPath[],
  text: TextRect,
  cxn: ConnPoint[] = SIDE_CONNECTIONS,
  items?: TextItem[],
): ResolvedGeom => ({ paths, text, handles: [], cxn, ...(items && { extra: { items } }) });
