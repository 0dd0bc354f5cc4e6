/*
 * Builds the fluid power stencil: directional valves, pumps and motors, cylinders, conditioning
 * units and three kinds of line. The directional valves get their geometry from a generator, while
 * the other symbols are drawn as paths on a grid through a shared maker. The maker's style has no
 * fill, so symbols with a body that should cover what lies beneath ask for the white style
 * themselves. The engineering table also calls the list at load to find its lines by kind, so
 * building it must stay free of lasting effects.
 */
import { genGeom, makeMaster, type PathSource } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { signed } from '../plans/recipes.ts';
import {
  arrow,
  arrowHead,
  circleD,
  engineeringLine,
  inkPath,
  OUTLINE_STYLE,
  outlinePath,
  rectD,
  stencilMasterMaker,
  WHITE_STYLE,
  withLetters,
} from './kit.ts';

const WORDS = 'fluid power hydraulic pneumatic';
/**
 * At 200 / 3 units to an inch, 40 units become 0.6 inches, so the check valve's grid of 20 by 24
 * measures 0.3 by 0.36 inches unless a size is given.
 */
const symbol = stencilMasterMaker('fluid', `${WORDS} iso 1219`, OUTLINE_STYLE, { perInch: 200 / 3 });
const WHITE = { style: WHITE_STYLE };
/**
 * For symbols that sit in a line and let it go on through them.
 */
const IN_LINE = { passes: true };

/**
 * The id is made of ways, positions, actuator and return, for example fluid.dcv42solenoidspring.
 * The name is not part of it, so two valves that agree in all four would collide.
 */
function valve(positions: 2 | 3, ways: number, act: string, ret: string, name: string): Master {
  // Only a spring return adds the rests entry; spreading false adds nothing, so a double solenoid
  // valve has no such key.
  const geom = genGeom('dcv', { pos: positions, ways, act, ret, ...(ret === 'spring' && { rests: 'back' }) });
  // Inches: a third position makes the valve 0.4 wider.
  const w = positions === 3 ? 1.5 : 1.1;
  // The label stands to the right of the valve. Dividing by the width turns inches into fractions
  // of the box, so the text runs from 0.05 to 1 inch beyond the edge for both widths.
  return makeMaster(`fluid.dcv${ways}${positions}${act}${ret}`, name, geom, w, 0.5, {
    kw: `${WORDS} directional control valve ${ways}/${positions} ${act} ${ret} ${name.toLowerCase()}`,
    textRect: [1 + 0.05 / w, 0, 1 + 1 / w, 1],
    style: { ...WHITE_STYLE, para: { align: 'left' } },
    beh: { upright: true },
  });
}

/** Pumps, motors and other round units; their lines may come from all sides. */
const round = (key: string, name: string, marks: PathSource[], size = 0.6, options = {}): Master =>
  symbol(key, name, [32, 32], 'T16 R16 B16 L16', [circleD(16, 16, 16), ...marks], {
    ...WHITE,
    size: [size, size],
    ...options,
  });

/** Towards the outlet at the top. */
const OUTWARD = 'M16 0L21.5 9.5H10.5Z';

/**
 * Made for a grid of 24 by 32: the corners touch the middle of each side, so T12, B12, L16 and R16
 * meet them exactly.
 */
const DIAMOND = 'M12 0L24 16L12 32L0 16Z';
/**
 * The same for a grid of 32 by 32, where the connection points lie at 16.
 */
const SQUARE_DIAMOND = 'M16 0L32 16L16 32L0 16Z';
/**
 * Two curves bend towards each other around x = 10, from 10 units apart at their ends to 5 in the
 * middle. The string starts with its own M, so it can be appended to the needle valve's line in
 * one path.
 */
const RESTRICTION = 'M5 8Q10 15 5 22M15 8Q10 15 15 22';
/**
 * The size replaces the usual scale, which would give 0.48 inches. Without as const the pair would
 * widen to number[], which the options do not accept.
 */
