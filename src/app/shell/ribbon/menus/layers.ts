/*
 * Builds the layers menu from two commands and the layers of the current page, with hidden ones
 * labelled as such.
 */
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { util } from '../../../ui/commands.ts';
import { choices, sections } from '../controls.ts';

/**
 * every() is true for an empty list, so without the hasSel() check each layer would match when
 * nothing is selected.
 */
export const layersMenu = (): MenuItem[] =>
  sections(
    [
      { label: 'Layer Properties...', icon: 'layers', cmd: 'layerProperties' },
      { label: 'Assign to Layer...', icon: 'layers', cmd: 'assignLayer', disabled: () => !util.hasSel() },
    ],
    choices(
      'toggleLayerVisible',
      store.docPage.layers.map(({ id, name, visible }) => [visible ? name : `${name} (hidden)`, id]),
      id => util.hasSel() && store.selShapes.every(shape => shape.layers?.includes(id)),
    ),
  );
