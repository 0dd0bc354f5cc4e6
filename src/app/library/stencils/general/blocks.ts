/*
 * Builds two block diagram stencils: flat blocks from preset geometries and raised blocks from one
 * generator that is told which kind to draw. Each has its own helper, which adds an id prefix,
 * keywords ending in the lower-case name, and the same quick style. The prefixes blk. and blkr.
 * differ, so both lists can use keys such as right or diamond without a clash.
 */
import { genGeom, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';

/**
 * The keywords include the name, so Left/Right Arrow gives "blocks block diagram left/right
 * arrow". Renaming a block therefore also changes what it is found by.
 */
const block = (key: string, name: string, preset: string, w: number, h: number): Master =>
  makeMaster(`blk.${key}`, name, presetGeom(preset), w, h, {
    kw: `blocks block diagram ${name.toLowerCase()}`,
    quick: { c: 0, s: 2 },
  });

/**
 * The kind selects the figure inside the raised generator and is separate from the key: the key
 * right goes with the kind arrowR. The key forms the master's id, so changing it changes the id,
 * while changing the kind changes the drawing.
 */
const raised = (key: string, name: string, kind: string, w: number, h: number): Master =>
  makeMaster(`blkr.${key}`, name, genGeom('raised', { kind }), w, h, {
    kw: `blocks raised 3-d 3d extruded ${name.toLowerCase()}`,
    quick: { c: 0, s: 2 },
  });

/**
 * Several entries share a preset and differ only in proportions: circle and ellipse both use
 * ellipse, at 1 by 1 and 1.2 by 0.75. The hexagon's height of 0.86 is close to that of a regular
 * hexagon of width 1, about 0.866.
 */
export const blocks = (): Master[] => [
  block('box', 'Box', 'rect', 1, 0.75),
  block('rounded', 'Rounded Box', 'roundRect', 1, 0.75),
  block('diamond', 'Diamond', 'diamond', 1, 1),
  block('circle', 'Circle', 'ellipse', 1, 1),
  block('ellipse', 'Ellipse', 'ellipse', 1.2, 0.75),
  block('triangle', 'Triangle', 'triangle', 1, 1),
  block('right', 'Right Arrow', 'rightArrow', 1.2, 0.6),
  block('left', 'Left Arrow', 'leftArrow', 1.2, 0.6),
  block('up', 'Up Arrow', 'upArrow', 0.6, 1.2),
  block('down', 'Down Arrow', 'downArrow', 0.6, 1.2),
  block('leftRight', 'Left/Right Arrow', 'leftRightArrow', 1.4, 0.6),
  block('upDown', 'Up/Down Arrow', 'upDownArrow', 0.6, 1.4),
  block('quad', '4-Way Arrow', 'quadArrow', 1, 1),
  block('bent', 'Elbow Arrow', 'bentArrow', 1, 1),
  block('bentUp', 'Bent Up Arrow', 'bentUpArrow', 1, 1),
  block('uturn', 'U-Turn Arrow', 'uturnArrow', 1, 1),
  block('curvedRight', 'Curved Arrow', 'curvedRightArrow', 0.6, 1.2),
  block('circular', 'Circular Arrow', 'circularArrow', 1, 1),
  block('chevron', 'Chevron', 'chevron', 1.2, 0.6),
  block('pentagon', 'Pentagon Arrow', 'homePlate', 1.2, 0.6),
  block('notched', 'Notched Arrow', 'notchedRightArrow', 1.2, 0.6),
  block('striped', 'Striped Arrow', 'stripedRightArrow', 1.2, 0.6),
  block('octagon', 'Octagon', 'octagon', 1, 1),
  block('hexagon', 'Hexagon', 'hexagon', 1, 0.86),
  block('cube', 'Cube', 'cube', 1, 1),
  block('can', 'Cylinder', 'can', 0.8, 1),
  block('plus', 'Cross', 'plus', 1, 1),
  block('frame', 'Frame', 'frame', 1, 1),
];

/**
 * The sizes are somewhat larger than those of the flat blocks, for example 1.4 by 0.8 against 1.2
 * by 0.6 for the right arrow. Each kind must be one the raised generator knows.
 */
export const raisedBlocks = (): Master[] => [
  raised('box', 'Raised Box', 'box', 1.2, 0.9),
  raised('right', 'Right Arrow', 'arrowR', 1.4, 0.8),
  raised('left', 'Left Arrow', 'arrowL', 1.4, 0.8),
  raised('up', 'Up Arrow', 'arrowU', 0.8, 1.4),
  raised('down', 'Down Arrow', 'arrowD', 0.8, 1.4),
  raised('leftRight', 'Left/Right Arrow', 'arrowLR', 1.6, 0.8),
  raised('upDown', 'Up/Down Arrow', 'arrowUD', 0.8, 1.6),
  raised('elbow', 'Elbow 1', 'elbow', 1.2, 1.2),
  raised('elbow2', 'Elbow 2', 'elbow2', 1.2, 1.2),
  raised('tee', 'Tee', 'tee', 1.2, 1.2),
  raised('cross', 'Cross', 'cross', 1.2, 1.2),
  raised('diamond', 'Diamond', 'diamond', 1.2, 1.2),
  raised('triangle', 'Triangle', 'triangle', 1.2, 1.1),
  raised('hexagon', 'Hexagon', 'hexagon', 1.3, 1.1),
  raised('octagon', 'Octagon', 'octagon', 1.2, 1.2),
  raised('chevron', 'Chevron', 'chevron', 1.4, 0.8),
  raised('pentArrow', 'Pentagon Arrow', 'pentArrow', 1.4, 0.8),
  raised('parallelogram', 'Parallelogram', 'parallelogram', 1.4, 0.8),
  raised('star', 'Star', 'star', 1.2, 1.2),
  raised('circle', 'Raised Circle', 'circle', 1.2, 1.2),
];
