/*
 * Describes the Draw tab, with tools for selecting and erasing, pens, and commands that convert or
 * remove ink. The colour and thickness menus both act on the ink pen: the first runs its command
 * from a callback, the second through arguments on its entries. Thickness reads the pen in the
 * store to mark the current width.
 */
import { INK_THICKNESSES } from '../../../canvas/ink/pens.ts';
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { colorMenu } from '../../../ui/color-grid.tsx';
import { run } from '../../../ui/commands.ts';
import { PenRow } from '../boxes/pen-row.tsx';
import { choices, custom, largeButton, menuButton, smallButton, stackColumn } from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';

/** Without a colour there is no ink: that choice changes nothing. */
const inkColorMenu = (): MenuItem[] => colorMenu(color => color && run('inkColor', color), { none: true });

/**
 * The label is text, but the argument stays a number: a width of 2 reads '2 pt' and passes 2. The
 * mark compares with ===, so a pen whose width is not in the list leaves every entry unmarked.
 */
const thicknessMenu = (): MenuItem[] =>
  choices(
    'inkThickness',
    INK_THICKNESSES.map(width => [`${width} pt`, width]),
    width => store.inkPen.width === width,
  );

/**
 * The colour menu names inkColor in offers because its entries run the command from a callback,
 * where it cannot be read off the menu. The row of pens is a component and names no command.
 */
export const draw: RibbonTab = {
  id: 'draw',
  label: 'Draw',
  kt: 'D',
  groups: [
    {
      id: 'drawtools',
      label: 'Tools',
      items: [
        largeButton('pointer', 'S', { label: 'Select Objects', icon: 'pointer' }),
        largeButton('tool.eraser', 'E', { label: 'Eraser', icon: 'eraser' }),
        largeButton('tool.lasso', 'L', { label: 'Lasso Select', icon: 'lasso' }),
      ],
    },
    {
      id: 'pens',
      label: 'Pens',
      items: [
        custom(() => <PenRow />, 'P'),
        stackColumn(
          menuButton('Color', 'palette', inkColorMenu, { kt: 'C', offers: ['inkColor'] }),
          menuButton('Thickness', 'lineStyle', thicknessMenu, { kt: 'T' }),
          smallButton('tool.ink', 'I', { label: 'Draw with Ink', icon: 'pen' }),
        ),
      ],
    },
    {
      id: 'convert',
      label: 'Convert',
      items: [largeButton('inkToShape', 'K', { label: 'Ink to Shape', icon: 'shapes' })],
    },
    {
      id: 'inkedit',
      label: 'Edit',
      items: [stackColumn(smallButton('selectInk', 'A'), smallButton('deleteAllInk', 'X'))],
    },
  ],
};
