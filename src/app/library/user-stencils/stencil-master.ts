import { masterFromShape } from '../../core/masters/from-shape.ts';
import { packMaster } from '../../core/masters/pack.ts';
import { shownPage } from '../../core/model/shown-page.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { Master, Page, Shape } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';

/** A master for a stencil that looks like a shape of the current document, and does and says what that does. */
export function stencilMaster(page: Page, shape: Shape, name?: string): Master {
  const { doc } = store;
  return packMaster(doc, {
    id: newId('um'),
    name: name || shape.name.replace(/\.\d+$/, '') || masterOf(doc, shape)?.name || 'Master',
    // What a hidden layer holds stays in the drawing.
    ...masterFromShape(doc, shownPage(page), shape),
  });
}
