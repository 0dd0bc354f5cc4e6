/*
 * Builds the vehicle masters of a site plan as outlines seen from above, a fresh list on every
 * call. An entry gives a key, a name, a width and a length, and the pieces of its figure. Pieces
 * written here use the units of that size, so the figure fills its box without scaling.
 */
import type { Master } from '../../../core/types/index.ts';
import { glass, planRect, planRoundRect, repeated } from './figures.ts';
import { planMasterFactory, planStyle } from './recipes.ts';
import { carFigure, FORKLIFT } from './shared-figures.ts';

/**
 * Binds what the entries share. The fire truck passes a style of its own in a last argument.
 */
const vehicle = planMasterFactory('veh', 'vehicle car truck site plan parking', 120, planStyle('#c9d6ea'));

/**
 * Pieces have to end at the stated length: the semi's trailer starts at 210, ten units behind the
 * cab, and 210 + 630 gives 840. The ambulance's cross meets at 42, 155, the middle of the box from
 * 70 to 240.
 */
export const vehicles = (): Master[] => [
  vehicle('car', 'Car', 72, 180, [...carFigure(72, 180)]),
  vehicle('compact', 'Compact Car', 66, 150, [...carFigure(66, 150)]),
  vehicle('suv', 'SUV', 76, 192, [...carFigure(76, 192)]),
  vehicle('van', 'Van', 78, 200, [planRoundRect(0, 0, 78, 200, 14), glass(planRect(8, 24, 62, 26)), 'M8 50H70']),
  vehicle('pickup', 'Pickup Truck', 80, 230, [
    planRoundRect(0, 0, 80, 230, 14),
    glass(planRect(8, 30, 64, 24)),
    planRect(6, 110, 68, 112),
    'M6 104H74',
  ]),
  vehicle('bus', 'Bus', 102, 480, [
    planRoundRect(0, 0, 102, 480, 10),
    glass(planRect(8, 10, 86, 24)),
    repeated(60, 420, 40, y => `M8 ${y}H94`),
  ]),
  vehicle('semi', 'Semi Truck', 102, 840, [
    planRoundRect(0, 0, 102, 200, 10),
    glass(planRect(8, 20, 86, 30)),
    planRect(0, 210, 102, 630),
  ]),
  vehicle('motorcycle', 'Motorcycle', 30, 84, [
    planRoundRect(8, 0, 14, 84, 7),
    planRect(0, 26, 30, 6),
    planRoundRect(6, 40, 18, 22, 6),
  ]),
  vehicle('bicycle', 'Bicycle', 22, 70, [
    planRoundRect(9.5, 0, 3, 24, 1.5),
    planRoundRect(9.5, 46, 3, 24, 1.5),
    'M0 14H22M11 24V46',
    planRoundRect(8, 34, 6, 11, 3),
  ]),
  vehicle('ambulance', 'Ambulance', 84, 240, [
    planRoundRect(0, 0, 84, 240, 12),
    glass(planRect(8, 26, 68, 26)),
    planRect(0, 70, 84, 170),
    'M42 130V180M17 155H67',
  ]),
  vehicle(
    'fireTruck',
    'Fire Truck',
    100,
    400,
    [
      planRoundRect(0, 0, 100, 400, 10),
      glass(planRect(8, 16, 84, 34)),
      'M20 80V380M80 80V380M20 120H80M20 200H80M20 280H80',
    ],
    { style: planStyle('#e8a3a3', '#404040') },
  ),
  vehicle('trailer', 'Trailer', 96, 280, [planRect(0, 40, 96, 240), 'M48 40V0']),
  vehicle('golfCart', 'Golf Cart', 48, 96, [planRoundRect(0, 0, 48, 96, 8), planRect(6, 20, 36, 30)]),
  vehicle('forklift', 'Forklift', 48, 96, FORKLIFT),
];
