/*
 * Swaps the window's drawing for one made from a template, then sets up the stencils and view to
 * go with it. A refusal to discard leaves everything as it was.
 */
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { templateById } from '../../library/templates/catalogue.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import { confirmDiscard } from './confirm-discard.ts';
import { nextDrawingName } from './drawing-name.ts';
import { replaceDrawing } from './replace-drawing.ts';

/** Starts a new drawing from a template in this window; asks about unsaved changes. */
export async function newDrawing(templateId = 'basic', units: Doc['units'] = store.settings.units): Promise<void> {
  if (!(await confirmDiscard())) return;
  const template = templateById(templateId);
  replaceDrawing(makeFromTemplate(template, units), { name: nextDrawingName() });
  // Copied, so that changes to the window's list don't reach the template's. The fallback keeps
  // the list from being empty, which the next line relies on.
  store.stencils = template.stencils.length ? [...template.stencils] : ['basic', 'arrows'];
  store.activeStencil = store.stencils[0]!;
  store.backstage = null;
  store.tab = 'home';
  store.emit();
}
