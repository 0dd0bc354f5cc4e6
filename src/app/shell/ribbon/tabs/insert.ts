/*
 * Describes the Insert tab: pages, pictures and charts, diagram parts, links and text. Simple
 * inserts are buttons that run one command, while containers, callouts and connectors open menus
 * of masters built elsewhere. The two small menus defined here belong to split buttons, whose main
 * half runs the most common case directly.
 */
import type { MenuItem } from '../../../core/types/index.ts';
import { largeButton, menuButton, smallButton, splitButton, stackColumn } from '../controls.ts';
import { calloutsMenu, connectorMastersMenu, containersMenu } from '../menus/masters.tsx';
import type { RibbonTab } from '../ribbon-tab.ts';

/**
 * Blank Page runs the same command as the main half of the button, and the other two entries have
 * commands of their own.
 */
const pageMenu = (): MenuItem[] => [
  { label: 'Blank Page', cmd: 'newPage' },
  { label: 'Background Page', cmd: 'newBackground' },
  { label: 'Duplicate Page', cmd: 'duplicatePage' },
];

/**
 * Both entries run textBox; without an argument it gives the horizontal box, which is also what
 * the main half of the button does, and 'vertical' turns the text.
 */
const textBoxMenu = (): MenuItem[] => [
  { label: 'Draw Horizontal Text Box', cmd: 'textBox' },
  { label: 'Vertical Text Box', cmd: 'textBox', arg: 'vertical' },
];

/**
 * The Connector menu uses N, the key tip of the tab itself. That is allowed, because tabs are
 * compared only with tabs, and controls only with the controls of their own tab. It also names
 * setConnectorMaster in offers, so that the command can find its choices in this menu.
 */
export const insert: RibbonTab = {
  id: 'insert',
  label: 'Insert',
  kt: 'N',
  groups: [
    {
      id: 'pages',
      label: 'Pages',
      items: [splitButton('newPage', 'P', pageMenu, { label: 'Blank Page', icon: 'filePlus', size: 'large' })],
    },
    {
      id: 'illustrations',
      label: 'Illustrations',
      items: [
        largeButton('insertPicture', 'M'),
        largeButton('onlinePictures', 'F'),
        largeButton('insertIcons', 'IC', { label: 'Icons', icon: 'shapes' }),
        largeButton('insertChart', 'C'),
        largeButton('insertCad', 'A'),
      ],
    },
    {
      id: 'parts',
      label: 'Diagram Parts',
      items: [
        menuButton('Container', 'container', containersMenu, {
          size: 'large',
          kt: 'O',
          tip: 'Hold shapes together in a frame with a heading.',
        }),
        menuButton('Callout', 'callout', calloutsMenu, {
          size: 'large',
          kt: 'L',
          tip: 'Add a note that points at the selected shape and moves with it.',
        }),
        menuButton('Connector', 'connector', connectorMastersMenu, {
          size: 'large',
          kt: 'N',
          tip: 'Choose the kind of connector that you draw.',
          offers: ['setConnectorMaster'],
        }),
      ],
    },
    { id: 'links', label: 'Links', items: [largeButton('hyperlink', 'I')] },
    {
      id: 'text',
      label: 'Text',
      items: [
        splitButton('textBox', 'X', textBoxMenu, { label: 'Text Box', icon: 'textBox', size: 'large' }),
        stackColumn(smallButton('screenTip', 'T'), smallButton('insertField', 'D'), smallButton('insertSymbol', 'U')),
        largeButton('insertObject', 'J'),
      ],
    },
  ],
};
