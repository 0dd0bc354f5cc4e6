import { forgetBends } from '../model/bends.ts';
import type { ConnEnd, Shape } from '../types/index.ts';

/** Glues an end of a draft line to a shape, or frees it; a route shaped by hand is given up. */
export function setEndGlue(line: Shape, end: 'begin' | 'end', glue?: ConnEnd | null): void {
  line.conn ??= { route: 'straight', dynamic: false };
  forgetBends(line);
  if (glue) line.conn[end] = glue;
  else if (line.conn[end]) delete line.conn[end];
}
