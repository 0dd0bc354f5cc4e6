import { arcSegments } from '../../../core/geometry/curves.ts';
import { runsThrough } from '../../../core/geometry/polyline.ts';
import { inflateRect, rectInside, rectsIntersect } from '../../../core/geometry/rect.ts';
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import type { ColorRef, Point, Rect, Segments } from '../../../core/types/index.ts';
import { fillPath, strokePath } from '../../colored-paths.ts';
import { measuredWidth } from '../../text-width.ts';
import type { Figure, Plot } from './figure.ts';
import { fmtNumber } from './number-format.ts';
import { sliceColor, valueAt } from './record.ts';

const { ellipse, line } = PATH_KIT;

const WHITE_EDGE = { strokeColor: '#ffffff', strokeW: 1 };

/** Slices with less than this share have their number outside. */
const THIN = 0.04;
/** Between a pie and the numbers beside it. */
const BESIDE = 0.05;
/** What numbers outside need around a pie. */
const ROUND = 0.2;
const SIZES = [8, 7, 6, 5];

interface Slice {
  text: string;
  color: ColorRef;
  /** The direction of its middle. */
  middle: number;
  sweep: number;
}

/** Pies and doughnuts show the first series, clockwise from the top. */
export const drawPie: Plot = (chart, area) => {
  const { x, y, w, h } = area;
  const [first] = chart.series;
  const values = chart.categories.map((_, i) => (first ? Math.max(0, valueAt(first, i)) : 0));
  const total = values.reduce((sum, value) => sum + value, 0) || 1;
  const isLabelled = chart.labels !== false;
  const hasThin = isLabelled && values.some(value => value > 0 && value / total <= THIN);
  const R = Math.min(w, h) / 2 - (hasThin && Math.min(w, h) > 6 * ROUND ? ROUND : 0);
  const center = { x: x + w / 2, y: y + h / 2 };
  const figure: Figure = { paths: [], items: [], missing: 0 };
  const isRing = chart.type === 'doughnut';
  const outside: Slice[] = [];
  let passed = 0;
  values.forEach((value, i) => {
    const share = value / total;
    if (share <= 0) return;
    const angle = -Math.PI / 2 + 2 * Math.PI * passed;
    const sweep = 2 * Math.PI * share;
    const outline = isRing
      ? ringPart(center.x, center.y, R, angle, sweep)
      : share < 1
        ? wedge(center.x, center.y, R, angle, sweep)
        : ellipse(center.x, center.y, R, R);
    const color = sliceColor(chart, i);
    figure.paths.push(fillPath(outline, color, true, true, WHITE_EDGE));
    const text = chart.numFmt ? fmtNumber(value, chart.numFmt) : `${Math.round(share * 100)}%`;
    const slice = { text, color, middle: angle + sweep / 2, sweep };
    const within = isLabelled && share > THIN ? numberWithin(slice, center, R, isRing) : undefined;
    if (within) figure.items.push(within);
    else if (isLabelled) outside.push(slice);
    passed += share;
  });
  const taken: Rect[] = [];
  for (const slice of outside) {
    if (!putOutside(figure, slice, center, R, inflateRect(area, 0.05), taken)) figure.missing!++;
  }
  return figure;
};

const toward = ({ x, y }: Point, angle: number, r: number): Point => ({
  x: x + r * Math.cos(angle),
  y: y + r * Math.sin(angle),
});

/** The number on a slice, all within its edges: in a thin one further out and smaller. Nothing where it has no room. */
function numberWithin({ text, color, middle, sweep }: Slice, center: Point, R: number, isRing: boolean) {
  for (const size of SIZES) {
    const [w, h] = [measuredWidth(text, size, { bold: true }), (0.75 * size) / 72];
    for (const r of isRing ? [0.75] : [0.62, 0.72, 0.8]) {
      const { x, y } = toward(center, middle, r * R);
      const corners = [-1, 1].flatMap(i => [-1, 1].map(k => ({ x: x + (i * w) / 2, y: y + (k * h) / 2 })));
      const isIn = corners.every(corner => {
        const [dx, dy] = [corner.x - center.x, corner.y - center.y];
        const aside = Math.abs(
          Math.atan2(Math.sin(Math.atan2(dy, dx) - middle), Math.cos(Math.atan2(dy, dx) - middle)),
        );
        const out = Math.hypot(dx, dy);
        return out <= 0.98 * R && (!isRing || out >= 0.52 * R) && aside <= sweep / 2;
      });
      if (!isIn) continue;
      const box = { x: x - 0.35, y: y - 0.1, w: 0.7, h: 0.2 };
      return { ...box, text, size, bold: true, color: 'light', ground: color };
    }
  }
  return undefined;
}

/** Where numbers outside may stand: how far to a side of the middle of their slice, and how far out, with a line to it. */
const ASIDE = [0, 0.08, -0.08, 0.16, -0.16, 0.26, -0.26, 0.36, -0.36];
const OUT = [0, 0.13];

/** Puts the number of a slice beside it, around the pie; false where others stand or the room ends. */
function putOutside(
  figure: Figure,
  { text, middle, sweep }: Slice,
  center: Point,
  R: number,
  room: Rect,
  taken: Rect[],
) {
  const sides = [...ASIDE, 0.25 * sweep, -0.25 * sweep, 0.4 * sweep, -0.4 * sweep];
  for (const size of [7, 6, 5]) {
    const [w, h] = [measuredWidth(text, size), size / 72];
    for (const [out, aside] of OUT.flatMap(out => sides.map(aside => [out, aside] as const))) {
      const isBeside = out === 0 && Math.abs(aside) <= sweep / 2;
      if (out === 0 && !isBeside) continue;
      const angle = middle + aside;
      // The nearest place at which the whole box is beyond the edge.
      const reach = (Math.abs(Math.cos(angle)) * w) / 2 + (Math.abs(Math.sin(angle)) * h) / 2;
      const { x, y } = toward(center, angle, R + BESIDE + out + reach);
      const box = { x: x - w / 2, y: y - h / 2, w, h };
      const [from, to] = [toward(center, middle, R), toward(center, angle, R + BESIDE + 0.8 * out)];
      const isCrossed = !isBeside && taken.some(other => runsThrough(from, to, other));
      if (isCrossed || !rectInside(box, room) || taken.some(other => rectsIntersect(box, other, 0.01))) continue;
      taken.push(box);
      if (!isBeside) figure.paths.push(strokePath(line(from, to), '#7f7f7f', 0.5));
      figure.items.push({ x: x - 0.35, y: y - 0.09, w: 0.7, h: 0.18, text, size, color: '@dk1' });
      return true;
    }
  }
  return false;
}

/** A part of a ring whose hole is half as wide, or all of it. */
function ringPart(cx: number, cy: number, r: number, angle: number, sweep: number): Segments {
  const end = angle + sweep;
  const isWhole = sweep > 2 * Math.PI - 1e-9;
  return [
    [0, cx + r * Math.cos(angle), cy + r * Math.sin(angle)],
    ...arcSegments(cx, cy, r, r, angle, sweep),
    ...(isWhole ? ([[3]] as Segments) : []),
    [isWhole ? 0 : 1, cx + (r / 2) * Math.cos(end), cy + (r / 2) * Math.sin(end)],
    ...arcSegments(cx, cy, r / 2, r / 2, end, -sweep),
    [3],
  ];
}

const wedge = (cx: number, cy: number, r: number, angle: number, sweep: number): Segments => [
  [0, cx, cy],
  [1, cx + r * Math.cos(angle), cy + r * Math.sin(angle)],
  ...arcSegments(cx, cy, r, r, angle, sweep),
  [3],
];
