/*
 * Draws the basic circuit symbols on small grids and adds a wire to connect them. Each symbol goes
 * through one maker that shares keywords, style, scale and the place of the label, and single
 * symbols override what does not suit them. Most two-ended symbols use a grid of 40 by 16 with
 * ends at height 8, so they line up when placed in a row.
 */
import { genGeom, makeLineMaster } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { arrow, arrowHead, circleD, inkPath, rectD, stencilMasterMaker } from './kit.ts';
import { zigzag } from './semiconductors.ts';
import { inductor } from './windings.ts';

const WORDS = 'electrical circuit schematic';

/**
 * Without a fill, the kit treats the symbols as mere lines and lays a hit area under them, so they
 * can be grabbed between their strokes.
 */
const STYLE: Style = {
  fill: { type: 'none' },
  line: { color: '@dk1', weight: 1 },
  char: { size: 8 },
};

/**
 * At 40 units to an inch a grid of 40 by 16 becomes 1 by 0.4 inches. The text lies above the
 * figure, from 0.9 of its height over the top edge down to that edge.
 */
const symbol = stencilMasterMaker('el', WORDS, STYLE, { perInch: 40, textRect: [0, -0.9, 1, 0] });

/**
 * The triangle is filled but not stroked, and its tip touches the bar at 26, where the wire goes
 * on. The LED reuses these paths.
 */
const DIODE = ['M0 8H14M26 8H40M26 2V14', inkPath('M14 2L26 8L14 14Z')];
/** Loads, sources and what makes another current out of its own. */
const ENDS_LINES = { passes: false };
const PASSES = { passes: true };
/** A round device in a line. */
const ROUND = ['M0 8H12M28 8H40', circleD(20, 8, 8)];

/**
 * An explicit textRect of undefined overrides the shared one, and the kit then looks for a free
 * place beside the figure. The LED's arrows rise to -3, which is 0.19 of its height above the box,
 * so its text ends at -0.2. The motor keeps the box and ends of its symbol but takes its geometry
 * from a generator. The junction's own conns replace the grid point L4 with one in the centre that
 * has no direction.
 */
export const basicElectrical = (): Master[] => [
  symbol('resistor', 'Resistor', [40, 16], 'L8 R8', [zigzag(8)]),
  symbol('capacitor', 'Capacitor', [40, 16], 'L8 R8', ['M0 8H18M18 1V15M22 1V15M22 8H40']),
  symbol('inductor', 'Inductor', [40, 16], 'L8 R8', [inductor(8)]),
  symbol('diode', 'Diode', [40, 16], 'L8 R8', DIODE),
  symbol('led', 'LED', [40, 16], 'L8 R8', [...DIODE, ...arrow(20, 2, 25, -3, 3), ...arrow(25, 2, 30, -3, 3)], {
    ...ENDS_LINES,
    textRect: [0, -1.1, 1, -0.2],
  }),
  symbol('battery', 'Battery', [40, 16], 'L8 R8', ['M0 8H14M14 1V15M18 4V12M22 1V15M26 4V12M26 8H40'], ENDS_LINES),
  symbol(
    'switch',
    'Switch',
    [40, 16],
    'L8 R8',
    ['M0 8H8.5M31.5 8H40M11.4 7.5L28.5 1', circleD(10, 8, 1.5) + circleD(30, 8, 1.5)],
    PASSES,
  ),
  symbol('fuse', 'Fuse', [40, 16], 'L8 R8', ['M0 8H40', rectD(10, 4, 20, 8)], PASSES),
  symbol('lamp', 'Lamp', [40, 16], 'L8 R8', [...ROUND, 'M14.3 2.3L25.7 13.7M25.7 2.3L14.3 13.7'], ENDS_LINES),
  symbol('acSource', 'AC Source', [40, 16], 'L8 R8', [...ROUND, 'M15 8Q17.5 3 20 8T25 8'], ENDS_LINES),
  { ...symbol('motor', 'Motor', [40, 16], 'L8 R8', [...ROUND], ENDS_LINES), geom: genGeom('wiredMotor', {}) },
  symbol('ground', 'Ground', [24, 16], 'T12', ['M12 0V6M2 6H22M6 10.5H18M10 15H14'], {
    textRect: undefined,
  }),
  symbol(
    'npn',
    'NPN Transistor',
    [32, 24],
    'L12 T20.8 B20.8',
    ['M0 12H13M13 5V19M13 9L20.8 3V0M13 15L20.8 21V24', circleD(16.5, 12, 10.5), arrowHead(13, 15, 20.8, 21, 4)],
    { ...ENDS_LINES, textRect: undefined },
  ),
  symbol(
    'opamp',
    'Op-Amp',
    [40, 24],
    'L6 L18 R12',
    ['M8 0L34 12L8 24Z', 'M0 6H8M0 18H8M34 12H40M10.5 6H14.5M10.5 18H14.5M12.5 16V20'],
    ENDS_LINES,
  ),
  symbol(
    'speaker',
    'Speaker',
    [40, 16],
    'L8 R8',
    ['M0 8H14', 'M14 4H20V12H14Z', 'M20 4L27 0V16L20 12', 'M27 8H40'],
    ENDS_LINES,
  ),
  symbol('junction', 'Junction', [8, 8], 'L4', [{ d: circleD(4, 4, 4) }], {
    style: { ...STYLE, fill: { type: 'solid', color: '@dk1' } },
    conns: [{ x: 0.5, y: 0.5, dir: null }],
    textRect: undefined,
  }),
  makeLineMaster('el.wire', 'Wire', 1.5, {
    kw: keywords('electrical wire connection', ''),
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { color: '@dk1', weight: 1, endArrow: 0 }, char: STYLE.char },
  }),
];
