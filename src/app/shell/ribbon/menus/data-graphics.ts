/*
 * Builds the menus that add, apply and place data graphics. The captions of the shape data on the
 * page become the fields to choose from, and each choice carries its field and the kind of graphic
 * to the command. The search for captions compares a shape's data by reference, so data changed in
 * place would look unchanged to it.
 */
import { foundOnPage } from '../../../core/model/found-on-page.ts';
import { store } from '../../../core/store/store.ts';
import type { DataGraphicItem, MenuItem } from '../../../core/types/index.ts';
import { choices, sections } from '../controls.ts';

/** The captions of all shape data on a page, in the order first met. The ribbon asks whenever something happens. */
const dataCaptions = foundOnPage(
  shapes => {
    // A Set drops repeated captions and keeps the order of insertion.
    const captions = new Set<string>();
    // An empty label falls back to the key, and shapes without data are passed over.
    for (const { data } of Object.values(shapes)) for (const { label, key } of data ?? []) captions.add(label || key);
    return [...captions];
  },
  (was, now) => was?.data === now?.data,
);

export function dgFieldMenu(kind: DataGraphicItem['kind']): MenuItem[] {
  const captions = dataCaptions(store.docPage);
  // A disabled hint takes the place of an empty submenu.
  if (!captions.length) return [{ label: 'Add shape data first (Data > Define Shape Data)', disabled: true }];
  return choices(
    'quickDataGraphic',
    captions.map(field => [field, { kind, field }]),
  );
}

/**
 * The four kinds build their field lists only when their sub function is called, whereas the
 * document's own graphics are read as soon as this menu is built.
 */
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

/**
 * Each argument names a single axis, either h or v.
 */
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
