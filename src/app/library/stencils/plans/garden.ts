/*
 * Builds the plan view masters for things that stand in a yard: paving, pools, play and cooking
 * equipment, small buildings, fences. One factory bound to the garden prefix and a scale of 1:120
 * turns a size in inches and a list of paths into a master. Regular lines and posts come from
 * `repeated`, which calls a function for positions between two bounds, while the remaining
 * outlines are written out as path data.
 */
import type { Master } from '../../../core/types/index.ts';
import { outlineOnly, planCircle, planEllipse, planRect, planRoundRect, repeated } from './figures.ts';
import { planMasterFactory, planStyle } from './recipes.ts';
import { scallopPath } from './shared-figures.ts';

/**
 * The scale of 120 makes the patio of 144 by 120 inches 1.2 by 1 inch on the page, which
 * plans.test.ts checks. Without this argument the pieces would get the factory's default scale and
 * come out much larger.
 */
const item = planMasterFactory('garden', 'garden yard patio outdoor landscape', 120);

/**
 * Repeated lines start and end inside the box, so that none doubles the outline: the deck's boards
 * run from 6 to 138 in a depth of 144. The pool's inner edge is inset by 12 on all sides, hence
 * 360 by 168 within 384 by 192. For the gate, the gap between the posts (4 to 44), the length of
 * the open leaf and the radius of the arc are the same 40 inches; change one and the swing no
 * longer meets the second post.
 */
export const gardenAccessories = (): Master[] => [
  item('patio', 'Patio', 144, 120, [planRect(0, 0, 144, 120), 'M48 0V120M96 0V120M0 40H144M0 80H144'], {
    style: planStyle('#ece6dc'),
  }),
  item('deck', 'Deck', 192, 144, [planRect(0, 0, 192, 144), repeated(6, 138, 6, y => `M0 ${y}H192`)], {
    style: planStyle('#e6d2b5'),
  }),
  item('pool', 'Swimming Pool', 384, 192, [planRoundRect(0, 0, 384, 192, 24), planRoundRect(12, 12, 360, 168, 16)], {
    style: planStyle('#bfe0f5', '#3d79b3', 0.75),
  }),
  item(
    'kidney',
    'Kidney Pool',
    360,
    216,
    [
      'M80 0C140 0 160 40 200 40C240 40 260 0 300 0C340 0 360 40 360 100C360 170 300 216 180 216C60 216 0 170 0 100C0 40 30 0 80 0Z',
    ],
    { style: planStyle('#bfe0f5', '#3d79b3', 0.75) },
  ),
  item('hotTub', 'Hot Tub', 84, 84, [planRoundRect(0, 0, 84, 84, 16), planCircle(42, 42, 34)], {
    style: planStyle('#bfe0f5', '#3d79b3', 0.75),
  }),
  item('grill', 'Grill', 48, 24, [planRoundRect(0, 0, 48, 24, 4), 'M10 4V20M18 4V20M26 4V20M34 4V20']),
  item('picnic', 'Picnic Table', 72, 60, [planRect(0, 21, 72, 18), planRect(0, 0, 72, 10), planRect(0, 50, 72, 10)]),
  item(
    'umbrella',
    'Umbrella Table',
    96,
    96,
    [planCircle(48, 48, 48), 'M0 48H96M48 0V96M14 14L82 82M82 14L14 82', planCircle(48, 48, 18)],
    { style: planStyle('#f6e7c8') },
  ),
  item('lounge', 'Lounge Chair', 28, 78, [planRoundRect(0, 0, 28, 78, 4), 'M0 24H28']),
  item('swing', 'Swing Set', 144, 72, [
    'M0 0V72M144 0V72M0 36H144',
    planRect(30, 30, 20, 12),
    planRect(94, 30, 20, 12),
  ]),
  item('sandbox', 'Sandbox', 72, 72, [planRect(0, 0, 72, 72), planRect(6, 6, 60, 60)], { style: planStyle('#f1e3b6') }),
  item('fountain', 'Fountain', 96, 96, [planCircle(48, 48, 48), planCircle(48, 48, 36), planCircle(48, 48, 8)], {
    style: planStyle('#cde6f7', '#3d79b3'),
  }),
  item('birdbath', 'Birdbath', 30, 30, [planCircle(15, 15, 15), planCircle(15, 15, 10)]),
  item(
    'planter',
    'Planter Box',
    72,
    24,
    [planRect(0, 0, 72, 24), scallopPath(18, 12, 8), scallopPath(36, 12, 8), scallopPath(54, 12, 8)],
    { style: planStyle('#e9dcc8', '#6b5a3e') },
  ),
  item(
    'stepping',
    'Stepping Stones',
    120,
    30,
    [planEllipse(15, 15, 13, 11), planEllipse(50, 12, 12, 10), planEllipse(85, 17, 13, 11), planEllipse(112, 13, 8, 9)],
    { style: planStyle('#d9d9d9') },
  ),
  item('shed', 'Shed', 120, 96, [planRect(0, 0, 120, 96), 'M0 0L60 48L120 0M0 96L60 48L120 96']),
  item('gazebo', 'Gazebo', 144, 144, [
    'M42 0H102L144 42V102L102 144H42L0 102V42Z',
    'M42 0L102 144M102 0L42 144M0 42L144 102M0 102L144 42',
  ]),
  item('pergola', 'Pergola', 144, 120, [
    outlineOnly(planRect(0, 0, 144, 120)),
    repeated(8, 136, 16, x => `M${x} 0V120`),
    planCircle(6, 6, 5),
    planCircle(138, 6, 5),
    planCircle(6, 114, 5),
    planCircle(138, 114, 5),
  ]),
  item('firePit', 'Fire Pit', 48, 48, [planCircle(24, 24, 24), planCircle(24, 24, 16)], {
    style: planStyle('#e8c9b5', '#8a4b2a'),
  }),
  item('fence', 'Fence', 240, 6, [planRect(0, 2, 240, 2), repeated(0, 236, 29.5, x => planRect(x, 0, 3, 6))]),
  item('gate', 'Gate', 48, 48, [planRect(0, 0, 4, 4), planRect(44, 0, 4, 4), outlineOnly('M4 4V44A40 40 0 0 0 44 4')]),
];
