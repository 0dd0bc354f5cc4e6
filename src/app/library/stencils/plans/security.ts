/*
 * Builds the symbols for cameras, readers, alarms and barriers from simple figures on a grid of
 * real inches. In the drawings the body comes first and its marks follow, set off by a darker tone
 * or left as outlines. Devices without a telling picture carry letters instead, which the factory
 * turns into part of the geometry.
 */
import type { Master } from '../../../core/types/index.ts';
import { darkerTone, outlineOnly, planCircle, planRect, repeated } from './figures.ts';
import { alarmStyle, planMasterFactory, SYMBOL_STYLE } from './recipes.ts';

/**
 * The scale of 48 is the same for small devices and large ones: a dome camera of 14 inches takes
 * about 0.29 inches on the page, and the barrier arm of 120 inches takes 2.5.
 */
const symbol = planMasterFactory('sec', 'security access control alarm camera plan symbol', 48, SYMBOL_STYLE);

/**
 * The keypad nests two loops: the outer one gives x at 3, 6 and 9, the inner one y at 4, 7.5 and
 * 11, so nine keys land in a single darker path. The barrier arm starts where its 16 inch post
 * ends and is 104 long, which fills the 120 of the grid; change one number and the others must
 * follow. The fire alarm and the extinguisher bring a style of their own, yet their letters are
 * still drawn as signs, because the factory looks at the style it was made with; `signed` then
 * takes the red and the bold from the master.
 */
export const securityAndAccess = (): Master[] => [
  symbol('dome', 'Dome Camera', 14, 14, [planCircle(7, 7, 7), darkerTone(planCircle(7, 7, 3))]),
  symbol('ptz', 'PTZ Camera', 16, 16, [
    planCircle(8, 8, 8),
    darkerTone('M8 8L14 3A8 8 0 0 1 16 8Z'),
    outlineOnly(planCircle(8, 8, 3)),
  ]),
  symbol('fixed', 'Fixed Camera', 18, 10, ['M0 2H11V8H0Z', 'M11 3L18 0V10L11 7Z']),
  symbol('cardReader', 'Card Reader', 10, 14, [planRect(0, 0, 10, 14), outlineOnly(planRect(2, 3, 6, 4))]),
  symbol('keypad', 'Keypad', 12, 14, [
    planRect(0, 0, 12, 14),
    darkerTone(repeated(3, 9, 3, x => repeated(4, 11, 3.5, y => planCircle(x, y, 0.9)))),
  ]),
  symbol('biometric', 'Biometric Reader', 12, 14, [
    planRect(0, 0, 12, 14),
    outlineOnly('M3 9C3 5 9 5 9 9M4.5 10C4.5 7.5 7.5 7.5 7.5 10'),
  ]),
  symbol('doorContact', 'Door Contact', 12, 6, [planRect(0, 0, 5, 6), planRect(7, 0, 5, 6)]),
  symbol('motion', 'Motion Detector', 14, 14, ['M0 0H14L7 14Z', outlineOnly('M3 4L7 12L11 4')]),
  symbol('glassBreak', 'Glass Break Detector', 12, 12, [planCircle(6, 6, 6)], { text: 'GB' }),
  symbol('siren', 'Siren', 14, 12, ['M0 4H5L11 0V12L5 8H0Z']),
  symbol('strobe', 'Strobe', 12, 12, [planRect(0, 0, 12, 12), darkerTone('M7 1L3 7H6L5 11L9 5H6Z')]),
  symbol('panic', 'Panic Button', 12, 12, [planCircle(6, 6, 6), darkerTone(planCircle(6, 6, 3))]),
  symbol('panel', 'Alarm Control Panel', 24, 18, [planRect(0, 0, 24, 18), planRect(3, 3, 10, 6)]),
  symbol('intercom', 'Door Intercom', 12, 16, [
    planRect(0, 0, 12, 16),
    outlineOnly(planCircle(6, 5, 2.5)),
    'M3 11H9M3 13H9',
  ]),
  symbol('electricLock', 'Electric Lock', 12, 12, [planRect(0, 4, 12, 8), outlineOnly('M3 4V3A3 3 0 0 1 9 3V4')]),
  symbol('exitButton', 'Request to Exit', 12, 12, [planRect(0, 0, 12, 12)], { text: 'RX' }),
  symbol('turnstile', 'Turnstile', 48, 36, [
    planRect(0, 0, 8, 36),
    planRect(40, 0, 8, 36),
    planCircle(24, 18, 4),
    'M24 18L38 10M24 18L12 30M24 18L12 6',
  ]),
  symbol('gate', 'Barrier Arm', 120, 16, [planRect(0, 0, 16, 16), darkerTone(planRect(16, 6, 104, 4))]),
  symbol('guard', 'Guard Station', 72, 48, [planRect(0, 0, 72, 48), planRect(6, 6, 60, 14)], { text: 'GUARD' }),
  symbol('metal', 'Metal Detector', 36, 24, [planRect(0, 0, 6, 24), planRect(30, 0, 6, 24), 'M6 2H30']),
  symbol('safe', 'Safe', 24, 24, [planRect(0, 0, 24, 24), planCircle(12, 12, 5), 'M12 7V17M7 12H17']),
  symbol('fireAlarm', 'Fire Alarm Pull Station', 10, 12, [planRect(0, 0, 10, 12)], { text: 'F', style: alarmStyle(6) }),
  symbol('extinguisher', 'Fire Extinguisher', 10, 10, [planCircle(5, 5, 5)], { text: 'FE', style: alarmStyle(5) }),
];
