/*
 * Lists bathroom and kitchen fixtures for floor plans, each drawn from path data in the measure of
 * its own width and depth. Simple bodies come from the rectangle, ellipse and rounded rectangle
 * helpers; bodies with cut or curved corners are written out as paths. Basins are filled shapes
 * laid on the body in most sinks, while drains are outlines only. The toilet takes its figure from
 * the shared ones, so a change there reaches it here.
 */
import type { Master } from '../../../core/types/index.ts';
import { outlineOnly, planCircle, planEllipse, planRect, planRoundRect } from './figures.ts';
import { planMasterFactory } from './recipes.ts';
import { TOILET } from './shared-figures.ts';

/**
 * Holds the group name and search words common to every row below.
 */
const fixture = planMasterFactory('bath', 'bathroom kitchen plumbing fixture floor plan');

/**
 * Drains are placed by hand at the middle of their basin, so moving a basin means moving its
 * drain. In the double kitchen sink the left bowl runs from 2 to 16 and the right one from 17 to
 * 31, which puts the drains at 9 and 24; both bowls span 4 to 19, hence 11.5. The corner
 * countertop turns at 47 because 72 less its depth of 25 is 47. The grab bar's radius of 1.5 is
 * half its depth of 3, the largest that `planRoundRect` allows.
 */
export const bathAndKitchen = (): Master[] => [
  fixture('tub', 'Bathtub', 60, 32, [
    planRect(0, 0, 60, 32),
    planRoundRect(4, 4, 52, 24, 10),
    outlineOnly(planCircle(10, 16, 1.5)),
  ]),
  fixture('cornerTub', 'Corner Bathtub', 60, 60, [
    'M0 0H60V20L20 60H0Z',
    outlineOnly('M8 8H48L48 20Q30 44 20 48H8Z'),
    outlineOnly(planCircle(14, 14, 1.5)),
  ]),
  fixture('whirlpool', 'Whirlpool Tub', 72, 42, [
    planRect(0, 0, 72, 42),
    planEllipse(36, 21, 30, 16),
    outlineOnly(planCircle(12, 21, 1.5)),
    outlineOnly(planCircle(60, 21, 1.5)),
  ]),
  fixture('shower', 'Shower', 36, 36, [
    planRect(0, 0, 36, 36),
    'M3 3L33 33M33 3L3 33',
    outlineOnly(planCircle(18, 18, 2)),
  ]),
  fixture('cornerShower', 'Corner Shower', 36, 36, ['M0 0H36V24L24 36H0Z', outlineOnly(planCircle(12, 12, 2))]),
  fixture('toilet', 'Toilet', 20, 28, TOILET),
  fixture('bidet', 'Bidet', 15, 24, [
    'M7.5 0C14 0 15 6 15 12C15 20 11 24 7.5 24C4 24 0 20 0 12C0 6 1 0 7.5 0Z',
    outlineOnly(planCircle(7.5, 9, 1.5)),
  ]),
  fixture('urinal', 'Urinal', 18, 14, [
    'M0 0H18V4C18 10 14 14 9 14C4 14 0 10 0 4Z',
    outlineOnly(planCircle(9, 8, 1.2)),
  ]),
  fixture('sink', 'Vanity Sink', 30, 21, [
    planRect(0, 0, 30, 21),
    planEllipse(15, 11, 9, 6.5),
    outlineOnly(planCircle(15, 4, 1)),
  ]),
  fixture('doubleVanity', 'Double Vanity', 60, 21, [
    planRect(0, 0, 60, 21),
    planEllipse(15, 11, 9, 6.5),
    planEllipse(45, 11, 9, 6.5),
    outlineOnly(planCircle(15, 4, 1)),
    outlineOnly(planCircle(45, 4, 1)),
  ]),
  fixture('pedestal', 'Pedestal Sink', 22, 18, [
    'M0 0H22V6C22 13 17 18 11 18C5 18 0 13 0 6Z',
    outlineOnly(planEllipse(11, 8, 7, 5)),
    outlineOnly(planCircle(11, 2.5, 1)),
  ]),
  fixture('kitchenSink', 'Kitchen Sink', 33, 22, [
    planRect(0, 0, 33, 22),
    planRoundRect(3, 4, 27, 15, 2),
    outlineOnly(planCircle(16.5, 11.5, 1.5)),
  ]),
  fixture('doubleSink', 'Double Kitchen Sink', 33, 22, [
    planRect(0, 0, 33, 22),
    planRoundRect(2, 4, 14, 15, 2),
    planRoundRect(17, 4, 14, 15, 2),
    outlineOnly(planCircle(9, 11.5, 1.2)),
    outlineOnly(planCircle(24, 11.5, 1.2)),
  ]),
  fixture('barSink', 'Bar Sink', 15, 15, [
    planRect(0, 0, 15, 15),
    planRoundRect(2, 3, 11, 10, 2),
    outlineOnly(planCircle(7.5, 8, 1)),
  ]),
  fixture('laundryTub', 'Laundry Tub', 24, 22, [planRect(0, 0, 24, 22), planRoundRect(2, 3, 20, 17, 2)]),
  fixture('counter', 'Countertop', 72, 25, [planRect(0, 0, 72, 25)], { kw: 'counter countertop kitchen worktop' }),
  fixture('cornerCounter', 'Corner Countertop', 72, 72, ['M0 0H72V72H47V25H0Z']),
  fixture('island', 'Kitchen Island', 72, 36, [planRect(0, 0, 72, 36), 'M0 24H72']),
  fixture('peninsula', 'Peninsula', 60, 30, [planRect(0, 0, 60, 30)]),
  fixture('mirror', 'Mirror', 36, 3, [planRect(0, 0, 36, 3)]),
  fixture('towelBar', 'Towel Bar', 24, 3, ['M0 0V3M24 0V3M0 1.5H24']),
  fixture('grabBar', 'Grab Bar', 36, 3, [planRoundRect(0, 0, 36, 3, 1.5)]),
];
