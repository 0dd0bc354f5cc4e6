/*
 * Describes the Help tab as a single group of large buttons, each running one command without an
 * argument; there are no menus, and nothing depends on the document or the selection.
 */
import { largeButton } from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';

export const help: RibbonTab = {
  id: 'help',
  label: 'Help',
  kt: 'Y',
  groups: [
    {
      id: 'help',
      label: 'Help',
      items: [
        largeButton('help', 'H', { label: 'Help', icon: 'help' }),
        largeButton('keyboardShortcuts', 'K', { label: 'Keyboard Shortcuts', icon: 'keyboard' }),
        largeButton('whatsNew', 'W', { label: "What's New", icon: 'sparkles' }),
        largeButton('contactUs', 'C', { label: 'Contact Us', icon: 'mail' }),
        largeButton('about', 'A', { label: 'About Orvandel', icon: 'info' }),
      ],
    },
  ],
};
