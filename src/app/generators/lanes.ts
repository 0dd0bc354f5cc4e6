/*
 * Draws the lanes, the frame and the separators of cross-functional flowcharts as bands and rules,
 * and gives the place of the heading text. Lanes and separators share one test of direction, which
 * decides on which side the band lies. The empty list at the end of each drawing leaves these
 * shapes without connection points.
 */
import { BASE_GENERATORS } from '../core/presets/generator.ts';
import { PATH_KIT } from '../core/presets/path-kit.ts';
import type { GenParams, Shape } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';

declare module '../core/types/solution.ts' {
  interface SolutionData {
    /** The shape's part in a cross-functional flowchart. */
    cff?: 'frame' | 'lane' | 'phase';
    /** Whether the lanes run across or down. */
    dir?: 'h' | 'v';
    /** Height of a frame's title bar in inches. */
    titleBar?: number;
  }
}

const { rect, line, P } = PATH_KIT;

/**
 * Either source is enough: the parameter of the generator or the direction stored with the shape.
 */
const isVertical = ({ sol }: Shape, params: GenParams) => Boolean(params.vertical) || sol?.dir === 'v';

BASE_GENERATORS.swimlane = (shape, w, h, params) => {
  const size = shape.cont?.headingSize ?? 0.4;
  const lane = P(rect(0, 0, w, h), 'none');
  if (isVertical(shape, params)) {
    // A vertical lane heeds only 'bottom' and a horizontal one only 'right'; other headings stay
    // at the top or left.
    const y = shape.cont?.heading === 'bottom' ? h - size : 0;
    return drawing([lane, P(rect(0, y, w, size), 'light')], textRect(0.04, y, w - 0.04, y + size), []);
  }
  const x = shape.cont?.heading === 'right' ? w - size : 0;
  return drawing([lane, P(rect(x, 0, size, h), 'light')], textRect(x, 0.04, x + size, h - 0.04), []);
};

BASE_GENERATORS.cffFrame = ({ sol }, w, h) => {
  const bar = sol?.titleBar ?? 0.4;
  // A height of 0 is kept by `??` and draws no bar, so the text box has no height either.
  const title = bar > 0 ? [P(rect(0, 0, w, bar))] : [];
  return drawing([P(rect(0, 0, w, h), 'none'), ...title], textRect(0.1, 0, w - 0.1, bar), []);
};

BASE_GENERATORS.separator = (shape, w, h, params) => {
  if (isVertical(shape, params)) {
    const foot = P(line({ x: 0, y: h }, { x: w, y: h }), 'line', false);
    return drawing([P(rect(0, 0, 0.3, h), 'light'), foot], textRect(0, 0.05, 0.3, h - 0.05), []);
  }
  const edge = P(line({ x: w, y: 0 }, { x: w, y: h }), 'line', false);
  return drawing([P(rect(0, 0, w, 0.3), 'light'), edge], textRect(0.05, 0, w - 0.05, 0.3), []);
};
