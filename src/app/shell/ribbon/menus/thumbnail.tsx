import type { ComponentChildren } from 'preact';
import { store } from '../../../core/store/store.ts';
import { resolveColor } from '../../../core/theme/color.ts';

/** The colours of small pictures in the current theme. */
export function thumbnailColors() {
  const color = (ref: string) => resolveColor(ref, store.theme);
  return {
    variant: color('@var'),
    light: color('@var+80'),
    dark: color('@var-25'),
    accent2: color('@accent2'),
    dark1: color('@dk1'),
    dark2: color('@dk2'),
  };
}

/** A small white sheet, 56 by 40, with a grey outline over its content. */
export function Thumbnail({ children }: { children?: ComponentChildren }) {
  return (
    <svg width="56" height="40" viewBox="0 0 56 40" aria-hidden="true">
      <rect width="56" height="40" fill="#fff" />
      {children}
      <rect x="0.5" y="0.5" width="55" height="39" fill="none" stroke="#b8bdc8" />
    </svg>
  );
}

/** The path of parallel strokes: `draw` gives the one at each place. */
export const strokes = (count: number, draw: (index: number) => string): string =>
  Array.from({ length: count }, (_, i) => draw(i)).join('');
