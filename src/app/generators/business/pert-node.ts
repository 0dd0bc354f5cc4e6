/*
 * Draws a task of a PERT chart as a grid of three rows, with the task's own text across the middle
 * one. `CELLS` ties each figure to its caption and its place, so the node and its legend share one
 * layout.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import { drawing, textRect } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { themeText } from './themed-text.ts';

/** The figures around a task of a PERT chart, as texts. */
export interface PertFigures {
  es?: string;
  dur?: string;
  ef?: string;
  ls?: string;
  slack?: string;
  lf?: string;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    pert?: PertFigures;
  }
}

const { rect, rrect, line, P } = PATH_KIT;

/**
 * No cell has row 1, which is left to the task's text.
 */
const CELLS: [figure: keyof PertFigures, caption: string, column: number, row: number][] = [
  ['es', 'Early Start', 0, 0],
  ['dur', 'Duration', 1, 0],
  ['ef', 'Early Finish', 2, 0],
  ['ls', 'Late Start', 0, 2],
  ['slack', 'Slack', 1, 2],
  ['lf', 'Late Finish', 2, 2],
];

GENERATORS.pertNode = (shape, w, h, { summary, legend }) => {
  const scale = letterScale(shape, 9);
  const [col, row] = [w / 3, h / 3];
  const rules = [
    ...[1, 2].flatMap(k => line({ x: 0, y: k * row }, { x: w, y: k * row })),
    ...[1, 2].flatMap(k => [0, 2].flatMap(r => line({ x: k * col, y: r * row }, { x: k * col, y: (r + 1) * row }))),
  ];
  // Only the letters take the scale, the cells keep their size. An absent figure leaves its cell
  // empty.
  const items = CELLS.map(([figure, caption, c, r]) =>
    legend
      ? themeText(c * col, r * row, col, row, caption, 6 * scale, { color: 'dim', isOnFill: true })
      : themeText(c * col, r * row, col, row, shape.sol?.pert?.[figure] ?? '', 8 * scale, { isOnFill: true }),
  );
  const paths = [P(summary ? rrect(0, 0, w, h, 0.08) : rect(0, 0, w, h)), P(rules, 'line', false)];
  return drawing(paths, textRect(0, row, w, 2 * row), undefined, items);
};
