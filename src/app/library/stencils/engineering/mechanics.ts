/*
 * Builds the masters for fasteners, springs, bearings and other machine parts. Each is a list of
 * paths in its own grid, handed to part together with a string of connection points. Small helpers
 * generate what repeats, such as threads, spring turns, rolling elements and gear teeth, and
 * return path text that is put into those lists. Their coordinates are absolute, so a helper's
 * arguments must follow the shape it is drawn on.
 */
import type { Master } from '../../../core/types/index.ts';
import { onCircle, repeated } from '../plans/figures.ts';
import { circleD, holePath, inkPath, outlinePath, rectD, stencilMasterMaker, WHITE_STYLE } from './kit.ts';

const part = stencilMasterMaker('part', 'mechanical part assembly fastener drawing', WHITE_STYLE);

/** Slanted strokes that stand for a thread. */
const thread = (from: number, to: number, top: number, bottom: number) =>
  repeated(from, to, 3, x => `M${x} ${top}L${x + 1.8} ${bottom}`);

/**
 * The corners at x 0 and 24 lie on the connection points L12 and R12. The flat sides are 11 from
 * the centre and the slanted ones about 10.5, so the circle of radius 10 on the bolt head stays
 * inside.
 */
const HEXAGON = 'M6 1H18L24 12L18 23H6L0 12Z';

/**
 * The last two arguments of thread repeat the edges of the shank: a rectangle at y 5 that is 10
 * high needs 5 and 15. A stroke leans 1.8 to the right, so one that starts at 57 ends at 58.8,
 * still within a shank that ends at 60. The anchor bolt uses 'L30@11 R30@19' because its shank
 * runs from x 11 to 19, away from the sides of the grid. Its size of 0.4 by 0.8 keeps the
 * proportions of the 30 by 60 grid.
 */
