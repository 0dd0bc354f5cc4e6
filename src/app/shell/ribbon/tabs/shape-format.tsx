/*
 * Builds the Shape Format tab, which collects commands for inserting, styling, arranging and
 * sizing shapes. Most of its menus are shared: drawing tools and alignment come from the Home tab,
 * and fill, line and effects from the menu modules, so a change to one of them shows wherever it
 * is used. The gallery and size boxes are components, wrapped in functions so that an element is
 * created when the function is called.
 */
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { SizeBoxes } from '../boxes/size-boxes.tsx';
import { commands, custom, menuButton, SEP, smallButton, splitButton, stackColumn } from '../controls.ts';
import { QuickStylesGallery } from '../galleries/quick-styles.tsx';
import { effectsMenu } from '../menus/effects.ts';
import { fillMenu, lineMenu } from '../menus/fill-and-line.ts';
import { offersShapes, quickShapesMenu } from '../menus/masters.tsx';
import type { RibbonTab } from '../ribbon-tab.ts';
import { alignMenu, drawingTools } from './home.tsx';

/**
 * The disabled test is a function, so whether shapes are on offer is checked when it is called and
 * not when the menu is built. Entries with only a command id leave their caption to the command.
 */
const editShapeMenu = (): MenuItem[] => [
  { label: 'Change Shape', disabled: () => !offersShapes(), sub: quickShapesMenu },
  { cmd: 'editPoints' },
  SEP,
  ...commands('vertexDelete', 'segmentToLine', 'segmentToCurve'),
  SEP,
  ...commands('reverseEnds', 'updateAlignmentBox'),
];

export const shapeFormat: RibbonTab = {
  id: 'shapeFormat',
  label: 'Shape Format',
  kt: 'JD',
  contextual: 'Shape',
  ctxColor: '#7b5ea7',
  // Any number of selected items will do, unlike the Picture Format tab, which needs exactly one.
  // The tab also goes away while something is being edited, even though the selection remains.
  visible: () => store.sel.length > 0 && !store.editing,
  groups: [
    {
      id: 'insert',
      label: 'Insert Shapes',
      items: [
        stackColumn(
          splitButton('tool.rect', undefined, drawingTools, { label: 'Shapes', icon: 'shapes' }),
          smallButton('textBox', 'TX', { label: 'Text Box', icon: 'textBox' }),
          menuButton('Edit Shape', 'changeShape', editShapeMenu),
        ),
      ],
    },
    {
      id: 'styles',
      label: 'Shape Styles',
      launcher: 'formatShape',
      items: [
        custom(() => <QuickStylesGallery />),
        stackColumn(
          splitButton('fillColor', undefined, fillMenu, { label: 'Fill', icon: 'fill', arg: '@accent1' }),
          splitButton('lineColor', undefined, lineMenu, { label: 'Line', icon: 'penLine', arg: '@dk1' }),
          menuButton('Effects', 'effects', effectsMenu),
        ),
      ],
    },
    {
      id: 'arrange',
      label: 'Arrange',
      items: [
        stackColumn(
          smallButton('bringFront'),
          smallButton('sendBack'),
          menuButton('Rotate', 'rotateRight', () => commands('rotateRight', 'rotateLeft', 'flipV', 'flipH')),
        ),
        stackColumn(menuButton('Align', 'objCenter', alignMenu), smallButton('group'), smallButton('ungroup')),
      ],
    },
    { id: 'size', label: 'Size', icon: 'sizePos', items: [custom(() => <SizeBoxes />)] },
  ],
};
