/*
 * Describes the Data tab, from importing data and refreshing it to showing it on shapes and
 * linking it by hand. The record is static and has no visible condition, so nothing here depends
 * on the selection. Buttons given only a command id and a key tip, such as quickImport, leave
 * their icon to the command, while the others set a label and an icon for the ribbon.
 */
import type { MenuItem } from '../../../core/types/index.ts';
import { checkBox, largeButton, menuButton, smallButton, splitButton, stackColumn } from '../controls.ts';
import { dataGraphicsMenu, dgPositionMenu } from '../menus/data-graphics.ts';
import type { RibbonTab } from '../ribbon-tab.ts';

/**
 * The first entry repeats the command on the main half of the split button, so Refresh All can be
 * reached from the menu as well.
 */
const refreshMenu = (): MenuItem[] => [
  { label: 'Refresh All', cmd: 'refreshAll' },
  { label: 'Configure Refresh...', cmd: 'configureRefresh' },
  { label: 'Refresh Conflicts', cmd: 'refreshConflictsDlg' },
];

/**
 * Key tips have to differ within the tab, and they are compared as whole strings: D, DF and S, SR
 * are four different tips. Check boxes need one like any other control, but their icons are not
 * part of the check for repeated icons.
 */
export const data: RibbonTab = {
  id: 'data',
  label: 'Data',
  kt: 'A',
  groups: [
    {
      id: 'create',
      label: 'Create from Data',
      items: [
        largeButton('createFromData', 'C', { label: 'Create', icon: 'workflow' }),
        largeButton('pivotInsert', 'V', { label: 'PivotDiagram', icon: 'pivot' }),
      ],
    },
    {
      id: 'external',
      label: 'External Data',
      items: [
        largeButton('quickImport', 'Q'),
        largeButton('customImport', 'I'),
        stackColumn(smallButton('pasteData', 'T', { label: 'Paste Data', icon: 'paste' })),
        splitButton('refreshAll', 'R', refreshMenu, { label: 'Refresh All', icon: 'refresh', size: 'large' }),
      ],
    },
    {
      id: 'display',
      label: 'Display Data',
      items: [
        menuButton('Data Graphics', 'dataGraphics', dataGraphicsMenu, { size: 'large', kt: 'D' }),
        stackColumn(
          smallButton('pane.dgFields', 'F', { label: 'Data Graphic Fields', icon: 'dataFields' }),
          menuButton('Position', 'move', dgPositionMenu, {
            kt: 'P',
            tip: 'Choose where data graphics stand beside their shapes.',
          }),
          smallButton('insertLegend', 'L'),
        ),
      ],
    },
    {
      id: 'showhide',
      label: 'Show/Hide',
      icon: 'panes',
      items: [
        stackColumn(
          checkBox('pane.shapeData', 'S', 'Shape Data Window'),
          checkBox('pane.externalData', 'E', 'External Data Window'),
        ),
      ],
    },
    {
      id: 'advanced',
      label: 'Advanced Data Linking',
      items: [
        stackColumn(
          smallButton('linkData', 'K'),
          smallButton('defineShapeData', 'DF'),
          smallButton('shapeReports', 'SR'),
        ),
        stackColumn(smallButton('exportShapeData', 'X', { label: 'Export Data', icon: 'download' })),
      ],
    },
  ],
};
