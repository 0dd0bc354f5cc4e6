/*
 * Builds the masters for logic gates, flip-flops and larger digital blocks. A symbol is drawn in
 * grid units as a list of paths, while a separate string such as 'L6 L18 R12' places its
 * connection points by side and distance along that side. Nothing here compares the two, so a lead
 * that moves in a path has to move in the string as well. Plain boxes get their paths from block;
 * the flip-flops bypass symbol and use a generated geometry. The list is built anew at each call.
 */
import { genGeom, makeMaster, type PathSource } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { textUnder } from '../plans/fit.ts';
import { circleD, outlinePath, rectD, stencilMasterMaker, WHITE_STYLE, withLetters } from './kit.ts';

const WORDS = 'logic gate digital circuit';
const symbol = stencilMasterMaker('logic', WORDS, WHITE_STYLE, { inside: true, passes: false });

/**
 * The ending is cut off for the geometry only: 'jkff' gives the kind 'jk' and 'srlatch' gives
 * 'sr', while the master's key keeps the full word. The width 0.8 goes both to makeMaster and to
 * textUnder, and the two must stay equal for the text to fit the symbol.
 */
const flipFlop = (kind: string, name: string, h: number): Master =>
  makeMaster(`logic.${kind}`, name, genGeom('flipFlop', { kind: kind.replace(/ff$|latch$/, '') }), 0.8, h, {
    kw: keywords(WORDS, name),
    passes: false,
    ...textUnder(0.8, h, WHITE_STYLE),
  });

/**
 * The arc of radius 12 starts at x 22, so the body reaches x 34 at height 12, which is where the
 * output lead or the bubble begins.
 */
const AND = ['M0 6H10M0 18H10', 'M10 0H22A12 12 0 0 1 22 24H10Z'];
const OR = 'M8 0C12 6 12 18 8 24H14C24 24 31 18 34 12C31 6 24 0 14 0Z';
/**
 * The back of OR bulges inwards, so at heights 6 and 18 it stands at about x 10.4, not at 8. Leads
 * that ended at 8 would leave a gap.
 */
const OR_INPUTS = 'M0 6H10.4M0 18H10.4';
/** The second back of the exclusive gates, at which their inputs end. */
const XOR_BACK = ['M4 0C8 6 8 18 4 24', 'M0 6H6.4M0 18H6.4'];
const BUFFER = 'M8 0L32 12L8 24Z';
/** The wide part of a triangle. */
const NEAR_BACK: Master['textRect'] = [0.2, 0, 0.65, 1];
/**
 * The centre has to lie 2 beyond the tip of the body: 34 + 2 = 36 for the gates, 32 + 2 = 34 for
 * the inverter. The output lead then starts another 2 further on.
 */
const bubble = (x: number) => circleD(x, 12, 2);

/**
 * The strokes are joined into one path string, and an empty list gives an empty string, as for the
 * right side of the shift register.
 */
const leads = (from: number, to: number, ys: number[]) => ys.map(y => `M${from} ${y}H${to}`).join('');

/** A box with leads on its sides; `clock` marks an input. */
function block(w: number, h: number, left: number[], right: number[], clock?: number): PathSource[] {
  // The wedge adds no lead of its own, so the clock height must also stand in `left`. With clock
  // 36 it runs from (8, 32) to the point (12, 36) and back to (8, 40).
  const wedge = clock === undefined ? [] : [`M8 ${clock - 4}L12 ${clock}L8 ${clock + 4}`];
  // Leads of 8 on both sides make the drawing w + 16 wide, and the caller's grid has to allow for
  // that: a box of 24 needs a grid of 40, one of 48 a grid of 64.
  return [rectD(8, 0, w, h), leads(0, 8, left) + leads(8 + w, 16 + w, right), ...wedge];
}

/**
 * Output leads end at the right edge of the grid, where the R points lie, so a gate with a longer
 * drawing has a wider grid: 40 for NAND, 44 for XNOR. The tri-state control lead starts at y 18
 * because the sloping edge of the buffer is at that height at x 20. Text boxes are fractions of
 * the symbol: the ALU's starts at 0.3, below the notch that reaches 10 / 48, about 0.21.
 */
