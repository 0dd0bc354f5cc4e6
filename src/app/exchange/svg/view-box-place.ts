import type { Rect } from '../../core/types/index.ts';
import type { SvgSize } from '../../lib/svg-size.ts';

const SHARES: Readonly<Record<string, number>> = { Min: 0, Mid: 0.5, Max: 1 };

/**
 * Where the view box of a drawing lies that is stretched into a rectangle. Of other proportions than the drawing, it is as
 * large as it fits, and in the middle unless its `preserveAspectRatio` says otherwise.
 */
export function viewBoxPlace(rect: Rect, { w, h, vb: [, , across, down] }: SvgSize, wish: string | null): Rect {
  if (/^\s*none\b/.test(wish ?? '')) return rect;
  const scale = Math.min(w / across, h / down);
  const [inW, inH] = [(scale * across) / w, (scale * down) / h];
  const [, atX = 'Mid', atY = 'Mid'] = /x(M\w\w)Y(M\w\w)/.exec(wish ?? '') ?? [];
  return {
    x: rect.x + rect.w * (1 - inW) * (SHARES[atX] ?? 0.5),
    y: rect.y + rect.h * (1 - inH) * (SHARES[atY] ?? 0.5),
    w: rect.w * inW,
    h: rect.h * inH,
  };
}
