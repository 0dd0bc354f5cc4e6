/*
 * Draws switches, relay contacts, coils and a few loads in drawing units. Shared builders supply
 * terminals, a rising blade and changeover throws, and most variants append an operator, a lever
 * or a dashed link to these lists. Lines pass through the symbols by default; loads and coils set
 * passes to false, while changeover and rotary switches set it to undefined. The height given to a
 * builder has to match the string that places the connection points.
 */
import type { MasterOptions, PathSource } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { planRoundRect, repeated } from '../plans/figures.ts';
import { circleD, inkPath, OUTLINE_STYLE, outlinePath, rectD, stencilMasterMaker } from './kit.ts';

const symbol = stencilMasterMaker('sw', 'switch relay contact electrical industrial control', OUTLINE_STYLE, {
  passes: true,
  hasSigns: true,
});
/** What the current is for. */
const LOAD: MasterOptions = { passes: false };
/** Nobody knows which of their ways was meant. */
const SEVERAL_WAYS: MasterOptions = { passes: undefined };
/** For coils, which have their letters inside. */
const IN_COIL: MasterOptions = { ...LOAD, textRect: [0, 0, 1, 1] };

/**
 * The radius 1.5 is also worked into the leads: for terminals at 10 and 30 they end at 8.5 and
 * start again at 31.5, and for the push buttons' terminals at 12 and 28 the numbers are 10.5 and
 * 29.5. With another radius alone, the leads would leave gaps or run into the circles.
 */
const terminal = (x: number, y: number) => circleD(x, y, 1.5);

/** A blade from the terminal at (10, y) to `rise` above the one at (30, y). */
const blade = (y: number, rise: number) => `M11.4 ${y - 0.07 * rise}L28.5 ${y - rise}`;

/** An open contact: leads, terminals and a blade. */
const contact = (y: number, rise: number): PathSource[] => [
  `M0 ${y}H8.5M31.5 ${y}H40${blade(y, rise)}`,
  terminal(10, y) + terminal(30, y),
];

/** A changeover contact that rests on its upper throw, `rise` above the common lead. */
const changeover = (y: number, rise = 8): PathSource[] => [
  `M0 ${y}H8.5M31.5 ${y - rise}H40M31.5 ${y + rise}H40M11.4 ${y - 0.5}L28.7 ${y - rise + 0.7}`,
  terminal(10, y) + terminal(30, y - rise) + terminal(30, y + rise),
];

/** A dashed link between moving parts. */
const linkage = (x: number, from: number, to: number) => repeated(from, to - 2, 4, y => `M${x} ${y}V${y + 2}`);

/** An open contact whose blade is pushed down by what stands on the rod. */
const operated = (operator: PathSource[], from: number): PathSource[] => [
  ...contact(14, 5),
  `M19 ${from}V11.7`,
  ...operator,
];

/**
 * An operated switch has its rod at x 19, ending at 11.7, because the blade of contact(14, 5) is
 * at about 11.6 there. The rod starts at the operator's lower edge, for the float at 4 + 3.5 =
 * 7.5. The limit switch's lever and the toggle's knob are placed on their blades in the same way,
 * so a new rise needs new points. changeover(34) has its throws at 34 - 8 and 34 + 8, hence R26
 * and R42. linkage(19, 7, 22) draws dashes from 7, 11, 15 and 19; the last ends at 21, not beyond
 * 22.
 */
