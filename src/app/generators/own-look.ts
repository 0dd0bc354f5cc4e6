import type { ColorRef, ResolvedGeom, ResolvedPath, Shape, TextItem } from '../core/types/index.ts';

type Styled = Pick<Shape, 'style'>;

/** Whether a shape has a fill of its own that covers what lies under it. */
const isFilled = ({ style }: Styled): boolean => Boolean(style?.fill?.type && style.fill.type !== 'none');

/** The texts on a form: on a fill that somebody chose they are as light or dark as it asks for. */
export const onForm = (shape: Styled, items: TextItem[]): TextItem[] =>
  isFilled(shape) ? items.map(item => ({ ...item, isOnFill: true })) : items;

/** The sheet of a form: white until somebody gives the shape a fill. */
export function formGround(shape: Styled, path: ResolvedPath): ResolvedPath {
  const { color: _, ...own } = path;
  return isFilled(shape) ? { ...own, tone: 'norm' } : path;
}

/**
 * A drawing in colours of its own: the first area takes on the fill that somebody chose, and the lines a colour other than
 * the usual one.
 */
export function inOwnLook({ style }: Styled, geometry: ResolvedGeom, usual: ColorRef): ResolvedGeom {
  const [hasFill, hasLine] = [isFilled({ style }), (style?.line?.color ?? usual) !== usual];
  if (!hasFill && !hasLine) return geometry;
  const paths = geometry.paths.map((path, i) => {
    const shown = { ...path };
    if (hasFill && i === 0) delete shown.color;
    if (hasLine) delete shown.strokeColor;
    return shown;
  });
  return { ...geometry, paths };
}
