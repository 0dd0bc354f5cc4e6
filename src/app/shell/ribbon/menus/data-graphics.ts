import { store } from '../../../core/store/store.ts';
import type { DataGraphicItem, MenuItem } from '../../../core/types/index.ts';
import { choices, sections } from '../controls.ts';

/** The captions of all shape data on the page, in the order first met. */
function dataCaptions(): string[] {
  const captions = new Set<string>();
  for (const shape of Object.values(store.docPage.shapes)) {
    for (const { label, key } of shape.data ?? []) captions.add(label || key);
  }
  return [...captions];
}

export function dgFieldMenu(kind: DataGraphicItem['kind']): MenuItem[] {
  const captions = dataCaptions();
  if (!captions.length) return [{ label: 'Add shape data first (Data > Define Shape Data)', disabled: true }];
  return choices(
    'quickDataGraphic',
    captions.map(field => [field, { kind, field }]),
  );
}

export const dataGraphicsMenu = (): MenuItem[] =>
  sections(
    [
      { header: 'Data Graphics' },
      { label: 'Text', icon: 'text', sub: () => dgFieldMenu('text') },
      { label: 'Data Bar', icon: 'dataGraphics', sub: () => dgFieldMenu('bar') },
      { label: 'Icon Set', icon: 'flag', sub: () => dgFieldMenu('icon') },
      { label: 'Color by Value', icon: 'paintBucket', sub: () => dgFieldMenu('color') },
    ],
    choices(
      'applyDataGraphic',
      Object.values(store.doc.dataGraphics).map(({ id, name }) => [name, id]),
    ),
    [
      ...choices('applyDataGraphic', [['No Graphic', '']]),
      { label: 'Configure...', cmd: 'configureDataGraphic' },
      { label: 'Manage Data Graphics...', cmd: 'manageDataGraphics' },
    ],
  );

export const dgPositionMenu = (): MenuItem[] =>
  choices('dgPosition', [
    ['Horizontal: Left', { h: 'left' }],
    ['Horizontal: Center', { h: 'center' }],
    ['Horizontal: Right', { h: 'right' }],
    ['Horizontal: Far Left', { h: 'farLeft' }],
    ['Horizontal: Far Right', { h: 'farRight' }],
    ['Vertical: Top', { v: 'top' }],
    ['Vertical: Middle', { v: 'middle' }],
    ['Vertical: Bottom', { v: 'bottom' }],
    ['Vertical: Above Shape', { v: 'above' }],
    ['Vertical: Below Shape', { v: 'below' }],
  ]);
