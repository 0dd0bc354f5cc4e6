/*
 * Draws weld symbols on a common base: an arrow from the bend at (24, 20) down to the joint at (0,
 * 34), and a reference line at y 20 that runs to the right. Each kind adds its marks to that line,
 * and its text goes below it. The tail is built apart because its line ends earlier and its text
 * stands to the right.
 */
import type { PathSource } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { arrow, circleD, inkPath, OUTLINE_STYLE, outlinePath, stencilMasterMaker } from './kit.ts';

const symbol = stencilMasterMaker('weld', 'welding weld symbol', OUTLINE_STYLE, { isOpen: true });

/** The arrow to the joint and the line that the weld's marks stand on. */
const reference = (end: number): PathSource[] => [...arrow(24, 20, 0, 34, 7), `M24 20H${end}`];

const weld = (key: string, name: string, ...marks: PathSource[]): Master =>
  symbol(key, name, [80, 40], 'R20 L34', [...reference(80), ...marks], { textRect: [0.35, 0.75, 1, 1.1] });

/**
 * The centre is at 15 and the radius is 5, so the circle just touches the reference line at 20.
 */
const CIRCLE = outlinePath(circleD(49, 15, 5));

/**
 * Marks on both sides are mirrored at y 20: the double fillet reaches up to 12 and down to 28. The
 * tail's R20@72 attaches lines at x 72, where the reference line stops and the fork opens.
 */
export const weldingSymbols = (): Master[] => [
  weld('fillet', 'Fillet Weld', inkPath('M44 20V12L52 20Z')),
  weld('square', 'Square Groove Weld', 'M46 20V12M52 20V12'),
  weld('v', 'V-Groove Weld', 'M42 12L49 20L56 12'),
  weld('bevel', 'Bevel Groove Weld', 'M46 12V20L54 12'),
  weld('u', 'U-Groove Weld', 'M44 8Q44 16 49 16T54 8M49 16V20'),
  weld('j', 'J-Groove Weld', 'M46 8V20M46 16Q54 16 54 8'),
  weld('plug', 'Plug Weld', 'M44 20V12H54V20'),
  weld('spot', 'Spot Weld', CIRCLE),
  weld('seam', 'Seam Weld', CIRCLE, 'M42 13H56M42 17H56'),
  weld('back', 'Back Weld', 'M44 20A5 5 0 0 1 54 20'),
  weld('allAround', 'Weld All Around', outlinePath(circleD(24, 20, 4))),
  weld('field', 'Field Weld', inkPath('M24 6L32 9L24 12Z'), 'M24 20V6'),
  // What is written in the tail says how the weld is made.
  symbol('tail', 'Weld Tail', [80, 40], 'R20@72 L34', [...reference(72), 'M80 13L72 20L80 27'], {
    textRect: [1, 0.3, 1.8, 0.7],
    style: { ...OUTLINE_STYLE, para: { align: 'left' } },
  }),
  weld('doubleFillet', 'Double Fillet Weld', inkPath('M44 20V12L52 20Z'), inkPath('M44 20V28L52 20Z')),
  weld('doubleV', 'Double V-Groove Weld', 'M42 12L49 20L56 12M42 28L49 20L56 28'),
  weld('surfacing', 'Surfacing Weld', 'M42 20A3.5 3.5 0 0 1 49 20A3.5 3.5 0 0 1 56 20'),
];
