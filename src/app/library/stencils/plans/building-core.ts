/*
 * Makes the masters of a building's core in two ways. Stairs use a generated geometry that takes a
 * kind and a step count, so they can be redrawn with other steps; the remaining parts are fixed
 * paths handed to the plan factory. The two ways take sizes on different scales: stairs pass
 * theirs straight to `makeMaster`, while parts use the numbers of their paths.
 */
import { genGeom, makeDataField, makeMaster } from '../../../core/catalogue/master.ts';
import type { DataField, Master, Style } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { darkerTone, outlineOnly, planCircle, planRect, repeated } from './figures.ts';
import { textUnder } from './fit.ts';
import { PLAN_STYLE, planMasterFactory, planStyle, type Size } from './recipes.ts';

const part = planMasterFactory('core', 'building core structure floor plan');

/**
 * The step count is the one the geometry gets. Rise and run are fixed starting values and do not
 * affect the drawing.
 */
const stairDataFields = (steps: number): DataField[] => [
  makeDataField('Steps', 'Number of Steps', 'number', String(steps)),
  makeDataField('Rise', 'Riser Height', 'string', '7 in'),
  makeDataField('Run', 'Tread Depth', 'string', '11 in'),
];

/**
 * The default for `text` is worked out anew from each size. For 0.875 by 2.75 it spans about -0.07
 * to 1.07 across, one inch in all, and starts at 1, just below the figure. It also carries the
 * style, so a caller who replaces it must bring a style, as the L-shaped stairs do.
 */
const stairMaster = (
  key: string,
  name: string,
  kind: string,
  [w, h]: Size,
  steps: number,
  // "Up" stands below the first step.
  text = textUnder(w, h, PLAN_STYLE),
): Master =>
  makeMaster(`core.${key}`, name, genGeom('stairs', { kind, steps }), w, h, {
    kw: keywords('stairs staircase steps building core', name),
    data: stairDataFields(steps),
    ...text,
  });

/**
 * White lettering for the gray fill; this `char` replaces the one from `planStyle` as a whole.
 */
const COLUMN_STYLE: Style = { ...planStyle('#7f7f7f'), char: { size: 7, color: '#ffffff' } };

/**
 * The escalator's treads run from y 30 to 160 in tens, 14 lines in all. Each piece begins with its
 * own M, so the strings can be joined without a separator.
 */
export const buildingCore = (): Master[] => [
  stairMaster('stairs', 'Stairs', 'straight', [0.875, 2.75], 12),
  stairMaster('stairsL', 'L-Shaped Stairs', 'L', [2, 2], 14, { style: PLAN_STYLE, textRect: [0.4, 0.4, 1, 1] }),
  stairMaster('stairsU', 'U-Shaped Stairs', 'U', [2, 2.5], 16),
  stairMaster('spiral', 'Spiral Stairs', 'spiral', [1.25, 1.25], 12),
  part('elevator', 'Elevator', 84, 72, [planRect(0, 0, 84, 72), 'M0 0L84 72M84 0L0 72', planRect(30, 66, 24, 6)], {
    kw: 'elevator lift',
  }),
  part('freight', 'Freight Elevator', 108, 96, [
    planRect(0, 0, 108, 96),
    'M0 0L108 96M108 0L0 96',
    planRect(24, 90, 60, 6),
  ]),
  part('escalator', 'Escalator', 48, 192, [
    planRect(0, 0, 48, 192),
    `${repeated(30, 160, 10, y => `M6 ${y}H42`)}M24 180V20`,
    darkerTone('M18 30L24 18L30 30Z'),
  ]),
  part('ramp', 'Ramp', 48, 144, [planRect(0, 0, 48, 144), 'M24 136V12M16 24L24 12L32 24']),
  part('shaft', 'Shaft', 48, 48, [planRect(0, 0, 48, 48), 'M0 0L48 48M48 0L0 48']),
  part('ductShaft', 'Duct Shaft', 36, 24, [planRect(0, 0, 36, 24), 'M0 0L36 24']),
  part('columnRound', 'Round Column', 18, 18, [planCircle(9, 9, 9)], { style: COLUMN_STYLE }),
  part('columnSquare', 'Square Column', 18, 18, [planRect(0, 0, 18, 18)], { style: COLUMN_STYLE }),
  part(
    'restroom',
    'Restroom Core',
    192,
    144,
    [
      planRect(0, 0, 192, 144),
      'M96 0V50M96 94V144',
      'M10 4H30V12H10Z',
      'M40 4H60V12H40Z',
      'M106 4H126V12H106Z',
      'M136 4H156V12H136Z',
    ],
    { text: 'RESTROOMS' },
  ),
  part('chase', 'Pipe Chase', 24, 18, [
    planRect(0, 0, 24, 18),
    outlineOnly(planCircle(8, 9, 3)),
    outlineOnly(planCircle(16, 9, 3)),
  ]),
  part('landing', 'Landing', 48, 48, [planRect(0, 0, 48, 48)]),
  part('ladder', 'Ladder', 18, 48, ['M2 0V48M16 0V48M2 8H16M2 18H16M2 28H16M2 38H16']),
];
