/*
 * Draws diodes, transistors, thyristors, resistors, capacitors and a tube from path strings in
 * small drawing units. The helpers return lists of path sources that are spread into one symbol,
 * so a diode can be joined with light rays or a gate lead. The string before the paths, such as
 * 'L12 R12 B32', gives the sides and places where lines attach, and it has to agree with the ends
 * of the drawn leads.
 */
import type { PathSource } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { arrow, arrowHead, circleD, inkPath, OUTLINE_STYLE, rectD, stencilMasterMaker, WHITE_STYLE } from './kit.ts';

const symbol = stencilMasterMaker('semi', 'semiconductor electronic component diode transistor', OUTLINE_STYLE);
const WHITE = { style: WHITE_STYLE };
/** What comes out of them isn't what goes in. */
const ENDS_LINES = { passes: false };

/** A diode at the height y, its bar drawn from 6 above to 6 below. */
const diode = (y: number, bar = `M26 ${y - 6}V${y + 6}`): PathSource[] => [
  `M14 ${y - 6}L26 ${y}L14 ${y + 6}Z`,
  `M0 ${y}H14M26 ${y}H40${bar}`,
];

/** Two diodes side by side that look opposite ways, each `half` high. */
const bothWays = (y: number, half: number): PathSource[] => [
  `M14 ${y - half}V${y}L26 ${y - half / 2}Z`,
  `M26 ${y}V${y + half}L14 ${y + half / 2}Z`,
  `M0 ${y}H14M26 ${y}H40M14 ${y - half}V${y + half}M26 ${y - half}V${y + half}`,
];

/** A small solid diode around (x, y); (dx, dy) is where it lets through, along a diagonal. */
function smallDiode(x: number, y: number, dx: 1 | -1, dy: 1 | -1): PathSource[] {
  // Turns steps along and across the diode's direction into drawing coordinates; across is (dx,
  // dy) turned by a right angle, which is (-dy, dx). For smallDiode(10, 10, 1, -1) the tip at(2,
  // 0) lands on 12 8 and the corner at(-2, 2.5) on 10.5 14.5. As the direction is diagonal, one
  // step is √2 units long.
  const at = (along: number, aside: number) => `${x + along * dx - aside * dy} ${y + along * dy + aside * dx}`;
  // The triangle and the bar are two sources because only the triangle goes through inkPath; the
  // bar crosses at the tip, 2 steps along.
  return [inkPath(`M${at(2, 0)}L${at(-2, 2.5)}L${at(-2, -2.5)}Z`), `M${at(2, 2.5)}L${at(2, -2.5)}`];
}

const ENVELOPE = circleD(16, 16, 14);
/**
 * The arms leave the bar at y 12 and 20, bend at x 19.5 while still inside the envelope, and go
 * straight to the top and bottom edges. BIPOLAR_POINTS names the same 19.5, so both change
 * together.
 */
const BIPOLAR = 'M0 16H12M12 8V24M12 12L19.5 4V0M12 20L19.5 28V32';
const BIPOLAR_POINTS = 'L16 T19.5 B19.5';
/**
 * The channel at x 13 has gaps from 11 to 14 and from 18 to 21, and its middle piece is tied to
 * the lower lead by H22V23. Both channel types share this path and differ in the arrow, whose tip
 * is on the channel at x 13 for one and away from it at x 18 for the other.
 */
const MOSFET = 'M0 22H9M9 8V24M13 6V11M13 14V18M13 21V26M13 8H22V0M13 23H22V32M13 16H22V23';

/**
 * The peaks reach 5 above and below y, so a symbol needs that much room on both sides. The middle
 * peak is at x 20 and y - 5, where the potentiometer's arrow ends: 14 - 5 = 9.
 */
export const zigzag = (y: number) =>
  `M0 ${y}H10L12 ${y - 5}L16 ${y + 5}L20 ${y - 5}L24 ${y + 5}L28 ${y - 5}L30 ${y}H40`;

const BOXED_RESISTOR: PathSource[] = [rectD(10, 6, 20, 10), 'M0 11H10M30 11H40M6 20H10L30 2'];

/**
 * Each ray runs 5 to the right and 5 down, so the one from [8, 0] ends at 13 5, above the
 * photodiode's triangle. The arrows are lists themselves and are flattened into one.
 */
const rays = (...starts: (readonly [x: number, y: number])[]): PathSource[] =>
  starts.flatMap(([x, y]) => arrow(x, y, x + 5, y + 5, 3));

/**
 * The four diodes of the bridge sit on the middles of its edges and have dx 1, so they lead from
 * the left corner through the top or bottom to the right one. The PNP arrow runs along the NPN's
 * arm the other way and stops at 12.6 20.6, just short of the bar. bothWays(14, 10) reaches from y
 * 4 to 24, and the TRIAC's gate lead then leaves at x 32, as B32 says.
 */
