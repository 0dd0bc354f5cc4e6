/*
 * Draws small sample pictures of quality charts, chosen by `kind`. The generator sets up the
 * margins, the axes and a `Frame` whose functions turn values from 0 to 1 into places. The chosen
 * entry of `CHARTS` returns its paths and perhaps texts, which go on top of the background and the
 * axes. The values are constants, so a picture depends only on its kind and size.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ColorRef, Point, ResolvedPath, Segments, TextItem } from '../../core/types/index.ts';
import { fillPath, strokePath } from '../colored-paths.ts';
import { captioned } from '../drawing.ts';
import { themeText } from './themed-text.ts';

const { rect, line, ellipse, P } = PATH_KIT;

const LIMIT = '#d63b2f';

/** Where values between 0 and 1 lie in a chart. */
interface Frame {
  /**
   * The width of the whole picture, margins included, unlike `plotW`.
   */
  w: number;
  x: (value: number) => number;
  /**
   * Larger values lie higher, so the result falls as the value rises; a bar therefore starts at
   * `y(value)` and reaches down by `value * plotH`.
   */
  y: (value: number) => number;
  /** Lengths of the plot area. */
  plotW: number;
  plotH: number;
}

interface Figure {
  paths: ResolvedPath[];
  items?: TextItem[];
}

/** Pictures of the charts of quality management; their data are samples. */
const CHARTS: Record<string, (frame: Frame) => Figure> = {
  pareto({ x, y, plotW, plotH }) {
    const bars = [0.95, 0.62, 0.4, 0.26, 0.15, 0.09];
    const total = bars.reduce((sum, value) => sum + value, 0);
    const slot = plotW / bars.length;
    // Grows from one bar to the next, so the bars must be visited in order. The line starts at
    // 0.95 / 2.47, about 0.38, and ends at 1, each point over the middle of its bar.
    let sum = 0;
    const running = bars.map((value, k): Point => {
      sum += value;
      return { x: x((k + 0.5) / bars.length), y: y(sum / total) };
    });
    return {
      paths: [
        ...bars.map((value, k) => P(rect(x(k / bars.length) + 0.1 * slot, y(value), 0.8 * slot, value * plotH))),
        strokePath(line(...running), '@accent2', 1.25),
      ],
    };
  },
  histogram({ x, y, plotW, plotH }) {
    const bars = [0.15, 0.35, 0.62, 0.9, 0.7, 0.42, 0.2, 0.08];
    return {
      paths: bars.map((value, k) => P(rect(x(k / bars.length), y(value), plotW / bars.length, value * plotH))),
    };
  },
  control(frame) {
    const { w, x, y } = frame;
    const across = (value: number, color: ColorRef, dash?: number) =>
      strokePath(line({ x: x(0), y: y(value) }, { x: x(1), y: y(value) }), color, 0.75, dash);
    const label = (value: number, text: string) =>
      themeText(w - 0.45, y(value) - 0.16, 0.4, 0.14, text, 6, { color: LIMIT });
    // The values are those of the run chart; this one only adds the middle line and the two
    // limits.
    return {
      paths: [across(0.82, LIMIT, 2), across(0.5, '@dk1+30'), across(0.2, LIMIT, 2), ...run(frame).paths],
      items: [label(0.82, 'UCL'), label(0.2, 'LCL')],
    };
  },
  run,
  scatter({ x, y }) {
    // Paired by index with `places`, so both lists need the same length.
    const rising = [0.2, 0.25, 0.35, 0.38, 0.3, 0.4, 0.5, 0.48, 0.62, 0.6, 0.78, 0.82];
    const places = [0.1, 0.2, 0.25, 0.3, 0.35, 0.5, 0.45, 0.55, 0.6, 0.7, 0.8, 0.9];
    return { paths: places.map((place, i) => dot({ x: x(place), y: y(rising[i]!) }, 0.03)) };
  },
  boxplot({ x, y, plotW, plotH }) {
    // Each row must rise from least to most: the box height is `upper - lower`, which would turn
    // negative otherwise.
    const boxes = [
      [0.1, 0.3, 0.45, 0.6, 0.85],
      [0.2, 0.4, 0.55, 0.7, 0.9],
      [0.05, 0.2, 0.3, 0.45, 0.6],
    ] as const;
    // Half of the third of the plot that each box has, which leaves gaps between them.
    const width = plotW / 6;
    return {
      paths: boxes.flatMap(([least, lower, median, upper, most], i) => {
        const middle = x((i + 0.5) / 3);
        const across = (value: number, half: number): Segments =>
          line({ x: middle - half, y: y(value) }, { x: middle + half, y: y(value) });
        const whisker = (from: number, to: number): Segments =>
          line({ x: middle, y: y(from) }, { x: middle, y: y(to) });
        const lines = [
          ...across(median, width / 2),
          ...whisker(upper, most),
          ...whisker(lower, least),
          ...across(most, width / 4),
          ...across(least, width / 4),
        ];
        const box = rect(middle - width / 2, y(upper), width, (upper - lower) * plotH);
        return [P(box), P(lines, 'line', false)];
      }),
    };
  },
  capability({ x, y }) {
    // A bell curve over three standard deviations to each side: its peak is 0.9 at `t` 0.5, and at
    // 0.15, where the lower limit stands, it has fallen to about 0.1.
    const curve = Array.from({ length: 61 }, (_, j): Point => {
      const t = j / 60;
      return { x: x(t), y: y(0.9 * Math.exp(-(((t - 0.5) * 6) ** 2) / 2)) };
    });
    const limits = [
      { at: x(0.15), text: 'LSL' },
      { at: x(0.85), text: 'USL' },
    ];
    return {
      paths: [
        strokePath(line(...curve), '@accent1', 1.25),
        ...limits.map(({ at }) => strokePath(line({ x: at, y: y(0) }, { x: at, y: y(1) }), LIMIT, 1, 2)),
      ],
      items: limits.map(({ at, text }) => themeText(at - 0.2, 0, 0.4, 0.12, text, 6, { color: LIMIT })),
    };
  },
};

