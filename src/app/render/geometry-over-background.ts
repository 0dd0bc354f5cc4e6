import { effectiveStyle } from '../core/style/effective.ts';
import { shapeGeometry } from '../core/style/geometry.ts';
import { lineInk } from '../core/style/readable-ink.ts';
import type { Rect, ResolvedGeom, Shape } from '../core/types/index.ts';
import { groundBehind } from './dark-background.ts';
import type { OnGround } from './over-background.ts';
import { behindPart } from './through-fill.ts';

/**
 * A shape's geometry with the ground of the texts that it places on a dark background. The fixed colours in which a border
 * is drawn on paper turn light there.
 */
export function geometryOverBackground({ doc, page, theme, onPaper }: OnGround, shape: Shape): ResolvedGeom {
  const geometry = shapeGeometry(doc, shape);
  const { paths, extra } = geometry;
  const ground = (shape.sol?.border || extra?.items.length) && !onPaper && groundBehind(doc, page, shape, theme);
  if (!ground) return geometry;
  const { fill } = effectiveStyle(doc, shape, theme);
  const behind = ({ x, y, w, h }: Rect) =>
    shape.sol?.border ? ground : behindPart(paths, fill, { x: x + w / 2, y: y + h / 2 }, ground, theme);
  return {
    ...geometry,
    ...(shape.sol?.border && {
      paths: paths.map(path =>
        path.strokeColor?.startsWith('#') ? { ...path, strokeColor: lineInk(path.strokeColor, ground, theme) } : path,
      ),
    }),
    ...(extra && { extra: { ...extra, items: extra.items.map(item => ({ ground: behind(item), ...item })) } }),
  };
}
