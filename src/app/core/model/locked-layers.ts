import type { Page, Shape } from '../types/index.ts';

/** Whether the shape, or a group that it belongs to, lies on a layer that is locked. */
export function isOnLockedLayer(
  { layers, shapes }: Pick<Page, 'layers' | 'shapes'>,
  shape: Shape | undefined,
): boolean {
  const locked = layers.filter(({ lock }) => lock);
  if (locked.length === 0) return false;
  for (let up = shape; up; up = shapes[up.parent ?? '']) {
    if (up.layers?.length && locked.some(({ id }) => up!.layers!.includes(id))) return true;
  }
  return false;
}
