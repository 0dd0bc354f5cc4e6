/*
 * Builds the masters for trees, shrubs, beds and lawns at 1:120. Outlines that are regular but
 * tedious to write, the conifer's star and the palm's fronds, are computed once when the module
 * loads; the others are path data or helper calls inside the exported function. Ground areas get a
 * pattern fill, plants a plain one.
 */
import type { Master, Style } from '../../../core/types/index.ts';
import { rounded } from '../../../lib/round.ts';
import { darkerTone, onCircle, outlineOnly, planCircle, planRect, repeated } from './figures.ts';
import { planMasterFactory, planStyle } from './recipes.ts';
import { scallopPath } from './shared-figures.ts';

/**
 * Sizes are in inches, so the deciduous tree of 180 is 1.5 inches wide on the page.
 */
const plant = planMasterFactory('plant', 'planting landscape tree shrub flower', 120);

/**
 * A star of 16 corners around (60, 60), with radius 60 for even `k` and 40 for odd: it starts at
 * (120, 60), then goes to (97, 75.3). The outer radius is half of the 120 box, so the tips touch
 * its edge.
 */
const CONIFER = `M${Array.from({ length: 16 }, (_, k) => {
  const angle = (k * Math.PI) / 8;
  const r = k % 2 ? 40 : 60;
  return `${rounded(60 + r * Math.cos(angle), 1)} ${rounded(60 + r * Math.sin(angle), 1)}`;
}).join('L')}Z`;

/**
 * Seven closed fronds in one path string, a seventh of a turn apart.
 */
const PALM = Array.from({ length: 7 }, (_, k) => {
  // Turns a radius and an angle around (60, 60) into path coordinates, rounded to one decimal.
  const at = (r: number, angle: number) =>
    `${rounded(60 + r * Math.cos(angle), 1)} ${rounded(60 + r * Math.sin(angle), 1)}`;
  const angle = (2 * Math.PI * k) / 7;
  // The control points differ in radius and angle, which makes the frond curve to one side. For
  // `k` 0 it goes out by (98.2, 71.8) to the tip (120, 60) and returns by (93.8, 56.6).
  return `M60 60Q${at(40, angle + 0.3)} ${at(60, angle)}Q${at(34, angle - 0.1)} 60 60Z`;
}).join('');

/**
 * Centres used twice, for the blossoms of radius 5 and their hearts of 1.6, so the two stay
 * aligned. Blossoms reach from 3 to 33, inside the box of 36.
 */
const FLOWERS = [
  [10, 10],
  [26, 12],
  [18, 24],
  [8, 28],
  [28, 28],
] as const;

/**
 * `fill` has to follow the spread, or the plain fill from `planStyle` would win over the pattern.
 */
const patternStyle = (pattern: number, color: string, color2: string): Style => ({
  ...planStyle(color2, '#4e7d3a'),
  fill: { type: 'pattern', pattern, color, color2 },
});

/**
 * Blossoms and hearts of the flowers are two paths, because the hearts need the darker tone and
 * must lie on top. The third argument of `scallopPath` stays below half the box, such as 74 of 90
 * for the deciduous tree. In the vegetable garden the plants stand at y 12 and 60, the middle of
 * the first and third of four strips 24 deep.
 */
export const planting = (): Master[] => [
  plant(
    'deciduous',
    'Deciduous Tree',
    180,
    180,
    [scallopPath(90, 90, 74), 'M90 30V150M30 90H150M48 48L132 132M132 48L48 132', planCircle(90, 90, 6)],
    { style: planStyle('#cfe5c2', '#4e7d3a') },
  ),
  plant('conifer', 'Conifer', 120, 120, [CONIFER, onCircle(60, 60, 60, 8, (x, y) => `M60 60L${x} ${y}`)], {
    style: planStyle('#b9d8a8', '#3c6b2a'),
  }),
  plant('palm', 'Palm Tree', 120, 120, [PALM, planCircle(60, 60, 6)], { style: planStyle('#cfe5c2', '#3c6b2a') }),
  plant('ornamental', 'Ornamental Tree', 120, 120, [scallopPath(60, 60, 48), scallopPath(60, 60, 26)], {
    style: planStyle('#e8cfe3', '#7a4a74'),
  }),
  plant('shrub', 'Shrub', 48, 48, [scallopPath(24, 24, 20)], { style: planStyle('#cfe5c2', '#4e7d3a') }),
  plant('shrubRound', 'Round Shrub', 42, 42, [planCircle(21, 21, 21), outlineOnly(planCircle(21, 21, 12))], {
    style: planStyle('#cfe5c2', '#4e7d3a'),
  }),
  plant(
    'hedge',
    'Hedge',
    240,
    36,
    [
      'M0 18Q15 0 30 12Q45 0 60 12Q75 0 90 12Q105 0 120 12Q135 0 150 12Q165 0 180 12Q195 0 210 12Q225 0 240 18Q225 36 210 26Q195 36 180 26Q165 36 150 26Q135 36 120 26Q105 36 90 26Q75 36 60 26Q45 36 30 26Q15 36 0 18Z',
    ],
    { style: planStyle('#b9d8a8', '#3c6b2a') },
  ),
  plant(
    'flowers',
    'Flowers',
    36,
    36,
    [
      FLOWERS.map(([x, y]) => planCircle(x, y, 5)).join(''),
      darkerTone(FLOWERS.map(([x, y]) => planCircle(x, y, 1.6)).join('')),
    ],
    { style: planStyle('#f7c6d3', '#a8466a') },
  ),
  plant(
    'bed',
    'Flower Bed',
    144,
    48,
    [
      'M0 24C0 6 30 0 72 0C114 0 144 6 144 24C144 42 114 48 72 48C30 48 0 42 0 24Z',
      repeated(24, 120, 24, x => scallopPath(x, 24, 8)),
    ],
    { style: planStyle('#f3e3c8', '#8a6a3e') },
  ),
  plant(
    'vegetable',
    'Vegetable Garden',
    144,
    96,
    [
      planRect(0, 0, 144, 96),
      'M0 24H144M0 48H144M0 72H144',
      repeated(12, 132, 24, x => planCircle(x, 12, 4) + planCircle(x, 60, 4)),
    ],
    { style: planStyle('#e9dcc8', '#6b5a3e') },
  ),
  plant(
    'groundCover',
    'Ground Cover',
    120,
    80,
    ['M0 20C10 0 40 0 60 6C90 0 120 4 120 30C120 60 100 80 60 76C20 80 0 60 0 40Z'],
    { style: patternStyle(10, '#4e7d3a', '#e2f0da') },
  ),
  plant('lawn', 'Lawn', 240, 144, [planRect(0, 0, 240, 144)], { style: patternStyle(17, '#76a85c', '#e4f1dc') }),
  plant('cactus', 'Cactus', 36, 36, [planCircle(18, 18, 14), 'M18 2V34M2 18H34'], {
    style: planStyle('#cfe5c2', '#3c6b2a'),
  }),
  plant(
    'stump',
    'Tree Stump',
    30,
    30,
    [planCircle(15, 15, 15), outlineOnly(planCircle(15, 15, 10)), outlineOnly(planCircle(15, 15, 5))],
    { style: planStyle('#e6d2b5') },
  ),
];
