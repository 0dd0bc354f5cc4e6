/*
 * Builds the small things that stand outdoors, such as lamps, benches, bins and shelters, as plan
 * views. They go through the shared factory with a coarser scale than the indoor stencils here,
 * and the ones that need a colour pass a complete style from `planStyle`.
 */
import type { Master } from '../../../core/types/index.ts';
import { darkerTone, outlineOnly, planCircle, planRect, planRoundRect, repeated } from './figures.ts';
import { planMasterFactory, planStyle } from './recipes.ts';
import { scallopPath } from './shared-figures.ts';

/**
 * At 120 inches to one on the page, the bench of 72 by 24 comes out 0.6 by 0.2 inches. The style
 * is the default one, so the letters of the transformer stay ordinary text.
 */
const item = planMasterFactory('siteacc', 'site accessory outdoor furniture fixture', 120);

/**
 * Order matters in the outdoor table: the seats reach 2 inches under the round top, so the top
 * comes last to cover them. The bars of the hydrant are 18 long over a body 12 across and stick
 * out 3 on both sides. The bike rack has five bars, 18 apart from 12 to 84. The lamp of the light
 * pole, with radius 3 around y 3, just touches the upper edge of its grid.
 */
export const siteAccessories = (): Master[] => [
  item('lightPole', 'Light Pole', 36, 36, [planCircle(18, 18, 6), 'M18 18V0', planCircle(18, 3, 3)]),
  item('bench', 'Park Bench', 72, 24, [planRect(0, 0, 72, 24), 'M0 8H72M0 16H72']),
  item('trash', 'Trash Receptacle', 24, 24, [planCircle(12, 12, 12), outlineOnly(planCircle(12, 12, 8))]),
  item('bollard', 'Bollard', 10, 10, [darkerTone(planCircle(5, 5, 5))], { style: planStyle('#7f7f7f') }),
  item('bikeRack', 'Bike Rack', 96, 24, [repeated(12, 84, 18, x => `M0 12H96M${x} 0V24`)]),
  item('flagpole', 'Flagpole', 24, 24, [planCircle(12, 12, 4), 'M12 12L24 6L24 14Z']),
  item('mailbox', 'Mailbox', 12, 20, [planRoundRect(0, 0, 12, 20, 6)]),
  item('hydrant', 'Fire Hydrant', 18, 18, [planCircle(9, 9, 6), planRect(0, 7, 18, 4), planRect(7, 0, 4, 18)], {
    style: planStyle('#e06666'),
  }),
  item('sign', 'Sign', 36, 12, [planRect(0, 0, 36, 4), planRect(16, 4, 4, 8)]),
  item('dumpster', 'Dumpster', 72, 48, [planRect(0, 0, 72, 48), 'M0 24H72']),
  item('transformer', 'Transformer Pad', 60, 60, [planRect(0, 0, 60, 60), planRect(8, 8, 44, 44)], { text: 'XFMR' }),
  item('planterSite', 'Planter', 48, 48, [planRect(0, 0, 48, 48), scallopPath(24, 24, 14)], {
    style: planStyle('#e9dcc8', '#6b5a3e'),
  }),
  item('tableUmbrella', 'Outdoor Table', 48, 48, [
    planCircle(43, 24, 5),
    planCircle(24, 43, 5),
    planCircle(5, 24, 5),
    planCircle(24, 5, 5),
    planCircle(24, 24, 16),
  ]),
  item('fountainDrink', 'Drinking Fountain', 18, 18, [planRect(0, 0, 18, 18), planCircle(9, 9, 5)]),
  item('kiosk', 'Kiosk', 48, 48, [planRect(0, 0, 48, 48), planRect(6, 6, 36, 12)]),
  item('shelter', 'Bus Shelter', 144, 60, [
    outlineOnly(planRect(0, 0, 144, 60)),
    planRect(0, 0, 144, 6),
    planRect(10, 40, 124, 12),
  ]),
  item('evCharger', 'EV Charger', 18, 24, [planRoundRect(0, 0, 18, 24, 3), darkerTone('M10 4L5 13H9L8 20L13 11H9Z')]),
  item('postBox', 'Utility Box', 30, 24, [planRect(0, 0, 30, 24), 'M0 0L30 24M30 0L0 24']),
];
