/*
 * Lists electrical and telecom plan symbols, drawn with small paths and, in many cases, told apart
 * by a letter. Each row gives a key, a name, a box size and the figures in that box. Symbols that
 * consist of a letter alone still need a figure, so they use `hitArea`, which paints nothing but
 * lets the pointer find them. The rows share one symbol style, which the exit sign replaces with
 * an alarm style.
 */
import type { Master } from '../../../core/types/index.ts';
import { point } from '../master-parts.ts';
import { darkerTone, hitArea, onCircle, planCircle, planRect } from './figures.ts';
import { alarmStyle, planMasterFactory, SYMBOL_STYLE } from './recipes.ts';

/**
 * Unlike the furniture groups, this one also passes a number and a style of its own to the
 * factory.
 */
const symbol = planMasterFactory('elec', 'electrical telecom outlet switch light plan symbol', 48, SYMBOL_STYLE);

/**
 * The GFCI outlet sets its own text box and connection points because its circle is not in the
 * middle of the 14 by 10 box. The center is at x 5, hence 5 / 14, and the radius of 4 puts top and
 * bottom at 0.1 and 0.9. Its text reaches past the right edge, so the right point lies outside the
 * box too, at 1.45. In the chandelier, the six arms end at radius 7, just inside the lamps, which
 * begin at 9 - 2.5 = 6.5, so no gap shows between them.
 */
export const electricalAndTelecom = (): Master[] => [
  symbol('duplex', 'Duplex Outlet', 10, 10, [planCircle(5, 5, 4), 'M0 3.5H10M0 6.5H10']),
  symbol('quad', 'Quad Outlet', 12, 12, [planCircle(6, 6, 5), 'M0 4.5H12M0 7.5H12M4.5 0V12M7.5 0V12']),
  symbol('gfci', 'GFCI Outlet', 14, 10, [planCircle(5, 5, 4), 'M0 3.5H10M0 6.5H10'], {
    text: 'GFI',
    textRect: [0.7, 0, 1.6, 1],
    conns: [point(5 / 14, 0.1, 'up'), point(1.45, 0.5, 'right'), point(5 / 14, 0.9, 'down'), point(0, 0.5, 'left')],
  }),
  symbol('outlet220', '240 V Outlet', 10, 10, [planCircle(5, 5, 4), 'M0 3H10M0 5H10M0 7H10']),
  symbol('floorOutlet', 'Floor Outlet', 10, 10, [
    planRect(0, 0, 10, 10),
    planCircle(5, 5, 3.5),
    'M1.5 4H8.5M1.5 6H8.5',
  ]),
  symbol('switch', 'Switch', 8, 10, [hitArea(8, 10)], { text: 'S', kw: 'switch light single pole' }),
  symbol('switch3', '3-Way Switch', 10, 10, [hitArea(10, 10)], { text: 'S₃' }),
  symbol('dimmer', 'Dimmer Switch', 10, 10, [hitArea(10, 10)], { text: 'Sᴅ' }),
  symbol('ceiling', 'Ceiling Light', 12, 12, [planCircle(6, 6, 6), 'M1.8 1.8L10.2 10.2M10.2 1.8L1.8 10.2']),
  symbol('wall', 'Wall Light', 12, 8, ['M0 0H12', 'M0 0A6 6 0 0 0 12 0Z', 'M3 1L9 6M9 1L3 6']),
  symbol('recessed', 'Recessed Light', 10, 10, [planCircle(5, 5, 5), darkerTone(planCircle(5, 5, 2.5))]),
  symbol('pendant', 'Pendant Light', 12, 12, [planCircle(6, 6, 6), darkerTone(planCircle(6, 6, 1.5)), 'M6 0V4.5']),
  symbol('fluorescent', 'Fluorescent Fixture', 48, 12, [planRect(0, 0, 48, 12), 'M4 6H44']),
  symbol('track', 'Track Light', 48, 8, ['M0 4H48', planCircle(8, 4, 3), planCircle(24, 4, 3), planCircle(40, 4, 3)]),
  symbol('chandelier', 'Chandelier', 24, 24, [
    planCircle(12, 12, 4),
    onCircle(12, 12, 9, 6, (x, y) => planCircle(x, y, 2.5)),
    onCircle(12, 12, 7, 6, (x, y) => `M12 12L${x} ${y}`),
  ]),
  symbol('fan', 'Ceiling Fan', 48, 48, [
    planCircle(24, 24, 4),
    'M28 22L46 18L46 26L28 26Z',
    'M22 28L18 46L26 46L26 28Z',
    'M20 26L2 30L2 22L20 22Z',
    'M26 20L30 2L22 2L22 20Z',
  ]),
  symbol('jbox', 'Junction Box', 10, 10, [planCircle(5, 5, 5)], { text: 'J' }),
  symbol('panel', 'Electrical Panel', 24, 8, [planRect(0, 0, 24, 8), darkerTone('M0 0H24L0 8Z')], { passes: false }),
  symbol('meter', 'Electric Meter', 12, 12, [planCircle(6, 6, 6)], { text: 'M' }),
  symbol('doorbell', 'Doorbell', 8, 8, [planRect(0, 0, 8, 8), planCircle(4, 4, 2.5)]),
  symbol('smoke', 'Smoke Detector', 12, 12, [planCircle(6, 6, 6)], { text: 'SD' }),
  symbol('co', 'CO Detector', 12, 12, [planCircle(6, 6, 6)], { text: 'CO' }),
  symbol('thermostat', 'Thermostat', 10, 10, [planRect(0, 0, 10, 10)], { text: 'T' }),
  symbol('phone', 'Telephone Jack', 10, 10, [planRect(0, 2, 10, 8), darkerTone('M0 2H10V5H0Z')], {
    kw: 'phone telephone jack telecom',
  }),
  symbol('data', 'Data Jack', 10, 10, [darkerTone('M5 0L10 9H0Z')], { kw: 'data network jack ethernet telecom' }),
  symbol('tvJack', 'TV Jack', 10, 10, [planRect(0, 0, 10, 10)], { text: 'TV' }),
  symbol('speaker', 'Speaker', 12, 12, [planCircle(6, 6, 6)], { text: 'S', kw: 'speaker audio sound' }),
  symbol('intercom', 'Intercom', 12, 12, [planRect(0, 0, 12, 12)], { text: 'IC' }),
  symbol('motion', 'Motion Sensor', 12, 12, [planCircle(6, 6, 6)], { text: 'MS' }),
  symbol('exitSign', 'Exit Sign', 20, 10, [planRect(0, 0, 20, 10)], { text: 'EXIT', style: alarmStyle(5) }),
  symbol('emergency', 'Emergency Light', 16, 10, [planRect(0, 0, 16, 10), planCircle(4, 5, 3), planCircle(12, 5, 3)]),
  symbol('wifi', 'Wireless Access Point', 12, 12, [planCircle(6, 6, 6)], { text: 'WAP' }),
  symbol('camera', 'Security Camera', 14, 10, ['M0 2H9V8H0Z', 'M9 3L14 0V10L9 7Z']),
];
