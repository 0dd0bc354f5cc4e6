/*
 * Builds the plan view masters for home furniture: beds, seating, tables, storage and some
 * decoration. A factory from recipes.ts is bound once to this group's prefix and words, and the
 * exported function then feeds it a key, a name, a width and depth in inches, and the figure as a
 * list of paths. The paths use the same inches, with the origin at the top left and y running
 * down, so a size and its coordinates have to change together. Options at the end override words,
 * style or the text area for single pieces.
 */
import type { Master } from '../../../core/types/index.ts';
import { darkerTone, outlineOnly, planCircle, planRect, planRoundRect } from './figures.ts';
import { planMasterFactory, planStyle } from './recipes.ts';
import { bedFigure } from './shared-figures.ts';

/**
 * No scale is passed here, so the factory's default applies. plans.test.ts holds it to 1:48: the
 * queen bed, 60 by 80, must come out 1.25 inches wide on the page. The first argument becomes the
 * part of the ID before the dot, as in `home.queen`, so a change to it or to a key changes the ID
 * by which a master is looked up.
 */
const piece = planMasterFactory('home', 'home furniture furnishing floor plan interior');

/**
 * Paths are painted in list order, so a later one covers an earlier one. In `dining4` the upper
 * seat spans y 6 to 30 and the table starts at 14, so the table must come last to hide the 16
 * inches pushed under it. In `dining6` the chairs stop 2 inches short of the table (12 against
 * 14), and their order doesn't matter. The desk's text area ends at 0.625 because its side unit
 * starts at x 30 of 48. Sectional's outline is an L that leaves 72 by 48 inches free at the lower
 * left.
 */
