import { keepSettings } from '../../core/store/keep-settings.ts';
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { confirmDiscard } from '../../files/commands/confirm-discard.ts';
import { replaceDrawing } from '../../files/commands/replace-drawing.ts';
import { reasonOf } from '../../lib/reason.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import type { Template } from '../../library/templates/template.ts';

/** None, or the place of one among the template's starter drawings. */
export type StarterChoice = false | number;

/** Puts a new drawing in place of the window's drawing, unless the user wants to keep unsaved changes. */
export async function createFrom(template: Template, units: Doc['units'], starter: StarterChoice): Promise<void> {
  if (!(await confirmDiscard())) return;
  let doc: Doc;
  try {
    doc = makeFromTemplate(template, units, starter);
  } catch (error) {
    store.showToast(`The drawing couldn't be made: ${reasonOf(error)}`, 'error');
    return;
  }
  // The next drawing begins with what was chosen last.
  if (units !== store.settings.units) keepSettings({ units }).catch(console.warn);
  replaceDrawing(doc, { name: nextName(store.fileName) });
  store.stencils = [...template.stencils];
  store.activeStencil = store.stencils[0] ?? '';
  store.tab = 'home';
  store.set('backstage', null);
}

/** Drawing8 after Drawing7, and Drawing1 after any other name. */
function nextName(current: string): string {
  const number = /^Drawing(\d+)$/.exec(current)?.[1];
  return `Drawing${number ? Number(number) + 1 : 1}`;
}
