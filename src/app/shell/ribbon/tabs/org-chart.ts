import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { checkBox, choices, largeButton, menuButton, smallButton, stackColumn } from '../controls.ts';
import { orgLayoutMenu, orgPositionTypeMenu, orgShapeStyleMenu } from '../menus/org-chart.ts';
import type { RibbonTab } from '../ribbon-tab.ts';
import { pageHolds } from '../solution-marks.ts';

const spacingMenu = (): MenuItem[] =>
  choices('orgSpacing', [
    ['Closer', 0.8],
    ['Farther', 1.25],
    ['Default', 0],
  ]);

export const orgChart: RibbonTab = {
  id: 'org',
  label: 'Org Chart',
  kt: 'JO',
  contextual: 'Organization Chart',
  ctxColor: '#2e75b6',
  visible: () => store.doc.solutions.includes('org') || pageHolds('org'),
  groups: [
    {
      id: 'layout',
      label: 'Layout',
      items: [
        menuButton('Layout', 'orgchart', orgLayoutMenu, { size: 'large' }),
        stackColumn(
          smallButton('orgRelayout', undefined, { label: 'Re-Layout', icon: 'relayout' }),
          smallButton('orgBestFit', undefined, { label: 'Best Fit to Page', icon: 'fitWindow' }),
          menuButton('Spacing', 'distH', spacingMenu),
        ),
      ],
    },
    {
      id: 'arrange',
      label: 'Arrange',
      items: [
        stackColumn(
          smallButton('orgMoveLeft', undefined, { label: 'Move Left/Up', icon: 'chevronLeft' }),
          smallButton('orgMoveRight', undefined, { label: 'Move Right/Down', icon: 'chevronRight' }),
          smallButton('orgSelectTeam', undefined, { label: 'Select Team', icon: 'users' }),
        ),
        stackColumn(
          smallButton('orgSubordinates', undefined, { label: 'Show/Hide Subordinates', icon: 'eye' }),
          checkBox('orgDivider', undefined, 'Divider Line'),
        ),
      ],
    },
    {
      id: 'shapes',
      label: 'Shapes',
      items: [
        menuButton('Position Type', 'user', orgPositionTypeMenu, { size: 'large' }),
        menuButton('Shape Style', 'quickStyles', orgShapeStyleMenu, { size: 'large' }),
        largeButton('orgOptions', undefined, { label: 'Options', icon: 'settings' }),
      ],
    },
    {
      id: 'picture',
      label: 'Picture',
      items: [
        largeButton('orgInsertPicture', undefined, { label: 'Insert Picture', icon: 'image' }),
        largeButton('orgTogglePictures', undefined, { label: 'Show/Hide Pictures', icon: 'eye' }),
      ],
    },
    {
      id: 'data',
      label: 'Organization Data',
      items: [
        largeButton('orgImport', undefined, { label: 'Import', icon: 'fileInput' }),
        largeButton('orgExport', undefined, { label: 'Export', icon: 'export' }),
        largeButton('orgCompare', undefined, { label: 'Compare', icon: 'gitCompare' }),
        largeButton('orgPicturesFromFiles', undefined, { label: 'Pictures for Everyone', icon: 'images' }),
      ],
    },
    {
      id: 'sync',
      label: 'Synchronize',
      items: [
        largeButton('orgSyncCopy', undefined, { label: 'Create Synchronized Copy', icon: 'copy' }),
        largeButton('orgExpand', undefined, { label: 'Expand Subordinates', icon: 'users' }),
      ],
    },
  ],
};
