/*
 * Describes the contextual tab for brainstorming diagrams: its buttons, its menus and the
 * condition under which it shows. The controls hold only command ids, key tips, labels and icons,
 * so the work itself is done by the commands. The menus are passed as functions and not as
 * finished lists, which lets the style menu read the store and the slot each time it is built.
 * Three of the menus are exported for use outside the tab.
 */
import { slots } from '../../../core/slots.ts';
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { choices, largeButton, menuButton, SEP, smallButton, stackColumn } from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';
import { pageHolds } from '../solution-marks.ts';

/**
 * Each pair is a label and the argument that bsTopicShape gets, so choosing Cloud runs the command
 * with 'cloud'.
 */
export const topicShapeMenu = (): MenuItem[] =>
  choices('bsTopicShape', [
    ['Rectangle', 'rect'],
    ['Rounded Rectangle', 'roundRect'],
    ['Ellipse', 'ellipse'],
    ['Cloud', 'cloud'],
    ['Hexagon', 'hexagon'],
    ['Plaque', 'plaque'],
  ]);

/**
 * Clearing is not a command of its own: the last entry runs bsSymbol with 'clear', set apart by a
 * separator. No symbol can therefore use 'clear' as its name.
 */
const symbolMenu = (): MenuItem[] => [
  ...choices('bsSymbol', [
    ['Priority 1', 'priority1'],
    ['Priority 2', 'priority2'],
    ['Priority 3', 'priority3'],
    ['Question', 'question'],
    ['Idea', 'idea'],
    ['Important', 'important'],
    ['Action item', 'action'],
    ['Done', 'done'],
    ['Note', 'note'],
    ['Flag', 'flag'],
    ['Star', 'star'],
    ['Risk', 'risk'],
  ]),
  SEP,
  ...choices('bsSymbol', [['Clear Symbols', 'clear']]),
];

/**
 * The labels differ from the arguments: Right stands for 'tree-lr' and Left for 'tree-rl', named
 * after the direction in which the tree runs.
 */
export const bsLayoutMenu = (): MenuItem[] =>
  choices('bsLayout', [
    ['Radial', 'radial'],
    ['Right', 'tree-lr'],
    ['Left', 'tree-rl'],
    ['Top to Bottom', 'tree-tb'],
    ['Circular', 'circular'],
  ]);

/**
 * The styles come from a slot that may be unfilled, and the menu is then empty. A style is known
 * by its place in the list, so three styles give the arguments 0, 1 and 2, and a page whose
 * bsStyle is 1 marks the second. A page without bsStyle counts as -1, which matches no entry.
 * Reordering the styles would change what a stored number means.
 */
export const bsStyleMenu = (): MenuItem[] =>
  choices(
    'bsDiagramStyle',
    (slots.brainstormStyles?.() ?? []).map(({ name }, i) => [name, i]),
    i => (store.docPage.layout.bsStyle ?? -1) === i,
  );

export const brainstorming: RibbonTab = {
  id: 'brainstorm',
  label: 'Brainstorming',
  kt: 'JB',
  contextual: 'Brainstorming',
  ctxColor: '#a5507a',
  // Either sign is enough: the document lists the brainstorm solution, or the current page holds
  // marks of it. The tab can thus show for a page with topics even when the document's list does
  // not name the solution.
  visible: () => store.doc.solutions.includes('brainstorm') || pageHolds('bs', 'bsLegend'),
  groups: [
    {
      id: 'add',
      label: 'Add Topic',
      items: [
        largeButton('bsMainTopic', 'M', { label: 'Main Topic', icon: 'brainstorm' }),
        stackColumn(
          smallButton('bsSubtopic', 'S', { label: 'Subtopic', icon: 'subtopic' }),
          smallButton('bsPeer', 'P', { label: 'Peer Topic', icon: 'peerTopic' }),
          smallButton('bsMultipleSubtopics', 'U', { label: 'Multiple Subtopics', icon: 'subtopics' }),
        ),
      ],
    },
    {
      id: 'topic',
      label: 'Topic',
      items: [
        stackColumn(
          menuButton('Topic Shape', 'changeShape', topicShapeMenu, { kt: 'H' }),
          smallButton('bsMoveToNewPage', 'N', { label: 'Move to New Page', icon: 'filePlus' }),
        ),
      ],
    },
    {
      id: 'symbols',
      label: 'Symbols',
      items: [
        menuButton('Topic Symbols', 'star', symbolMenu, { kt: 'Y', size: 'large' }),
        largeButton('bsLegend', 'G', { label: 'Legend', icon: 'listChecks' }),
      ],
    },
    {
      id: 'arrange',
      label: 'Arrange',
      items: [
        menuButton('Layout', 'relayout', bsLayoutMenu, { kt: 'L', size: 'large' }),
        menuButton('Diagram Style', 'quickStyles', bsStyleMenu, { kt: 'D', size: 'large' }),
        largeButton('pane.outline', 'O', { label: 'Outline Window', icon: 'pivot' }),
      ],
    },
    {
      id: 'export',
      label: 'Manage',
      items: [
        largeButton('bsImportOutline', 'I', { label: 'Import Outline', icon: 'open' }),
        stackColumn(
          smallButton('bsExport', 'E', { label: 'Export Outline', icon: 'export' }),
          smallButton('bsExportWord', 'W', { label: 'Export to Word', icon: 'word' }),
          smallButton('bsExportExcel', 'X', { label: 'Export to Excel', icon: 'spreadsheet' }),
        ),
      ],
    },
  ],
};
