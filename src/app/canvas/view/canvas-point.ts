import type { Point } from '../../core/types/index.ts';

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** Where an event happened, in pixels from the canvas's top left corner. */
export function canvasPoint(canvas: Element, { clientX, clientY }: Place): Point {
  const { left, top } = canvas.getBoundingClientRect();
  return { x: clientX - left, y: clientY - top };
}

/** The same, or null outside the canvas. */
export function pointInside(canvas: Element, { clientX, clientY }: Place): Point | null {
  const { left, top, right, bottom } = canvas.getBoundingClientRect();
  const isInside = clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
  return isInside ? { x: clientX - left, y: clientY - top } : null;
}