export const furniture = (): Master[] => [
  piece('single', 'Single Bed', 39, 75, [planRect(0, 0, 39, 75), planRoundRect(5, 3, 29, 10, 3), 'M0 22H39'], {
    kw: 'single twin bed bedroom',
  }),
  piece('double', 'Double Bed', 54, 75, [...bedFigure(54, 75)], { kw: 'bed bedroom mattress sleep' }),
  piece('queen', 'Queen Bed', 60, 80, [...bedFigure(60, 80)], { kw: 'bed bedroom mattress sleep' }),
  piece('king', 'King Bed', 76, 80, [...bedFigure(76, 80)], { kw: 'bed bedroom mattress sleep' }),
  piece('bunk', 'Bunk Bed', 39, 75, [planRect(0, 0, 39, 75), planRoundRect(5, 3, 29, 10, 3), 'M0 22H39M0 0L39 75']),
  piece('crib', 'Crib', 30, 54, [planRect(0, 0, 30, 54), planRect(3, 3, 24, 48)]),
  piece('nightstand', 'Nightstand', 20, 16, [planRect(0, 0, 20, 16), outlineOnly(planCircle(10, 8, 3))]),
  piece('dresser', 'Dresser', 60, 20, [planRect(0, 0, 60, 20), 'M20 0V20M40 0V20']),
  piece('chest', 'Chest of Drawers', 36, 20, [planRect(0, 0, 36, 20), 'M18 0V20']),
  piece('wardrobe', 'Wardrobe', 48, 24, [planRect(0, 0, 48, 24), 'M24 0V24M4 12H44']),
  piece('sofa', 'Sofa', 84, 36, [
    planRect(0, 0, 84, 36),
    planRect(0, 0, 84, 9),
    planRect(0, 0, 8, 36),
    planRect(76, 0, 8, 36),
    'M30 9V36M54 9V36',
  ]),
  piece('loveseat', 'Loveseat', 60, 36, [
    planRect(0, 0, 60, 36),
    planRect(0, 0, 60, 9),
    planRect(0, 0, 8, 36),
    planRect(52, 0, 8, 36),
    'M30 9V36',
  ]),
  piece('sectional', 'Sectional Sofa', 108, 84, ['M0 0H108V84H72V36H0Z', 'M0 9H99V84M36 9V36M72 9V36M72 54H99']),
  piece('armchair', 'Armchair', 34, 34, [
    planRect(0, 0, 34, 34),
    planRect(0, 0, 34, 8),
    planRect(0, 0, 6, 34),
    planRect(28, 0, 6, 34),
  ]),
  piece('recliner', 'Recliner', 36, 40, [planRoundRect(0, 0, 36, 40, 6), planRect(4, 0, 28, 9), 'M4 30H32']),
  piece('ottoman', 'Ottoman', 24, 20, [planRoundRect(0, 0, 24, 20, 3)]),
  piece('coffee', 'Coffee Table', 48, 24, [planRect(0, 0, 48, 24)]),
  piece('coffeeRound', 'Round Coffee Table', 36, 36, [planCircle(18, 18, 18)]),
  piece('endTable', 'End Table', 22, 22, [planRect(0, 0, 22, 22), outlineOnly(planCircle(11, 11, 6))], {
    kw: 'end table side table lamp',
  }),
  piece(
    'dining4',
    'Dining Table, 4 Seats',
    64,
    76,
    [
      planRect(17, 6, 30, 24),
      planRect(17, 0, 30, 6.6),
      planRect(17, 46, 30, 24),
      planRect(17, 69.4, 30, 6.6),
      planRect(0, 26, 10, 24),
      planRect(54, 26, 10, 24),
      // Its edge covers the chairs that are pushed under it.
      planRect(10, 14, 44, 48),
    ],
    { kw: 'dining table chairs four 4' },
  ),
  piece(
    'dining6',
    'Dining Table, 6 Seats',
    76,
    96,
    [
      planRect(14, 12, 48, 72),
      planRect(0, 18, 12, 22),
      planRect(0, 56, 12, 22),
      planRect(64, 18, 12, 22),
      planRect(64, 56, 12, 22),
      planRect(26, 0, 24, 10),
      planRect(26, 86, 24, 10),
    ],
    { kw: 'dining table chairs six 6' },
  ),
  piece('roundDining', 'Round Dining Table', 72, 72, [
    planCircle(36, 36, 22),
    planRect(26, 0, 20, 12),
    planRect(26, 60, 20, 12),
    planRect(0, 26, 12, 20),
    planRect(60, 26, 12, 20),
  ]),
  piece('chair', 'Chair', 18, 20, [planRect(0, 4, 18, 16), planRect(0, 0, 18, 4)]),
  piece('bench', 'Bench', 48, 16, [planRect(0, 0, 48, 16)]),
  piece('barstool', 'Bar Stool', 16, 16, [planCircle(8, 8, 8), outlineOnly(planCircle(8, 8, 5))]),
  piece('bookcase', 'Bookcase', 36, 12, [planRect(0, 0, 36, 12), 'M12 0V12M24 0V12']),
  piece('tvStand', 'TV Stand', 60, 18, [planRect(0, 0, 60, 18), darkerTone(planRect(10, 4, 40, 3))]),
  piece('desk', 'Desk', 48, 24, [planRect(0, 0, 48, 24), planRect(30, 0, 18, 24)], { textRect: [0, 0, 0.625, 1] }),
  piece('piano', 'Upright Piano', 58, 25, [
    planRect(0, 0, 58, 25),
    planRect(0, 15, 58, 10),
    'M6 15V25M12 15V25M18 15V25M24 15V25M30 15V25M36 15V25M42 15V25M48 15V25',
  ]),
  piece('grandPiano', 'Grand Piano', 60, 72, ['M0 0H60V18C60 40 50 72 24 72C10 72 0 60 0 46Z', 'M0 10H60']),
  piece('rug', 'Area Rug', 96, 60, [planRect(0, 0, 96, 60), outlineOnly(planRect(4, 4, 88, 52))], {
    style: planStyle('#f3ecdf'),
  }),
  piece('roundRug', 'Round Rug', 72, 72, [planCircle(36, 36, 36), outlineOnly(planCircle(36, 36, 32))], {
    style: planStyle('#f3ecdf'),
  }),
  piece(
    'plant',
    'Plant',
    24,
    24,
    [
      'M12 0C16 0 17 4 20 5C24 7 22 11 24 13C24 17 20 18 19 21C16 24 8 24 5 21C2 19 0 17 1 13C0 10 2 6 5 5C7 2 9 0 12 0Z',
      'M12 4V20M4 12H20M6 6L18 18M18 6L6 18',
    ],
    { style: planStyle('#d7ead0') },
  ),
  piece('fireplace', 'Fireplace', 60, 24, [planRect(0, 0, 60, 24), 'M10 24V10L16 6H44L50 10V24Z', 'M14 20H46']),
  piece('lamp', 'Floor Lamp', 16, 16, [planCircle(8, 8, 8), 'M2 2L14 14M14 2L2 14']),
  piece('hamper', 'Hamper', 18, 14, [planRoundRect(0, 0, 18, 14, 3)]),
  piece('cradle', 'Bassinet', 20, 34, [planRoundRect(0, 0, 20, 34, 9)]),
];
