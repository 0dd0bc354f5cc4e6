/*
 * Builds the round symbols for motors, generators and their kin, as a new list of masters at each
 * call. All but one go through a helper that puts letters in a circle between two side leads and
 * shortens the text area when a mark is drawn below. The three-phase motor has its leads at the
 * top, so it calls the maker directly.
 */
import type { Master } from '../../../core/types/index.ts';
import { circleD, stencilMasterMaker, WHITE_STYLE, withLetters } from './kit.ts';

const symbol = stencilMasterMaker('rot', 'rotating equipment motor generator machine electrical', WHITE_STYLE, {
  passes: false,
  hasSigns: true,
});

/**
 * T mirrors the control point (17.5, 16) to (22.5, 22), so the wave rises to 17.5 and then falls
 * to 20.5 around y 19.
 */
const ALTERNATING = 'M15 19Q17.5 16 20 19T25 19';

/** A machine with its letters in the circle and, below them, the current that it works with. */
const machine = (key: string, name: string, text: string, mark?: string): Master =>
  symbol(key, name, [40, 24], 'L12 R12', [circleD(20, 12, 11), 'M0 12H9M31 12H40', ...(mark ? [mark] : [])], {
    text,
    textRect: [0.225, 0, 0.775, mark ? 0.8 : 1],
    style: withLetters(WHITE_STYLE, { size: 10, bold: true }),
  });

/**
 * The outer leads of the three-phase motor stop where they meet the circle, 8 aside of its centre:
 * 22 - √(11² - 8²) ≈ 14.45. Another radius or lead position needs this number worked out again.
 */
export const rotatingEquipment = (): Master[] => [
  machine('motor', 'Motor', 'M'),
  machine('generator', 'Generator', 'G'),
  machine('dcMotor', 'DC Motor', 'M', 'M16 17.5H24M16 19.5H18M19 19.5H21M22 19.5H24'),
  machine('acMotor', 'AC Motor', 'M', ALTERNATING),
  machine('sync', 'Synchronous Motor', 'MS'),
  machine('induction', 'Induction Motor', 'IM'),
  machine('servo', 'Servo Motor', 'SM'),
  machine('stepper', 'Stepper Motor', 'M', 'M15 20H17V18.5H19V20H21V18.5H23V20H25'),
  machine('alternator', 'Alternator', 'G', ALTERNATING),
  machine('tach', 'Tachometer Generator', 'TG'),
  machine('exciter', 'Exciter', 'EX'),
  machine('fanMotor', 'Fan Motor', 'FM'),
  machine('pumpMotor', 'Pump Motor', 'PM'),
  symbol(
    'motor3',
    'Three-Phase Motor',
    [40, 36],
    'T12 T20 T28',
    [circleD(20, 22, 11), 'M12 0V14.45M20 0V11M28 0V14.45'],
    { text: 'M\n3~', textRect: [0, 0.3, 1, 0.92], style: withLetters(WHITE_STYLE, { size: 8, bold: true }) },
  ),
];
