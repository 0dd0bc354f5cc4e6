/*
 * Lays out the View tab, from presentation mode and visual aids to zoom, windows and add-ons.
 * Check boxes and pane entries refer to their settings by prefixed ids such as 'view.grid' and
 * 'pane.layers', and most take their captions from the command. The tab sets no visibility
 * condition and reads no state itself.
 */
import type { MenuItem } from '../../../core/types/index.ts';
import { checkBox, commands, largeButton, menuButton, smallButton, stackColumn } from '../controls.ts';
import { addOnsMenu } from '../menus/add-ons.ts';
import { switchWindowsMenu } from '../menus/windows.tsx';
import type { RibbonTab } from '../ribbon-tab.ts';

/**
 * The order of the ids is the order passed on for the menu. A new pane has to be added here to be
 * reachable from Task Panes. Some panes have a second way in: 'pane.snippets' has its own button
 * on this tab, 'pane.comments' is on the Review tab and 'pane.issues' on the Process tab.
 */
const panesMenu = (): MenuItem[] =>
  commands(
    'pane.shapes',
    'pane.shapeData',
    'pane.sizePos',
    'pane.panZoom',
    'pane.explorer',
    'pane.layers',
    'pane.comments',
    'pane.externalData',
    'pane.issues',
    'pane.navigation',
    'pane.snippets',
  );

/**
 * A group's launcher names a further command, and launcherTip gives the text for it. The Alt+F9 in
 * the Snap & Glue tip is only text, so it must be changed by hand if the shortcut changes.
 */
export const view: RibbonTab = {
  id: 'view',
  label: 'View',
  kt: 'W',
  groups: [
    {
      id: 'views',
      label: 'Views',
      items: [
        largeButton('presentation', 'F', { label: 'Presentation Mode' }),
        largeButton('pane.snippets', 'SN', { label: 'Slide Snippets', icon: 'snippet' }),
      ],
    },
    {
      id: 'show',
      label: 'Show',
      launcher: 'rulerGrid',
      launcherTip: 'Ruler & Grid',
      items: [
        stackColumn(checkBox('view.rulers', 'R'), checkBox('view.pageBreaks', 'B')),
        stackColumn(checkBox('view.grid', 'G'), checkBox('view.guides', 'U')),
        menuButton('Task Panes', 'panes', panesMenu, { size: 'large', kt: 'T' }),
      ],
    },
    {
      id: 'zoom',
      label: 'Zoom',
      items: [largeButton('zoomDialog', 'Q'), largeButton('fitWindow', 'FW'), largeButton('pageWidth', 'PW')],
    },
    {
      id: 'aids',
      label: 'Visual Aids',
      icon: 'dynamicGrid',
      launcher: 'snapGlue',
      launcherTip: 'Snap & Glue (Alt+F9)',
      items: [
        stackColumn(
          checkBox('view.dynamicGrid', 'D'),
          checkBox('view.autoConnect', 'A'),
          checkBox('view.connPoints', 'C'),
        ),
      ],
    },
    {
      id: 'window',
      label: 'Window',
      items: [
        largeButton('newWindow', 'N'),
        stackColumn(
          smallButton('arrangeAll', 'AA'),
          smallButton('cascade', 'CA'),
          menuButton('Switch Windows', 'switchWindows', switchWindowsMenu, {
            kt: 'W',
            tip: 'Go to another open window.',
          }),
        ),
      ],
    },
    {
      id: 'macros',
      label: 'Macros',
      items: [menuButton('Add-Ons', 'addons', addOnsMenu, { size: 'large', kt: 'O' })],
    },
  ],
};
