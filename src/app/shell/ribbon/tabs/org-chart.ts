/*
 * Describes the contextual Org Chart tab as plain data: groups of buttons, menus and check boxes
 * that name commands by id and leave the work to those commands. The tab object supplies its own
 * visibility test, which reads the shared store, so the answer follows the open document and page.
 * Menus are passed as functions rather than finished lists, which lets their items be built when
 * the function is called.
 */
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { checkBox, choices, largeButton, menuButton, smallButton, stackColumn } from '../controls.ts';
import { orgLayoutMenu, orgPositionTypeMenu, orgShapeStyleMenu } from '../menus/org-chart.ts';
import type { RibbonTab } from '../ribbon-tab.ts';
import { pageHolds } from '../solution-marks.ts';

/**
 * The three entries go to the one command orgSpacing and differ only in the value passed: 0.8,
 * 1.25 or 0. Because 0 is falsy in JavaScript, a truthiness test on the value would treat Default
 * as if nothing had been passed.
 */
const spacingMenu = (): MenuItem[] =>
  choices('orgSpacing', [
    ['Closer', 0.8],
    ['Farther', 1.25],
    ['Default', 0],
  ]);

/**
 * The kt letters of the items are all different, so a new item needs one that is still free, such
 * as A or B.
 */
export const orgChart: RibbonTab = {
  id: 'org',
  label: 'Org Chart',
  kt: 'JO',
  contextual: 'Organization Chart',
  ctxColor: '#2e75b6',
  // Either condition is enough: the document lists the solution, or the page holds the mark. The
  // page is asked only when the document's list lacks 'org'.
  visible: () => store.doc.solutions.includes('org') || pageHolds('org'),
  groups: [
    {
      id: 'layout',
      label: 'Layout',
      items: [
        menuButton('Layout', 'orgchart', orgLayoutMenu, { kt: 'L', size: 'large' }),
        stackColumn(
          smallButton('orgRelayout', 'R', { label: 'Re-Layout', icon: 'relayout' }),
          smallButton('orgBestFit', 'F', { label: 'Best Fit to Page', icon: 'fitWindow' }),
          menuButton('Spacing', 'distH', spacingMenu, { kt: 'G' }),
        ),
      ],
    },
    {
      id: 'arrange',
      label: 'Arrange',
      items: [
        stackColumn(
          smallButton('orgMoveLeft', 'U', { label: 'Move Left/Up', icon: 'chevronLeft' }),
          smallButton('orgMoveRight', 'D', { label: 'Move Right/Down', icon: 'chevronRight' }),
          smallButton('orgSelectTeam', 'T', { label: 'Select Team', icon: 'users' }),
        ),
        stackColumn(
          smallButton('orgSubordinates', 'H', { label: 'Show/Hide Subordinates', icon: 'eye' }),
          checkBox('orgDivider', 'V', 'Divider Line'),
        ),
      ],
    },
    {
      id: 'shapes',
      label: 'Shapes',
      items: [
        menuButton('Position Type', 'user', orgPositionTypeMenu, { kt: 'P', size: 'large' }),
        menuButton('Shape Style', 'quickStyles', orgShapeStyleMenu, { kt: 'S', size: 'large' }),
        largeButton('orgOptions', 'O', { label: 'Options', icon: 'settings' }),
      ],
    },
    {
      id: 'picture',
      label: 'Picture',
      items: [
        largeButton('orgInsertPicture', 'I', { label: 'Insert Picture', icon: 'image' }),
        largeButton('orgTogglePictures', 'W', { label: 'Show/Hide Pictures', icon: 'imageOff' }),
      ],
    },
    {
      id: 'data',
      label: 'Organization Data',
      items: [
        largeButton('orgImport', 'M', { label: 'Import', icon: 'fileInput' }),
        largeButton('orgExport', 'E', { label: 'Export', icon: 'export' }),
        largeButton('orgCompare', 'C', { label: 'Compare', icon: 'gitCompare' }),
        largeButton('orgPicturesFromFiles', 'N', { label: 'Pictures for Everyone', icon: 'images' }),
      ],
    },
    {
      id: 'sync',
      label: 'Synchronize',
      items: [
        largeButton('orgSyncCopy', 'Y', { label: 'Create Synchronized Copy', icon: 'copy' }),
        largeButton('orgExpand', 'X', { label: 'Expand Subordinates', icon: 'subtopics' }),
      ],
    },
  ],
};
