import type { ConnEnd, Shape } from '../types/index.ts';

/** Glues an end of a draft line to a shape, or frees it; a route shaped by hand is given up. */
export function setEndGlue(line: Shape, end: 'begin' | 'end', glue?: ConnEnd | null): void {
  line.conn ??= { route: 'straight', dynamic: false };
  if (glue) line.conn[end] = glue;
  else if (line.conn[end]) delete line.conn[end];
  if (line.conn.manual) delete line.conn.manual;
}
