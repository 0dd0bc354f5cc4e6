/*
 * Builds the masters for the equipment of process diagrams, from vessels and columns to pumps and
 * crushers. The table at the end gives the drawing, grid, size and tag prefix of each item, and
 * equipment turns such an entry into a master with nozzles and shape data. Nozzles are worked out
 * from the grid, not from the paths, so a drawing has to reach the middle of its grid's sides for
 * pipes to meet it.
 */
import type { PathSource } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { repeated } from '../plans/figures.ts';
import {
  arrow,
  circleD,
  inkPath,
  outlinePath,
  rectD,
  type SymbolOptions,
  stencilMasterMaker,
  WHITE_STYLE,
} from './kit.ts';
import { pidFields } from './process-data.ts';

/**
 * The kind is set once here for everything made through this maker, so table entries need not
 * repeat it.
 */
const symbol = stencilMasterMaker('pid', 'process engineering p&id pfd equipment', WHITE_STYLE, {
  sol: { pidKind: 'equipment' },
});

/**
 * Adds one setting to those of the kit; equipment takes it out again before the rest is passed on.
 */
interface EquipmentOptions extends SymbolOptions {
  /** Nozzles besides those in the middle of the sides. */
  further?: string;
}

/**
 * The grid holds the units of the paths and `size` the measures of the finished symbol. Both are
 * width first, and they should have about the same proportions, or circles turn into ovals: 40 by
 * 32 goes with 1.2 by 0.96.
 */
function equipment(
  key: string,
  name: string,
  [gridW, gridH]: readonly [number, number],
  size: readonly [number, number],
  prefix: string,
  paths: PathSource[],
  { further, ...options }: EquipmentOptions = {},
): Master {
  // A grid of 20 by 40 gives 'T10 R20 B10 L20'.
  const sides = `T${gridW / 2} R${gridH / 2} B${gridW / 2} L${gridH / 2}`;
  // Additional nozzles come after the four of the sides, so those four keep their order in all
  // equipment. The centrifugal pump gets 'T15 R15 B15 L15 R0', whose last point is the end of its
  // outlet stroke at (30, 0).
  const points = further ? `${sides} ${further}` : sides;
  // The options are spread last, so an entry that sets its own size or data replaces the value
  // given here as a whole. pidFields runs at each call, and no two masters share a list of fields.
  return symbol(key, name, [gridW, gridH], points, paths, { size, data: pidFields(prefix), ...options });
}

/**
 * Drawn for a grid of exactly 40 by 20, with the rounded ends touching x 0 and 40; an entry with
 * another grid needs its own outline, as the shell and tube exchanger has.
 */
const LYING_VESSEL = 'M6 0H34A6 10 0 0 1 34 20H6A6 10 0 0 1 6 0Z';
/**
 * The caps are half ellipses 6 high, so the outline runs from y 0 to 60 and meets the nozzles T8
 * and B8 of a 16 by 60 grid.
 */
const COLUMN = 'M0 6A8 6 0 0 1 16 6V54A8 6 0 0 1 0 54Z';
/**
 * x and y are the left end of the base. The flame is 20 wide and rises about 9 above y, so the
 * caller has to leave that room: from x 8 it ends at 28, centred in a grid of 36.
 */
const FLAME = (x: number, y: number) =>
  `M${x} ${y}Q${x + 4} ${y - 12} ${x + 10} ${y - 4}Q${x + 16} ${y - 16} ${x + 20} ${y}`;

/**
 * Where a casing does not reach the edge of its grid, short strokes lead to the nozzle: the
 * compressor's slope is at y 4 at x 18, hence 'M18 0V4', and 'M18 26V30' below. The domed roofs of
 * tank and silo use a control point at y -6 so that the curve itself peaks at y 0, under the top
 * nozzle. The cyclone's L4 lies where its inlet arrow starts.
 */
