import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ConnPoint, Point, ResolvedPath, Segments, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../../generators/drawing.ts';
import { inOneLine, textWidth } from '../../generators/text-width.ts';
import type { BarKind } from './layout.ts';

/** What the bar of a task is drawn from. */
export interface BarParams {
  kind: BarKind;
  /** The form of a milestone. */
  shape?: string;
  /** The forms at the ends of a bar. */
  st?: string;
  fn?: string;
  pct?: number;
}

/** Texts beside a bar and on it. */
export interface BarLabels {
  l?: string;
  r?: string;
  i?: string;
  /** How much further away those beside the bar stand than usual, in inches. */
  out?: number;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** Of the bar of a task. */
    lbl?: BarLabels;
  }
}

const { rect, rrect, ellipse, P } = PATH_KIT;

const polygon = (...points: (readonly [x: number, y: number])[]): Segments => [
  ...points.map(([x, y], i): Segments[number] => [i === 0 ? 0 : 1, x, y]),
  [3],
];

/** Forms of a milestone around a centre, in a box of this height; `size` is the shorter side. */
const MILESTONES: Record<string, (cx: number, cy: number, size: number, h: number) => Segments> = {
  diamond: (cx, cy, size) => {
    const r = size / 2;
    return polygon([cx, cy - r], [cx + r, cy], [cx, cy + r], [cx - r, cy]);
  },
  triangle: (cx, cy, size) => {
    const r = size / 2;
    return polygon([cx, cy - r], [cx + r, cy + r], [cx - r, cy + r]);
  },
  circle: (cx, cy, size) => ellipse(cx, cy, 0.42 * size, 0.42 * size),
  star: (cx, cy, size) => {
    const corner = (i: number): [number, number] => {
      const r = (i % 2 ? 0.22 : 0.5) * size;
      const angle = (i * Math.PI) / 5;
      return [cx + r * Math.sin(angle), cy - r * Math.cos(angle)];
    };
    return polygon(...Array.from({ length: 10 }, (_, i) => corner(i)));
  },
  flag: (cx, _, size, h) => {
    const x = cx - 0.3 * size;
    return [...rect(x - 0.01, 0, 0.02, h), ...polygon([x, 0], [cx + 0.45 * size, 0.22 * h], [x, 0.45 * h])];
  },
};

export const MILESTONE_SHAPES = Object.keys(MILESTONES);

/** Forms at an end of a bar of height h, centred on x; `out` points away from the bar. */
const MARKS: Record<string, (x: number, h: number, out: 1 | -1) => Segments> = {
  triDown: (x, h) => polygon([x - 0.275 * h, 0.5 * h], [x + 0.275 * h, 0.5 * h], [x, 1.05 * h]),
  triUp: (x, h) => polygon([x - 0.275 * h, 0.5 * h], [x + 0.275 * h, 0.5 * h], [x, -0.05 * h]),
  diamond: (x, h) => MILESTONES.diamond!(x, h / 2, 0.55 * h, h),
  circle: (x, h) => ellipse(x, h / 2, 0.275 * h, 0.275 * h),
  square: (x, h) => rect(x - 0.275 * h, 0.225 * h, 0.55 * h, 0.55 * h),
  arrow: (x, h, out) => polygon([x, -0.1 * h], [x + out * 0.385 * h, h / 2], [x, 1.1 * h]),
  bar: (x, h) => rect(x - 0.012, -0.15 * h, 0.024, 1.3 * h),
};

export const BAR_MARKS = ['none', ...Object.keys(MARKS)];

function marks({ st = 'none', fn = 'none' }: BarParams, w: number, h: number): ResolvedPath[] {
  const mark = (name: string, x: number, out: 1 | -1) =>
    Object.hasOwn(MARKS, name) ? [P(MARKS[name]!(x, h, out), 'darker', true, false)] : [];
  return [...mark(st, 0, -1), ...mark(fn, w, 1)];
}

function barPaths(params: BarParams, w: number, h: number): ResolvedPath[] {
  if (params.kind === 'ms') {
    const { shape = '' } = params;
    const form = Object.hasOwn(MILESTONES, shape) ? MILESTONES[shape]! : MILESTONES.diamond!;
    return [P(form(w / 2, h / 2, Math.min(w, h), h))];
  }
  if (params.kind === 'sum') return [P(rect(0, 0.1 * h, w, 0.42 * h), 'norm', true, false), ...marks(params, w, h)];
  const done = Math.max(0, Math.min(100, Number(params.pct) || 0)) / 100;
  return [
    P(rrect(0, 0, w, h, Math.min(0.025, h / 4))),
    ...(done > 0 ? [P(rect(0, 0.32 * h, w * done, 0.36 * h), 'darker', true, false)] : []),
    ...marks(params, w, h),
  ];
}

/** Between a bar and the labels beside it, where lines of links run. */
export const BESIDE = 0.1;
/** Points, unless the bar has another font size. */
const LABEL_SIZE = 7;

function labelItems({ l, r, i, out = 0 }: BarLabels, kind: BarKind, w: number, h: number, size: number): TextItem[] {
  const item = (text: string, x: number, width: number, more: Partial<TextItem>): TextItem => ({
    x,
    y: Math.min(-0.02, (h - 0.2) / 2),
    w: width,
    h: Math.max(0.2, h + 0.04),
    text: inOneLine(text, size, width),
    size,
    oneLine: true,
    color: '#262626',
    ...more,
  });
  const items: TextItem[] = [];
  if (l) items.push(item(l, -2 - BESIDE - out, 2, { align: 'right' }));
  if (r) items.push(item(r, w + BESIDE + out + (kind === 'sum' ? 0.04 : 0), 2.5, { align: 'left' }));
  // Less than a few letters say nothing.
  if (i && kind !== 'ms' && w >= Math.min(textWidth(i, size), 0.3)) {
    items.push(item(i, 0, w, { align: 'center', color: 'light' }));
  }
  return items;
}

const SIDES: ConnPoint[] = [
  { x: 0, y: 0.5, dir: { x: -1, y: 0 } as Point },
  { x: 1, y: 0.5, dir: { x: 1, y: 0 } as Point },
];

GENERATORS.ganttBar = ({ sol, style }, w, h, params) => {
  const bar = params as BarParams;
  const items = labelItems(sol?.lbl ?? {}, bar.kind, w, h, style?.char?.size || LABEL_SIZE);
  return drawing(barPaths(bar, w, h), textRect(0, 0, w, h), SIDES, items);
};
