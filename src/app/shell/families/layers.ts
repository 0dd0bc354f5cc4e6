/*
 * Registers the layer commands: two open dialogs, and the third flips whether one layer of the
 * current page is shown, as a named step in the store.
 */
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';
import { shownSel } from '../../ui/selection.ts';

def('layerProperties', { label: 'Layer Properties...', icon: 'layers', run: () => store.openDialog('layers') });

def('assignLayer', {
  label: 'Assign to Layer...',
  icon: 'layers',
  enabled: util.hasSel,
  run: () => store.openDialog('assignLayer'),
});

def('toggleLayerVisible', {
  label: 'Show Layer',
  icon: 'eye',
  needs: 'argument',
  run: (id?: string) => {
    // The id is turned into an index first; an unknown or missing id gives -1 and makes no step.
    const at = store.docPage.layers.findIndex(layer => layer.id === id);
    if (at < 0) return;
    // Changes the page handed over by the step, not the one that the search above read from the
    // store.
    const flip = (_: unknown, page: Page) => {
      page.layers[at]!.visible = !page.layers[at]!.visible;
    };
    store.exec('Layer Visibility', flip, { select: shownSel });
  },
});
