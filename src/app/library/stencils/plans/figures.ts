import type { PathSource } from '../../../core/catalogue/master.ts';
import { rounded } from '../../../lib/round.ts';

// Path data of the parts that plans are drawn from. Lengths are inches of the real thing, y runs down.

export const planRect = (x: number, y: number, w: number, h: number): string => `M${x} ${y}H${x + w}V${y + h}H${x}Z`;

export const planEllipse = (cx: number, cy: number, rx: number, ry: number): string =>
  `M${cx - rx} ${cy}A${rx} ${ry} 0 1 0 ${cx + rx} ${cy}A${rx} ${ry} 0 1 0 ${cx - rx} ${cy}Z`;

export const planCircle = (cx: number, cy: number, r: number): string => planEllipse(cx, cy, r, r);

/** The radius is at most half of the shorter side. */
export function planRoundRect(x: number, y: number, w: number, h: number, r: number): string {
  const [right, bottom] = [x + w, y + h];
  const corner = (toX: number, toY: number) => `A${r} ${r} 0 0 1 ${toX} ${toY}`;
  return [
    `M${x + r} ${y}H${right - r}${corner(right, y + r)}V${bottom - r}${corner(right - r, bottom)}`,
    `H${x + r}${corner(x, bottom - r)}V${y + r}${corner(x + r, y)}Z`,
  ].join('');
}

/** Joins what is drawn at each of the places from `from` to `to`, `step` apart. */
export function repeated(from: number, to: number, step: number, draw: (at: number) => string): string {
  let d = '';
  for (let i = 0; from + i * step <= to + 1e-6; i++) d += draw(from + i * step);
  return d;
}

/** Joins what is drawn at n places around a centre, from the right on clockwise. */
export function onCircle(cx: number, cy: number, r: number, n: number, draw: (x: number, y: number) => string): string {
  const places = Array.from({ length: n }, (_, k) => (2 * Math.PI * k) / n);
  return places.map(angle => draw(rounded(cx + r * Math.cos(angle), 4), rounded(cy + r * Math.sin(angle), 4))).join('');
}

/** Drawn with the line, never filled: what is seen inside of a thing. */
export const outlineOnly = (d: string): PathSource => ({ d, fill: false });

export const darkerTone = (d: string): PathSource => ({ d, tone: 'darker' });

/** A box that shows nothing but answers the pointer, for symbols that are only a letter. */
export const hitArea = (w: number, h: number): PathSource => ({ d: planRect(0, 0, w, h), tone: 'none', stroke: false });

export const glass = (d: string): PathSource => ({ d, tone: 'lighter' });

/** Paint on a pavement. */
export const whiteMark = (d: string): PathSource => ({ d, tone: 'white', stroke: false });