const CONDITIONER = { ...WHITE, passes: true, size: [0.45, 0.45] } as const;
/**
 * 60 by 20 units at this size are 50 to an inch. The double-rod cylinder is 70 units long and asks
 * for 1.4 inches to keep that scale.
 */
const CYLINDER = { ...WHITE, passes: false, size: [1.2, 0.4] } as const;

/**
 * The masters are made anew at each call. The electric motor keeps its M inside the circle and
 * gets a separate place for its name: with a width of 0.5 inches, 0.7 to 2.7 is a strip one inch
 * wide that starts right of the connection at the bottom.
 */
export const fluidPower = (): Master[] => [
  valve(2, 2, 'solenoid', 'spring', '2/2 Valve, Solenoid'),
  valve(2, 3, 'solenoid', 'spring', '3/2 Valve, Solenoid'),
  valve(2, 3, 'button', 'spring', '3/2 Valve, Push Button'),
  valve(2, 4, 'solenoid', 'spring', '4/2 Valve, Solenoid'),
  valve(2, 4, 'lever', 'spring', '4/2 Valve, Lever'),
  valve(2, 4, 'pilot', 'spring', '4/2 Valve, Pilot'),
  valve(2, 4, 'solenoid', 'solenoid', '4/2 Valve, Double Solenoid'),
  valve(3, 4, 'solenoid', 'solenoid', '4/3 Valve, Closed Center'),
  valve(3, 4, 'lever', 'spring', '4/3 Valve, Lever'),
  valve(2, 5, 'solenoid', 'spring', '5/2 Valve, Solenoid'),
  round('pump', 'Hydraulic Pump', [inkPath(OUTWARD)]),
  round('varPump', 'Variable Pump', [inkPath(OUTWARD), ...arrow(2, 30, 30, 2)]),
  round('hMotor', 'Hydraulic Motor', [inkPath('M16 10L21.5 1H10.5Z')], 0.6, { passes: false }),
  round('compressor', 'Compressor', [outlinePath(OUTWARD)]),
  symbol(
    'cylSingle',
    'Single-Acting Cylinder',
    [60, 20],
    'B6',
    [rectD(0, 0, 40, 20), rectD(12, 0, 4, 20), 'M16 10H60M16 4L20 16L24 4L28 16L32 4L36 16L40 4'],
    CYLINDER,
  ),
  symbol(
    'cylDouble',
    'Double-Acting Cylinder',
    [60, 20],
    'B6 B36',
    [rectD(0, 0, 40, 20), rectD(12, 0, 4, 20), 'M16 10H60'],
    CYLINDER,
  ),
  symbol(
    'cylDoubleRod',
    'Double-Rod Cylinder',
    [70, 20],
    'L10 R10 B20 B50',
    [rectD(15, 0, 40, 20), rectD(33, 0, 4, 20), 'M0 10H33M37 10H70'],
    { ...CYLINDER, size: [1.4, 0.4] },
  ),
  symbol(
    'check',
    'Check Valve',
    [20, 24],
    'T10 B10',
    [circleD(10, 10, 3.6), 'M3 4L10 18L17 4M10 0V6.4M10 18V24'],
    IN_LINE,
  ),
  // Normally closed; the dashed line lets the pressure at the inlet push against the spring.
  symbol(
    'relief',
    'Pressure Relief Valve',
    [30, 36],
    'T15 B15',
    [
      rectD(6, 9, 18, 18),
      'M15 0V9M15 27V36M24 18L25 15L27 21L29 15L30 18',
      ...arrow(10.5, 24, 10.5, 12),
      'M15 32H12M9.5 32H6.5M4 32H1.5V29.5M1.5 27V24.5M1.5 22V18H6',
    ],
    WHITE,
  ),
  symbol(
    'flowControl',
    'Flow Control Valve',
    [30, 30],
    'T15 B15',
    [rectD(2, 2, 26, 26), 'M15 0V30M10 8Q15 15 10 22M20 8Q15 15 20 22', ...arrow(5, 25, 25, 5)],
    { ...WHITE, ...IN_LINE },
  ),
  symbol('needle', 'Needle Valve', [20, 30], 'T10 B10', [`M10 0V30${RESTRICTION}`], IN_LINE),
  symbol('shutoff', 'Shutoff Valve', [20, 20], 'L10 R10', ['M0 0L20 20V0L0 20Z'], { ...WHITE, ...IN_LINE }),
  symbol('filter', 'Filter', [24, 32], 'T12 B12', [DIAMOND, 'M0 16H3.5M6 16H10.5M13.5 16H18M20.5 16H24'], {
    ...WHITE,
    ...IN_LINE,
  }),
  symbol(
    'lubricator',
    'Lubricator',
    [24, 32],
    'T12 B12',
    [DIAMOND, inkPath('M12 12C13 15 15 16 15 18A3 3 0 0 1 9 18C9 16 11 15 12 12Z')],
    { ...WHITE, ...IN_LINE },
  ),
  symbol('dryer', 'Air Dryer', [24, 32], 'L16 R16', [DIAMOND, 'M0 16H24', inkPath('M8 22L12 28L16 22Z')], {
    ...WHITE,
    ...IN_LINE,
  }),
  symbol(
    'accumulator',
    'Accumulator',
    [24, 40],
    'B12',
    ['M4 12A8 8 0 0 1 20 12V30A8 8 0 0 1 4 30Z', 'M4 20H20M12 38V40'],
    WHITE,
  ),
  symbol('tank', 'Reservoir', [40, 20], 'T12', ['M0 0V20H40V0', 'M12 0V14']),
  symbol('gauge', 'Pressure Gauge', [24, 30], 'B12', [circleD(12, 12, 11), 'M12 23V30', ...arrow(5, 19, 19, 5)], WHITE),
  symbol('heatExch', 'Heat Exchanger', [32, 32], 'T16 B16', [SQUARE_DIAMOND, 'M0 16H32M12 12L16 8L20 12'], CONDITIONER),
  symbol(
    'cooler',
    'Cooler',
    [32, 32],
    'L16 R16',
    [SQUARE_DIAMOND, 'M16 4V28', arrowHead(16, 16, 16, 4, 6), arrowHead(16, 16, 16, 28, 6)],
    CONDITIONER,
  ),
  symbol(
    'heater',
    'Heater',
    [32, 32],
    'L16 R16',
    [SQUARE_DIAMOND, 'M16 0V32', arrowHead(16, 4, 16, 12, 6), arrowHead(16, 28, 16, 20, 6)],
    CONDITIONER,
  ),
  symbol(
    'silencer',
    'Silencer',
    [20, 24],
    'T10',
    [rectD(0, 8, 20, 16), 'M10 0V8M3 12V20M7 12V20M13 12V20M17 12V20'],
    WHITE,
  ),
  symbol(
    'coupler',
    'Quick Coupler',
    [30, 16],
    'L8 R8',
    ['M0 8H10M20 8H30M10 2V14M20 2V14M10 2L15 8L10 14M20 2L15 8L20 14'],
    IN_LINE,
  ),
  signed(
    round('motorElec', 'Electric Motor', [], 0.5, {
      passes: false,
      text: 'M',
      style: withLetters(WHITE_STYLE, { size: 10, bold: true }),
    }),
    // To the right of a line from below.
    [0.7, 1, 2.7, 1.4],
  ),
  engineeringLine('fluid.working', 'Working Line', 'fluid power working pressure line hydraulic', { weight: 1 }),
  engineeringLine('fluid.pilotLine', 'Pilot Line', 'fluid power pilot control line dashed', { pattern: 2 }),
  engineeringLine('fluid.drain', 'Drain Line', 'fluid power drain leakage line', { pattern: 3 }),
];
