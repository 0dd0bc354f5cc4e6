/*
 * Builds the stencil of chips and related parts, with leads drawn to the edge of the box where
 * wires attach. The DIP packages come from a generator and are sized by their pins. The other
 * parts are drawn on grids and then pass through a step that names their connection points by pin
 * number, so the order in which points are listed does not decide their numbers.
 */
import { genGeom, makeMaster, type PathSource } from '../../../core/catalogue/master.ts';
import type { ConnPoint, Master } from '../../../core/types/index.ts';
import { repeated } from '../plans/figures.ts';
import { arrow, arrowHead, circleD, inkPath, rectD, stencilMasterMaker, WHITE_STYLE, withLetters } from './kit.ts';

/**
 * Names are placed inside the body where they fit.
 */
const symbol = stencilMasterMaker('ic', 'integrated circuit ic chip component electronics', WHITE_STYLE, {
  inside: true,
  passes: false,
});

/** Pins have numbers from the upper left corner on, down the left side and up the right one; by these wires know them. */
function numbered(master: Master): Master {
  const { conns } = master;
  if (!Array.isArray(conns)) return master;
  // The sides in counting order, anticlockwise from the upper left; y grows downwards, so a
  // negated key counts up the right side and leftwards along the top.
  const SIDES = [
    { side: [-1, 0], along: ({ y }: ConnPoint) => y },
    { side: [0, 1], along: ({ x }: ConnPoint) => x },
    { side: [1, 0], along: ({ y }: ConnPoint) => -y },
    { side: [0, -1], along: ({ x }: ConnPoint) => -x },
  ] as const;
  // filter returns a new array, so sorting leaves the order of conns alone.
  const inOrder = SIDES.flatMap(({ side: [x, y], along }) =>
    conns.filter(({ dir }) => dir?.x === x && dir.y === y).sort((a, b) => along(a) - along(b)),
  );
  // The points keep their places in the list and gain only a name. For L16 R16 L8 L24 L32 R8 R24
  // R32, the point L8 becomes 1, L16 becomes 2, R32 becomes 5 and R8 becomes 8. A point without a
  // direction is on no side and would be named 0.
  return { ...master, conns: conns.map(pin => ({ ...pin, name: String(inOrder.indexOf(pin) + 1) })) };
}

/**
 * The height grows by 0.1 inches a pin: 0.9 for 8 pins, 4.1 for 40.
 */
const dip = (pins: number): Master =>
  makeMaster(`ic.dip${pins}`, `DIP-${pins}`, genGeom('dip', { pins }), 1.2, 0.1 * pins + 0.1, {
    kw: `integrated circuit ic chip dip ${pins} pin`,
    passes: false,
    text: 'IC',
    style: withLetters(WHITE_STYLE, { size: 8, bold: true }),
  });

/**
 * Heights of the leads on a grid 40 high; they must agree with CHIP_POINTS, or wires would end
 * beside the leads.
 */
const LEADS = [8, 16, 24, 32];

/** A chip with four leads on each side. */
const chip = (w: number): PathSource[] => [
  rectD(8, 0, w - 16, 40),
  LEADS.map(y => `M0 ${y}H8M${w - 8} ${y}H${w}`).join(''),
];
/**
 * R points lie on the right edge of whatever grid is given, so this serves both the timer, 40
 * wide, and the memory chip, 48 wide.
 */
const CHIP_POINTS = 'L16 R16 L8 L24 L32 R8 R24 R32';

/** A converter whose name is its slash; `digital` and `analog` are where their leads begin. */
const converter = (digital: number, analog: number): PathSource[] => [
  rectD(8, 0, 24, 32),
  'M8 32L13 25.3M27 6.7L32 0',
  `${[6, 13, 20, 27].map(y => `M${digital} ${y}h8`).join('')}M${analog} 16h8`,
];

/**
 * chips is declared further down, which works because it is read only when this function is
 * called, after the module has loaded.
 */
export const integratedCircuits = (): Master[] => [...[8, 14, 16, 20, 28, 40].map(dip), ...chips().map(numbered)];

/**
 * Where leads or inner drawings take up part of the box, textRect keeps the name clear of them:
 * the regulator's ends at 20 / 28, the lower edge of its body. The two converters swap the sides
 * of their leads, and their points swap with them.
 */
const chips = (): Master[] => [
  symbol(
    'qfp',
    'Quad Flat Package',
    [48, 48],
    'T24 R24 B24 L24 L12 L18 L30 L36 B12 B18 B30 B36 R36 R30 R18 R12 T36 T30 T18 T12',
    [
      rectD(8, 8, 32, 32),
      repeated(12, 36, 6, at => `M0 ${at}H8M40 ${at}H48M${at} 0V8M${at} 40V48`),
      circleD(13, 13, 1.5),
    ],
    { text: 'MCU', size: [1, 1] },
  ),
  symbol(
    'regulator',
    'Voltage Regulator',
    [40, 28],
    'L10 R10 B20',
    [rectD(8, 0, 24, 20), 'M0 10H8M32 10H40M20 20V28'],
    { text: 'REG', textRect: [0, 0, 1, 20 / 28] },
  ),
  symbol('timer', '555 Timer', [40, 40], CHIP_POINTS, chip(40), { text: '555' }),
  symbol(
    'opto',
    'Optocoupler',
    [44, 28],
    'L14 R14 L24 R24',
    [
      rectD(6, 0, 32, 28),
      'M0 14H13V16M0 24H13V21M9 21H17',
      inkPath('M9 16H17L13 21Z'),
      ...arrow(18, 17, 23, 17, 2.5),
      ...arrow(18, 20, 23, 20, 2.5),
      'M26 14.5V23.5M26 17L31 14H44M26 21L31 24H44',
      arrowHead(26, 21, 31, 24, 3),
    ],
    { textRect: [0.15, 0, 0.85, 0.45] },
  ),
  symbol('crystal', 'Crystal', [40, 20], 'L10 R10', [rectD(17, 3, 6, 14), 'M0 10H14M14 4V16M26 4V16M26 10H40']),
  symbol('memory', 'Memory Chip', [48, 40], CHIP_POINTS, chip(48), { text: 'RAM' }),
  symbol('header', 'Pin Header', [12, 40], 'R5 R15 R25 R35', [
    rectD(0, 0, 12, 40),
    inkPath(repeated(5, 35, 10, y => rectD(3, y - 3, 6, 6))),
  ]),
  symbol(
    'relayIc',
    'Reed Relay',
    [48, 32],
    'L16 R16 L26 R26',
    [rectD(6, 0, 36, 32), 'M0 16H19L30 13M28 16H48M0 26H16M32 26H48', rectD(16, 22, 16, 8)],
    { textRect: [0.15, 0, 0.85, 0.36] },
  ),
  symbol('sensor', 'Sensor IC', [40, 24], 'L12 R12', [rectD(8, 0, 24, 24), 'M0 12H8M32 12H40'], { text: 'SENS' }),
  symbol('dac', 'DAC', [40, 32], 'L13 R16 L6 L20 L27', converter(0, 32), { text: 'D/A' }),
  symbol('adc', 'ADC', [40, 32], 'L16 R13 R6 R20 R27', converter(32, 0), { text: 'A/D' }),
];
