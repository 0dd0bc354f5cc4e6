/*
 * Builds the masters for geometric figures: regular polygons generated from a table of names, then
 * other figures from presets or paths. Both helpers use the dt. prefix and the same quick style,
 * and both put the lower-case name into the keywords.
 */
import { genGeom, makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master } from '../../../core/types/index.ts';

const quick = { c: 0, s: 1 };

/**
 * Position gives the number of sides, so the names must stay in order without gaps: Triangle at
 * index 0 has 3 and Dodecagon at index 9 has 12.
 */
const POLYGONS = [
  'Triangle',
  'Square',
  'Pentagon',
  'Hexagon',
  'Heptagon',
  'Octagon',
  'Nonagon',
  'Decagon',
  'Hendecagon',
  'Dodecagon',
];

function polygon(name: string, index: number): Master {
  // The count also forms the id, so Hexagon, at index 3, becomes dt.poly6.
  const n = index + 3;
  return makeMaster(`dt.poly${n}`, name, genGeom('multigon', { n }), 1, 1, {
    kw: `multigon polygon regular ${n} sides drawing tool ${name.toLowerCase()}`,
    quick,
  });
}

/**
 * Empty words are filtered out before joining, so there is no double space: Kite gives "drawing
 * tool geometry kite".
 */
const tool = (key: string, name: string, geom: Geom, w: number, h: number, words = ''): Master =>
  makeMaster(`dt.${key}`, name, geom, w, h, {
    kw: ['drawing tool geometry', words, name.toLowerCase()].filter(Boolean).join(' '),
    quick,
  });

/**
 * The semicircle's path box of 20 by 10 has the same 2 to 1 ratio as its size of 1.4 by 0.7, which
 * keeps the arc circular; change both sides together.
 */
export const drawingToolShapes = (): Master[] => [
  ...POLYGONS.map(polygon),
  tool('roundRect', 'Rounded Rectangle', presetGeom('roundRect'), 1.4, 0.9, 'adjustable corners'),
  tool('round1', 'One Rounded Corner', presetGeom('round1Rect'), 1.4, 0.9),
  tool('round2', 'Two Rounded Corners', presetGeom('round2SameRect'), 1.4, 0.9),
  tool('roundDiag', 'Diagonal Rounded Corners', presetGeom('round2DiagRect'), 1.4, 0.9),
  tool('snip1', 'One Snipped Corner', presetGeom('snip1Rect'), 1.4, 0.9),
  tool('snip2', 'Two Snipped Corners', presetGeom('snip2SameRect'), 1.4, 0.9),
  tool('sector', 'Sector', presetGeom('pie'), 1, 1, 'pie wedge slice graph'),
  tool('wedge', 'Quarter Circle', presetGeom('pieWedge'), 1, 1, 'quadrant'),
  tool('arc', 'Arc', presetGeom('arc'), 1, 1, 'curve'),
  tool('blockArc', 'Block Arc', presetGeom('blockArc'), 1, 1),
  tool('chord', 'Chord', presetGeom('chord'), 1, 1, 'segment'),
  tool('ring', 'Ring', presetGeom('donut'), 1, 1, 'annulus donut'),
  tool('rtTriangle', 'Right Triangle', presetGeom('rtTriangle'), 1, 1),
  tool('parallelogram', 'Parallelogram', presetGeom('parallelogram'), 1.4, 0.8),
  tool('trapezoid', 'Trapezoid', presetGeom('trapezoid'), 1.4, 0.8),
  tool('kite', 'Kite', pathGeom(10, 14, 'M5 0L10 5L5 14L0 5Z'), 0.8, 1.1),
  tool('semicircle', 'Semicircle', pathGeom(20, 10, 'M0 10A10 10 0 0 1 20 10Z'), 1.4, 0.7),
  tool('crescent', 'Crescent', presetGeom('moon'), 0.6, 1),
  tool('teardrop', 'Teardrop', presetGeom('teardrop'), 1, 1),
  tool('heart', 'Heart', presetGeom('heart'), 1, 0.9),
];