export const analogAndDigitalLogic = (): Master[] => [
  symbol('and', 'AND Gate', [40, 24], 'L6 L18 R12', [...AND, 'M34 12H40']),
  symbol('nand', 'NAND Gate', [40, 24], 'L6 L18 R12', [...AND, bubble(36), 'M38 12H40']),
  symbol('or', 'OR Gate', [40, 24], 'L6 L18 R12', [OR, OR_INPUTS, 'M34 12H40']),
  symbol('nor', 'NOR Gate', [42, 24], 'L6 L18 R12', [OR, OR_INPUTS, bubble(36), 'M38 12H42']),
  symbol('xor', 'XOR Gate', [42, 24], 'L6 L18 R12', [OR, ...XOR_BACK, 'M34 12H42']),
  symbol('xnor', 'XNOR Gate', [44, 24], 'L6 L18 R12', [OR, ...XOR_BACK, bubble(36), 'M38 12H44']),
  symbol('not', 'NOT Gate', [40, 24], 'L12 R12', [BUFFER, bubble(34), 'M0 12H8M36 12H40'], { textRect: NEAR_BACK }),
  symbol('buffer', 'Buffer', [40, 24], 'L12 R12', [BUFFER, 'M0 12H8M32 12H40'], { textRect: NEAR_BACK }),
  symbol('tristate', 'Tri-State Buffer', [40, 30], 'L12 R12 B20', [BUFFER, 'M0 12H8M32 12H40M20 18V30'], {
    textRect: [0.2, 0, 0.65, 0.8],
  }),
  symbol('schmitt', 'Schmitt Trigger', [40, 24], 'L12 R12', [
    BUFFER,
    outlinePath('M11 15H15V9H19M13 15H17V9H21'),
    'M0 12H8M32 12H40',
  ]),
  flipFlop('dff', 'D Flip-Flop', 0.96),
  flipFlop('jkff', 'JK Flip-Flop', 1.12),
  flipFlop('srlatch', 'SR Latch', 0.8),
  flipFlop('tff', 'T Flip-Flop', 0.8),
  symbol(
    'mux',
    'Multiplexer',
    [30, 48],
    'L10 L20 L28 L38 R24 B15',
    ['M6 0L24 8V40L6 48Z', `${leads(0, 6, [10, 20, 28, 38])}M24 24H30M15 44V48`],
    { text: 'MUX', style: withLetters(WHITE_STYLE, { size: 6 }) },
  ),
  symbol(
    'demux',
    'Demultiplexer',
    [30, 48],
    'L24 R10 R20 R28 R38',
    ['M6 8L24 0V48L6 40Z', `M0 24H6${leads(24, 30, [10, 20, 28, 38])}`],
    { text: 'DEMUX', style: withLetters(WHITE_STYLE, { size: 5 }) },
  ),
  symbol('decoder', 'Decoder', [40, 48], 'L16 L32 R8 R20 R28 R40', block(24, 48, [16, 32], [8, 20, 28, 40]), {
    text: 'DEC',
  }),
  symbol('encoder', 'Encoder', [40, 48], 'L8 L20 L28 L40 R16 R32', block(24, 48, [8, 20, 28, 40], [16, 32]), {
    text: 'ENC',
  }),
  symbol('halfAdder', 'Half Adder', [40, 40], 'L12 L28 R12 R28', block(24, 40, [12, 28], [12, 28]), { text: 'HA' }),
  symbol('fullAdder', 'Full Adder', [40, 48], 'L10 L24 L38 R16 R32', block(24, 48, [10, 24, 38], [16, 32]), {
    text: 'Σ',
  }),
  symbol('counter', 'Counter', [48, 48], 'L12 L36 R8 R18 R30 R40', block(32, 48, [12, 36], [8, 18, 30, 40], 36), {
    text: 'CTR',
  }),
  symbol(
    'shift',
    'Shift Register',
    [64, 48],
    'L12 L28 B16 B26 B36 B46',
    [...block(48, 40, [12, 28], [], 28), 'M16 40V48M26 40V48M36 40V48M46 40V48'],
    { text: 'SRG', textRect: [0.125, 0, 0.875, 0.83] },
  ),
  // The operands enter at the top, the result leaves below; the sides are for the operation and the flags.
  symbol('alu', 'ALU', [48, 48], 'L24 R24 T8 T40 B24', ['M0 0H16L24 10L32 0H48L36 48H12Z', 'M0 24H6M42 24H48'], {
    text: 'ALU',
    textRect: [0, 0.3, 1, 1],
  }),
  symbol('comparator', 'Comparator', [40, 40], 'L12 L28 R8 R20 R32', block(24, 40, [12, 28], [8, 20, 32]), {
    text: 'COMP',
  }),
  symbol('clock', 'Clock', [32, 20], 'R10', [rectD(0, 0, 24, 20), 'M3 14H8V6H13V14H18V6H21', 'M24 10H32']),
  symbol(
    'led7',
    'Seven-Segment Display',
    [24, 40],
    'L20 R20',
    [rectD(0, 0, 24, 40), 'M6 4H18M20 6V18M20 22V34M18 36H6M4 34V22M4 18V6M6 20H18'],
    { textRect: [-0.5, 1.02, 1.5, 1.3] },
  ),
];
