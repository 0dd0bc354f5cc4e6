import type { Doc } from '../../core/types/index.ts';
import { notBuilt } from '../../lib/not-built.ts';

/** Starts a new drawing from a template in this window; asks about unsaved changes. */
export async function newDrawing(_templateId = 'basic', _units?: Doc['units']): Promise<void> {
  return notBuilt('newDrawing');
}
