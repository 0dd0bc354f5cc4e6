import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import type { ColorRef, ResolvedPath, Segments, TextItem } from '../../../core/types/index.ts';
import { fillPath, strokePath } from '../../colored-paths.ts';

const { line, ellipse } = PATH_KIT;

/** Checked, focused and primary controls. */
export const WF_ACCENT = '#2f6fd6';
export const WF_BORDER = '#8a8f98';
export const WF_WHITE = '#ffffff';
/** Faces of disabled controls, tabs behind others, tracks. */
export const WF_DISABLED_FACE = '#f0f1f3';
export const WF_MUTED = '#b8bcc4';
export const WF_TEXT = '#333333';

/** An empty border leaves the area without outline. */
export const wfFill = (segs: Segments, color: ColorRef, border: ColorRef = WF_BORDER, width = 0.75): ResolvedPath =>
  fillPath(segs, color, true, border !== '', {
    isDetail: true,
    ...(border && { strokeColor: border, strokeW: width }),
  });

export const wfStroke = (segs: Segments, color: ColorRef = WF_BORDER, width = 0.75, dash?: number): ResolvedPath =>
  strokePath(segs, color, width, dash);

export const wfText = (
  x: number,
  y: number,
  w: number,
  h: number,
  text: string,
  size = 8,
  options?: Partial<TextItem>,
): TextItem => ({ x, y, w, h, text, size, color: WF_TEXT, align: 'left', ...options });

export const circle = (cx: number, cy: number, r: number): Segments => ellipse(cx, cy, r, r);

/** An open line through points given as pairs. */
export const lineThrough = (...points: [x: number, y: number][]): Segments =>
  line(...points.map(([x, y]) => ({ x, y })));

export const polygon = (...points: [x: number, y: number][]): Segments => [...lineThrough(...points), [3]];

/** Both diagonals of a square about a point. */
export const cross = (cx: number, cy: number, a: number): Segments => [
  ...lineThrough([cx - a, cy - a], [cx + a, cy + a]),
  ...lineThrough([cx + a, cy - a], [cx - a, cy + a]),
];

/** A small triangle that points in a direction. */
export function wfChevron(cx: number, cy: number, a: number, to: 'up' | 'down' | 'left' | 'right'): Segments {
  const sign = to === 'down' || to === 'right' ? 1 : -1;
  const [along, aside] = [(sign * a) / 2, a];
  return to === 'up' || to === 'down'
    ? polygon([cx - aside, cy - along], [cx + aside, cy - along], [cx, cy + along])
    : polygon([cx - along, cy - aside], [cx - along, cy + aside], [cx + along, cy]);
}

export const wfCheckMark = (x: number, y: number, s: number, color: ColorRef = WF_WHITE): ResolvedPath =>
  wfStroke(
    lineThrough([x + 0.2 * s, y + 0.52 * s], [x + 0.42 * s, y + 0.74 * s], [x + 0.8 * s, y + 0.28 * s]),
    color,
    1.25,
  );

/** Lines that stand for a text; the last one is shorter. */
export function wfListLines(
  x: number,
  y: number,
  width: number,
  n: number,
  pitch: number,
  color: ColorRef = WF_MUTED,
): ResolvedPath {
  const lines = Array.from({ length: n }, (_, i) =>
    lineThrough([x, y + i * pitch], [x + (i === n - 1 ? 0.6 : 1) * width, y + i * pitch]),
  );
  return wfStroke(lines.flat(), color, 1.5);
}
