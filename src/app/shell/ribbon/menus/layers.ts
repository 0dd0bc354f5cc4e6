import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { util } from '../../../ui/commands.ts';
import { SEP } from '../controls.ts';

export const layersMenu = (): MenuItem[] => [
  { label: 'Layer Properties...', icon: 'layers', cmd: 'layerProperties' },
  { label: 'Assign to Layer...', icon: 'layers', cmd: 'assignLayer', disabled: () => !util.hasSel() },
  SEP,
  ...store.docPage.layers.map(({ id, name, visible }) => ({
    label: visible ? name : `${name} (hidden)`,
    cmd: 'toggleLayerVisible',
    arg: id,
    checked: () => util.hasSel() && store.selShapes.every(shape => shape.layers?.includes(id)),
  })),
];
