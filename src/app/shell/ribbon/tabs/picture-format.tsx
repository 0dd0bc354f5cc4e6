/*
 * Builds the Picture Format tab together with the menus that adjust a picture. Menu entries pair a
 * caption with the value handed to a command, and a comparison against the primary selected item's
 * image tells which entry matches the present state. The tab shows only for a single selected item
 * with an image, but the menus still use optional chaining, so building them without an image does
 * not throw.
 */
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { SizeBoxes } from '../boxes/size-boxes.tsx';
import { choices, custom, largeButton, menuButton, smallButton, stackColumn } from '../controls.ts';
import { lineMenu } from '../menus/fill-and-line.ts';
import type { RibbonTab } from '../ribbon-tab.ts';
import { singleSelection } from './single-selection.ts';

/**
 * Turns a fraction into a whole percentage, so 0.15 gives "15%" and -0.4 gives "-40%". Rounding
 * hides floating-point remainders from the multiplication.
 */
const percent = (fraction: number) => `${Math.round(fraction * 100)}%`;

/** The choices for one way to adjust a picture. */
export function pictureAdjustItems(kind: 'recolor' | 'brightness' | 'contrast'): MenuItem[] {
  // Recolor has named values, with null for None; brightness and contrast share five steps. Only
  // positive steps get an added plus sign, because negative numbers bring their own: -0.2 reads
  // "-20%", 0 reads "0%" and 0.2 reads "+20%".
  const values: [caption: string, value: unknown][] =
    kind === 'recolor'
      ? [
          ['None', null],
          ['Grayscale', 'gray'],
          ['Sepia', 'sepia'],
        ]
      : [-0.4, -0.2, 0, 0.2, 0.4].map(value => [`${value > 0 ? '+' : ''}${percent(value)}`, value]);
  // Each value is wrapped under its kind, so 0.2 for brightness becomes { brightness: 0.2 } and
  // one command serves all three menus. In the comparison, || null makes undefined, null and 0
  // equal, so a picture that was never adjusted matches "None" or "0%".
  return choices(
    'pictureAdjust',
    values.map(([caption, value]) => [caption, { [kind]: value }]),
    adjusted => (store.primary?.image?.[kind] || null) === (adjusted[kind] || null),
  );
}

/**
 * An image with no stored transparency counts as 0 and matches "0%". The comparison is exact, so a
 * stored 0.4 matches no entry.
 */
const transparencyMenu = (): MenuItem[] =>
  choices(
    'pictureTransparency',
    [0, 0.15, 0.3, 0.5, 0.65, 0.8].map(value => [percent(value), value]),
    value => (store.primary?.image?.transparency ?? 0) === value,
  );

export const pictureFormat: RibbonTab = {
  id: 'pictureFormat',
  label: 'Picture Format',
  kt: 'JP',
  contextual: 'Picture',
  ctxColor: '#2f7d5b',
  // Both checks are needed, since a primary item with an image could otherwise show the tab while
  // several items are selected.
  visible: () => singleSelection() && Boolean(store.primary?.image),
  groups: [
    {
      id: 'adjust',
      label: 'Adjust',
      items: [
        menuButton('Brightness', 'lightbulb', () => pictureAdjustItems('brightness'), { size: 'large' }),
        menuButton('Contrast', 'contrast', () => pictureAdjustItems('contrast'), { size: 'large' }),
        menuButton('Color', 'palette', () => pictureAdjustItems('recolor'), { size: 'large' }),
        stackColumn(
          smallButton('autoBalance', undefined, { label: 'Auto Balance', icon: 'sun' }),
          menuButton('Transparency', 'droplet', transparencyMenu),
          smallButton('compressPictures', undefined, { label: 'Compress Pictures', icon: 'minimize' }),
        ),
        stackColumn(smallButton('changePicture', undefined, { label: 'Change Picture', icon: 'image' })),
        largeButton('resetPicture', undefined, { label: 'Reset Picture', icon: 'refresh' }),
      ],
    },
    {
      id: 'styles',
      label: 'Picture Styles',
      items: [menuButton('Picture Border', 'square', lineMenu, { size: 'large' })],
    },
    {
      id: 'convert',
      label: 'Convert',
      items: [largeButton('convertToShapes', undefined, { label: 'Convert to Shapes', icon: 'shapes' })],
    },
    {
      id: 'arrange',
      label: 'Arrange',
      items: [
        stackColumn(smallButton('bringFront'), smallButton('sendBack')),
        stackColumn(smallButton('rotateRight'), smallButton('flipH')),
      ],
    },
    {
      id: 'size',
      label: 'Size',
      items: [largeButton('tool.crop', 'C', { label: 'Crop Tool' }), custom(() => <SizeBoxes />)],
    },
  ],
};
