/*
 * Draws terminals, plugs, grounds, supply marks and sockets as symbols that let a line pass
 * through, except for the cell, which sets passes to false. Paths are in drawing units, while text
 * areas are fractions of the symbol's box and may lie outside it. Rows of equal parts come from
 * repeated, whose end value is included.
 */
import type { MasterOptions } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { repeated } from '../plans/figures.ts';
import { circleD, inkPath, OUTLINE_STYLE, outlinePath, rectD, stencilMasterMaker, WHITE_STYLE } from './kit.ts';

const symbol = stencilMasterMaker('term', 'terminal connector electrical', OUTLINE_STYLE, { passes: true });
const WHITE = { style: WHITE_STYLE };
/** For symbols whose wire comes from below. */
const ABOVE = { textRect: [-1, -0.9, 2, -0.05] } satisfies MasterOptions;

/**
 * The female connector's L6@7 moves its left point in to x 7, where the two slanted lines meet and
 * the wire begins; at the edge a line would stop in the open mouth. In the RJ45 jack the contacts
 * run from 6.8 in steps of 1.5 to 17.3, which makes eight; the limit of 17.4 leaves a little room
 * for rounding and is below the next step, 18.8. The text of the supply voltage ends at 0.2 × 16 =
 * 3.2, just above its bar at 4.
 */
export const terminalsAndConnectors = (): Master[] => [
  symbol('terminal', 'Terminal', [20, 10], 'L5 R5', ['M0 5H14', circleD(17, 5, 3)], WHITE),
  symbol(
    'block',
    'Terminal Block',
    [40, 20],
    'T5 T15 T25 T35 B5 B15 B25 B35',
    [rectD(0, 0, 40, 20), 'M10 0V20M20 0V20M30 0V20', repeated(5, 35, 10, x => circleD(x, 10, 3))],
    WHITE,
  ),
  symbol('plug', 'Plug', [30, 16], 'L8 R8', [rectD(8, 2, 12, 12), 'M0 8H8', inkPath(rectD(20, 6, 10, 4))]),
  // The pin of a plug fits into it.
  symbol('jack', 'Jack', [30, 16], 'L8 R8', [rectD(0, 2, 22, 12), 'M0 6H12V10H0M22 8H30']),
  symbol('male', 'Male Connector', [24, 12], 'L6 R6', ['M0 6H24M17 0L24 6L17 12'], WHITE),
  symbol('female', 'Female Connector', [24, 12], 'L6@7 R6', ['M0 0L7 6L0 12M7 6H24']),
  symbol('coax', 'Coaxial Connector', [30, 20], 'L10 R10', [
    circleD(15, 10, 9),
    inkPath(circleD(15, 10, 2.5)),
    'M0 10H6M24 10H30',
  ]),
  symbol('testPoint', 'Test Point', [16, 16], 'B8', [circleD(8, 5, 5), 'M8 10V16'], WHITE),
  symbol('earth', 'Earth Ground', [20, 16], 'T10', ['M10 0V6M2 6H18M5 10H15M8 14H12']),
  symbol('chassis', 'Chassis Ground', [20, 16], 'T10', ['M10 0V6M2 6H18M2 6L-2 14M10 6L6 14M18 6L14 14']),
  symbol('signalGround', 'Signal Ground', [20, 16], 'T10', ['M10 0V6', 'M2 6H18L10 16Z'], WHITE),
  symbol('vcc', 'Supply Voltage', [20, 16], 'B10', ['M10 16V4M2 4H18'], {
    text: 'VCC',
    textRect: [-0.5, -0.9, 1.5, 0.2],
  }),
  symbol('vArrow', 'Power Arrow', [20, 16], 'B10', ['M10 16V8', 'M10 0L16 8H4Z'], { ...WHITE, ...ABOVE }),
  symbol('antenna', 'Antenna', [20, 24], 'B10', ['M10 24V4M10 12L2 0H18L10 12']),
  symbol(
    'usb',
    'USB Connector',
    [30, 16],
    'L8 R8',
    ['M0 8H8', rectD(8, 1, 22, 14), inkPath(rectD(12, 4, 18, 4)), outlinePath(rectD(12, 4, 18, 4))],
    WHITE,
  ),
  symbol(
    'rj45',
    'RJ45 Jack',
    [24, 24],
    'L12 R12',
    [rectD(0, 0, 24, 24), 'M4 20V8H8V4H16V8H20V20Z', repeated(6.8, 17.4, 1.5, x => `M${x} 20V15`)],
    WHITE,
  ),
  symbol('battery1', 'Cell', [30, 20], 'L10 R10', ['M0 10H12M12 2V18M16 6V14M16 10H30'], { passes: false }),
];
