/*
 * Lays out the Review tab: proofing, language, comments, protection, reports and accessibility. It
 * is static data that reads no store and sets no visibility condition. Several buttons pass no
 * label or icon and so leave both to be supplied from their command id.
 */
import { largeButton, smallButton, stackColumn } from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';

/**
 * Key letters can be two characters long, as with PD and PS in the Protect group. The command
 * shapeReports also appears on the Process Engineering tab, where it has no key letter, so a
 * change to that command affects both places.
 */
export const review: RibbonTab = {
  id: 'review',
  label: 'Review',
  kt: 'R',
  groups: [
    {
      id: 'proofing',
      label: 'Proofing',
      items: [largeButton('spelling', 'S'), stackColumn(smallButton('thesaurus', 'E'), smallButton('wordCount', 'W'))],
    },
    {
      id: 'language',
      label: 'Language',
      items: [largeButton('language', 'L', { label: 'Language', icon: 'globe' })],
    },
    {
      id: 'comments',
      label: 'Comments',
      items: [
        largeButton('newComment', 'C'),
        stackColumn(
          smallButton('pane.comments', 'P', { label: 'Comments Pane' }),
          smallButton('deleteComment', 'D'),
          smallButton('nextComment', 'N'),
        ),
      ],
    },
    {
      id: 'protect',
      label: 'Protect',
      items: [
        largeButton('protectDocument', 'PD', { label: 'Protect Document', icon: 'documentLock' }),
        stackColumn(
          smallButton('shapeProtection', 'PS', { label: 'Shape Protection' }),
          smallButton('behaviorDialog', 'B', { label: 'Behavior' }),
        ),
      ],
    },
    { id: 'reports', label: 'Reports', items: [largeButton('shapeReports', 'R')] },
    {
      id: 'access',
      label: 'Accessibility',
      items: [
        largeButton('checkAccessibility', 'A', { label: 'Check Accessibility', icon: 'accessibility' }),
        largeButton('altText', 'T', { label: 'Alt Text', icon: 'image' }),
      ],
    },
  ],
};
