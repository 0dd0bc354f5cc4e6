/*
 * Builds plan views of machines, storage and handling gear for a workshop or warehouse. Each entry
 * gives its real size in inches, and its paths use that same size as their grid, so the numbers in
 * the figures can be read as inches from the upper left corner. Colours come from the common plan
 * style, except where an entry hands in another.
 */
import type { Master } from '../../../core/types/index.ts';
import { outlineOnly, planCircle, planRect, planRoundRect, repeated } from './figures.ts';
import { OVERHEAD_STYLE, planMasterFactory, planStyle } from './recipes.ts';
import { FORKLIFT } from './shared-figures.ts';

/**
 * Divisor and style are left to the defaults, 48 and `PLAN_STYLE`. Since that isn't
 * `SYMBOL_STYLE`, the words on the press and the welder stay ordinary text and are not drawn as
 * signs.
 */
const machine = planMasterFactory('shop', 'shop floor manufacturing plant machine storage warehouse');

/**
 * The belt lines of the conveyor run from 12 to 180 in steps of 12 and leave out the ends, where
 * the border stands. The roller conveyor steps by 12.5 from 6 to 106, which makes nine rollers 4
 * wide, the last one ending at 110 of 120. `FORKLIFT` is drawn for 48 by 96, so its entry must
 * keep that size. The crane is dashed, and its outer area is an outline; the trolley spans 100 to
 * 140, centred on the 240 inch bridge. The compressor gets round ends because its corner radius of
 * 15 is half its width.
 */
export const shopFloor = (): Master[] => [
  machine('lathe', 'Lathe', 96, 30, [
    planRect(0, 4, 96, 22),
    planRect(0, 0, 20, 30),
    planRect(80, 6, 16, 18),
    'M20 15H80',
  ]),
  machine('mill', 'Milling Machine', 60, 48, [planRect(0, 0, 60, 48), planRect(10, 10, 40, 16), planCircle(30, 36, 6)]),
  machine('drill', 'Drill Press', 24, 30, [planRect(0, 0, 24, 30), planCircle(12, 18, 6)]),
  machine('grinder', 'Bench Grinder', 24, 12, [planRect(6, 2, 12, 8), planCircle(3, 6, 3), planCircle(21, 6, 3)]),
  machine('saw', 'Table Saw', 48, 36, [planRect(0, 0, 48, 36), 'M24 4V32', planRect(0, 30, 48, 6)]),
  machine('bandsaw', 'Band Saw', 30, 30, [planRect(0, 0, 30, 30), outlineOnly(planCircle(15, 15, 10))]),
  machine('press', 'Press', 48, 48, [planRect(0, 0, 48, 48), planRect(8, 8, 32, 32)], { text: 'PRESS' }),
  machine('welder', 'Welder', 24, 18, [planRect(0, 0, 24, 18)], { text: 'W' }),
  machine('cnc', 'CNC Machine', 96, 72, [planRect(0, 0, 96, 72), planRect(6, 6, 64, 60), planRect(74, 10, 18, 26)]),
  machine('conveyor', 'Conveyor', 192, 24, [planRect(0, 0, 192, 24), repeated(12, 180, 12, x => `M${x} 0V24`)]),
  machine('rollerConveyor', 'Roller Conveyor', 120, 24, [
    planRect(0, 0, 120, 24),
    repeated(6, 106, 12.5, x => planRect(x, 2, 4, 20)),
  ]),
  machine('workbench', 'Workbench', 72, 30, [planRect(0, 0, 72, 30), planRect(4, 4, 18, 10)]),
  machine('pallet', 'Pallet', 48, 40, [planRect(0, 0, 48, 40), 'M0 6H48M0 20H48M0 34H48'], {
    style: planStyle('#e6d2b5'),
  }),
  machine('rack', 'Pallet Rack', 96, 42, [
    planRect(0, 0, 96, 42),
    'M48 0V42M0 0L48 42M48 0L0 42M48 0L96 42M96 0L48 42',
  ]),
  machine('shelving', 'Shelving', 48, 18, [planRect(0, 0, 48, 18), 'M0 6H48M0 12H48']),
  machine('forklift', 'Forklift', 48, 96, FORKLIFT),
  machine('handTruck', 'Hand Truck', 20, 48, [
    planRect(0, 0, 20, 8),
    'M2 8V46M18 8V46',
    planCircle(4, 44, 4),
    planCircle(16, 44, 4),
  ]),
  machine('toolChest', 'Tool Chest', 36, 20, [planRect(0, 0, 36, 20), 'M0 5H36M0 10H36M0 15H36']),
  machine('bin', 'Storage Bin', 18, 12, [planRect(0, 0, 18, 12), 'M0 3H18']),
  machine('drum', 'Drum', 24, 24, [planCircle(12, 12, 12), outlineOnly(planCircle(12, 12, 9)), planCircle(17, 9, 1.5)]),
  machine('tank', 'Tank', 48, 48, [planCircle(24, 24, 24), outlineOnly(planCircle(24, 24, 20))]),
  machine(
    'crane',
    'Overhead Crane',
    240,
    48,
    [outlineOnly(planRect(0, 0, 240, 48)), planRect(0, 20, 240, 8), planRect(100, 10, 40, 28)],
    { style: OVERHEAD_STYLE },
  ),
  machine('dock', 'Loading Dock', 120, 96, [planRect(0, 0, 120, 96), planRect(20, 0, 80, 12), 'M20 12V96M100 12V96']),
  machine('compressor', 'Air Compressor', 30, 48, [planRoundRect(0, 0, 30, 48, 15), planRect(5, 30, 20, 14)]),
];