const dot = ({ x, y }: Point, r: number) => P(ellipse(x, y, r, r));

/**
 * A function declaration, so `CHARTS` can name it above; `dot` is only needed once a chart is
 * drawn.
 */
function run({ x, y }: Frame): Figure {
  const values = [0.5, 0.58, 0.44, 0.62, 0.52, 0.36, 0.55, 0.7, 0.48, 0.53, 0.42, 0.6];
  const points = values.map((value, k) => ({ x: x((k + 0.5) / values.length), y: y(value) }));
  return { paths: [strokePath(line(...points), '@accent1', 1), ...points.map(p => dot(p, 0.025))] };
}

const MARGIN = 0.15;

GENERATORS.qualityChart = (_shape, w, h, { kind }) => {
  const plotW = w - MARGIN - 0.08;
  const plotH = h - MARGIN - 0.1;
  const x = (value: number) => MARGIN + value * plotW;
  // Turns the axis round: at a height of 2, `plotH` is 1.75, value 0 lies at 1.85 and value 1 at
  // 0.1.
  const y = (value: number) => h - MARGIN - value * plotH;
  const axes = line({ x: MARGIN, y: 0.08 }, { x: MARGIN, y: h - MARGIN }, { x: w - 0.06, y: h - MARGIN });
  // Checking for an own key keeps names that objects inherit, such as `toString`, from being taken
  // for a chart. An unknown or missing kind shows the axes alone.
  const { paths, items = [] } = Object.hasOwn(CHARTS, kind ?? '')
    ? CHARTS[kind]!({ w, x, y, plotW, plotH })
    : { paths: [] };
  const background = fillPath(rect(0, 0, w, h), '#ffffff', true, true);
  return captioned([background, P(axes, 'line', false), ...paths], w, h, undefined, items);
};
