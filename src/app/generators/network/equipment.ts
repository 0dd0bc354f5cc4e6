import { PATH_KIT } from '../../core/presets/path-kit.ts';
import type { ColorRef, Point, Rect, ResolvedPath, Segments } from '../../core/types/index.ts';
import { fillPath, strokePath } from '../colored-paths.ts';
import { box3d } from '../solid.ts';

const { rect, ellipse } = PATH_KIT;

/** Bodies: the fill of a device as long as nobody gave it another one. */
export const NET_LIGHT = '#d5d9df';
export const NET_PALE = '#eceff3';
export const NET_DARK = '#4a4f57';
export const NET_SCREEN = '#5b8fc9';
const NET_LED_GREEN = '#3cb043';
export const NET_LED_AMBER = '#f0a30a';

/** The line of all equipment. */
export const NET_LINE = { color: '#3f444c', weight: 0.5 };

const OUTLINE: Partial<ResolvedPath> = { strokeColor: NET_LINE.color, strokeW: NET_LINE.weight };
const USUAL = { fill: NET_LIGHT, line: NET_LINE };

export const circle = (cx: number, cy: number, r: number): Segments => ellipse(cx, cy, r, r);

export const netFill = (segs: Segments, color: ColorRef, outlined = true): ResolvedPath =>
  fillPath(segs, color, true, outlined, { isDetail: true, ...(outlined && OUTLINE) });

export const netStroke = (segs: Segments, color: ColorRef = NET_LINE.color, width = 0.5): ResolvedPath =>
  strokePath(segs, color, width);

/** A part of the body: it takes the fill that somebody gives the device. */
export const netBody = (segs: Segments, color: ColorRef = NET_LIGHT, tone: ResolvedPath['tone'] = 'norm') => ({
  ...netFill(segs, color),
  tone,
  usual: USUAL,
});

/** The front of a device, on which places and sizes are fractions. */
export interface Front extends Rect {
  at: (x: number, y: number) => Point;
  part: (x: number, y: number, w: number, h: number) => Segments;
}

/** The sides of a box as they are drawn: above, on the right and in front. */
const TONES = ['lighter', 'dark', 'norm'] as const;

/** Adds the body of a device and gives its front. */
export function netBox(
  list: ResolvedPath[],
  x: number,
  y: number,
  w: number,
  h: number,
  depth: number,
  color: ColorRef = NET_LIGHT,
): Front {
  const faces: ResolvedPath[] = [];
  const front = box3d(faces, x, y, w, h, depth, color);
  list.push(...faces.map((face, i) => ({ ...face, tone: TONES[i]!, usual: USUAL })));
  const at = (a: number, b: number): Point => ({ x: front.x + a * front.w, y: front.y + b * front.h });
  return {
    ...front,
    at,
    part: (a, b, width, height) => {
      const from = at(a, b);
      return rect(from.x, from.y, width * front.w, height * front.h);
    },
  };
}

/** The numbers from 0 on, so many. */
export const range = (n: number): number[] => Array.from({ length: n }, (_, i) => i);

const LEDS = [NET_LED_GREEN, NET_LED_GREEN, NET_LED_AMBER];

/** Adds a row of lamps: two green ones, then an amber one, and so on. */
export function netLeds(
  list: ResolvedPath[],
  { x, y }: Point,
  n: number,
  r: number,
  step: number,
  colors = LEDS,
): void {
  for (const color of new Set(colors)) {
    const lamps = range(n).filter(i => colors[i % colors.length] === color);
    if (lamps.length)
      list.push(
        netFill(
          lamps.flatMap(i => circle(x + i * step, y, r)),
          color,
          false,
        ),
      );
  }
}

const BAY = '#bfc4cb';

/** Adds equal bays, one above the other or side by side. */
export function netDriveBays(
  list: ResolvedPath[],
  { x, y }: Point,
  w: number,
  h: number,
  n: number,
  sideBySide = false,
): void {
  const bays = range(n).flatMap(i =>
    sideBySide
      ? rect(x + ((i + 0.08) * w) / n, y, (0.84 * w) / n, h)
      : rect(x, y + ((i + 0.08) * h) / n, w, (0.84 * h) / n),
  );
  list.push(netFill(bays, BAY));
}

/** Adds rows of ports, each of a height. */
export function netPortGrid(
  list: ResolvedPath[],
  { x, y }: Point,
  width: number,
  rows: number,
  cols: number,
  height: number,
): void {
  const cell = width / cols;
  const ports = range(rows).flatMap(row =>
    range(cols).flatMap(col => rect(x + (col + 0.12) * cell, y + 1.3 * height * row, 0.76 * cell, height)),
  );
  list.push(netFill(ports, NET_DARK, false));
}
