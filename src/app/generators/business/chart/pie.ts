import { arcSegments } from '../../../core/geometry/curves.ts';
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import type { Segments } from '../../../core/types/index.ts';
import { fillPath } from '../../colored-paths.ts';
import { measuredWidth } from '../../text-width.ts';
import type { Figure, Plot } from './figure.ts';
import { fmtNumber } from './number-format.ts';
import { sliceColor, valueAt } from './record.ts';

const { ellipse } = PATH_KIT;

const WHITE_EDGE = { strokeColor: '#ffffff', strokeW: 1 };

/** A slice needs more than this share for its label. */
const LABELLED = 0.04;

/** Pies and doughnuts show the first series, clockwise from the top. */
export const drawPie: Plot = (chart, { x, y, w, h }) => {
  const [first] = chart.series;
  const values = chart.categories.map((_, i) => (first ? Math.max(0, valueAt(first, i)) : 0));
  const total = values.reduce((sum, value) => sum + value, 0) || 1;
  const R = Math.min(w, h) / 2;
  const [cx, cy] = [x + w / 2, y + h / 2];
  const figure: Figure = { paths: [], items: [] };
  const isRing = chart.type === 'doughnut';
  let passed = 0;
  values.forEach((value, i) => {
    const share = value / total;
    if (share <= 0) return;
    const angle = -Math.PI / 2 + 2 * Math.PI * passed;
    const sweep = 2 * Math.PI * share;
    const slice = isRing
      ? ringPart(cx, cy, R, angle, sweep)
      : share < 1
        ? wedge(cx, cy, R, angle, sweep)
        : ellipse(cx, cy, R, R);
    figure.paths.push(fillPath(slice, sliceColor(chart, i), true, true, WHITE_EDGE));
    if (chart.labels !== false && share > LABELLED) {
      const middle = angle + Math.PI * share;
      const text = chart.numFmt ? fmtNumber(value, chart.numFmt) : `${Math.round(share * 100)}%`;
      const place = labelPlace(text, share, R, isRing);
      if (place) {
        figure.items.push({
          x: cx + place.r * Math.cos(middle) - 0.35,
          y: cy + place.r * Math.sin(middle) - 0.1,
          w: 0.7,
          h: 0.2,
          text,
          size: place.size,
          bold: true,
          color: 'light',
          ground: sliceColor(chart, i),
        });
      }
    }
    passed += share;
  });
  return figure;
};

/**
 * How far from the middle the label of a slice stands, and its size: in a thin slice further out and smaller. Nothing where
 * it would lie on its neighbours.
 */
function labelPlace(text: string, share: number, R: number, isRing: boolean): { r: number; size: number } | undefined {
  for (const size of [8, 7, 6, 5]) {
    const width = measuredWidth(text, size, { bold: true });
    // Letters over the hole could be lost there.
    if (isRing && width > 0.48 * R) continue;
    const needed = Math.hypot(width, size / 72) * 0.9;
    for (const r of isRing ? [0.75] : [0.62, 0.72, 0.8]) {
      if (share >= 0.5 || 2 * r * R * Math.sin(Math.PI * share) >= needed) return { r: r * R, size };
    }
  }
  return undefined;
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