export const semiconductorsAndTubes = (): Master[] => [
  symbol('diode', 'Diode', [40, 16], 'L8 R8', diode(8), WHITE),
  symbol('zener', 'Zener Diode', [40, 16], 'L8 R8', diode(8, 'M23 0L26 2V14L29 16'), WHITE),
  symbol('schottky', 'Schottky Diode', [40, 16], 'L8 R8', diode(8, 'M29 4V2H26V14H23V12'), WHITE),
  symbol('photodiode', 'Photodiode', [40, 22], 'L14 R14', [...diode(14), ...rays([8, 0], [14, 0])], WHITE),
  symbol('varactor', 'Varactor', [40, 16], 'L8 R8', ['M14 2L26 8L14 14Z', 'M0 8H14M29 8H40M26 2V14M29 2V14'], WHITE),
  symbol('tunnel', 'Tunnel Diode', [40, 16], 'L8 R8', diode(8, 'M23 2H26V14H23'), WHITE),
  // Alternating current enters above and below; the positive side is on the right.
  symbol(
    'bridge',
    'Bridge Rectifier',
    [40, 40],
    'T20 R20 B20 L20',
    [
      'M20 0L40 20L20 40L0 20Z',
      ...smallDiode(10, 10, 1, -1),
      ...smallDiode(30, 10, 1, 1),
      ...smallDiode(10, 30, 1, 1),
      ...smallDiode(30, 30, 1, -1),
    ],
    { ...WHITE, ...ENDS_LINES },
  ),
  symbol('npn', 'NPN Transistor', [30, 32], BIPOLAR_POINTS, [ENVELOPE, BIPOLAR, arrowHead(12, 20, 19.5, 28)]),
  symbol('pnp', 'PNP Transistor', [30, 32], BIPOLAR_POINTS, [ENVELOPE, BIPOLAR, arrowHead(19.5, 28, 12.6, 20.6)]),
  symbol('nmos', 'N-Channel MOSFET', [30, 32], 'L22 T22 B22', [MOSFET, inkPath('M13 16L18 14V18Z')]),
  symbol('pmos', 'P-Channel MOSFET', [30, 32], 'L22 T22 B22', [MOSFET, inkPath('M18 16L13 14V18Z')]),
  symbol('jfet', 'N-Channel JFET', [30, 32], 'L20 T22 B22', [
    'M0 20H12M12 6V26M12 9H22V0M12 23H22V32',
    inkPath('M12 20L6 18V22Z'),
  ]),
  symbol('igbt', 'IGBT', [30, 32], BIPOLAR_POINTS, [
    ENVELOPE,
    'M0 16H9M9 9V23M12 8V24M12 12L19.5 4V0M12 20L19.5 28V32',
    arrowHead(12, 20, 19.5, 28),
  ]),
  symbol('scr', 'SCR (Thyristor)', [40, 24], 'L12 R12 B32', [...diode(12), 'M26 14L32 20V24'], WHITE),
  symbol('triac', 'TRIAC', [40, 28], 'L14 R14 B32', [...bothWays(14, 10), 'M26 21L32 25V28'], WHITE),
  symbol('diac', 'DIAC', [40, 16], 'L8 R8', bothWays(8, 7), WHITE),
  symbol('photoTransistor', 'Phototransistor', [34, 32], 'T23.8 B23.8', [
    circleD(20, 16, 14),
    'M16 8V24M16 12L23.8 4V0M16 20L23.8 28V32',
    arrowHead(16, 20, 23.8, 28),
    ...rays([2, 4], [0, 10]),
  ]),
  symbol(
    'solar',
    'Solar Cell',
    [40, 22],
    'L11 R11',
    ['M0 11H16M16 3V19M20 7V15M20 11H40', ...rays([3, 1], [8, 1])],
    ENDS_LINES,
  ),
  symbol('resistor', 'Resistor', [40, 16], 'L8 R8', [zigzag(8)]),
  symbol('resistorIec', 'Resistor (IEC)', [40, 12], 'L6 R6', [rectD(10, 2, 20, 8), 'M0 6H10M30 6H40'], WHITE),
  symbol('pot', 'Potentiometer', [40, 22], 'L14 R14 T20', [zigzag(14), ...arrow(20, 0, 20, 9)]),
  symbol('rheostat', 'Variable Resistor', [40, 22], 'L11 R11', [zigzag(11), ...arrow(9, 21, 31, 1)]),
  symbol('thermistor', 'Thermistor', [40, 22], 'L11 R11', [...BOXED_RESISTOR, 'M3.5 13.5H7.5M5.5 13.5V18']),
  symbol('varistor', 'Varistor', [40, 22], 'L11 R11', BOXED_RESISTOR, { text: 'U', textRect: [0.75, -0.2, 1.1, 0.4] }),
  symbol('cap', 'Capacitor', [40, 16], 'L8 R8', ['M0 8H18M18 2V14M22 2V14M22 8H40']),
  symbol('capPol', 'Polarized Capacitor', [40, 16], 'L8 R8', [
    'M0 8H18M18 2V14M24 2Q20 8 24 14M22 8H40M10 3H14M12 1V5',
  ]),
  symbol('capVar', 'Variable Capacitor', [40, 22], 'L11 R11', [
    'M0 11H18M18 5V17M22 5V17M22 11H40',
    ...arrow(10, 21, 30, 1),
  ]),
  symbol('tube', 'Triode', [32, 36], 'T16 B16 L18', [
    circleD(16, 18, 15),
    'M16 0V8M10 8H22M0 18H11M14 18H18M21 18H24M8 28H24M16 28V36',
  ]),
];
