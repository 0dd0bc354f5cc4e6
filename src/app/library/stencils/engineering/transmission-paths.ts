/*
 * Provides two kinds of masters for wiring: lines that differ in weight, pattern, compound or
 * colour, and small symbols that are set on or between such lines. Both use the same base words
 * for search, and the symbols let a line pass through.
 */
import type { LineStyle, Master } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { repeated } from '../plans/figures.ts';
import { circleD, engineeringLine, inkPath, OUTLINE_STYLE, rectD, stencilMasterMaker, WHITE_STYLE } from './kit.ts';

const WORDS = 'transmission path wire cable signal';
const symbol = stencilMasterMaker('path', WORDS, OUTLINE_STYLE, { passes: true });

/**
 * A cable without a line style, such as the plain wire, hands on undefined and so leaves its look
 * to engineeringLine.
 */
const cable = (key: string, name: string, words: string, line?: LineStyle): Master =>
  engineeringLine(`path.${key}`, name, keywords(WORDS, '', words).trim(), line);

/**
 * The junction gives a connection point of its own at its centre, without a direction. In the
 * twisted pair, T mirrors the control point at each step, so the strands, which start with
 * controls at 0 and 12, swing opposite ways and cross every 10 units at y 6.
 */
export const transmissionPaths = (): Master[] => [
  cable('wire', 'Wire', 'conductor'),
  cable('bus', 'Bus', 'bus data', { weight: 2.5 }),
  cable('shielded', 'Shielded Cable', 'shielded', { weight: 2.25, compound: 'double' }),
  cable('mechanical', 'Mechanical Link', 'mechanical linkage', { pattern: 2 }),
  cable('fiber', 'Fiber Optic', 'fiber optical', { pattern: 4, color: '#2f6fd6' }),
  cable('coaxLine', 'Coaxial Cable', 'coax', { weight: 1.5, compound: 'thinThick' }),
  symbol('junction', 'Junction', [10, 10], 'L5', [inkPath(circleD(5, 5, 3))], {
    size: [0.12, 0.12],
    conns: [{ x: 0.5, y: 0.5, dir: null }],
  }),
  symbol('crossing', 'Crossing (No Connection)', [20, 20], 'L10 R10 T10 B10', ['M0 10H7A3 3 0 0 1 13 10H20M10 0V20']),
  symbol('busSlash', 'Bus Width', [20, 20], 'L10 R10', ['M0 10H20M6 16L14 4'], {
    text: '8',
    textRect: [0.6, -0.4, 1.2, 0.3],
  }),
  symbol('twisted', 'Twisted Pair', [60, 12], 'L6 R6', [
    'M0 6Q5 0 10 6T20 6T30 6T40 6T50 6T60 6M0 6Q5 12 10 6T20 6T30 6T40 6T50 6T60 6',
  ]),
  symbol('waveguide', 'Waveguide', [60, 12], 'L6 R6', ['M0 2H60M0 10H60M0 2V10M60 2V10']),
  symbol('cableTray', 'Cable Tray', [60, 12], 'L6 R6', [rectD(0, 2, 60, 8), repeated(10, 50, 10, x => `M${x} 2V10`)], {
    style: WHITE_STYLE,
  }),
];
