import type { Shape } from '../../core/types/index.ts';
import { notBuilt } from '../../lib/not-built.ts';

/**
 * Goes where the shape's default hyperlink leads, else its first. Refuses a link to a file while a macro or an event of
 * the drawing asks for it: see `runsForDrawing`.
 */
export function followHyperlink(_shape: Shape): unknown {
  return notBuilt('followHyperlink');
}
