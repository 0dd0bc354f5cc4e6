import type { Master } from '../../../core/types/index.ts';
import { arrow, circleD, inkPath, OUTLINE_STYLE, outlinePath, rectD, stencilMasterMaker } from './kit.ts';

const symbol = stencilMasterMaker('xfmr', 'transformer winding coil inductor electrical power', OUTLINE_STYLE, {
  hasSigns: true,
});

/** Power comes in on one side and leaves on the other as another one. */
const TURNS = { passes: false };

/** n half circles of radius r, one below the other or side by side; they bulge to the right or upwards, with `sweep` 0 to the other side. */
function coilArcs(x: number, y: number, n: number, r: number, isVertical = true, sweep = 1): string {
  const end = (k: number) => (isVertical ? `${x} ${y + 2 * r * k}` : `${x + 2 * r * k} ${y}`);
  return `M${x} ${y}${Array.from({ length: n }, (_, k) => `A${r} ${r} 0 0 ${sweep} ${end(k + 1)}`).join('')}`;
}

const TRANSFORMER = `${coilArcs(14, 4, 4, 3)}${coilArcs(26, 4, 4, 3, true, 0)}M0 4H14M0 28H14M26 4H40M26 28H40`;

/** An inductor of four turns at the height y. */
export const inductor = (y: number) => `M0 ${y}H8${coilArcs(8, y, 4, 3, false)}M32 ${y}H40`;

/** Above and to the right. */
const LETTERS: Master['textRect'] = [0.6, -0.5, 1, 0.2];

export const transformersAndWindings = (): Master[] => [
  symbol('air', 'Air-Core Transformer', [40, 32], 'L4 L28 R4 R28', [TRANSFORMER], TURNS),
  symbol('iron', 'Iron-Core Transformer', [40, 32], 'L4 L28 R4 R28', [TRANSFORMER, 'M19 2V30M21 2V30'], TURNS),
  symbol(
    'circles',
    'Transformer (Two Circles)',
    [40, 24],
    'L12 R12',
    [circleD(15, 12, 9), outlinePath(circleD(25, 12, 9)), 'M0 12H6M34 12H40'],
    TURNS,
  ),
  symbol(
    'auto',
    'Autotransformer',
    [30, 36],
    'L3 R18 L33 R3',
    [coilArcs(14, 3, 5, 3), 'M0 3H30M0 33H14M17 18H30'],
    TURNS,
  ),
  symbol('ct', 'Current Transformer', [40, 24], 'L12 R12 T20', [circleD(20, 12, 8), 'M0 12H40M20 4V0'], {
    text: 'CT',
    passes: true,
    textRect: LETTERS,
  }),
  symbol(
    'pt',
    'Potential Transformer',
    [40, 24],
    'L12 R12',
    [circleD(15, 12, 8), outlinePath(circleD(25, 12, 8)), 'M0 12H7M33 12H40'],
    { ...TURNS, text: 'PT', textRect: LETTERS },
  ),
  symbol('inductor', 'Inductor', [40, 12], 'L6 R6', [inductor(6)]),
  symbol('ironInductor', 'Iron-Core Inductor', [40, 14], 'L7 R7', [inductor(7), 'M8 0H32M8 2H32']),
  symbol('variable', 'Variable Inductor', [40, 20], 'L10 R10', [inductor(10), ...arrow(9, 18, 31, 1)]),
  // Three phases at three corners.
  symbol('delta', 'Delta Winding', [24, 22], 'L21 R21 T12', [outlinePath('M12 0L24 21H0Z')], {
    ...TURNS,
    size: [0.4, 0.37],
    kw: 'delta winding three phase',
  }),
  symbol('wye', 'Wye Winding', [24, 22], 'L20 R20 T12', ['M12 12V0M12 12L0 20M12 12L24 20'], {
    ...TURNS,
    size: [0.4, 0.37],
    kw: 'wye star winding three phase',
  }),
  symbol('choke', 'Choke', [40, 16], 'L8 R8', [inductor(8), inkPath(rectD(8, 1, 24, 3))]),
];