export const processEquipment = (): Master[] => [
  equipment('vessel', 'Vertical Vessel', [20, 40], [0.6, 1.2], 'V', ['M0 6A10 6 0 0 1 20 6V34A10 6 0 0 1 0 34Z']),
  equipment('hVessel', 'Horizontal Vessel', [40, 20], [1.2, 0.6], 'V', [LYING_VESSEL]),
  equipment('tank', 'Storage Tank', [40, 32], [1.2, 0.96], 'TK', ['M0 6Q20 -6 40 6V32H0Z', 'M0 6H40']),
  equipment('coneRoof', 'Cone Roof Tank', [40, 32], [1.2, 0.96], 'TK', ['M0 8L20 0L40 8V32H0Z', 'M0 8H40']),
  equipment('sphere', 'Spherical Tank', [30, 34], [0.9, 1], 'TK', [
    circleD(15, 15, 15),
    'M6 27L4 34M24 27L26 34M15 30V34',
  ]),
  equipment('column', 'Column', [16, 60], [0.48, 1.8], 'C', [COLUMN, 'M0 14H12M4 22H16M0 30H12M4 38H16M0 46H12'], {
    kw: 'process column tower distillation tray',
  }),
  equipment('packed', 'Packed Column', [16, 60], [0.48, 1.8], 'C', [COLUMN, 'M0 14H16M0 46H16M0 14L16 46M16 14L0 46']),
  equipment('reactor', 'Reactor', [24, 40], [0.7, 1.2], 'R', [
    'M0 8A12 8 0 0 1 24 8V32A12 8 0 0 1 0 32Z',
    'M12 -4V28M6 22L12 28L18 22M6 26H18',
  ]),
  equipment('shellTube', 'Shell and Tube Exchanger', [60, 20], [1.6, 0.54], 'E', [
    'M6 0H54A6 10 0 0 1 54 20H6A6 10 0 0 1 6 0Z',
    'M8 0V20M52 0V20M8 6H52M8 10H52M8 14H52',
  ]),
  equipment('plate', 'Plate Exchanger', [30, 30], [0.7, 0.7], 'E', [
    rectD(0, 0, 30, 30),
    repeated(5, 25, 5, x => `M${x} 2V28`),
  ]),
  equipment('airCooler', 'Air Cooler', [50, 24], [1.4, 0.68], 'E', [
    rectD(0, 0, 50, 12),
    'M5 6L9 3L13 9L17 3L21 9L25 3L29 9L33 3L37 9L41 3L45 6M10 12V24M40 12V24',
    circleD(25, 18, 6),
    'M25 18Q22 14 20 17Q22 20 25 18Q28 22 30 19Q28 16 25 18Z',
  ]),
  equipment('exchanger', 'Heat Exchanger', [30, 30], [0.6, 0.6], 'E', [
    circleD(15, 15, 15),
    'M0 15H8L12 9L18 21L22 15H30',
  ]),
  equipment(
    'centPump',
    'Centrifugal Pump',
    [30, 30],
    [0.5, 0.5],
    'P',
    ['M15 15L2 30H28Z', circleD(15, 15, 15), 'M15 0H30'],
    { further: 'R0' },
  ),
  equipment('pdPump', 'Positive Displacement Pump', [30, 30], [0.5, 0.5], 'P', [
    circleD(15, 15, 15),
    inkPath('M15 6L22 18H8Z'),
  ]),
  equipment('compressor', 'Compressor', [36, 30], [0.7, 0.58], 'K', ['M0 0L36 8V22L0 30Z', 'M18 0V4M18 26V30']),
  equipment(
    'blower',
    'Blower',
    [30, 30],
    [0.5, 0.5],
    'K',
    [circleD(15, 15, 15), 'M15 0H30', 'M15 15L6 6M15 15L27 11M15 15L12 27'],
    {
      further: 'R0',
    },
  ),
  equipment('turbine', 'Turbine', [36, 30], [0.7, 0.58], 'T', ['M0 8L36 0V30L0 22Z', 'M18 0V4M18 26V30']),
  equipment(
    'mixer',
    'Mixer',
    [30, 40],
    [0.6, 0.8],
    'M',
    [rectD(0, 10, 30, 30), 'M15 0V30M7 30H23M7 26L15 30L7 34M23 26L15 30L23 34'],
    { kw: 'process mixer agitator stirred' },
  ),
  equipment('filter', 'Filter', [24, 36], [0.48, 0.72], 'F', [rectD(0, 0, 24, 36), 'M0 0L24 36M24 0L0 36']),
  equipment('cyclone', 'Cyclone', [24, 40], [0.5, 0.8], 'S', ['M0 0H24V20L14 40H10L0 20Z', ...arrow(0, 4, 15, 4, 4)], {
    further: 'L4',
  }),
  equipment('separator', 'Separator', [40, 20], [1.2, 0.6], 'V', [LYING_VESSEL, 'M26 20V8']),
  equipment('boiler', 'Boiler', [36, 40], [0.8, 0.9], 'B', [rectD(0, 6, 36, 34), 'M18 0V6', FLAME(8, 35)]),
  equipment('furnace', 'Furnace', [36, 44], [0.8, 1], 'H', ['M10 0H26L36 16H0Z', rectD(0, 16, 36, 28), FLAME(8, 39)]),
  equipment('coolingTower', 'Cooling Tower', [40, 44], [0.9, 1], 'CT', [
    'M4 0H36Q28 22 36 44H4Q12 22 4 0Z',
    'M0 22H8M32 22H40M10 30H30',
  ]),
  equipment('dryerEq', 'Dryer', [40, 24], [0.9, 0.54], 'D', [rectD(0, 0, 40, 24), 'M4 20Q12 4 20 20Q28 4 36 20']),
  equipment('conveyorEq', 'Belt Conveyor', [60, 14], [1.5, 0.35], 'CV', [
    'M7 0H53A7 7 0 0 1 53 14H7A7 7 0 0 1 7 0Z',
    outlinePath(circleD(7, 7, 7) + circleD(53, 7, 7)),
  ]),
  equipment('silo', 'Silo', [30, 50], [0.7, 1.2], 'SL', ['M0 6Q15 -6 30 6V34L18 50H12L0 34Z', 'M0 6H30M0 34H30']),
  equipment('hopper', 'Hopper', [30, 30], [0.6, 0.6], 'HP', ['M0 0H30V15L18 30H12L0 15Z']),
  equipment('crusher', 'Crusher', [30, 30], [0.6, 0.6], 'CR', [rectD(0, 0, 30, 30), 'M4 4L10 26M26 4L20 26']),
  equipment('centrifuge', 'Centrifuge', [30, 30], [0.6, 0.6], 'CF', [
    circleD(15, 15, 15),
    outlinePath(circleD(15, 15, 8)),
    'M15 0V30',
  ]),
];
