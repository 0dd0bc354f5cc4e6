/*
 * Draws the timeline of a value stream as one stepped line, each step's waiting time above it and
 * its processing time below, next to a box with the totals. The generator lays this out at the
 * usual letter size and hands it to `enlarged` with the letter scale. `ladderWidth` relies on the
 * same scale, gap and width of totals, so it must change together with the drawing.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Point, ResolvedGeom, Shape, TextItem } from '../../core/types/index.ts';
import { numberText } from '../../lib/region.ts';
import { captioned } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { enlarged } from '../magnified.ts';
import { themeText } from './themed-text.ts';

export interface ValueStreamTimeline {
  /** Waiting and processing time of each step. */
  steps: { wait: number; proc: number }[];
  waitUnit?: string;
  procUnit?: string;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    vsmTimeline?: ValueStreamTimeline;
  }
}

const { rect, line, P } = PATH_KIT;

/**
 * Missing or unreadable times count as 0, so that one of them can't turn a total into NaN.
 */
const numberOf = (value: unknown) => Number(value) || 0;

/** Across the box with the totals, and before it. */
const [TOTAL, SHARE] = [1.7, 0.25];
const GAP = 0.1;
const totalWidth = (w: number): number => Math.min(TOTAL, SHARE * w);

/** How wide a ladder gets whose steps keep their length though there are more or fewer of them. */
export function ladderWidth(shape: Shape, before: number, after: number): number {
  const scale = letterScale(shape, LETTERS);
  const w = shape.w / scale;
  const steps = ((w - totalWidth(w) - GAP) / Math.max(1, before)) * Math.max(1, after);
  // Solves width = steps + GAP + totalWidth(width) for both cases of the totals; the smaller
  // result is the one that holds. At scale 1, a width of 8 and 4 steps becoming 5, a step is 6.2 /
  // 4 = 1.55 long, and min(9.55, 10.47) gives 9.55.
  return scale * Math.min(steps + GAP + TOTAL, (steps + GAP) / (1 - SHARE));
}

/** The font size of the master, in points. */
const LETTERS = 12;

GENERATORS.vsmTimeline = (shape, w, h) =>
  enlarged((w, h) => drawLadder(shape.sol?.vsmTimeline, w, h), letterScale(shape, LETTERS), w, h);

function drawLadder(timeline: Partial<ValueStreamTimeline> = {}, w: number, h: number): ResolvedGeom {
  const { steps: given = [], waitUnit = 'days', procUnit = 'sec' } = timeline;
  // Without steps a single one of zeros is drawn, which also keeps the pitch from dividing by
  // zero.
  const steps = given.length ? given : [{ wait: 0, proc: 0 }];
  const waiting = (value: number) => `${numberText(value, 2)} ${waitUnit}`;
  const processing = (value: number) => `${numberText(value, 2)} ${procUnit}`;

  const totalW = totalWidth(w);
  const pitch = (w - totalW - GAP) / steps.length;
  /** Waiting runs on the upper level, processing on the lower. */
  const [upper, lower] = [0.3 * h, 0.72 * h];
  const ladder: Point[] = [];
  const items: TextItem[] = [];
  steps.forEach(({ wait, proc }, i) => {
    const [left, middle, right] = [i * pitch, (i + 0.5) * pitch, (i + 1) * pitch];
    // The next step begins at this `right` on the upper level, so joining the points also draws
    // the riser between two steps.
    ladder.push({ x: left, y: upper }, { x: middle, y: upper }, { x: middle, y: lower }, { x: right, y: lower });
    items.push(
      themeText(left, upper - 0.26, pitch / 2, 0.24, waiting(numberOf(wait)), 8),
      themeText(middle, lower + 0.02, pitch / 2, 0.24, processing(numberOf(proc)), 8),
    );
  });

  const total = (key: 'wait' | 'proc') => steps.reduce((sum, step) => sum + numberOf(step[key]), 0);
  const half = (h - 0.16) / 2;
  const sums = [`Production lead time\n${waiting(total('wait'))}`, `Processing time\n${processing(total('proc'))}`];
  items.push(
    ...sums.map((text, i) =>
      themeText(w - totalW + 0.05, i ? h / 2 : 0.08, totalW - 0.1, half, text, 8, { bold: true }),
    ),
  );
  const paths = [{ ...P(line(...ladder), 'line', false), strokeW: 1.5 }, P(rect(w - totalW, 0.05, totalW, h - 0.1))];
  return captioned(paths, w, h, [], items);
}
