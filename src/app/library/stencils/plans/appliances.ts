/*
 * Lists the floor plan appliances, each as a row of key, name, width, depth and the paths that
 * make up its figure. Path numbers use the same measure as the width and depth, starting at the
 * upper left corner with y running down. Full outlines come first and details after them. A detail
 * is wrapped in `outlineOnly` where it should show as a line without a fill, as the round door of
 * the washer does. Options at the end of a row carry a short label or another style.
 */
import type { Master } from '../../../core/types/index.ts';
import { darkerTone, outlineOnly, planCircle, planRect, planRoundRect } from './figures.ts';
import { OVERHEAD_STYLE, planMasterFactory } from './recipes.ts';
import { burner, burnerRings } from './shared-figures.ts';

/**
 * One factory for all rows, so the group name and the shared search words are given once.
 */
const appliance = planMasterFactory('appl', 'appliance kitchen laundry floor plan home');

/**
 * The size stands both in the row and in the outline, so changing one means changing the other and
 * the details too. In the refrigerator, 33 by 30, the line at y 4 runs the full 33, and the center
 * line at 16.5 breaks from 9 to 21 to leave room for 'REF'. The 18 and 10.5 of the fifth burner
 * are half of 36 and 21.
 */
export const appliances = (): Master[] => [
  appliance('range', 'Range', 30, 26, [planRect(0, 0, 30, 26), 'M0 4H30', ...burnerRings(2, 6, 26, 19)]),
  appliance('cooktop', 'Cooktop', 30, 21, [planRect(0, 0, 30, 21), ...burnerRings(2, 2, 26, 17)]),
  appliance('cooktop5', 'Cooktop, 5 Burner', 36, 21, [
    planRect(0, 0, 36, 21),
    ...burnerRings(2, 2, 32, 17),
    burner(18, 10.5, 12),
  ]),
  appliance('wallOven', 'Wall Oven', 30, 24, [planRect(0, 0, 30, 24), planRect(3, 4, 24, 16), 'M3 2H27']),
  appliance('microwave', 'Microwave', 24, 15, [planRect(0, 0, 24, 15), planRect(2, 2, 15, 11), 'M20 3V12']),
  appliance('fridge', 'Refrigerator', 33, 30, [planRect(0, 0, 33, 30), 'M0 4H33', 'M16.5 4V9M16.5 21V30'], {
    text: 'REF',
  }),
  appliance('fridgeSingle', 'Refrigerator, Single Door', 30, 30, [planRect(0, 0, 30, 30), 'M0 4H30'], { text: 'REF' }),
  appliance('freezer', 'Chest Freezer', 48, 26, [planRect(0, 0, 48, 26), planRect(3, 3, 42, 20)], { text: 'FRZ' }),
  appliance(
    'dishwasher',
    'Dishwasher',
    24,
    24,
    [planRect(0, 0, 24, 24), 'M0 4H24', 'M2 2L8 8M16 16L22 22M22 2L16 8M8 16L2 22'],
    {
      text: 'DW',
    },
  ),
  appliance('washer', 'Washer', 27, 27, [planRect(0, 0, 27, 27), 'M0 5H27', outlineOnly(planCircle(13.5, 16, 8))]),
  appliance('dryer', 'Dryer', 27, 27, [planRect(0, 0, 27, 27), 'M0 5H27', outlineOnly(planRect(5, 9, 17, 14))]),
  appliance('stack', 'Stacked Washer/Dryer', 27, 27, [
    planRect(0, 0, 27, 27),
    'M0 4H27',
    outlineOnly(planCircle(13.5, 15, 7)),
    'M2 2H25',
  ]),
  appliance('waterHeater', 'Water Heater', 22, 22, [planCircle(11, 11, 11), outlineOnly(planCircle(11, 11, 7))], {
    text: 'WH',
  }),
  appliance('furnace', 'Furnace', 24, 30, [planRect(0, 0, 24, 30), 'M0 6H24', 'M4 12H20M4 17H20M4 22H20']),
  appliance('compactor', 'Trash Compactor', 15, 24, [planRect(0, 0, 15, 24), 'M0 4H15'], { text: 'TC' }),
  appliance(
    'hood',
    'Range Hood',
    30,
    20,
    [outlineOnly(planRect(0, 0, 30, 20)), 'M0 0L10 8M30 0L20 8', outlineOnly(planRect(10, 8, 10, 6))],
    { style: OVERHEAD_STYLE },
  ),
  appliance('wine', 'Wine Cooler', 24, 24, [planRect(0, 0, 24, 24), 'M0 4H24', 'M4 8H20M4 13H20M4 18H20']),
  appliance('tv', 'Television', 48, 10, [planRect(0, 4, 48, 3), darkerTone(planRect(20, 7, 8, 3))]),
  appliance('ac', 'Window Air Conditioner', 24, 18, [planRect(0, 0, 24, 18), 'M3 4H21M3 8H21M3 12H21']),
  appliance('dehumid', 'Dehumidifier', 15, 11, [planRoundRect(0, 0, 15, 11, 2), outlineOnly(planCircle(7.5, 5.5, 3))]),
];
