/*
 * Describes the contextual tab for formatting one container: its size, its styles and its
 * membership. The record only joins command ids and menu functions from the shared menu modules,
 * and the visible function decides from the selection in the store whether the tab shows. No
 * control here names a key tip of its own.
 */
import { store } from '../../../core/store/store.ts';
import { largeButton, menuButton } from '../controls.ts';
import { containerHeadingMenu, containerMarginMenu, containerResizeMenu } from '../menus/containers.ts';
import { containerStylesMenu } from '../menus/masters.tsx';
import type { RibbonTab } from '../ribbon-tab.ts';
import { singleSelection } from './single-selection.ts';

export const containerFormat: RibbonTab = {
  id: 'containerFormat',
  label: 'Container Format',
  kt: 'JC',
  contextual: 'Container',
  ctxColor: '#c0504d',
  // The selection must be a single shape, and that shape must be of the container kind. With no
  // primary shape, or one without container data, the optional chain gives undefined and the tab
  // stays hidden; so does any shape whose cont has another kind.
  visible: () => singleSelection() && store.primary?.cont?.kind === 'container',
  groups: [
    {
      id: 'size',
      label: 'Size',
      items: [
        menuButton('Margins', 'laneMargins', containerMarginMenu, { size: 'large' }),
        largeButton('fitToContents', undefined, { label: 'Fit to Contents', icon: 'scan' }),
        menuButton('Automatic Resize', 'containerResize', containerResizeMenu, { size: 'large' }),
      ],
    },
    {
      id: 'styles',
      label: 'Container Styles',
      items: [
        menuButton('Style', 'container', containerStylesMenu, { size: 'large', offers: ['containerStyle'] }),
        menuButton('Heading Style', 'textBox', containerHeadingMenu, { size: 'large' }),
      ],
    },
    {
      id: 'membership',
      label: 'Membership',
      items: [
        largeButton('lockContainer', undefined, { label: 'Lock Container', icon: 'lock' }),
        largeButton('selectContents', undefined, { label: 'Select Contents', icon: 'select' }),
        largeButton('disbandContainer', undefined, { label: 'Disband Container', icon: 'ungroup' }),
      ],
    },
  ],
};