export const fasteners = (): Master[] => [
  part('hexBolt', 'Hex Bolt (Side)', [60, 20], 'L10 R10', [
    rectD(0, 2, 10, 16),
    'M0 7H10M0 13H10',
    rectD(10, 5, 50, 10),
    thread(30, 57, 5, 15),
  ]),
  part('hexHead', 'Hex Bolt (Top)', [24, 24], 'L12 R12', [HEXAGON, outlinePath(circleD(12, 12, 10))]),
  part('flatScrew', 'Flat Head Screw', [60, 20], 'L10 R10', [
    'M0 0L8 6V14L0 20Z',
    'M0 10H4',
    rectD(8, 6, 52, 8),
    thread(14, 56, 6, 14),
  ]),
  part('panScrew', 'Pan Head Screw', [60, 20], 'L10 R10', [
    'M0 4Q0 0 4 0H8V20H4Q0 20 0 16Z',
    rectD(8, 6, 52, 8),
    thread(14, 56, 6, 14),
  ]),
  part('socket', 'Socket Head Cap Screw', [60, 20], 'L10 R10', [
    rectD(0, 2, 12, 16),
    'M0 7H4V13H0',
    rectD(12, 5, 48, 10),
    thread(28, 57, 5, 15),
  ]),
  part('setScrew', 'Set Screw', [30, 12], 'L6 R6', [rectD(0, 0, 30, 12), thread(2, 27, 0, 12)]),
  part('hexNut', 'Hex Nut (Top)', [24, 24], 'L12 R12', [
    HEXAGON,
    holePath(circleD(12, 12, 5)),
    outlinePath(circleD(12, 12, 6.5)),
  ]),
  part('nutSide', 'Hex Nut (Side)', [12, 24], 'L12 R12', [rectD(0, 0, 12, 24), 'M0 7H12M0 17H12']),
  part('wingNut', 'Wing Nut', [36, 20], 'L10 R10', [
    'M10 8L0 0V12L10 14Z',
    'M26 8L36 0V12L26 14Z',
    rectD(10, 6, 16, 14),
  ]),
  part('washer', 'Flat Washer', [24, 24], 'L12 R12', [circleD(12, 12, 12), holePath(circleD(12, 12, 5))]),
  part('lockWasher', 'Lock Washer', [24, 24], 'L12 R12', [
    circleD(12, 12, 12),
    holePath(circleD(12, 12, 6)),
    'M12 0L14 6.3M14 0.2L16 7.5',
  ]),
  part('rivet', 'Rivet', [40, 16], 'L8 R8', ['M0 5Q0 0 5 0H6V16H5Q0 16 0 11Z', rectD(6, 4, 34, 8)]),
  part('dowel', 'Dowel Pin', [40, 10], 'L5 R5', ['M2 0H38L40 2V8L38 10H2L0 8V2Z', 'M2 0V10M38 0V10']),
  part('cotter', 'Cotter Pin', [40, 12], 'L6 R6', [
    'M10 3C6 -1 0 1 0 6C0 11 6 13 10 9Z',
    holePath('M9 6C7 3 3 3 3 6C3 9 7 9 9 6Z'),
    rectD(10, 3, 30, 3),
    rectD(10, 6, 26, 3),
  ]),
  part('stud', 'Stud', [60, 10], 'L5 R5', [rectD(0, 0, 60, 10), thread(2, 20, 0, 10) + thread(40, 57, 0, 10)]),
  part('threadedRod', 'Threaded Rod', [60, 10], 'L5 R5', [rectD(0, 0, 60, 10), thread(2, 57, 0, 10)]),
  part('eyeBolt', 'Eye Bolt', [60, 24], 'L12 R12', [
    rectD(17, 8, 43, 8),
    thread(34, 57, 8, 16),
    circleD(10, 12, 10),
    holePath(circleD(10, 12, 6)),
  ]),
  part(
    'anchor',
    'Anchor Bolt',
    [30, 60],
    'L30@11 R30@19',
    [
      'M11 0H19V49A1.5 1.5 0 0 0 22 49V44H30V49A9.5 9.5 0 0 1 11 49Z',
      repeated(2, 20, 3, y => `M11 ${y}L19 ${y + 1.8}`),
    ],
    { size: [0.4, 0.8] },
  ),
  part('keyway', 'Key', [40, 12], 'L6 R6', [rectD(0, 0, 40, 12), 'M4 0V12M36 0V12']),
  part('retaining', 'Retaining Ring', [24, 24], 'L12 R12', [
    'M7.9 0.7A12 12 0 1 0 16.1 0.7L15.1 3.5A9 9 0 1 1 8.9 3.5Z',
    circleD(7, 3.5, 2.5) + circleD(17, 3.5, 2.5),
    inkPath(circleD(7, 3.5, 1) + circleD(17, 3.5, 1)),
  ]),
  part('clevis', 'Clevis Pin', [50, 16], 'L8 R8', [
    rectD(0, 0, 8, 16),
    rectD(8, 4, 42, 8),
    holePath(circleD(44, 8, 2)),
  ]),
];

/** A zigzag that goes on from a place, 5 to the right and from one edge to the other with each turn. */
const turns = (from: number, to: number) => repeated(0, (to - from) / 5, 1, k => `L${from + 5 * k} ${k % 2 ? 20 : 0}`);

/** Rings of a rolling bearing and what rolls between them. */
const bearing = (rolling: (x: number, y: number) => string) => [
  circleD(20, 20, 20),
  holePath(circleD(20, 20, 14)),
  inkPath(onCircle(20, 20, 17, 10, rolling)),
  outlinePath(circleD(20, 20, 10)),
];

/**
 * Sets both the number of teeth and the angle between them, 360 / 12 = 30 degrees, so the wheel
 * closes whatever whole number stands here.
 */
const TEETH = 12;

