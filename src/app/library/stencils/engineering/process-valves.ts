/*
 * Builds the masters for valves and pipe fittings. The entries pass through valve, which adds size
 * and tag fields; inLine fixes the grid for plain valves, and body draws the usual pair of
 * triangles at a chosen height. That height must match the L and R points, or pipes would miss the
 * middle of the valve. Motor, solenoid and steam trap symbols are made the same way, but then have
 * their geometry replaced by a generated one.
 */
import { genGeom, type PathSource } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { planEllipse } from '../plans/figures.ts';
import {
  circleD,
  holePath,
  inkPath,
  outlinePath,
  rectD,
  type SymbolOptions,
  stencilMasterMaker,
  WHITE_STYLE,
} from './kit.ts';
import { pidFields } from './process-data.ts';

const symbol = stencilMasterMaker('pidv', 'process p&id piping valve', WHITE_STYLE, {
  sol: { pidKind: 'valve' },
  passes: true,
});

/**
 * Serves for both grid and size, width first. The two have the same type, so the compiler does not
 * notice when they are swapped.
 */
type Pair = readonly [number, number];

/**
 * The options come last, so `data: pidFields('FV')` replaces the whole 'XV' list instead of adding
 * to it.
 */
const valve = (
  key: string,
  name: string,
  grid: Pair,
  size: Pair,
  points: string,
  paths: PathSource[],
  options: SymbolOptions = {},
): Master => symbol(key, name, grid, points, paths, { size, data: pidFields('XV'), ...options });

/** The two triangles of a valve in a line at the height y. */
const body = (y = 6): PathSource[] => [`M0 ${y - 6}L12 ${y}L0 ${y + 6}Z`, `M24 ${y - 6}L12 ${y}L24 ${y + 6}Z`];

/** A circle in the middle of a valve, whose grid is a little higher than wide. */
const round = (r: number) => planEllipse(12, 6, 1.2 * r, r);

/**
 * Marks are listed after the triangles and are placed around (12, 6), where these meet. A grid
 * unit is 0.4 / 24, about 0.0167, wide and 0.24 / 12 = 0.02 high. That ratio of 1.2 is the factor
 * in round, so a change of size here would make its circles oval.
 */
const inLine = (key: string, name: string, ...marks: PathSource[]): Master =>
  valve(key, name, [24, 12], [0.4, 0.24], 'L6 R6', [...body(), ...marks]);

/** A valve whose actuator is a box with a letter; what is typed on it is its tag. */
const actuated = (key: string, name: string, kind: string): Master => ({
  ...valve(key, name, [24, 26], [0.4, 0.46], 'L20 R20 T12', [...body(20), 'M12 20V0']),
  geom: genGeom('letteredValve', { kind }),
});

/**
 * The control valve shows how the numbers hang together: body(18) spans y 12 to 24, the pipes join
 * at L18 and R18, and the stem rises from 18 to the actuator at 8. Entries without data of their
 * own, fittings included, get the prefix 'XV'; the control valve has 'FV' and the relief valve
 * 'PSV'. For the steam trap the spread must stay before `geom`, or the plain circle would win; its
 * connection points still come from the call to valve. The pipe cap ends a line and so has a
 * single point.
 */
export const valvesAndFittings = (): Master[] => [
  inLine('gate', 'Gate Valve'),
  inLine('globe', 'Globe Valve', inkPath(round(2.5))),
  inLine('ball', 'Ball Valve', holePath(round(3.5))),
  valve('butterfly', 'Butterfly Valve', [24, 12], [0.4, 0.24], 'L6 R6', [
    outlinePath(rectD(0, 0, 24, 12)),
    'M2 12L22 0',
    inkPath(round(1.5)),
  ]),
  valve('check', 'Check Valve', [24, 12], [0.4, 0.24], 'L6 R6', [
    'M0 12V0L24 12V0',
    inkPath('M24 12L19.7 7.2L17.5 11.6Z'),
  ]),
  inLine('plug', 'Plug Valve', inkPath(rectD(10, 2, 4, 8))),
  valve('needle', 'Needle Valve', [24, 16], [0.4, 0.3], 'L10 R10', [...body(10), 'M12 10V0M8 0H16']),
  valve('diaphragm', 'Diaphragm Valve', [24, 18], [0.4, 0.34], 'L12 R12', [
    ...body(12),
    'M12 12V6',
    'M6 6A6 6 0 0 1 18 6Z',
  ]),
  // Signals come to the actuators from above.
  valve(
    'control',
    'Control Valve',
    [24, 24],
    [0.4, 0.44],
    'L18 R18 T12',
    [...body(18), 'M12 18V8', 'M4 8A8 8 0 0 1 20 8Z'],
    { kw: 'process control valve actuator diaphragm', data: pidFields('FV') },
  ),
  actuated('controlMotor', 'Motor-Operated Valve', 'motor'),
  actuated('solenoidV', 'Solenoid Valve', 'solenoid'),
  valve(
    'relief',
    'Relief Valve',
    [24, 28],
    [0.4, 0.5],
    'L22 T12',
    ['M0 16L12 22L0 28Z', 'M12 22L18 10H6Z', 'M12 10V0M8 8L16 6M8 5L16 3'],
    { data: pidFields('PSV') },
  ),
  valve('threeWay', 'Three-Way Valve', [24, 24], [0.4, 0.4], 'L12 R12 B12', [...body(12), 'M6 24L12 12L18 24Z'], {
    passes: undefined,
  }),
  valve('angle', 'Angle Valve', [18, 18], [0.3, 0.3], 'L9 B9', ['M0 4L9 9L0 14Z', 'M4 18L9 9L14 18Z']),
  valve('reducer', 'Reducer', [20, 14], [0.34, 0.24], 'L7 R7', ['M0 0L20 4V10L0 14Z'], {
    kw: 'process reducer fitting concentric',
  }),
  valve('flange', 'Flange', [8, 16], [0.14, 0.28], 'L8 R8', ['M2 0V16M6 0V16M0 8H2M6 8H8']),
  valve('blind', 'Blind Flange', [10, 16], [0.17, 0.28], 'L8 R8', ['M2 0V16M0 8H2', inkPath(rectD(5, 0, 5, 16))]),
  valve('strainer', 'Y-Strainer', [24, 20], [0.4, 0.34], 'L10 R10', ['M0 10H24M8 10L14 19H20L14 10']),
  valve('spectacle', 'Spectacle Blind', [30, 14], [0.4, 0.2], 'L7 R7', [
    circleD(7, 7, 7),
    'M14 7H16',
    inkPath(circleD(23, 7, 7)),
  ]),
  {
    ...valve('trap', 'Steam Trap', [20, 20], [0.32, 0.32], 'L10 R10', [circleD(10, 10, 10)]),
    geom: genGeom('letteredValve', { kind: 'trap' }),
  },
  valve('cap', 'Pipe Cap', [10, 14], [0.17, 0.24], 'L7', ['M0 0H4Q10 7 4 14H0Z']),
];
