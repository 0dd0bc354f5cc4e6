/*
 * Describes the contextual tab for cross-functional flowcharts and its four menus. Each menu maps
 * captions to values for a single command, and check boxes toggle the remaining settings. Only the
 * visibility test reads the store; the menus are fixed apart from the lane styles, whose captions
 * come from the theme's quick style names.
 */
import { store } from '../../../core/store/store.ts';
import { QUICK_STYLE_NAMES } from '../../../core/theme/quick-style.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { checkBox, choices, largeButton, menuButton, stackColumn } from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';
import { pageHolds } from '../solution-marks.ts';

const orientationMenu = (): MenuItem[] =>
  choices('cffOrientation', [
    ['Horizontal', 'h'],
    ['Vertical', 'v'],
  ]);

/**
 * The captions name two directions because the meaning turns with the lanes, while the stored
 * value is just 'normal' or 'reverse' and stays valid in either orientation.
 */
const directionMenu = (): MenuItem[] =>
  choices('cffDirection', [
    ['Left to Right (Top to Bottom)', 'normal'],
    ['Right to Left (Bottom to Top)', 'reverse'],
  ]);

const marginsMenu = (): MenuItem[] =>
  choices('cffMargins', [
    ['None', 'none'],
    ['Small', 'small'],
    ['Medium', 'medium'],
    ['Large', 'large'],
    ['Extra Large', 'xlarge'],
  ]);

/**
 * Takes the first four quick style names and passes their positions, 0 to 3. Because the slice
 * starts at the beginning, each position is also the index in the full list; starting it elsewhere
 * would break that match.
 */
const laneStyleMenu = (): MenuItem[] =>
  choices(
    'laneStyle',
    QUICK_STYLE_NAMES.slice(0, 4).map((name, i) => [name, i]),
  );

/**
 * The id and the solution name are both 'cff', though the label reads Swimlanes.
 */
export const swimlanes: RibbonTab = {
  id: 'cff',
  label: 'Swimlanes',
  kt: 'JS',
  contextual: 'Cross-Functional Flowchart',
  ctxColor: '#548235',
  // Frames have a title bar; the pools of business processes are lanes without one.
  visible: () => store.doc.solutions.includes('cff') || pageHolds('titleBar'),
  groups: [
    {
      id: 'insert',
      label: 'Insert',
      items: [
        largeButton('cffAddLane', 'S', { label: 'Swimlane', icon: 'swimlane' }),
        largeButton('cffAddPhase', 'P', { label: 'Separator', icon: 'separator' }),
      ],
    },
    {
      id: 'arrange',
      label: 'Arrange',
      items: [
        menuButton('Orientation', 'landscape', orientationMenu, { kt: 'O', size: 'large' }),
        stackColumn(
          checkBox('cffTitleBar', 'T', 'Title Bar'),
          checkBox('cffRotateLabels', 'R', 'Rotate Lane Labels'),
          checkBox('cffShowSeparators', 'H', 'Show Separators'),
        ),
        menuButton('Direction', 'laneDirection', directionMenu, { kt: 'D', size: 'large' }),
        menuButton('Margins', 'laneMargins', marginsMenu, { kt: 'M', size: 'large' }),
      ],
    },
    {
      id: 'design',
      label: 'Design',
      items: [menuButton('Lane Style', 'quickStyles', laneStyleMenu, { kt: 'L', size: 'large' })],
    },
  ],
};
