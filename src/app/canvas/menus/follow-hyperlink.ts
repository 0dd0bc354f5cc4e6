import type { Shape } from '../../core/types/index.ts';
import { notBuilt } from '../../lib/not-built.ts';

/** Goes where the shape's default hyperlink leads, else its first. */
export function followHyperlink(_shape: Shape): unknown {
  return notBuilt('followHyperlink');
}
