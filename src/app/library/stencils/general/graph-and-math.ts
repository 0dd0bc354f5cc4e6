/*
 * Builds masters for axes, curves, geometric figures and arithmetic signs. Figures share one
 * generator, mathShape, and tell it what to draw through their key; operators use preset shapes
 * instead. Both helpers put their ids under the same `math.` prefix, so a key must be unique
 * across the two groups.
 */
import { genGeom, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import { textBelow } from '../master-parts.ts';

/**
 * Shared base of the figures: dark strokes without a fill, so what lies behind a graph stays
 * visible.
 */
const LINES: Style = { fill: { type: 'none' }, line: { color: '@dk1', weight: 1 } };

/**
 * The key serves twice, as the end of the id and as the generator's `kind`, so renaming one
 * changes which figure is asked for. Empty words are filtered out to avoid a double space: the
 * number line gets "graph math chart axis function geometry number line". The radius figure alone
 * leaves the character size unset.
 */
const figure = (key: string, name: string, w: number, h: number, words = ''): Master =>
  makeMaster(`math.${key}`, name, genGeom('mathShape', { kind: key }), w, h, {
    kw: ['graph math chart axis function geometry', words, name.toLowerCase()].filter(Boolean).join(' '),
    style: key === 'radius' ? LINES : { ...LINES, char: { size: 9 } },
  });

/**
 * Here the key and the preset are separate, as in `times`, which draws mathMultiply. The name is
 * not added to the search words, so `words` has to contain it. The text area of textBelow is three
 * times as wide as the sign: 1.2 for a width of 0.4, starting at its lower edge.
 */
const operator = (key: string, name: string, preset: string, words: string): Master =>
  makeMaster(`math.${key}`, name, presetGeom(preset), 0.4, 0.4, {
    kw: `math ${words} operator`,
    quick: { c: 7, s: 3 },
    ...textBelow({ char: { color: '@dk1' } }),
  });

export const graphAndMathShapes = (): Master[] => [
  figure('xy', 'X-Y Axes', 2, 1.6, 'coordinates'),
  figure('xy4', 'Four-Quadrant Axes', 2, 1.6, 'cartesian'),
  figure('xyz', 'X-Y-Z Axes', 1.6, 1.6, '3-d'),
  figure('numberLine', 'Number Line', 3, 0.4),
  figure('grid', 'Graph Paper', 2, 2, 'grid'),
  figure('sine', 'Sine Curve', 2, 0.8, 'wave trigonometry'),
  figure('cosine', 'Cosine Curve', 2, 0.8, 'wave trigonometry'),
  figure('parabola', 'Parabola', 1.4, 1.2, 'quadratic'),
  figure('exp', 'Exponential Curve', 1.4, 1.2, 'growth'),
  figure('log', 'Logarithmic Curve', 1.4, 1.2),
  figure('normal', 'Normal Curve', 2, 1, 'bell gaussian statistics'),
  figure('cubic', 'Cubic Curve', 1.4, 1.2, 'polynomial'),
  figure('step', 'Step Function', 1.4, 1),
  figure('polar', 'Polar Grid', 1.6, 1.6, 'radial'),
  figure('rightAngle', 'Right Angle', 1, 1, 'perpendicular 90'),
  figure('angle', 'Angle', 1.2, 0.9, 'degrees'),
  figure('vector', 'Vector', 1.2, 0.8, 'arrow'),
  figure('point', 'Point', 0.1, 0.1, 'dot'),
  figure('parallel', 'Parallel Lines', 1.4, 0.6),
  figure('perpendicular', 'Perpendicular Lines', 1.2, 1),
  figure('radius', 'Circle and Radius', 1.2, 1.2),
  operator('plus', 'Plus', 'mathPlus', 'plus add'),
  operator('minus', 'Minus', 'mathMinus', 'minus subtract'),
  operator('times', 'Multiply', 'mathMultiply', 'multiply times'),
  operator('divide', 'Divide', 'mathDivide', 'divide'),
  operator('equal', 'Equal', 'mathEqual', 'equal'),
  operator('notEqual', 'Not Equal', 'mathNotEqual', 'not equal'),
];