/** A toothed wheel whose teeth get narrower outwards. */
function gearOutline(): string {
  // Gives a corner as path text at the radius r from the centre (20, 20). The position is counted
  // in teeth and may be a fraction or negative, as for the first flank of tooth 0.
  const at = (r: number, tooth: number) => {
    // Tooth 0 points to the right and, as y grows downwards, the count goes clockwise: tooth 3 is
    // at 90 degrees, the bottom of the wheel.
    const angle = (2 * Math.PI * tooth) / TEETH;
    // One decimal is enough at this scale and keeps the path short: radius 16 at 0.28 of a tooth,
    // or 8.4 degrees, gives '35.8 22.3'.
    return `${(20 + r * Math.cos(angle)).toFixed(1)} ${(20 + r * Math.sin(angle)).toFixed(1)}`;
  };
  // Four corners go round a tooth in order: foot, tip, tip, foot. The foot covers 0.56 of the
  // pitch and the tip 0.28, which leaves 0.44 of a pitch as the gap before the next foot. Another
  // order would make the outline cross itself.
  const teeth = Array.from({ length: TEETH }, (_, k) =>
    [at(16, k - 0.28), at(20, k - 0.14), at(20, k + 0.14), at(16, k + 0.28)].join('L'),
  );
  // The same 'L' that joins corners also joins teeth, which draws the bottoms of the gaps; Z draws
  // the last one, back to tooth 0.
  return `M${teeth.join('L')}Z`;
}

/**
 * The text from turns begins with a line command, so a path must set its starting point first, as
 * 'M0 10' does. In the extension spring the bound is (58 - 13) / 5 = 9, an odd turn, which puts x
 * 58 at the lower edge, y 20. The legs of the torsion spring end where they touch the circle of
 * radius 9 as tangents. In the bearings the rolling elements sit at radius 17, midway between the
 * ring edges at 14 and 20, so they must stay less than 3 from their own centre to the farthest
 * corner.
 */
export const springsAndBearings = (): Master[] => [
  part('compression', 'Compression Spring', [60, 20], 'L10 R10', [`M0 10${turns(5, 55)}L60 10`], {
    kw: 'spring compression coil',
  }),
  part(
    'extension',
    'Extension Spring',
    [70, 20],
    'L10 R10',
    [`M0 10A5 5 0 0 1 10 10${turns(13, 58)}L60 10A5 5 0 0 0 70 10`],
    { kw: 'spring extension tension' },
  ),
  part('torsion', 'Torsion Spring', [40, 30], 'L15 R15', [
    circleD(20, 15, 9),
    outlinePath(circleD(20, 15, 6.5)),
    'M0 15L15.95 6.97M24.05 6.97L40 15',
  ]),
  part('leaf', 'Leaf Spring', [80, 20], 'L10 R10', [
    'M0 10Q40 20 80 10M10 14.2Q40 19.8 70 14.2M20 17.8Q40 20.2 60 17.8',
  ]),
  part('wave', 'Wave Spring', [60, 14], 'L7 R7', ['M0 7Q7.5 -7 15 7T30 7T45 7T60 7']),
  part(
    'ballBearing',
    'Ball Bearing',
    [40, 40],
    'L20 R20',
    bearing((x, y) => circleD(x, y, 2.2)),
  ),
  part(
    'roller',
    'Roller Bearing',
    [40, 40],
    'L20 R20',
    bearing((x, y) => rectD(x - 2, y - 2, 4, 4)),
  ),
  part(
    'bearingSection',
    'Bearing (Section)',
    [30, 40],
    'L20 R20',
    [
      rectD(0, 0, 30, 12),
      rectD(0, 28, 30, 12),
      outlinePath(circleD(15, 6, 4) + circleD(15, 34, 4)),
      'M0 20H9M12 20H18M21 20H30',
    ],
    { size: [0.45, 0.6] },
  ),
  part('bushing', 'Bushing', [40, 30], 'L15 R15', [rectD(0, 0, 40, 30), holePath(rectD(0, 7, 40, 16))]),
  part('thrust', 'Thrust Bearing', [40, 24], 'L12 R12', [
    rectD(0, 0, 40, 7),
    rectD(0, 17, 40, 7),
    repeated(5, 35, 10, x => circleD(x, 12, 5)),
  ]),
  part('gear', 'Spur Gear', [40, 40], 'L20 R20', [gearOutline(), holePath(circleD(20, 20, 5))]),
  part('pulley', 'Pulley', [40, 40], 'L20 R20', [
    circleD(20, 20, 20),
    holePath(circleD(20, 20, 16)),
    outlinePath(circleD(20, 20, 5)),
  ]),
];
