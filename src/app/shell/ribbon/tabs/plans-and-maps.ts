/*
 * Holds the contextual tabs for floor plans and for maps, with the menus they use. Wall
 * thicknesses, road widths and road kinds come from the rendering modules, so the menus offer the
 * same values those modules define instead of keeping a second list. The wall menus also read the
 * page in the store, which makes their content depend on the page at the moment they are built.
 */
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { ROAD_KINDS, ROAD_WIDTHS } from '../../../render/plan/road.ts';
import { wallThicknesses } from '../../../render/plan/thickness.ts';
import { choices, largeButton, menuButton, SEP, smallButton, stackColumn } from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';
import { pageHolds } from '../solution-marks.ts';

/**
 * A page with no wallStyle is treated as 'double', so Double Line is the matching entry until
 * another style is stored. That default has to agree with how walls without a style are drawn.
 */
const wallDisplayMenu = (): MenuItem[] =>
  choices(
    'wallDisplay',
    [
      ['Double Line', 'double'],
      ['With Reference Line', 'reference'],
      ['Single Line', 'single'],
    ],
    style => (store.docPage.layout.wallStyle ?? 'double') === style,
  );

/**
 * The list is worked out for the page, and each entry shows a label while passing the length.
 * Other Thickness comes after a separator and runs the same command without a length, so
 * wallThickness must accept being called with no value.
 */
const wallThicknessMenu = (): MenuItem[] => [
  ...choices(
    'wallThickness',
    wallThicknesses(store.docPage).map(({ label, length }) => [label, length]),
  ),
  SEP,
  { label: 'Other Thickness...', cmd: 'wallThickness' },
];

export const plan: RibbonTab = {
  id: 'plan',
  label: 'Plan',
  kt: 'JL',
  contextual: 'Floor Plan',
  ctxColor: '#7f6000',
  // Either of two templates or a page mark is enough. Two marks are passed because walls and wall
  // rooms are marked separately.
  visible: () => ['floorplan', 'office'].includes(store.doc.template ?? '') || pageHolds('wall', 'wallRoom'),
  groups: [
    {
      id: 'walls',
      label: 'Walls',
      items: [
        largeButton('convertToWalls', undefined, { label: 'Convert to Walls', icon: 'wall' }),
        stackColumn(
          menuButton('Wall Display', 'wallLines', wallDisplayMenu),
          menuButton('Wall Thickness', 'thickness', wallThicknessMenu),
        ),
      ],
    },
    {
      id: 'openings',
      label: 'Doors and Windows',
      items: [
        stackColumn(
          smallButton('openingInOut', undefined, { label: 'Reverse In/Out', icon: 'flipV' }),
          smallButton('openingLeftRight', undefined, { label: 'Reverse Left/Right', icon: 'flipH' }),
        ),
      ],
    },
    {
      id: 'plan',
      label: 'Plan',
      items: [
        largeButton('planDisplayOptions', undefined, { label: 'Display Options', icon: 'ruler' }),
        largeButton('assignCategory', undefined, { label: 'Assign Category', icon: 'tag' }),
      ],
    },
    {
      id: 'dims',
      label: 'Dimensions',
      items: [
        stackColumn(
          smallButton('dimPrecision', undefined, { label: 'Precision & Units', icon: 'decimals' }),
          smallButton('dimFlip', undefined, { label: 'Flip Side', icon: 'swapSides' }),
          smallButton('dimResetText', undefined, { label: 'Measured Value', icon: 'refresh' }),
        ),
      ],
    },
  ],
};

/**
 * The source pairs hold the id first and the label second. They are swapped here because choices
 * takes the caption first; without the swap the menu would show ids and pass labels.
 */
const roadWidthMenu = (): MenuItem[] =>
  choices(
    'roadWidth',
    ROAD_WIDTHS.map(([id, label]) => [label, id]),
  );

/**
 * Swaps id and label in the same way as the width menu.
 */
const roadTypeMenu = (): MenuItem[] =>
  choices(
    'roadType',
    ROAD_KINDS.map(([id, label]) => [label, id]),
  );

export const map: RibbonTab = {
  id: 'map',
  label: 'Map',
  kt: 'JM',
  contextual: 'Map',
  ctxColor: '#38761d',
  // Converting lines to roads is offered from the start in a map document; elsewhere the tab waits
  // until the page holds a road.
  visible: () => store.doc.template === 'map' || pageHolds('road'),
  groups: [
    {
      id: 'roads',
      label: 'Roads',
      items: [
        largeButton('convertToRoads', undefined, { label: 'Convert to Roads', icon: 'road' }),
        stackColumn(
          menuButton('Road Width', 'thickness', roadWidthMenu),
          menuButton('Road Type', 'crossroads', roadTypeMenu),
          smallButton('roadCurve', undefined, { label: 'Curve / Straighten', icon: 'arcTool' }),
        ),
      ],
    },
  ],
};
