/*
 * Describes the Developer tab, with shape operations, ShapeSheet windows, styles, stencils and
 * macros. Menus made only of known commands are built by commands from a list of ids, and the
 * short ones are written in place as functions. The record is static: it has no visible condition,
 * and the buttons for recording stay in place whether or not a macro is being recorded.
 */
import type { MenuItem } from '../../../core/types/index.ts';
import { StyleBoxes } from '../boxes/style-boxes.tsx';
import {
  checkBox,
  commands,
  custom,
  largeButton,
  menuButton,
  SEP,
  smallButton,
  splitButton,
  stackColumn,
} from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';

/**
 * Separators split the operations into three blocks, and the order of the ids is the order in the
 * menu. An id that is not in the command table makes the ribbon's tests fail, because they build
 * this menu too.
 */
const operationsMenu = (): MenuItem[] => [
  ...commands('op.union', 'op.combine', 'op.fragment', 'op.intersect', 'op.subtract'),
  SEP,
  ...commands('op.join', 'op.trim', 'op.offset'),
  SEP,
  ...commands('op.fitCurve', 'reverseEnds', 'updateAlignmentBox'),
];

/**
 * The split button for the ShapeSheet lists its own command first in the menu, followed by the
 * sheets of the page and the document. S, SS and SY are separate key tips, for a check box, that
 * split button and the style boxes. The style boxes name applyStyle as the command they offer
 * choices for, and the Group menu here is shorter than the one on the Home tab.
 */
export const developer: RibbonTab = {
  id: 'developer',
  label: 'Developer',
  kt: 'L',
  groups: [
    {
      id: 'shapeDesign',
      label: 'Shape Design',
      items: [
        menuButton('Operations', 'union', operationsMenu, { size: 'large', kt: 'O' }),
        stackColumn(
          menuButton('Group', 'group', () => commands('group', 'ungroup')),
          smallButton('shapeName', 'N'),
          smallButton('behaviorDialog', 'B', { label: 'Behavior' }),
        ),
        stackColumn(
          smallButton('shapeProtection', 'P', { label: 'Shape Protection' }),
          splitButton('showShapeSheet', 'SS', () => commands('showShapeSheet', 'showPageSheet', 'showDocSheet'), {
            label: 'Show ShapeSheet',
            icon: 'sheet',
          }),
        ),
      ],
    },
    {
      id: 'showhide',
      label: 'Show/Hide',
      icon: 'panes',
      items: [
        stackColumn(
          checkBox('pane.explorer', 'E', 'Drawing Explorer'),
          checkBox('pane.shapeSheet', 'S', 'ShapeSheet Window'),
        ),
      ],
    },
    {
      id: 'styles',
      label: 'Styles',
      items: [
        custom(() => <StyleBoxes />, 'SY', ['applyStyle']),
        largeButton('defineStyles', 'DY', { label: 'Define Styles', icon: 'palette' }),
      ],
    },
    {
      id: 'stencil',
      label: 'Stencil',
      items: [
        largeButton('newStencil', 'NS'),
        largeButton('docStencil', 'DS', { label: 'Document Stencil', icon: 'bookCopy' }),
        largeButton('addToMyShapes', 'M', { label: 'Add to My Shapes', icon: 'library' }),
      ],
    },
    {
      id: 'code',
      label: 'Code',
      items: [
        largeButton('macrosDialog', 'PM', { label: 'Macros', icon: 'macros' }),
        stackColumn(
          smallButton('recordMacro', 'R', { label: 'Record Macro', icon: 'record' }),
          smallButton('pauseRecording', 'U', { label: 'Pause Recording', icon: 'pause' }),
          smallButton('stopRecording', 'T', { label: 'Stop Recording', icon: 'stop' }),
        ),
        largeButton('devTools', 'D', { label: 'Script Console', icon: 'code' }),
      ],
    },
  ],
};