export const switchesAndRelays = (): Master[] => [
  symbol('spst', 'SPST Switch', [40, 16], 'L8 R8', contact(8, 7)),
  symbol('spdt', 'SPDT Switch', [40, 24], 'L12 R4 R20', changeover(12), SEVERAL_WAYS),
  symbol('dpst', 'DPST Switch', [40, 32], 'L10 L26 R10 R26', [
    ...contact(10, 8),
    ...contact(26, 8),
    linkage(19, 7, 22),
  ]),
  symbol(
    'dpdt',
    'DPDT Switch',
    [40, 44],
    'L10 R18 L34 R2 R26 R42',
    [...changeover(10), ...changeover(34), linkage(19, 7, 30)],
    SEVERAL_WAYS,
  ),
  symbol('pbNo', 'Push Button, NO', [40, 24], 'L20 R20', [
    'M0 20H10.5M29.5 20H40M10 14H30M20 14V4M14 4H26',
    terminal(12, 20) + terminal(28, 20),
  ]),
  // The bar touches the terminals from below.
  symbol('pbNc', 'Push Button, NC', [40, 24], 'L18 R18', [
    'M0 18H10.5M29.5 18H40M10 19.5H30M20 19.5V4M14 4H26',
    terminal(12, 18) + terminal(28, 18),
  ]),
  symbol('limitNo', 'Limit Switch, NO', [40, 20], 'L10 R10', [...contact(10, 6), 'M16 8L21.5 1L24 5.6']),
  symbol('limitNc', 'Limit Switch, NC', [40, 20], 'L10 R10', [
    'M0 10H8.5M31.5 10H40M11.5 10.3L33 11.7',
    terminal(10, 10) + terminal(30, 10),
    'M16 10.6L21.5 3L24 11.1',
  ]),
  symbol('pressure', 'Pressure Switch', [40, 28], 'L14 R14', operated(['M13 7A6 6 0 0 1 25 7Z'], 7)),
  symbol('temp', 'Temperature Switch', [40, 28], 'L14 R14', operated(['M19 8H14V4.5H24V1H19'], 8)),
  symbol('float', 'Float Switch', [40, 28], 'L14 R14', operated([circleD(19, 4, 3.5)], 7.5)),
  symbol('flow', 'Flow Switch', [40, 28], 'L14 R14', operated(['M12 4H26M22 0.5L26 4L22 7.5'], 4)),
  symbol('foot', 'Foot Switch', [40, 28], 'L14 R14', operated(['M12 7H26V1Z'], 7)),
  symbol('reed', 'Reed Switch', [40, 16], 'L8 R8', [planRoundRect(6, 2, 28, 12, 6), 'M0 8H14L26 5M24 8H40']),
  symbol('toggle', 'Toggle Switch', [40, 20], 'L10 R10', [...contact(10, 7), inkPath(circleD(28, 3.2, 2))]),
  symbol(
    'rotary',
    'Rotary Switch',
    [40, 40],
    'L20 R20 R10 R30',
    [
      'M0 20H12.5M33.5 10H40M33.5 20H40M33.5 30H40M15.3 19.2L30.7 10.8',
      terminal(14, 20) + repeated(10, 30, 10, y => terminal(32, y)),
    ],
    SEVERAL_WAYS,
  ),
  symbol('coil', 'Relay Coil', [40, 20], 'L10 R10', [circleD(20, 10, 9), 'M0 10H11M29 10H40'], {
    ...IN_COIL,
    text: 'CR',
  }),
  symbol('coilBox', 'Relay Coil (IEC)', [40, 20], 'L10 R10', [rectD(12, 2, 16, 16), 'M0 10H12M28 10H40'], {
    ...IN_COIL,
    beh: { upright: true },
  }),
  symbol('no', 'Contact, NO', [40, 20], 'L10 R10', ['M0 10H16M24 10H40M16 2V18M24 2V18']),
  symbol('nc', 'Contact, NC', [40, 20], 'L10 R10', ['M0 10H16M24 10H40M16 2V18M24 2V18M12 18L28 2']),
  symbol('tdNo', 'Time-Delay Contact, NO', [40, 28], 'L14 R14', operated(['M13 1A6 6 0 0 0 25 1'], 7)),
  symbol('overload', 'Thermal Overload', [40, 20], 'L10 R10', ['M0 10H14V4H20V16H26V10H40'], {
    text: 'OL',
    textRect: [0.2, -0.9, 0.8, 0],
  }),
  symbol('breaker', 'Circuit Breaker', [40, 20], 'L10 R10', [
    'M0 10H8.5M31.5 10H40M10 8A12 12 0 0 1 30 8',
    terminal(10, 10) + terminal(30, 10),
  ]),
  symbol('disconnect', 'Disconnect Switch', [40, 24], 'L12 R12', [...contact(12, 7), 'M19 8.8V2M14 2H24'], {
    kw: 'disconnect switch isolator',
  }),
  symbol('contactor', 'Contactor', [40, 32], 'L16 R16 L6 L26 R6 R26', [
    repeated(6, 26, 10, y => `M0 ${y}H14L26 ${y - 5}M26 ${y}H40`),
    linkage(20, 5, 23),
  ]),
  symbol('fuse', 'Fuse', [40, 12], 'L6 R6', [rectD(10, 2, 20, 8), 'M0 6H40']),
  symbol(
    'pilot',
    'Pilot Light',
    [30, 20],
    'L10 R10',
    [circleD(15, 10, 8), 'M9.3 4.3L20.7 15.7M20.7 4.3L9.3 15.7M0 10H7M23 10H30'],
    LOAD,
  ),
  symbol('horn', 'Horn', [30, 20], 'L10 R10', [outlinePath('M10 6H16L30 0V20L16 14H10Z'), 'M0 10H10'], LOAD),
];
