/*
 * Returns the symbols of SDL diagrams, from states and signals to procedures and notes, with a
 * connector for signal routes. Most are path drawings on one common grid, and a few use presets or
 * grids of their own. Outlines that several symbols need are constants, with connection points
 * worked out from the same coordinates.
 */
import { type MasterOptions, makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master, Style } from '../../../core/types/index.ts';
import { flowLine, keywords, point, sidePoints, textBelow } from '../master-parts.ts';

/**
 * Text defaults to the name; Stop and Return pass an empty text because their small crosses leave
 * no room for one.
 */
const sdl = (key: string, name: string, geom: Geom, w: number, h: number, options?: MasterOptions): Master =>
  makeMaster(`sdl.${key}`, name, geom, w, h, {
    kw: keywords('sdl specification description language telecom state machine', name),
    text: name,
    quick: { c: 0, s: 1 },
    ...options,
  });

/**
 * The grid of 24 by 10 has the proportions of 1.2 by 0.5, so arcs stay round. State asks for a
 * height of 0.6 and is stretched a little.
 */
const symbol = (key: string, name: string, paths: string[], options?: MasterOptions): Master =>
  sdl(key, name, pathGeom(24, 10, ...paths), 1.2, 0.5, options);

/**
 * Half circles of radius 5 close both ends. The bars of Procedure Start run from 1 to 9 at x 3 and
 * 21, which keeps them inside the curve.
 */
const ROUND_ENDS = 'M5 0H19A5 5 0 0 1 19 10H5A5 5 0 0 1 5 0Z';
const BOX = 'M0 0H24V10H0Z';
const NOTCHED = 'M0 0H24L20 5L24 10H0Z';

/**
 * The notch reaches in to x 20 of 24, or 0.833, so the right point lies on the outline and not in
 * the gap. Change it together with `NOTCHED`.
 */
const NOTCH_POINTS = sidePoints(0, 0.833);

const NOTE: Style = { fill: { type: 'none' }, char: { size: 9 }, para: { align: 'left' } };

/**
 * Save is slanted: at half height its sides lie at x 2 and 22 of 24, hence 0.083 and 0.917.
 */
export const sdlShapes = (): Master[] => [
  symbol('start', 'Start', [ROUND_ENDS]),
  symbol('state', 'State', ['M3 0H21C25 2 25 8 21 10H3C-1 8 -1 2 3 0Z'], { h: 0.6 }),
  symbol('input', 'Input', [NOTCHED], { textRect: [0, 0, 0.85, 1], conns: NOTCH_POINTS }),
  symbol('output', 'Output', ['M0 0H20L24 5L20 10H0Z'], { textRect: [0, 0, 0.85, 1] }),
  symbol('priorityInput', 'Priority Input', [NOTCHED, 'M0 0H22.5L18.5 5L22.5 10'], {
    textRect: [0, 0, 0.8, 1],
    conns: NOTCH_POINTS,
  }),
  sdl('task', 'Task', presetGeom('rect'), 1.2, 0.5),
  sdl('decision', 'Decision', pathGeom(24, 12, 'M4 0H20L24 6L20 12H4L0 6Z'), 1.2, 0.6),
  symbol('procedure', 'Procedure Call', [BOX, 'M2 0V10M22 0V10'], { textRect: [0.09, 0, 0.91, 1] }),
  symbol('macro', 'Macro Call', [BOX, 'M0 2H24M0 8H24'], { textRect: [0, 0.2, 1, 0.8] }),
  symbol('create', 'Create Request', [BOX, 'M3 0V10M21 0V10'], { textRect: [0.125, 0, 0.875, 1] }),
  symbol('save', 'Save', ['M4 0H24L20 10H0Z'], { conns: sidePoints(0.083, 0.917) }),
  symbol('procStart', 'Procedure Start', [ROUND_ENDS, 'M3 1V9M21 1V9'], { textRect: [0.125, 0, 0.875, 1] }),
  sdl('connector', 'Connector', presetGeom('ellipse'), 0.4, 0.4, { text: 'A' }),
  sdl('stop', 'Stop', pathGeom(10, 10, 'M0 0L10 10M10 0L0 10'), 0.4, 0.4, {
    text: '',
    ...textBelow({ line: { weight: 1.5 } }),
  }),
  sdl(
    'return',
    'Return',
    pathGeom(10, 10, 'M0 5A5 5 0 1 1 10 5A5 5 0 1 1 0 5Z', 'M1.5 1.5L8.5 8.5M8.5 1.5L1.5 8.5'),
    0.4,
    0.4,
    { text: '', ...textBelow() },
  ),
  sdl('comment', 'Comment', pathGeom(10, 20, 'M6 0H0V20H6'), 1, 0.8, {
    style: NOTE,
    conns: [point(0, 0.5, 'left')],
  }),
  sdl('textExt', 'Text Extension', pathGeom(10, 20, 'M4 0H10V20H4'), 1, 0.8, {
    text: 'Text',
    style: NOTE,
    conns: [point(1, 0.5, 'right')],
  }),
  flowLine('sdl.signal', 'Signal Route', 'sdl signal route flow line'),
];
