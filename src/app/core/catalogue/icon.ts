/*
 * Turns line icons, given as lists of SVG elements, into geometry that consists of path data
 * alone. A name is looked up in the icon set, each of its elements becomes one path string, and
 * the strings are wrapped with the grid and the stroke width.
 */
import type { IconGeom } from '../types/index.ts';
import * as ICONS from './icon-set.ts';

/** An SVG element of an icon, on a grid of 24 by 24. */
export type IconElement = readonly [tag: string, attributes: Readonly<Record<string, string | number | undefined>>];

const DRAWINGS: Readonly<Record<string, unknown>> = ICONS;
const FALLBACK: readonly IconElement[] = [['rect', { x: 3, y: 3, width: 18, height: 18, rx: 2 }]];

/** The geometry of a line icon on its 24 by 24 grid. An unknown name gives a rounded square. */
export const iconGeometry = (name: string): IconGeom =>
  figureGeometry(Object.hasOwn(DRAWINGS, name) ? (DRAWINGS[name] as IconElement[]) : FALLBACK);

export function figureGeometry(elements: readonly IconElement[]): IconGeom {
  // Unknown tags and paths without data give an empty string and are dropped here.
  const els = elements.map(element => ({ d: pathOf(element) })).filter(({ d }) => d);
  return { t: 'icon', vb: [24, 24], els, mode: 'stroke', sw: 2 };
}

/** SVG path data that draws the same figure as an SVG element. */
function pathOf([tag, at]: IconElement): string {
  // A missing or unreadable attribute counts as 0.
  const n = (key: string) => Number(at[key]) || 0;
  switch (tag) {
    case 'path':
      return String(at.d ?? '');
    case 'circle':
      return ellipse(n('cx'), n('cy'), n('r'), n('r'));
    case 'ellipse':
      return ellipse(n('cx'), n('cy'), n('rx'), n('ry'));
    case 'line':
      return `M${n('x1')} ${n('y1')}L${n('x2')} ${n('y2')}`;
    case 'polyline':
      // Pairs of numbers that follow the first one after M are lines in path data, so the points
      // need no L.
      return `M${at.points}`;
    case 'polygon':
      return `M${at.points}Z`;
    case 'rect':
      return rectangle(n('x'), n('y'), n('width'), n('height'), n('rx') || n('ry'), n('ry') || n('rx'));
    default:
      return '';
  }
}

/**
 * Two half arcs, since an arc that ends where it starts draws nothing. A circle of radius 9 about
 * 12,12 runs from 3,12 to 21,12 and back.
 */
const ellipse = (cx: number, cy: number, rx: number, ry: number): string =>
  `M${cx - rx} ${cy}A${rx} ${ry} 0 1 1 ${cx + rx} ${cy}A${rx} ${ry} 0 1 1 ${cx - rx} ${cy}Z`;

function rectangle(x: number, y: number, w: number, h: number, cornerX: number, cornerY: number): string {
  // Radii stop at half a side, so that opposite corners meet at most: a width of 18 allows 9.
  const rx = Math.min(cornerX, w / 2);
  const ry = Math.min(cornerY, h / 2);
  if (!(rx > 0 && ry > 0)) return `M${x} ${y}H${x + w}V${y + h}H${x}Z`;
  const corner = (toX: number, toY: number) => `A${rx} ${ry} 0 0 1 ${toX} ${toY}`;
  return [
    `M${x + rx} ${y}H${x + w - rx}${corner(x + w, y + ry)}V${y + h - ry}${corner(x + w - rx, y + h)}`,
    `H${x + rx}${corner(x, y + h - ry)}V${y + ry}${corner(x + rx, y)}Z`,
  ].join('');
}
